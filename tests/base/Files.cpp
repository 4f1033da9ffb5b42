/*
 * Exercises files on disk and in memory, replacement of files, mappings, ini files and paths,
 * mostly against real temporary files. CTemporaryFile supplies a file with given content and
 * removes it afterwards, and failureOf turns a file exception into a value that can be compared.
 * Several tests rely on a Unix system, with /dev/full, symbolic links and permissions.
 */
#include "base/FileMapping.h"
#include "base/FileReplacement.h"
#include "base/Guid.h"
#include "base/IniFile.h"
#include "base/ObjectRegistry.h"
#include "base/Path.h"

#include <filesystem>
#include <sys/resource.h>

namespace {

// Owns a file on disk for as long as it lives. The constructor closes the file after writing, so
// tests can open it by Name on their own.
class CTemporaryFile {
public:
	const CUnicodeString Name = TempFile::New(u"файл-", u"tmp");

	explicit CTemporaryFile(std::string_view content = {})
	{
		CFile file(Name, TFileMode::Create);
		file.Write(content.data(), static_cast<int>(content.size()));
		file.Close();
	}
	~CTemporaryFile() { TempFile::Delete(Name); }

	CArray<CUnicodeString> Lines() const { return ReadText(Name); }
};

// Returns nothing if the action succeeds. Only file exceptions are turned into a result; others
// reach the test and fail it.
template <class TAction>
std::optional<TFileFailure> failureOf(TAction action)
{
	try {
		action();
	} catch (const CFileException& exception) {
		return exception.Failure();
	}
	return {};
}

TEST(File, ReportsWhatFailed)
{
	const CTemporaryFile temporary("0123456789");
	EXPECT_EQ(failureOf([] { CFile(u"/no/such/file", TFileMode::Read); }), TFileFailure::NotFound);
	EXPECT_EQ(failureOf([] { CFile(u"/no/such/file", TFileMode::ReadWrite); }), TFileFailure::NotFound);
	EXPECT_EQ(failureOf([] { CFile(u"", TFileMode::Read); }), TFileFailure::NotFound);
	// The name of an existing file followed by a zero character and an x. A system call would stop
	// at the zero and open the existing file, so such a name has to be refused beforehand.
	EXPECT_EQ(failureOf([&] { CFile(temporary.Name + std::u16string_view(u"\0x", 2), TFileMode::Read); }),
	          TFileFailure::NotFound);
	// Every write to /dev/full fails as if the disk had no space left.
	EXPECT_EQ(failureOf([] { CFile(u"/dev/full", TFileMode::ReadWrite).Write("x", 1); }), TFileFailure::DiskFull);

	CFile file(temporary.Name, TFileMode::ReadWrite);
	EXPECT_EQ(failureOf([&] { file.Seek(-1, TSeekFrom::Begin); }), TFileFailure::BadSeek);
	// Two before the end of 10 bytes is position 8, so a request for 10 bytes yields the 2 that
	// remain.
	EXPECT_EQ(file.Seek(-2, TSeekFrom::End), 8);
	char bytes[10];
	EXPECT_EQ(file.Read(bytes, 10), 2);
	file.SetLength(3);
	EXPECT_EQ(file.GetLength(), 3);
}

TEST(File, BlobsGrowAndShrinkLikeFiles)
{
	CMemoryBlobFile file;
	// Seeking past the end is allowed, and the write fills the gap with zeros: 3 zeros and 2
	// letters make 5 bytes.
	file.Seek(3, TSeekFrom::Begin);
	file.Write("ab", 2);
	EXPECT_EQ(file.GetLength(), 5);
	EXPECT_EQ(file.Seek(-5, TSeekFrom::Current), 0);
	char bytes[10];
	EXPECT_EQ(file.Read(bytes, 10), 5);
	EXPECT_EQ(std::string_view(bytes, 5), std::string_view("\0\0\0ab", 5));
	// The position is still 5, now behind the end, so reading gives nothing instead of failing.
	file.SetLength(1);
	EXPECT_EQ(file.Read(bytes, 10), 0);
	EXPECT_EQ(failureOf([&] { file.Seek(-2, TSeekFrom::End); }), TFileFailure::BadSeek);
}

TEST(FileReplacement, TakesThePlaceOfTheOldFileWhenItIsComplete)
{
	const std::filesystem::path folder = std::filesystem::temp_directory_path() / Utf8Str(CreateGuidText());
	std::filesystem::create_directory(folder);
	const auto pathOf = [&](const char* name) { return UnicodeStr((folder / name).native()); };
	// Without Close the replacement is destroyed unfinished, and the old file must remain as it
	// was.
	const auto write = [](std::u16string_view path, std::string_view content, bool isComplete) {
		CFileReplacement file(path);
		file.Write(content.data(), static_cast<int>(content.size()));
		if (isComplete)
			file.Close();
	};
	write(pathOf("file"), "old", true);
	// These permissions are set on purpose, to see that the new file takes them over from the old
	// one.
	std::filesystem::permissions(folder / "file", std::filesystem::perms::owner_all);
	// The link is relative and resolves inside the folder. Writing through it must replace its
	// target and leave the link itself in place.
	std::filesystem::create_symlink("file", folder / "link");
	for (const char* const name : {"file", "link"}) {
		write(pathOf(name), "part", false);
		EXPECT_EQ(ReadText(pathOf("file")).at(0), u"old");
	}
	write(pathOf("link"), "new", true);
	EXPECT_EQ(ReadText(pathOf("file")).at(0), u"new");
	EXPECT_TRUE(std::filesystem::is_symlink(folder / "link"));
	EXPECT_EQ(std::filesystem::status(folder / "file").permissions(), std::filesystem::perms::owner_all);
	// The two entries are the file and the link, so neither finished nor abandoned replacements
	// leave a temporary file.
	EXPECT_EQ(std::distance(std::filesystem::directory_iterator(folder), {}), 2) << "nothing else is left";
	EXPECT_EQ(failureOf([&] { write(u"/dev/full", "x", true); }), TFileFailure::DiskFull);
	std::filesystem::remove_all(folder);
}

TEST(File, TextsInAnyEncodingAreLines)
{
	// The same three lines in UTF-8 without and with a byte order mark, and in UTF-16 of both byte
	// orders. The UTF-16 texts need explicit lengths because they contain zero bytes. A line break
	// at the very end does not add an empty line.
	for (std::string_view content :
	     {std::string_view("я\r\n\nb"), std::string_view("\xEF\xBB\xBFя\n\nb\n"),
	      std::string_view("\xFF\xFE\x4F\x04\r\0\n\0\n\0b\0", 12), std::string_view("\xFE\xFF\x04\x4F\0\n\0\n\0b", 10)})
		EXPECT_EQ(CTemporaryFile(content).Lines(), (CArray<CUnicodeString>{u"я", u"", u"b"}));
}

TEST(FileMapping, ViewsLieInTheirPlacesAndInsideTheFile)
{
	constexpr std::size_t gibibyte = std::size_t{1} << 30;
	const CAddressSpace space(2 * gibibyte, gibibyte);
	const CTemporaryFile temporary(std::string(10000, 'a') + 'z');
	CFileMapping mapping(temporary.Name);
	const std::byte* const first = mapping.MapView(0, 10001);
	// The view begins at 4096 and has 10001 - 4096 = 5905 bytes, so its last byte, at 5904, is the
	// final z of the file. It has to lie exactly at the requested address.
	const std::byte* const second = mapping.MapView(4096, 5905, space.GetBegin() + gibibyte);
	EXPECT_EQ(reinterpret_cast<std::uintptr_t>(second) % gibibyte, 0u);
	EXPECT_EQ(second, space.GetBegin() + gibibyte);
	EXPECT_EQ(first[10000], std::byte{'z'});
	EXPECT_EQ(second[5904], std::byte{'z'});

	// One byte too long, a start behind the end, and a size that would overflow if it were added
	// to the offset.
	EXPECT_EQ(failureOf([&] { mapping.MapView(0, 10002); }), TFileFailure::BadSeek);
	EXPECT_EQ(failureOf([&] { mapping.MapView(12288, 1); }), TFileFailure::BadSeek);
	EXPECT_EQ(failureOf([&] { mapping.MapView(4096, INT64_MAX); }), TFileFailure::BadSeek);
	CFile(temporary.Name, TFileMode::ReadWrite).SetLength(5000); // behind the mapping's back
	// The range was valid when the mapping was opened, so the length has to be checked anew for
	// each view.
	EXPECT_EQ(failureOf([&] { mapping.MapView(0, 10001); }), TFileFailure::BadSeek);
	EXPECT_EQ(failureOf([&] { CFileMapping(u"/no/such/file"); }), TFileFailure::NotFound);
	const CTemporaryFile empty;
	EXPECT_EQ(failureOf([&] { CFileMapping(empty.Name).MapView(0, 1); }), TFileFailure::BadSeek);
}

TEST(IniFile, KeepsOrderAndIgnoresCase)
{
	const CTemporaryFile temporary("; settings\n[ First ]\n Key = a = b \nother=\n\n[Second]\nkey=2\n");
	{
		CIniFile file(temporary.Name);
		EXPECT_EQ(file.GetValue(u"first", u"KEY"), u"a = b");
		EXPECT_TRUE(file.HasValue(u"First", u"Other"));
		EXPECT_EQ(file.GetValue(u"Second", u"other", u"none"), u"none");
		// The entry is found regardless of case, but keeps its place and the spelling of its first
		// appearance, Key.
		file.SetValue(u"FIRST", u"key", u"новое");
		file.SetValue(u"Third", u"a", u"1");
		file.SetValue(u"Second", u"b", u"3");
		file.DeleteValue(u"second", u"key");
		// Written out, the line break in this value would start a new section, so it is refused
		// and the earlier value 1 stays.
		EXPECT_THROW(file.SetValue(u"Third", u"a", u"1\n[x]"), CInternalException);
		file.Save();
	}
	// The comment, the blank lines and the spaces around names are not written back, and the new
	// section comes last.
	EXPECT_EQ(temporary.Lines(),
	          (CArray<CUnicodeString>{u"[First]", u"Key=новое", u"other=", u"[Second]", u"b=3", u"[Third]", u"a=1"}));
	// A file that does not exist counts as one without values.
	EXPECT_FALSE(CIniFile(u"/no/such/file").HasValue(u"First", u"Key"));
	for (std::string_view bad : {"[a]\nno value\n", "key=before any section\n"})
		EXPECT_THROW(CIniFile(CTemporaryFile(bad).Name), CCheckException);
}

TEST(Path, FoldersAndNames)
{
	EXPECT_EQ(MergePath(u"/a", u"b/c"), u"/a/b/c");
	EXPECT_EQ(MergePath(u"/a/", u"b"), u"/a/b");
	EXPECT_EQ(MergePath(u"/a", u"/b"), u"/b");
	EXPECT_EQ(MergePath(u"", u"b"), u"b");
	// Both checks need the built module and the test program to lie where the path functions look
	// for them.
	EXPECT_TRUE(FileExists(MergePath(GetBinariesDir(), BuildModuleFileName(u"Brindle"))));
	EXPECT_TRUE(FileExists(MergePath(GetEXEDir(), u"test_base")));
}

} // namespace
