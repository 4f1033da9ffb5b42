#pragma once

#include "base/Archive.h"

#include <zlib.h>

namespace Zlib {

// A compressed stream over another file, from its present position to its end. The length of the data stands behind the
// compressed bytes, so that archives can check their counts against it. It is read or written once, from the beginning
// to the end. ERR_BAD_ARCHIVE with the name of the file when the stream is cut or damaged.
class CZlibFile : public CBaseFile {
public:
	CZlibFile(CBaseFile& file, TArchiveDirection direction, int bufferSize = 4096);
	~CZlibFile() override { Abort(); }
	CZlibFile(const CZlibFile&) = delete;
	CZlibFile& operator=(const CZlibFile&) = delete;

	CUnicodeString GetFileName() const override { return file.GetFileName(); }
	int Read(void* buffer, int size) override;
	void Write(const void* buffer, int size) override;
	std::int64_t GetPosition() const override { return position; }
	std::int64_t Seek(std::int64_t offset, TSeekFrom from) override; // only to where it stands
	void SetLength(std::int64_t length) override;                    // only to what it has
	std::int64_t GetLength() const override { return length; }
	void Abort() noexcept override;
	void Flush() override;
	void Close() override; // completes a written stream; the file below stays open

private:
	CBaseFile& file;
	const TArchiveDirection direction;
	const int capacity;
	const std::unique_ptr<std::byte[]> buffer;
	z_stream stream = {};
	bool isOpen = false;
	std::int64_t position = 0;
	std::int64_t length = 0;
	std::int64_t compressedLeft = 0; // reading: bytes of the file that are still to come

	void readLength();
	void fillBuffer();
	void inflateAll();
	void checkEnd();
	void deflateAll(int flushMode);
	[[noreturn]] void failDamaged() const;
};

} // namespace Zlib
