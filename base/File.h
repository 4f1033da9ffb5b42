#pragma once

#include "base/Object.h"
#include "base/UnicodeString.h"

#include <cstdint>

namespace Brindle {

enum class TSeekFrom { Begin = 0, Current = 1, End = 2 };

// Anything that is read and written by position. Every operation reports failure as a CFileException with the name.
class CBaseFile {
public:
	virtual ~CBaseFile() = default;

	virtual CUnicodeString GetFileName() const = 0;
	virtual int Read(void* buffer, int size) = 0; // bytes read; fewer only at the end
	virtual void Write(const void* buffer, int size) = 0;
	virtual std::int64_t GetPosition() const = 0;
	virtual std::int64_t Seek(std::int64_t offset, TSeekFrom from) = 0; // the new position
	virtual void SetLength(std::int64_t length) = 0;
	virtual std::int64_t GetLength() const = 0;
	virtual void Abort() noexcept = 0; // closes without reporting failure
	virtual void Flush() = 0;
	virtual void Close() = 0;
};

enum class TFileMode {
	Read,
	Create,   // a new file, or an old one emptied
	ReadWrite // a file that is there
};

class CFileMapping;

class CFile : public CBaseFile {
public:
	CFile() = default;
	CFile(std::u16string_view name, TFileMode mode) { Open(name, mode); }
	~CFile() override { Abort(); }
	CFile(const CFile&) = delete;
	CFile& operator=(const CFile&) = delete;

	void Open(std::u16string_view name, TFileMode mode);
	// For reading: the file that is mapped, whatever lies under its name by now.
	void Open(const CFileMapping& mapping);
	bool IsOpen() const { return handle >= 0; }

	CUnicodeString GetFileName() const override { return name; }
	int Read(void* buffer, int size) override;
	void Write(const void* buffer, int size) override;
	std::int64_t GetPosition() const override;
	std::int64_t Seek(std::int64_t offset, TSeekFrom from) override;
	void SetLength(std::int64_t length) override;
	std::int64_t GetLength() const override;
	void Abort() noexcept override;
	void Flush() override {}
	void Close() override;

private:
	int handle = -1;
	CUnicodeString name;
};

// A counted run of bytes: blobs that hosts store or send elsewhere.
class CMemoryBlob : public virtual IObject {
public:
	CMemoryBlob() = default;
	explicit CMemoryBlob(std::vector<std::byte> bytes) : Bytes(std::move(bytes)) {}

	std::vector<std::byte> Bytes;
};

// A file over a blob, which may be shared.
class CMemoryBlobFile : public CBaseFile {
public:
	explicit CMemoryBlobFile(CPtr<CMemoryBlob> blob = MakeObject<CMemoryBlob>()) : blob(std::move(blob)) {}

	const CPtr<CMemoryBlob>& Blob() const { return blob; }

	CUnicodeString GetFileName() const override { return CUnicodeString(u"memory"); }
	int Read(void* buffer, int size) override;
	void Write(const void* buffer, int size) override;
	std::int64_t GetPosition() const override { return position; }
	std::int64_t Seek(std::int64_t offset, TSeekFrom from) override;
	void SetLength(std::int64_t length) override;
	std::int64_t GetLength() const override { return static_cast<std::int64_t>(blob->Bytes.size()); }
	void Abort() noexcept override {}
	void Flush() override {}
	void Close() override {}

private:
	CPtr<CMemoryBlob> blob;
	std::int64_t position = 0;
};

using CMemoryFile = CMemoryBlobFile;

// The lines of a text file in UTF-8 or, with a byte order mark, UTF-16.
CArray<CUnicodeString> ReadText(std::u16string_view fileName);

} // namespace Brindle
