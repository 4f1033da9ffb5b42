#include "base/Path.h"

#include "base/Error.h"

#include <cerrno>
#include <dlfcn.h>
#include <filesystem>
#include <unistd.h>

namespace Brindle {

static CUnicodeString folderOf(const std::filesystem::path& file) { return UnicodeStr(file.parent_path().native()); }

CUnicodeString GetBinariesDir()
{
	Dl_info library;
	Verify(dladdr(reinterpret_cast<void*>(&GetBinariesDir), &library) != 0, "the library does not know its own file");
	return folderOf(std::filesystem::absolute(library.dli_fname));
}

CUnicodeString GetEXEDir() { return folderOf(std::filesystem::read_symlink("/proc/self/exe")); }

bool HasSharedFilesFolder(std::u16string_view name) { return FileExists(MergePath(GetBinariesDir(), name)); }

CUnicodeString GetSharedFilesFolder(std::u16string_view name, std::u16string_view defaultFolder)
{
	return HasSharedFilesFolder(name) ? MergePath(GetBinariesDir(), name) : CUnicodeString(defaultFolder);
}

TPathType GetPathType(std::u16string_view path)
{
	return path.starts_with(u'/') ? TPathType::Absolute : TPathType::Relative;
}

CUnicodeString MergePath(std::u16string_view folder, std::u16string_view path)
{
	if (folder.empty() || GetPathType(path) == TPathType::Absolute)
		return CUnicodeString(path);
	CUnicodeString result(folder);
	if (!folder.ends_with(u'/'))
		result.push_back(u'/');
	result.append(path);
	return result;
}

CUnicodeString GetFolder(std::u16string_view path) { return folderOf(Utf8Str(path)); }

CUnicodeString BuildModuleFileName(std::u16string_view baseName) { return Format(u"lib%0.so", {baseName}); }

bool CheckName(std::u16string_view fileName)
{
	return !fileName.empty() && !fileName.ends_with(u'/') && fileName.find(u'\0') == std::u16string_view::npos;
}

std::string NativePath(std::u16string_view path)
{
	if (!CheckName(path))
		throw CFileException(TFileFailure::NotFound, path);
	return Utf8Str(path);
}

bool FileExists(std::u16string_view path) { return CheckName(path) && access(Utf8Str(path).c_str(), F_OK) == 0; }

bool IsSameFile(std::u16string_view first, std::u16string_view second)
{
	std::error_code unreadable;
	return CheckName(first) && CheckName(second) &&
	       std::filesystem::equivalent(Utf8Str(first), Utf8Str(second), unreadable);
}

void TempFile::Delete(std::u16string_view name)
{
	if (unlink(NativePath(name).c_str()) < 0)
		throw CFileException::FromSystem(errno, name);
}

} // namespace Brindle
