/*
 * Checks that archives give back what was stored and refuse bytes that make no sense. One
 * function, serialize, both writes and reads the same sequence of values, depending on the
 * direction of the archive. The helper write turns a storing function into bytes, and errorOf
 * loads such bytes and reports the error that came up. The tests combine the two with whole,
 * shortened and wrong data, and with small buffers that make values cross the buffer's border.
 */
#include "base/ObjectRegistry.h"

namespace {

// The values lie around 2^7 and 2^14 and at both ends of the 32-bit range, where an encoding of
// varying length is likeliest to go wrong.
constexpr std::int32_t numbers[] = {0, -1, 1, 126, 127, 128, 16382, 16383, 20002, INT32_MAX, INT32_MIN, -2};

class CStoredNumber : public virtual IObject {
public:
	std::int32_t Number = 0;

	void Serialize(CArchive& archive) override { archive.SerializeInt32(Number); }
};
const CClassRegistration<CStoredNumber> registration(u"Tests.StoredNumber");

// Writes or reads one value of every kind.
void serialize(CArchive& archive)
{
	// When loading, each variable starts with a value other than the expected one wherever it can,
	// so the checks show that something was really read. The order of calls is the format: both
	// directions run through the same lines.
	EXPECT_EQ(archive.SerializeVersion(20002, 20000), 20002);
	for (std::int32_t expected : numbers) {
		std::int32_t number = archive.IsStoring() ? expected : 0;
		archive.SerializeSmallValue(number);
		EXPECT_EQ(number, expected);
		archive.SerializeInt32(number);
		EXPECT_EQ(number, expected);
	}
	// One word occurs twice, so SerializeUniqueString also meets a text that it has handled
	// before.
	for (std::u16string_view expected : {u"", u"слово", u"a longer text that does not fit the buffer", u"слово"}) {
		CUnicodeString text(archive.IsStoring() ? expected : u"");
		archive.SerializeString(text);
		EXPECT_EQ(text, expected);
		archive.SerializeUniqueString(text);
		EXPECT_EQ(text, expected);
	}
	bool isTrue = archive.IsStoring();
	archive.SerializeBool(isTrue);
	EXPECT_TRUE(isTrue);
	if (archive.IsStoring()) {
		const CPtr<CStoredNumber> object = MakeObject<CStoredNumber>();
		object->Number = 17;
		archive.WriteObject(object.Get());
		archive.WriteObject(nullptr);
		// The helper write closes the archive once more after this, so a second Close has to be
		// harmless.
		archive.Close();
	} else {
		const CPtr<IObject> object = archive.ReadObject();
		EXPECT_EQ(dynamic_cast<CStoredNumber&>(*object).Number, 17);
		EXPECT_FALSE(archive.ReadObject());
	}
}

// The archive is closed before the bytes are taken, since what is still in its buffer would be
// missing from the blob.
std::vector<std::byte> write(void (*store)(CArchive&), int bufferSize = 4096)
{
	CMemoryBlobFile file;
	CArchive archive(file, TArchiveDirection::Storing, bufferSize);
	store(archive);
	archive.Close();
	return file.Blob()->Bytes;
}

// Returns the error of a CCheckException, or nothing if the load went through; other exceptions
// pass on to the test. The buffer of 16 bytes makes longer texts span several fills.
template <class TLoad>
std::optional<CError> errorOf(std::vector<std::byte> bytes, TLoad load)
{
	CMemoryBlobFile file(MakeObject<CMemoryBlob>(std::move(bytes)));
	CArchive archive(file, TArchiveDirection::Loading, 16);
	try {
		load(archive);
	} catch (const CCheckException& exception) {
		EXPECT_EQ(exception.Parameter(0), u"memory");
		return exception.Error();
	}
	return {};
}

TEST(Archive, GivesBackWhatWasStored)
{
	// The buffer size must not show in the result: bytes written through 1 or 7 bytes of buffer
	// equal those written through 4096.
	for (int bufferSize : {1, 7, 4096}) {
		const std::vector<std::byte> bytes = write(serialize, bufferSize);
		EXPECT_EQ(bytes, write(serialize));
		EXPECT_FALSE(errorOf(bytes, serialize));
	}
	EXPECT_EQ(write([](CArchive& archive) { archive.WriteSmallValue(-1); }).size(), 1u);
	EXPECT_EQ(write([](CArchive& archive) { archive.WriteSmallValue(100); }).size(), 1u);
}

TEST(Archive, CutAnywhereIsABadArchive)
{
	const std::vector<std::byte> whole = write(serialize);
	// Runs through every proper prefix, from no bytes to all but the last one. Each must end in
	// the same error.
	for (std::size_t size = 0; size < whole.size(); ++size) {
		SCOPED_TRACE(size);
		EXPECT_EQ(errorOf({whole.begin(), whole.begin() + size}, serialize), ERR_BAD_ARCHIVE);
	}
}

TEST(Archive, HostileValuesAreRefusedBeforeTheyAreBelieved)
{
	// Store writes something that Load cannot accept. For example, the text of ten units begins
	// with a count of 10, above the limit of 4 given to ReadCount, and versions 4 and 0 lie on
	// either side of the accepted range from 1 to 3.
	const struct {
		void (*Store)(CArchive&);
		void (*Load)(CArchive&);
		CError Expected;
	} cases[] = {
		{[](CArchive& archive) { archive.WriteSmallValue(INT32_MAX); }, [](CArchive& archive) { archive.ReadString(); },
	     ERR_BAD_ARCHIVE},
		{[](CArchive& archive) { archive.WriteSmallValue(-5); }, [](CArchive& archive) { archive.ReadCount(); },
	     ERR_BAD_ARCHIVE},
		{[](CArchive& archive) { archive.WriteString(u"ten units!"); }, [](CArchive& archive) { archive.ReadCount(4); },
	     ERR_BAD_ARCHIVE},
		{[](CArchive& archive) { archive.WriteSmallValue(1); }, [](CArchive& archive) { archive.ReadUniqueString(); },
	     ERR_BAD_ARCHIVE},
		{[](CArchive& archive) { archive.WriteValue<std::uint8_t>(2); }, [](CArchive& archive) { archive.ReadBool(); },
	     ERR_BAD_ARCHIVE},
		{[](CArchive& archive) { archive.WriteValue<std::uint64_t>(UINT64_MAX); },
	     [](CArchive& archive) { archive.ReadSmallValue(); }, ERR_BAD_ARCHIVE},
		{[](CArchive& archive) { archive.SerializeVersion(4); },
	     [](CArchive& archive) { archive.SerializeVersion(3, 1); }, ERR_BAD_ARCHIVE_VERSION},
		{[](CArchive& archive) { archive.SerializeVersion(0); },
	     [](CArchive& archive) { archive.SerializeVersion(3, 1); }, ERR_BAD_ARCHIVE_VERSION},
	};
	for (const auto& test : cases)
		EXPECT_EQ(errorOf(write(test.Store), test.Load), test.Expected);
}

TEST(Archive, SeeksInBothDirections)
{
	CMemoryBlobFile file;
	CArchive storing(file, TArchiveDirection::Storing, 8);
	// Holds the place of a number known only later. Going back to fill it in must work although
	// the text has already run past the 8 bytes of buffer, and closing there must not cut off the
	// text.
	storing.WriteValue(0);
	storing.WriteString(u"content");
	const std::int64_t end = storing.GetPosition();
	storing.Seek(0);
	storing.WriteValue(static_cast<std::int32_t>(end));
	storing.Close();

	// The second archive starts at the file's current position, which the first one left
	// elsewhere.
	file.Seek(0, TSeekFrom::Begin);
	CArchive loading(file, TArchiveDirection::Loading, 8);
	EXPECT_EQ(loading.ReadValue<std::int32_t>(), end);
	EXPECT_EQ(loading.ReadString(), u"content");
	EXPECT_EQ(loading.GetPosition(), end);
	loading.Seek(4);
	EXPECT_EQ(loading.ReadString(), u"content");
}

} // namespace
