/*
 * Checks that a damaged dictionary file is refused with the right error, that changed bytes are
 * noticed by the digest, and that a user dictionary is accepted only with the main one it names.
 * The fixture writes a small dictionary, keeps its bytes in sound and registers its path with the
 * sense store. Each test then puts altered bytes under the same path and opens the dictionary or
 * checks the file again. The store is shared by the whole process, so the fixture takes its paths
 * out at the end.
 */
#include "ContainerFile.h"
#include "dictionary/file/DictionaryIntegrity.h"
#include "dictionary/file/DictionaryRegistry.h"
#include "dictionary_writer/Dictionary.h"
#include "support/Languages.h"

namespace {

// The first section, which begins with the header, comes right after the section table.
constexpr int HeaderBegin = CSectionTable::Size;

std::string ReadAll(std::u16string_view path)
{
	CFile file(path, TFileMode::Read);
	std::string bytes(file.GetLength(), '\0');
	file.Read(bytes.data(), static_cast<int>(bytes.size()));
	return bytes;
}

void WriteAll(std::u16string_view path, std::string_view bytes)
{
	CFile file(path, TFileMode::Create);
	file.Write(bytes.data(), static_cast<int>(bytes.size()));
	file.Close();
}

// An English dictionary under the path that the registry looks at; tests damage the file.
class CDamagedDictionary : public testing::Test {
protected:
	CDamagedDictionary()
	{
		DictionaryWriter::CDictionary dictionary(English);
		dictionary.SetIdentity(u"main");
		dictionary.Lexemes.Add({.Lemma = u"word"});
		dictionary.Write(path);
		sound = ReadAll(path);
		store.SetDictionaryPath(English, path);
	}
	~CDamagedDictionary() override
	{
		// The store outlives the fixture, and a path left in it would name a deleted file. The
		// user path is cleared for every test, though only one sets it.
		store.SetDictionaryPath(English, u"");
		store.SetUserDictionaryPath(English, u"");
		TempFile::Delete(path);
	}

	// The file with some of its bytes replaced.
	template <class T>
	std::string With(int offset, T value) const
	{
		// The change is made in a copy, so sound stays whole for the next one. The type of value
		// decides how many bytes are replaced: four for an int, one for With<char>. The offset
		// plus that size must lie within the file.
		std::string bytes = sound;
		std::memcpy(bytes.data() + offset, &value, sizeof(value));
		return bytes;
	}

	// Returns an empty string when the dictionary opens, otherwise the text that FailureOf makes
	// of the error.
	std::string FailureToOpen(std::string_view bytes)
	{
		WriteAll(path, bytes);
		std::string failure = FailureOf([] { GetSemanticDictionary(English); });
		// This holds after a success too: the lambda drops the dictionary it gets, and the store
		// must not keep it by itself.
		EXPECT_EQ(store.FindDictionary(English), nullptr);
		EXPECT_EQ(ReadAll(u"/proc/self/maps").find(Utf8Str(path)), std::string::npos) << "something stays mapped";
		return failure;
	}
	std::string Expected(CError error) const { return std::string(error.MessageId()) + " " + Utf8Str(path); }

	ISenseStore& store = ISenseStore::Instance();
	const CUnicodeString path = TempFile::New(u"dictionary", u"bin");
	std::string sound;
};

TEST_F(CDamagedDictionary, IsRefusedAtEveryLength)
{
	// Lengths within the table are sampled 8191 bytes apart; from the first sample that is no
	// longer below the table size less 8, every length is tried. ASSERT stops at the first wrong
	// one instead of reporting thousands.
	for (std::size_t length = 0; length < sound.size(); length += length < CSectionTable::Size - 8 ? 8191 : 1) {
		ASSERT_EQ(FailureToOpen(sound.substr(0, length)), Expected(ERR_DKT_BAD_DICTIONARY)) << length;
		ASSERT_FALSE(CheckDictionaryIntegrity(English)) << length;
	}
	// The whole file must open, which shows that the refusals above came from the length alone.
	EXPECT_EQ(FailureToOpen(sound), "");
	EXPECT_TRUE(CheckDictionaryIntegrity(English));
}

TEST_F(CDamagedDictionary, IsRefusedForWhatItsHeadersSay)
{
	EXPECT_EQ(FailureToOpen(With(0, 13115)), Expected(ERR_BAD_ARCHIVE_VERSION));
	EXPECT_EQ(FailureToOpen(With(4, 2)), Expected(ERR_BAD_ARCHIVE_VERSION));
	// An entry begins with its size, so the value written at the start of Entries makes the first
	// section four bytes shorter than what follows the table.
	const auto oneWordShort = static_cast<std::int32_t>(sound.size()) - HeaderBegin - 4;
	EXPECT_EQ(FailureToOpen(With(offsetof(CSectionTable, Entries), oneWordShort)), Expected(ERR_DKT_BAD_DICTIONARY));
	EXPECT_EQ(FailureToOpen(With(12, 0x7FFF0000)), Expected(ERR_DKT_BAD_DICTIONARY));
	EXPECT_EQ(FailureToOpen(With(HeaderBegin, 0x1112)), Expected(ERR_DKT_BAD_DICTIONARY));
	EXPECT_EQ(FailureToOpen(With(HeaderBegin + 4, 345)), Expected(ERR_DKT_BAD_DICTIONARY_VERSION));

	WriteAll(path, With<std::uint16_t>(HeaderBegin + offsetof(CMainHeader, Language), 1049));
	// A header with another language is expected to raise CInternalException, while FailureOf is
	// made for CCheckException, so this doesn't go through FailureToOpen.
	EXPECT_THROW(GetSemanticDictionary(English), CInternalException);
	EXPECT_EQ(store.FindDictionary(English), nullptr);
}

TEST_F(CDamagedDictionary, IsKnownByItsDigest)
{
	for (const std::size_t offset :
	     {HeaderBegin + 20, HeaderBegin + 460, HeaderBegin + 500, static_cast<int>(sound.size()) - 1}) {
		// Adding one gives a different byte whatever was there before.
		WriteAll(path, With<char>(static_cast<int>(offset), sound[offset] + 1));
		EXPECT_FALSE(CheckDictionaryIntegrity(English)) << offset;
	}
	// The size comes from the file itself, so negative, zero, too small and huge values must all
	// end in a plain false.
	for (const std::int32_t digestedSize : {-1, 0, 472, 0x7FFFFFFF}) {
		WriteAll(path, With(HeaderBegin + offsetof(CMainHeader, DigestedSize), digestedSize));
		EXPECT_FALSE(CheckDictionaryIntegrity(English)) << digestedSize;
	}
	store.SetDictionaryPath(English, u"/no/such/file");
	EXPECT_FALSE(CheckDictionaryIntegrity(English));
}

TEST_F(CDamagedDictionary, TakesOnlyAUserDictionaryMadeForIt)
{
	CContainerFile file;
	CUserDictionaryHeader header;
	// The header and the file are captured by reference and keep their state between calls. Each
	// call adds the header once more at the same offset, and Save writes the parts in order, so
	// the latest one stays. The identities have equal length, so each replaces the one before
	// completely.
	const auto failureWithUserDictionary = [&](std::u16string_view identity) {
		std::ranges::copy(identity, header.MainIdentity);
		file.AddSection(0, HeaderBegin, 4000);
		file.Write(HeaderBegin, header);
		store.SetUserDictionaryPath(English, file.Save());
		return FailureToOpen(sound);
	};
	const std::string paths = Utf8Str(file.Path()) + " " + Utf8Str(path);
	EXPECT_EQ(failureWithUserDictionary(u"maim"), "ERR_DKT_DIFFERENT_SEMANTIC_DICTIONARY " + paths);
	EXPECT_EQ(failureWithUserDictionary(u"main"), "");
	header.Version = 9;
	EXPECT_EQ(failureWithUserDictionary(u"main"), "ERR_DKT_BAD_DICTIONARY_VERSION " + Utf8Str(file.Path()));
	// The section still claims 4000 bytes, but the file now ends 247 bytes after the table. Saving
	// directly matters here, as the lambda would call AddSection and make the file long again.
	file.CutTo(HeaderBegin + 247);
	store.SetUserDictionaryPath(English, file.Save());
	EXPECT_EQ(FailureToOpen(sound), "ERR_DKT_BAD_DICTIONARY " + Utf8Str(file.Path()));
}

TEST_F(CDamagedDictionary, DiffersFromItsCopy)
{
	// Used for its temporary path and for deleting the file at the end; the contents come from
	// sound.
	const CContainerFile copy;
	WriteAll(copy.Path(), sound);
	EXPECT_TRUE(AreSameDictionaryFiles(path, copy.Path()));
	// The same file spelled in another way: an absolute path after "/tmp/.." leads back to itself.
	EXPECT_TRUE(AreSameDictionaryFiles(path, Format(u"/tmp/..%0", {path})));
	WriteAll(path, With<char>(static_cast<int>(sound.size()) - 1, 77));
	EXPECT_FALSE(AreSameDictionaryFiles(path, copy.Path()));
	// The common part is equal here, and just the length differs.
	WriteAll(path, sound + "!");
	EXPECT_FALSE(AreSameDictionaryFiles(path, copy.Path()));
	EXPECT_FALSE(AreSameDictionaryFiles(path, u"/no/such/file"));
}

} // namespace
