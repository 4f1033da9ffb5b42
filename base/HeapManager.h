#pragma once

#include "base/Memory.h"

#include <memory>

namespace Brindle {

// A private heap of one thread: small blocks come from a free list for each size, and the heap is dropped as a whole,
// without looking at its blocks.
class CHeapManager : public IMemoryManager {
public:
	CHeapManager();
	~CHeapManager() override;
	CHeapManager(const CHeapManager&) = delete;
	CHeapManager& operator=(const CHeapManager&) = delete;

	void* Alloc(std::size_t size) override;
	void Free(void* block) noexcept override;

	// Bytes asked for and not yet freed, each request rounded up to the size that serves it.
	std::size_t AllocatedSize() const;

	// Forgets every block at once.
	void FreeAll() noexcept;

private:
	class CPages;
	std::unique_ptr<CPages> pages;
};

// Hands out memory in one direction only: Free does nothing, everything goes when the manager does. Blocks come from
// the manager that was current when it was made.
class CStackManager : public IMemoryManager {
public:
	explicit CStackManager(std::size_t blockSize = 16384);
	~CStackManager() override;
	CStackManager(const CStackManager&) = delete;
	CStackManager& operator=(const CStackManager&) = delete;

	void* Alloc(std::size_t size) override;
	void Free(void* block) noexcept override;

private:
	struct CBlock;
	IMemoryManager* const parent;
	const std::size_t blockSize;
	CBlock* blocks = nullptr;
	std::byte* next = nullptr;
	std::byte* end = nullptr;

	void addBlock(std::size_t size);
};

} // namespace Brindle
