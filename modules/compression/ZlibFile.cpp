/*
 * Puts a zlib stream over another file, with one fixed buffer between the two. For loading, the
 * constructor first fetches the length from the last bytes; Read then inflates through inflateAll,
 * which calls fillBuffer whenever the input runs out, and the read that reaches the length also
 * checks the end of the stream. Write deflates through deflateAll. Close must follow the last
 * Write, because it alone writes the end of the stream and the length that loading looks for.
 */
#include "modules/compression/ZlibFile.h"

namespace Zlib {

static void checkStart(int result)
{
	if (result == Z_MEM_ERROR)
		ThrowMemoryException();
	Verify(result == Z_OK, "the compression library does not start");
}

CZlibFile::CZlibFile(CBaseFile& file, TArchiveDirection direction, int bufferSize)
	: file(file),
	  direction(direction),
	  capacity(bufferSize),
	  buffer(std::make_unique_for_overwrite<std::byte[]>(bufferSize))
{
	if (direction == TArchiveDirection::Loading) {
		readLength();
		checkStart(inflateInit(&stream));
	} else {
		checkStart(deflateInit(&stream, Z_DEFAULT_COMPRESSION));
	}
	isOpen = true;
}

void CZlibFile::readLength()
{
	const std::int64_t begin = file.GetPosition();
	// A file of 108 bytes, read from its start, has 100 compressed bytes before the 8 of the
	// length. The check below then takes a length up to 104231, as 104231 / 1032 gives 100, and
	// refuses 104232.
	compressedLeft = file.GetLength() - begin - static_cast<std::int64_t>(sizeof(length));
	if (compressedLeft <= 0)
		failDamaged();
	file.Seek(begin + compressedLeft, TSeekFrom::Begin);
	// Nothing is compressed to less than a thousandth: a greater length is no length.
	constexpr std::int64_t bestRatio = 1032;
	if (file.Read(&length, sizeof(length)) != sizeof(length) || length < 0 || length / bestRatio > compressedLeft)
		failDamaged();
	// fillBuffer reads on from where the file stands, so it must be back at the first compressed
	// byte.
	file.Seek(begin, TSeekFrom::Begin);
}

int CZlibFile::Read(void* target, int size)
{
	Verify(isOpen && direction == TArchiveDirection::Loading, "this stream is not open for reading");
	// With length 100 and position 90, a request for 64 bytes becomes 10.
	const int count = static_cast<int>(std::min<std::int64_t>(size, length - position));
	if (count == 0)
		return 0;
	stream.next_out = static_cast<Bytef*>(target);
	stream.avail_out = count;
	inflateAll();
	position += count;
	if (position == length)
		checkEnd();
	return count;
}

void CZlibFile::fillBuffer()
{
	// The limit keeps the length behind the stream out of the input of zlib.
	const int count = file.Read(buffer.get(), static_cast<int>(std::min<std::int64_t>(capacity, compressedLeft)));
	if (count == 0)
		failDamaged();
	compressedLeft -= count;
	stream.next_in = reinterpret_cast<Bytef*>(buffer.get());
	stream.avail_in = count;
}

void CZlibFile::inflateAll()
{
	while (stream.avail_out > 0) {
		if (stream.avail_in == 0)
			fillBuffer();
		const int result = inflate(&stream, Z_NO_FLUSH);
		if (result == Z_MEM_ERROR)
			ThrowMemoryException();
		// The stream may end only together with the last byte that was asked for.
		if (result != Z_OK && !(result == Z_STREAM_END && stream.avail_out == 0))
			failDamaged();
	}
}

// The checksum of all data stands at the end of the stream.
void CZlibFile::checkEnd()
{
	// Room for one byte more than the length allows: if inflate fills it, the stream holds too
	// much data.
	Bytef excess;
	stream.next_out = &excess;
	stream.avail_out = 1;
	int result = Z_OK;
	while (result == Z_OK && stream.avail_out > 0) {
		if (stream.avail_in == 0 && compressedLeft > 0)
			fillBuffer();
		result = inflate(&stream, Z_NO_FLUSH);
	}
	if (result != Z_STREAM_END || stream.avail_out == 0 || stream.avail_in > 0 || compressedLeft > 0)
		failDamaged();
}

void CZlibFile::Write(const void* source, int size)
{
	Verify(isOpen && direction == TArchiveDirection::Storing, "this stream is not open for writing");
	stream.next_in = static_cast<Bytef*>(const_cast<void*>(source)); // the library only reads it
	stream.avail_in = size;
	deflateAll(Z_NO_FLUSH);
	position = length += size;
}

void CZlibFile::deflateAll(int flushMode)
{
	do {
		stream.next_out = reinterpret_cast<Bytef*>(buffer.get());
		stream.avail_out = capacity;
		deflate(&stream, flushMode);
		// A full buffer may mean that more output is waiting, so the loop ends only when some room
		// is left.
		file.Write(buffer.get(), capacity - static_cast<int>(stream.avail_out));
	} while (stream.avail_out == 0);
}

std::int64_t CZlibFile::Seek(std::int64_t offset, TSeekFrom from)
{
	const std::int64_t origin = from == TSeekFrom::Begin ? 0 : from == TSeekFrom::Current ? position : length;
	// With position 10 and length 50, offset 10 from the beginning or -40 from the end passes.
	if (origin + offset != position)
		throw CFileException(TFileFailure::BadSeek, GetFileName());
	return position;
}

void CZlibFile::SetLength(std::int64_t newLength)
{
	if (newLength != length)
		throw CFileException(TFileFailure::BadSeek, GetFileName());
}

void CZlibFile::Abort() noexcept
{
	// Makes the destructor harmless after Close: zlib's state is freed once.
	if (!std::exchange(isOpen, false))
		return;
	if (direction == TArchiveDirection::Loading)
		inflateEnd(&stream);
	else
		deflateEnd(&stream);
}

void CZlibFile::Flush()
{
	if (isOpen && direction == TArchiveDirection::Storing)
		deflateAll(Z_SYNC_FLUSH);
}

void CZlibFile::Close()
{
	if (isOpen && direction == TArchiveDirection::Storing) {
		deflateAll(Z_FINISH);
		file.Write(&length, sizeof(length));
	}
	Abort();
}

void CZlibFile::failDamaged() const
{
	GenerateCheck(ERR_BAD_ARCHIVE, GetFileName(), u"the compressed data is cut or damaged");
}

} // namespace Zlib
