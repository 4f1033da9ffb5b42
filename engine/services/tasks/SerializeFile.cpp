/*
 * Stores a file as a 32-bit length and its bytes, and restores it under a given path or as a
 * temporary file. Length zero stands for no path, no file and an empty file alike, so a reader
 * can't tell these apart.
 */
#include "services/tasks/SerializeFile.h"

static bool openFileIfThere(CFile& file, std::u16string_view path)
{
	if (path.empty())
		return false;
	try {
		file.Open(path, TFileMode::Read);
	} catch (const CFileException& error) {
		// Only absence is tolerated: a file that can't be opened for another reason must not pass
		// for an empty one.
		if (error.Failure() != TFileFailure::NotFound)
			throw;
	}
	return file.IsOpen();
}

static bool storeFileImage(CArchive& archive, std::u16string_view path)
{
	CFile file;
	const std::int64_t length = openFileIfThere(file, path) ? file.GetLength() : 0;
	Verify(length <= INT32_MAX, "a file too long for an archive");
	archive.WriteValue(static_cast<std::int32_t>(length));
	if (length == 0)
		return false;
	CArchive(file, TArchiveDirection::Loading).CopyTo(archive, length);
	return true;
}

static bool loadFileImage(CArchive& archive, std::u16string_view path)
{
	const auto length = archive.ReadValue<std::int32_t>();
	archive.CheckCount(length);
	if (length == 0)
		return false;
	CFile file(path, TFileMode::Create);
	CArchive target(file, TArchiveDirection::Storing);
	archive.CopyTo(target, length);
	// The archive closes before the file, as it may still have bytes to write there.
	target.Close();
	file.Close();
	return true;
}

bool SerializeFileIntoArchive(CArchive& archive, std::u16string_view path)
{
	return archive.IsStoring() ? storeFileImage(archive, path) : loadFileImage(archive, path);
}

std::unique_ptr<CTemporaryFile> ReadFileFromArchive(CArchive& archive)
{
	auto file = std::make_unique<CTemporaryFile>();
	return SerializeFileIntoArchive(archive, file->Name()) ? std::move(file) : nullptr;
}
