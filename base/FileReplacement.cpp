/*
 * Writes to a new file with a unique name beside the target and renames it over the target on
 * Close. Without a successful Close, the destructor deletes the new file and the old one remains.
 * An empty newPath means that the target itself is being written, or that the rename is done.
 */
#include "base/FileReplacement.h"

#include "base/Guid.h"
#include "base/Path.h"

#include <cerrno>
#include <cstdio>
#include <filesystem>

namespace Brindle {

namespace fs = std::filesystem;

// A link stays, and leads to the new file.
static std::string findFile(std::u16string_view path)
{
	std::error_code isNew;
	const fs::path target = fs::canonical(NativePath(path), isNew);
	return isNew ? NativePath(path) : target.native();
}

CFileReplacement::CFileReplacement(std::u16string_view fileName) : path(findFile(fileName))
{
	std::error_code unreadable;
	const fs::file_status old = fs::status(path, unreadable);
	if (fs::exists(old) && !fs::is_regular_file(old)) {
		Open(fileName, TFileMode::Create);
		return;
	}
	std::string name = path + Utf8Str(CreateGuidText());
	try {
		Open(UnicodeStr(name), TFileMode::Create);
	} catch (const CFileException& exception) {
		if (exception.Failure() != TFileFailure::AccessDenied)
			throw;
		Open(fileName, TFileMode::Create); // a file may be writable in a folder that isn't
		return;
	}
	// Set only once the file is open, so that nothing else is ever renamed or removed.
	newPath = std::move(name);
	if (fs::exists(old))
		fs::permissions(newPath, old.permissions(), unreadable);
}

CFileReplacement::~CFileReplacement()
{
	if (!newPath.empty())
		std::remove(newPath.c_str());
}

void CFileReplacement::Close()
{
	// A failure here skips the rename, so half-written content never takes the old file's name.
	CFile::Close();
	if (!newPath.empty() && std::rename(newPath.c_str(), path.c_str()) != 0)
		throw CFileException::FromSystem(errno, UnicodeStr(path));
	newPath.clear();
}

} // namespace Brindle
