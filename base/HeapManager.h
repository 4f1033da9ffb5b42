#pragma once

#include "base/Memory.h"

#include <array>

namespace Brindle {

// A private heap of one thread: small blocks come from a free list for each size, and the heap is dropped as a whole,
// without looking at its blocks.
//
// A small block and the word before it fill a multiple of 16 bytes; that multiple is the block's tag and picks its free
// list. The word stays in place while the block is free, so reusing one takes a few instructions. Small blocks are cut
// from pages; bigger ones, whose tag is 0, come one by one from the system and are listed to go with the heap.
class CHeapManager : public IMemoryManager {
public:
	CHeapManager() = default;
	~CHeapManager() override { FreeAll(); }
	CHeapManager(const CHeapManager&) = delete;
	CHeapManager& operator=(const CHeapManager&) = delete;

	void* Alloc(std::size_t size) override
	{
		if (size > MaxSmallSize) [[unlikely]]
			return allocBig(size);
		const std::size_t units = (size + sizeof(std::uint64_t) + BlockAlignment - 1) / BlockAlignment;
		void* block = freeBlocks[units];
		if (block == nullptr) [[unlikely]]
			return cutBlock(units);
		void* const next = *static_cast<void**>(block);
		__builtin_prefetch(next, 1); // most lists are much longer than a cache
		freeBlocks[units] = next;
		allocatedSize += units * BlockAlignment;
		return block;
	}

	void Free(void* block) noexcept override
	{
		const std::size_t units = GetBlockTag(block);
		if (units == 0) [[unlikely]]
			return freeBig(block);
		*static_cast<void**>(block) = freeBlocks[units];
		freeBlocks[units] = block;
		allocatedSize -= units * BlockAlignment;
	}

	// Bytes asked for and not yet freed, each request rounded up to the block that serves it.
	std::size_t AllocatedSize() const { return allocatedSize; }

	// Forgets every block at once.
	void FreeAll() noexcept;

private:
	static constexpr std::size_t MaxUnits = 256;
#ifdef __SANITIZE_ADDRESS__
	// Every block by itself, so that use after free and overflow are seen.
	static constexpr std::size_t MaxSmallSize = 0;
#else
	static constexpr std::size_t MaxSmallSize = MaxUnits * BlockAlignment - sizeof(std::uint64_t);
#endif
	struct CPage;
	struct CBigBlock;
	class CSparePages;

	std::size_t allocatedSize = 0;
	std::byte* nextInPage = nullptr;
	std::byte* pageEnd = nullptr;
	std::array<void*, MaxUnits + 1> freeBlocks = {};
	CPage* pages = nullptr;
	std::size_t nextPageSize = FirstPageSize;
	CBigBlock* bigBlocks = nullptr;

	static constexpr std::size_t FirstPageSize = 1 << 16;
	static constexpr std::size_t MaxPageSize = 1 << 24;
	static constexpr std::size_t MaxSparePagesSize = 1 << 28; // of a thread

	void* cutBlock(std::size_t units);
	void addPage();
	void* allocBig(std::size_t size);
	void freeBig(void* block) noexcept;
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
	void Free(void*) noexcept override {}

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
