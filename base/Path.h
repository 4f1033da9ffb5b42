#pragma once

#include "base/UnicodeString.h"

#include <string>

namespace Brindle {

enum class TPathType { Relative, Absolute };

CUnicodeString GetBinariesDir(); // of the modules
CUnicodeString GetEXEDir();      // of the host program
// Data that an installation keeps for every program lies in folders beside the modules. Without such a folder the
// default one is the answer.
bool HasSharedFilesFolder(std::u16string_view name);
CUnicodeString GetSharedFilesFolder(std::u16string_view name, std::u16string_view defaultFolder);

TPathType GetPathType(std::u16string_view path);
// The path itself when it is absolute, else the path below the folder.
CUnicodeString MergePath(std::u16string_view folder, std::u16string_view path);
CUnicodeString GetFolder(std::u16string_view path); // in which the file lies; empty for a bare name
CUnicodeString BuildModuleFileName(std::u16string_view baseName); // "text" gives "libtext.so"
bool CheckName(std::u16string_view fileName);                     // could a file have this name?
bool FileExists(std::u16string_view path);
bool IsSameFile(std::u16string_view first, std::u16string_view second); // one file under two paths?
// The path as the operating system takes it; a file exception when no file can have it.
std::string NativePath(std::u16string_view path);

namespace TempFile {
CUnicodeString New(std::u16string_view prefix, std::u16string_view extension); // creates the file, empty
void Delete(std::u16string_view name);
} // namespace TempFile

} // namespace Brindle
