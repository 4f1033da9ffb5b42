/*
 * Writes texts through an archive into a compressed stream, reads them back, and checks that
 * shortened or altered streams are refused. The stream starts after four bytes of other content,
 * so each reader first seeks to 4.
 */
#include "modules/compression/ZlibFile.h"

namespace {

constexpr int TextCount = 3000;

// The multiplication scatters the numbers so that neighbouring texts differ, while each text can
// still be computed again when reading.
CUnicodeString textOf(int number) { return Format(u"text %0 of a long archive", {UnicodeStr(number * 7919 % 100003)}); }

std::vector<std::byte> writeTexts(int count)
{
	CMemoryBlobFile file;
	file.Write("head", 4); // a stream may begin in the middle of a file
	Zlib::CZlibFile compressed(file, TArchiveDirection::Storing);
	CArchive archive(compressed, TArchiveDirection::Storing);
	for (int number = 0; number < count; ++number)
		archive.WriteString(textOf(number));
	// The archive goes first, as its buffer must reach the compressed stream before that stream is
	// ended.
	archive.Close();
	compressed.Close();
	return file.Blob()->Bytes;
}

void readTexts(std::vector<std::byte> bytes, int count)
{
	CMemoryBlobFile file(MakeObject<CMemoryBlob>(std::move(bytes)));
	file.Seek(4, TSeekFrom::Begin);
	Zlib::CZlibFile compressed(file, TArchiveDirection::Loading);
	CArchive archive(compressed, TArchiveDirection::Loading);
	for (int number = 0; number < count; ++number)
		ASSERT_EQ(archive.ReadString(), textOf(number));
	EXPECT_EQ(archive.GetPosition(), compressed.GetLength());
	// After the last text nothing may be left, so even one more byte is too much to ask.
	EXPECT_THROW(archive.ReadBool(), CCheckException);
}

// Reads to the end because damage may show only late in the stream. Any other check error counts
// as not refused.
bool isRefused(std::vector<std::byte> bytes)
{
	CMemoryBlobFile file(MakeObject<CMemoryBlob>(std::move(bytes)));
	file.Seek(4, TSeekFrom::Begin);
	try {
		Zlib::CZlibFile compressed(file, TArchiveDirection::Loading);
		char data[1000];
		while (compressed.Read(data, sizeof(data)) > 0)
			continue;
	} catch (const CCheckException& exception) {
		return exception.Error() == ERR_BAD_ARCHIVE;
	}
	return false;
}

TEST(ZlibFile, GivesBackWhatWasWritten)
{
	for (int count : {0, 1, TextCount})
		readTexts(writeTexts(count), count);
	EXPECT_LT(writeTexts(TextCount).size(), TextCount * 10u);
}

TEST(ZlibFile, RefusesStreamsThatAreCutOrDamaged)
{
	const std::vector<std::byte> whole = writeTexts(TextCount);
	EXPECT_FALSE(isRefused(whole));
	// Tries each length up to 100 bytes, then every 97th to save time.
	for (std::size_t size = 4; size < whole.size(); size += size < 100 ? 1 : 97)
		EXPECT_TRUE(isRefused({whole.begin(), whole.begin() + size})) << size;
	// Inverts one byte at a time, every 101st and then each one near the end of the stream.
	for (std::size_t place = 4; place<whole.size(); place += place + 100> whole.size() ? 1 : 101) {
		std::vector<std::byte> damaged = whole;
		damaged[place] = ~damaged[place];
		EXPECT_TRUE(isRefused(damaged)) << place;
	}
}

} // namespace
