#pragma once

#include "base/UnicodeString.h"

#include <cstddef>
#include <cstdint>
#include <vector>

namespace Brindle {

// Address space that nothing else uses. It begins at a multiple of its alignment, which is a power of two.
class CAddressSpace {
public:
	CAddressSpace(std::size_t size, std::size_t alignment);
	~CAddressSpace();
	CAddressSpace(const CAddressSpace&) = delete;
	CAddressSpace& operator=(const CAddressSpace&) = delete;

	std::byte* GetBegin() const { return begin; }

private:
	std::byte* begin;
	const std::size_t size;
};

// A file mapped read-only. Its views go when the mapping closes.
class CFileMapping {
public:
	CFileMapping() = default;
	explicit CFileMapping(std::u16string_view fileName) { Open(fileName); }
	~CFileMapping() { Close(); }
	CFileMapping(const CFileMapping&) = delete;
	CFileMapping& operator=(const CFileMapping&) = delete;

	void Open(std::u16string_view fileName);
	void Close() noexcept;

	const CUnicodeString& GetFileName() const { return name; }
	std::int64_t GetLength() const { return length; }
	int GetHandle() const { return handle; } // of the operating system

	// Bytes of the file, somewhere or at a place in an address space, which must outlive the mapping. The stretch must
	// lie inside the file and begin at a multiple of the page size.
	const std::byte* MapView(std::int64_t offset, std::int64_t size, std::byte* place = nullptr);

private:
	struct CView {
		void* address;
		std::size_t size;
		bool isInAddressSpace;
	};
	CUnicodeString name;
	int handle = -1;
	std::int64_t length = 0;
	std::vector<CView> views;
};

} // namespace Brindle
