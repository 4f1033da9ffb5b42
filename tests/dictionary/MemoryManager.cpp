/*
 * Checks how the memory manager opens container files, numbers their blocks and translates between
 * addresses and object identifiers. Opening maps the sections and returns the address of the
 * header, which then serves as the owner that tells the manager in whose numbering an identifier
 * is meant. Files opened in one manager share one list of blocks and one list of file sections, so
 * the order of opening decides the numbers. Closing goes backwards, one file per call. A container
 * that is refused must leave no mapping or block.
 */
#include "ContainerFile.h"

namespace {

constexpr std::int32_t HeaderSize = 1000;
constexpr std::int32_t FirstOffset = CSectionTable::Size;
constexpr std::int32_t Gigabyte = 1 << 30;

// One way to spoil a container. Apply runs after both sections are entered and before the file is
// saved; Name becomes the name of the test case.
struct CDamage {
	const char* Name;
	CError Error;
	void (*Apply)(CContainerFile& file);
};

class CDamagedContainer : public testing::TestWithParam<CDamage> {};

TEST_P(CDamagedContainer, IsRefusedWithItsPathAndLeavesNothingBehind)
{
	CContainerFile file;
	file.AddSection(0, FirstOffset, 4000);
	file.AddSection(3, FirstOffset + 65536, 100);
	GetParam().Apply(file);
	file.Save();

	CDictionaryMemoryManager manager(nullptr);
	// The failure text is the message identifier, a space and the path of the file.
	EXPECT_EQ(FailureOf([&] { manager.Open(file.Path(), HeaderSize); }),
	          std::string(GetParam().Error.MessageId()) + " " + Utf8Str(file.Path()));
	EXPECT_EQ(manager.MappingCount(), 0);
	EXPECT_TRUE(manager.Blocks().empty());

	// The manager is as good as new.
	CContainerFile sound;
	// Exactly HeaderSize bytes are enough for the header; the damage HeaderSectionTooSmall shows
	// that one byte less is not.
	sound.AddSection(0, FirstOffset, HeaderSize);
	const void* header = manager.Open(sound.Save(), HeaderSize);
	EXPECT_EQ(GetObjectId(header, header), 0);
}

// Each entry spoils a container that has 4000 bytes at FirstOffset as section 0 and 100 bytes as
// section 3, 65536 further on. Several sit right at a limit: a cut at FirstOffset + 65536 + 99
// leaves the last section one byte short, and an offset moved by 4096 is no longer a multiple of
// 65536 away from the first one.
const CDamage damages[] = {
	{"Empty", ERR_DKT_BAD_DICTIONARY, [](CContainerFile& file) { file.CutTo(0); }},
	{"CutInTable", ERR_DKT_BAD_DICTIONARY, [](CContainerFile& file) { file.CutTo(65535); }},
	{"CutBehindTable", ERR_DKT_BAD_DICTIONARY, [](CContainerFile& file) { file.CutTo(65536); }},
	{"CutInFirstSection", ERR_DKT_BAD_DICTIONARY, [](CContainerFile& file) { file.CutTo(FirstOffset + 3999); }},
	{"CutInLastSection", ERR_DKT_BAD_DICTIONARY, [](CContainerFile& file) { file.CutTo(FirstOffset + 65536 + 99); }},
	{"Magic", ERR_BAD_ARCHIVE_VERSION, [](CContainerFile& file) { file.Table().MagicNumber = 13115; }},
	{"Version", ERR_BAD_ARCHIVE_VERSION, [](CContainerFile& file) { file.Table().VersionNumber = 2; }},
	{"NoMappedSection", ERR_DKT_BAD_DICTIONARY,
     [](CContainerFile& file) { file.Section(0).Flags = file.Section(3).Flags = CSectionTable::FileBacked; }},
	{"HeaderSectionTooSmall", ERR_DKT_BAD_DICTIONARY,
     [](CContainerFile& file) { file.Section(0).Size = HeaderSize - 1; }},
	{"EmptySection", ERR_DKT_BAD_DICTIONARY, [](CContainerFile& file) { file.Section(3).Size = 0; }},
	{"NegativeSize", ERR_DKT_BAD_DICTIONARY, [](CContainerFile& file) { file.Section(3).Size = -4096; }},
	{"NegativeOffset", ERR_DKT_BAD_DICTIONARY, [](CContainerFile& file) { file.Section(3).Offset = -65536; }},
	{"UnalignedOffset", ERR_DKT_BAD_DICTIONARY, [](CContainerFile& file) { file.Section(3).Offset -= 4096; }},
	{"OffsetOutsideFile", ERR_DKT_BAD_DICTIONARY, [](CContainerFile& file) { file.Section(3).Offset = 0x7FFF0000; }},
	{"SizeOutsideFile", ERR_DKT_BAD_DICTIONARY, [](CContainerFile& file) { file.Section(3).Size = 0x7FFFFFFF; }},
	{"RunNotContiguous", ERR_DKT_BAD_DICTIONARY,
     [](CContainerFile& file) { file.AddSection(2, FirstOffset, Gigabyte); }},
	{"FileSectionOutsideFile", ERR_DKT_BAD_DICTIONARY,
     [](CContainerFile& file) {
		 // The file ends 100 bytes after this offset, so a section of 1000 bytes runs out of it.
		 file.Table().Entries[5459] = {1000, FirstOffset + 65536, 9};
	 }},
	{"MoreBlocksThanIdentifiersName", ERR_DKT_BAD_DICTIONARY,
     [](CContainerFile& file) {
		 // Sections 0 to 4 all start at FirstOffset, so none continues another and they need five
		 // blocks. The two top bits of an identifier can tell four apart.
		 for (int i = 1; i < 5; ++i)
			 file.AddSection(i, FirstOffset, 100);
	 }},
};
INSTANTIATE_TEST_SUITE_P(, CDamagedContainer, testing::ValuesIn(damages),
                         [](const auto& damage) { return damage.param.Name; });

// Two main blocks in one view, then the file of a user dictionary.
class CTwoFiles : public testing::Test {
protected:
	CTwoFiles()
	{
		mainFile.AddSection(0, 0, -1, 0); // absent entries may say anything
		// A section of a full gigabyte goes on in the next one, which begins where it ends. They
		// become blocks 0 and 1: blocks are counted as they are opened and do not take over the
		// section numbers 7 and 8.
		mainFile.AddSection(7, FirstOffset, Gigabyte);
		mainFile.AddSection(8, FirstOffset + Gigabyte, 4096);
		mainFile.Write(FirstOffset, 17);
		mainFile.Write(std::int64_t{FirstOffset} + Gigabyte + 4092, 18);
		userFile.AddSection(0, FirstOffset, 200);
		userFile.Write(FirstOffset + 196, 19);
		// The order matters: the main file gets blocks 0 and 1, the user file block 2, and the
		// user file is the first to be closed.
		first = static_cast<const std::int32_t*>(manager.Open(mainFile.Save(), 4));
		user = static_cast<const std::int32_t*>(manager.Open(userFile.Save(), 4));
	}

	CContainerFile mainFile;
	CContainerFile userFile;
	CDictionaryMemoryManager manager{nullptr};
	const std::int32_t* first;
	const std::int32_t* user;
};

TEST_F(CTwoFiles, ShareOneListOfBlocks)
{
	ASSERT_EQ(manager.Blocks().size(), 3u);
	EXPECT_EQ(manager.Blocks()[1].Base - manager.Blocks()[0].Base, Gigabyte);
	// File names are numbered by file, not by block, so 1 is already the user file and 2 is
	// refused although there is a block 2.
	EXPECT_EQ(manager.GetMappedFileName(0), mainFile.Path());
	EXPECT_EQ(manager.GetMappedFileName(1), userFile.Path());
	EXPECT_THROW(manager.GetMappedFileName(2), CInternalException);

	const struct {
		TObjectId Id;
		int Value;
	} objects[] = {
		{0, 17},
		{0x4000'0000 + 1023, 18},
		{static_cast<TObjectId>(0x8000'0000 + 49), 19},
	};
	// The two top bits of an identifier are the block, the rest counts units of 4 bytes. So
	// 0x4000'0000 + 1023 is byte 4092 of block 1, and 0x8000'0000 + 49 is byte 196 of block 2.
	// Headers of both files must give the same answers, as they belong to one manager.
	for (const auto& [id, value] : objects) {
		for (const void* owner : {first, user}) {
			const std::int32_t* object = ResolveObjectId<std::int32_t>(owner, id);
			EXPECT_EQ(*object, value);
			EXPECT_EQ(GetObjectId(owner, object), id);
		}
	}
	EXPECT_EQ(ResolveObjectId<std::int32_t>(first, NoObjectId), nullptr);

	int block = -1;
	EXPECT_EQ(ISenseStore::f_FindBlockByPtr(user + 10, block), &manager);
	EXPECT_EQ(block, 2);
	// The fixture lies outside all mapped blocks, so it has no manager and no identifier.
	EXPECT_EQ(ISenseStore::f_FindMemoryManagerByPtr(this), nullptr);
	EXPECT_EQ(GetObjectId(first, this), NoObjectId);
}

TEST_F(CTwoFiles, AreClosedLastFirst)
{
	manager.Close();
	EXPECT_EQ(ISenseStore::f_FindMemoryManagerByPtr(user), nullptr);
	// The main file must stay mapped, with its numbering intact, after the user file is gone.
	EXPECT_EQ(*ResolveObjectId<std::int32_t>(first, 0x4000'0000 + 1023), 18);
	manager.Close();
	EXPECT_EQ(ISenseStore::f_FindMemoryManagerByPtr(first), nullptr);
	EXPECT_THROW(manager.Close(), CInternalException);
}

TEST_F(CTwoFiles, ObjectsOfAnotherDictionaryHaveNoIdentifier)
{
	CDictionaryMemoryManager other(nullptr);
	// The same file is opened again by a second manager, which numbers its blocks from 0. Its
	// header is unknown to the manager of first, so no identifier can be given there.
	const void* header = other.Open(userFile.Path(), 4);
	EXPECT_EQ(GetObjectId(header, header), 0);
	EXPECT_EQ(GetObjectId(first, header), NoObjectId);
}

TEST(References, ReachFromTheStartOfTheirRecord)
{
	CContainerFile file;
	file.AddSection(0, FirstOffset, 140000);
	file.Write(FirstOffset + 1000 + 40, 500); // an object identifier, 20 units behind the record
	CDictionaryMemoryManager manager(nullptr);
	const std::byte* data = static_cast<const std::byte*>(manager.Open(file.Save(), 4));
	const std::byte* record = data + 1000;

	// Even references count units of 2 bytes from the record: -100 is 200 bytes back. An unsigned
	// 16-bit one must not be taken as negative: 0x8000 is 32768 units, 65536 bytes ahead.
	EXPECT_EQ(ResolveReference<std::byte>(record, -100), record - 200);
	EXPECT_EQ(ResolveReference<std::byte>(record, std::uint16_t{0x8000}), record + 65536);
	// An odd reference takes a detour. 21 means the identifier stored 20 units, or 40 bytes,
	// behind the record; that is 500, and 500 * 4 = 2000.
	EXPECT_EQ(ResolveReference<std::byte>(record, 21), data + 2000);
	EXPECT_EQ(ResolveOptionalReference<std::byte>(record, 0), nullptr);
}

TEST(FileSections, AreNumberedOverAllFiles)
{
	// Numbers count file-backed sections alone, across files: 0 and 1 are in the first file,
	// around a mapped section that is skipped, and 2 is in the second.
	constexpr std::int32_t fileBacked = CSectionTable::Present | CSectionTable::FileBacked;
	CContainerFile first;
	first.AddSection(0, 70000, 100, fileBacked);
	first.AddSection(1, FirstOffset, 4);
	first.AddSection(2, 70100, 50, fileBacked);
	CContainerFile second;
	second.AddSection(0, FirstOffset, 4);
	second.AddSection(1, 80000, 7, fileBacked);
	second.Write(80000, "letters", 7);

	CDictionaryMemoryManager manager(nullptr);
	manager.Open(first.Save(), 4);
	manager.Open(second.Save(), 4);
	TempFile::Delete(second.Path());
	second.Write(80000, "changes", 7);
	second.Save(); // another file, which is not the one that is in use
	char buffer[4096];
	const int sizes[] = {100, 50, 7};
	for (int i = 0; i < 3; ++i) {
		const auto section = manager.OpenFileSection(i);
		EXPECT_EQ(section->File().Read(buffer, sizeof(buffer)), sizes[i]);
		EXPECT_EQ(section->File().Read(buffer, sizeof(buffer)), 0);
	}
	// The last section read was number 2, so its bytes are in the buffer. They must come from the
	// file as it was opened, not from the one saved later.
	EXPECT_EQ(std::string_view(buffer, 7), "letters");
	EXPECT_THROW(manager.OpenFileSection(3), CInternalException);
}

} // namespace
