#pragma once

#include "base/UnicodeString.h"

#include <cstddef>
#include <cstdint>
#include <vector>

namespace Brindle {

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

	// Bytes of the file at an address that is a multiple of the alignment. The stretch must lie inside the file and
	// begin at a multiple of the page size. No other view shares the last aligned stretch.
	const std::byte* MapView(std::int64_t offset, std::int64_t size, std::size_t alignment = 4096);

private:
	struct CView {
		void* address;
		std::size_t size;
	};
	CUnicodeString name;
	int handle = -1;
	std::int64_t length = 0;
	std::vector<CView> views;
};

} // namespace Brindle
