#pragma once

#include "base/Archive.h"
#include "base/TemporaryFile.h"

// Copies a whole file into a storing archive, or out of a loading one; false if there were no bytes. No path and a file
// that does not exist are stored like an empty file, for which none is created.
bool SerializeFileIntoArchive(CArchive& archive, std::u16string_view path);
// The file that comes next in a loading archive; none if there were no bytes.
std::unique_ptr<CTemporaryFile> ReadFileFromArchive(CArchive& archive);
