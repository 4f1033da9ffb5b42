/*
 * Checks an adapter that presents part of a file as a file of its own. The fixture leaves the file
 * at byte 100 and Attach takes that as the start, so position p of the section is byte 100 + p of
 * the file. A section knows its length from Attach, from a read that comes up short, or from the
 * end of the file.
 */
#include "dictionary/file/FileSectionAdapter.h"

namespace {

// 1000 bytes that say where they are; sections begin at byte 100.
class CFileSection : public testing::Test {
protected:
	CFileSection()
	{
		// One byte of i is written, so the values wrap after 255; the single-byte reads below stay
		// at 199 or less.
		for (int i = 0; i < 1000; ++i)
			file.Write(&i, 1);
		file.Seek(100, TSeekFrom::Begin);
	}

	int readByte()
	{
		std::uint8_t byte;
		return section.Read(&byte, 1) == 1 ? byte : -1;
	}

	CMemoryFile file;
	CFileSectionAdapter section;
	char buffer[4096];
};

TEST_F(CFileSection, EndsWhereItsLengthSays)
{
	section.Attach(file, 100);
	EXPECT_EQ(section.Read(buffer, sizeof(buffer)), 100);
	EXPECT_EQ(section.Read(buffer, sizeof(buffer)), 0);
	EXPECT_EQ(section.Seek(-1, TSeekFrom::End), 99);
	EXPECT_EQ(readByte(), 199);
	EXPECT_EQ(section.Seek(-50, TSeekFrom::Current), 50);
	EXPECT_EQ(readByte(), 150);
	// A seek beyond the end succeeds and the read there finds nothing, while a refused seek leaves
	// the position alone.
	EXPECT_EQ(section.Seek(150, TSeekFrom::Begin), 150);
	EXPECT_EQ(readByte(), -1);
	EXPECT_THROW(section.Seek(-1, TSeekFrom::Begin), CFileException);
	EXPECT_EQ(section.GetPosition(), 150);
}

TEST_F(CFileSection, EndsWithAFileThatIsTooShort)
{
	section.Attach(file, 5000);
	EXPECT_EQ(section.GetLength(), 5000);
	// Of the 5000 bytes promised, 1000 - 100 = 900 exist, and the short read corrects the length.
	EXPECT_EQ(section.Read(buffer, sizeof(buffer)), 900);
	EXPECT_EQ(section.GetLength(), 900);
}

TEST_F(CFileSection, OfUnknownLengthReachesToTheEnd)
{
	section.Attach(file);
	EXPECT_EQ(section.GetLength(), 900);
	EXPECT_EQ(section.Seek(-900, TSeekFrom::End), 0);
	EXPECT_EQ(readByte(), 100);
}

TEST_F(CFileSection, MustBeAttachedOnce)
{
	EXPECT_THROW(section.GetLength(), CInternalException);
	EXPECT_TRUE(section.GetFileName().empty());
	EXPECT_THROW(section.Attach(file, -2), CInternalException);
	section.Attach(file, 100);
	EXPECT_THROW(section.Attach(file, 100), CInternalException);
	section.Close();
	section.Attach(file, 100);
}

} // namespace
