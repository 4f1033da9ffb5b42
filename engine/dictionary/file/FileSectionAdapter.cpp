/*
 * Shifts positions by the section's origin and passes the work on to the file below. The adapter
 * keeps its own position and moves the file only in Seek, so nobody else may move the file between
 * calls.
 */
#include "dictionary/file/FileSectionAdapter.h"

void CFileSectionAdapter::Attach(CBaseFile& newFile, std::int64_t newLength)
{
	Verify(file == nullptr, "the section is attached already");
	Verify(newLength >= UnknownLength, "a section can't have a negative length");
	origin = newFile.GetPosition();
	file = &newFile;
	length = newLength;
	position = 0;
}

CUnicodeString CFileSectionAdapter::GetFileName() const
{
	return file != nullptr ? file->GetFileName() : CUnicodeString();
}

int CFileSectionAdapter::Read(void* buffer, int size)
{
	CBaseFile& source = attachedFile();
	// With length 100 and position 60, a request for 50 is cut to 40. If the file then yields just
	// 25, the length becomes 85.
	if (length != UnknownLength)
		size = static_cast<int>(std::clamp<std::int64_t>(length - position, 0, size));
	const int count = source.Read(buffer, size);
	position += count;
	if (count < size)
		length = position; // the file ends before the section should
	return count;
}

void CFileSectionAdapter::Write(const void* buffer, int size)
{
	attachedFile().Write(buffer, size);
	position += size;
	// Writing past the end lengthens the section; an unknown length follows the file by itself.
	if (length != UnknownLength)
		length = std::max(length, position);
}

std::int64_t CFileSectionAdapter::GetPosition() const
{
	attachedFile();
	return position;
}

std::int64_t CFileSectionAdapter::Seek(std::int64_t offset, TSeekFrom from)
{
	CBaseFile& target = attachedFile();
	const std::int64_t start = from == TSeekFrom::Begin ? 0 : from == TSeekFrom::Current ? position : GetLength();
	// Only a target before the section's start is refused: from position 10, -10 is allowed and
	// -11 is not. Beyond a known end, Read gets 0 bytes.
	if (offset < -start)
		throw CFileException(TFileFailure::BadSeek, GetFileName());
	target.Seek(origin + start + offset, TSeekFrom::Begin);
	position = start + offset;
	return position;
}

void CFileSectionAdapter::SetLength(std::int64_t)
{
	GenerateInternalError("a section keeps its place in the file, so its length can't be set");
}

std::int64_t CFileSectionAdapter::GetLength() const
{
	const CBaseFile& source = attachedFile();
	return length != UnknownLength ? length : std::max<std::int64_t>(source.GetLength() - origin, 0);
}

CBaseFile& CFileSectionAdapter::attachedFile() const
{
	Verify(file != nullptr, "the section is not attached to a file");
	return *file;
}
