/*
 * Reads and writes bytes on disk through CFile or in memory through CMemoryBlobFile, and splits
 * text files into lines. Both kinds of file read as much as was asked for unless the end comes
 * first, so a short count means the end; readAll relies on this. ReadText takes the bytes of a
 * whole file, decodes them by their byte order mark and cuts the text at line feeds.
 */
#include "base/File.h"

#include "base/FileMapping.h"
#include "base/Path.h"

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <fcntl.h>
#include <span>
#include <string>
#include <sys/stat.h>
#include <unistd.h>

namespace Brindle {

// Repeats a call that a signal interrupted.
template <class TCall>
static auto uninterrupted(TCall call)
{
	// The caller must look at errno before another call changes it.
	auto result = call();
	while (result < 0 && errno == EINTR)
		result = call();
	return result;
}

static int openFlags(TFileMode mode)
{
	switch (mode) {
	case TFileMode::Read:
		return O_RDONLY;
	case TFileMode::Create:
		return O_RDWR | O_CREAT | O_TRUNC;
	case TFileMode::ReadWrite:
		return O_RDWR;
	}
	GenerateInternalError("no such file mode");
}

void CFile::Open(std::u16string_view fileName, TFileMode mode)
{
	Verify(!IsOpen(), "this file is open already");
	const std::string path = NativePath(fileName);
	// O_CLOEXEC keeps the handle out of programs that this process starts. The 0666 matters only
	// when a file is created, and the umask cuts it down.
	handle = uninterrupted([&] { return open(path.c_str(), openFlags(mode) | O_CLOEXEC, 0666); });
	if (handle < 0)
		throw CFileException::FromSystem(errno, fileName);
	name = fileName;
}

void CFile::Open(const CFileMapping& mapping)
{
	// Opening the entry under /proc gives a new handle with a position of its own, even when the
	// name no longer leads to the file. The name is then replaced by that of the mapping.
	Open(UnicodeStr("/proc/self/fd/" + std::to_string(mapping.GetHandle())), TFileMode::Read);
	name = mapping.GetFileName();
}

int CFile::Read(void* buffer, int size)
{
	int done = 0;
	// One call may give less than was asked for before the end is reached; only a count of 0 means
	// the end.
	while (done < size) {
		const auto count = uninterrupted([&] { return read(handle, static_cast<char*>(buffer) + done, size - done); });
		if (count < 0)
			throw CFileException::FromSystem(errno, name);
		if (count == 0)
			break;
		done += static_cast<int>(count);
	}
	return done;
}

void CFile::Write(const void* buffer, int size)
{
	int done = 0;
	while (done < size) {
		const auto count =
			uninterrupted([&] { return write(handle, static_cast<const char*>(buffer) + done, size - done); });
		if (count < 0)
			throw CFileException::FromSystem(errno, name);
		done += static_cast<int>(count);
	}
}

std::int64_t CFile::GetPosition() const
{
	const std::int64_t position = lseek(handle, 0, SEEK_CUR);
	if (position < 0)
		throw CFileException(TFileFailure::BadSeek, name);
	return position;
}

std::int64_t CFile::Seek(std::int64_t offset, TSeekFrom from)
{
	// Indexed by TSeekFrom, so the order must be that of its values.
	constexpr int origins[] = {SEEK_SET, SEEK_CUR, SEEK_END};
	const std::int64_t position = lseek(handle, offset, origins[static_cast<int>(from)]);
	if (position < 0)
		throw CFileException(TFileFailure::BadSeek, name);
	return position;
}

void CFile::SetLength(std::int64_t length)
{
	if (uninterrupted([&] { return ftruncate(handle, length); }) < 0)
		throw CFileException::FromSystem(errno, name);
}

std::int64_t CFile::GetLength() const
{
	struct stat status;
	if (fstat(handle, &status) < 0)
		throw CFileException::FromSystem(errno, name);
	return status.st_size;
}

void CFile::Abort() noexcept
{
	// Unlike Close, this ignores an error, as nothing may be thrown here. The handle is reset
	// before closing, so it can't be closed twice.
	if (IsOpen())
		close(std::exchange(handle, -1));
}

void CFile::Close()
{
	// The handle is gone even when closing was interrupted; only a failed late write is an error.
	if (IsOpen() && close(std::exchange(handle, -1)) < 0 && errno != EINTR)
		throw CFileException::FromSystem(errno, name);
}

int CMemoryBlobFile::Read(void* buffer, int size)
{
	// Behind the end the difference is negative and becomes 0. With 10 bytes and position 7,
	// asking for 5 gives 3.
	const int count = static_cast<int>(std::clamp<std::int64_t>(GetLength() - position, 0, size));
	if (count > 0)
		std::memcpy(buffer, blob->Bytes.data() + position, count);
	position += count;
	return count;
}

void CMemoryBlobFile::Write(const void* buffer, int size)
{
	if (size == 0)
		return;
	if (position + size > GetLength())
		SetLength(position + size);
	std::memcpy(blob->Bytes.data() + position, buffer, size);
	position += size;
}

std::int64_t CMemoryBlobFile::Seek(std::int64_t offset, TSeekFrom from)
{
	const std::int64_t origin = from == TSeekFrom::Begin ? 0 : from == TSeekFrom::Current ? position : GetLength();
	// From 10, an offset of -10 leads to 0 and -11 raises. Positions behind the end are allowed:
	// Read gives nothing there, and Write lengthens the blob.
	if (offset < -origin)
		throw CFileException(TFileFailure::BadSeek, GetFileName());
	position = origin + offset;
	return position;
}

void CMemoryBlobFile::SetLength(std::int64_t length) { blob->Bytes.resize(length); }

// ---------------------------------------------------------------------------------------------------------------------
// Text files

static std::string readAll(CBaseFile& file)
{
	constexpr int step = 65536;
	std::string bytes;
	// Ends with the first short read: 70000 bytes come as 65536 and 4464, while exactly 65536 need
	// a second, empty read.
	for (int count = step; count == step;) {
		const std::size_t done = bytes.size();
		bytes.resize(done + step);
		count = file.Read(bytes.data() + done, step);
		bytes.resize(done + count);
	}
	return bytes;
}

static CUnicodeString decodeUtf16(std::string_view bytes, bool isBigEndian)
{
	CUnicodeString text;
	text.reserve(bytes.size() / 2);
	// A single byte left over at the end is dropped.
	for (std::size_t position = 0; position + 1 < bytes.size(); position += 2) {
		const auto first = static_cast<std::uint8_t>(bytes[position]);
		const auto second = static_cast<std::uint8_t>(bytes[position + 1]);
		text.push_back(static_cast<char16_t>(isBigEndian ? first << 8 | second : second << 8 | first));
	}
	return text;
}

static CUnicodeString decode(std::string_view bytes)
{
	if (bytes.starts_with("\xFF\xFE"))
		return decodeUtf16(bytes.substr(2), false);
	if (bytes.starts_with("\xFE\xFF"))
		return decodeUtf16(bytes.substr(2), true);
	if (bytes.starts_with("\xEF\xBB\xBF"))
		bytes.remove_prefix(3);
	return UnicodeStr(bytes);
}

CArray<CUnicodeString> ReadText(std::u16string_view fileName)
{
	CFile file(fileName, TFileMode::Read);
	const CUnicodeString text = decode(readAll(file));
	CArray<CUnicodeString> lines;
	for (std::u16string_view rest = text; !rest.empty();) {
		const std::size_t end = rest.find(u'\n');
		std::u16string_view line = rest.substr(0, end);
		// A line feed ends a line and doesn't begin one: "a\n" gives one line, "a\n\nb" gives
		// three with an empty one between. The last line needs no line feed.
		rest.remove_prefix(end == std::u16string_view::npos ? rest.size() : end + 1);
		if (line.ends_with(u'\r'))
			line.remove_suffix(1);
		lines.emplace_back(line);
	}
	return lines;
}

} // namespace Brindle
