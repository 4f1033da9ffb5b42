#pragma once

#include "base/Memory.h"

#include <algorithm>
#include <type_traits>

// Memory for many small objects that all die together, such as the nodes of one search. It is cut from blocks that
// double in size and goes back only when the manager is destroyed. The first block lies inside the manager, so a search
// that stays small allocates nothing; the others come from the manager that is current when this one is made.
template <std::size_t FirstBlockSize>
class CFastStackManager final : public IMemoryManager {
public:
	static constexpr std::size_t MaxBlockSize = 0x3FF'FFF8;

	CFastStackManager() {}
	~CFastStackManager() override
	{
		while (blocks != nullptr)
			doFree(std::exchange(blocks, blocks->Next));
	}
	CFastStackManager(const CFastStackManager&) = delete;
	CFastStackManager& operator=(const CFastStackManager&) = delete;

	// An object that is never destroyed. It takes no more room than it needs.
	template <class T, class... TArguments>
	T* Create(TArguments&&... arguments)
	{
		static_assert(std::is_trivially_destructible_v<T> && alignof(T) <= BlockAlignment);
		T* const object = ::new (cut(sizeof(T), alignof(T))) T(std::forward<TArguments>(arguments)...);
		allocatedSize += sizeof(T);
		return object;
	}

	// For containers: these blocks know their owner, as those of any manager do.
	void* Alloc(std::size_t size) override
	{
		Verify(size <= PTRDIFF_MAX / 2, "a block of negative size");
		void* const block = cut(BlockAlignment + size, BlockAlignment) + BlockAlignment;
		SetBlockOwner(block, this);
		allocatedSize += size;
		return block;
	}
	void Free(void*) noexcept override {}

	// The bytes that were asked for.
	std::size_t AllocatedSize() const { return allocatedSize; }

private:
	// What stands before the bytes of a block of the parent.
	struct alignas(BlockAlignment) CBlock {
		CBlock* Next;
	};

	IMemoryManager* const parentManager = CMemoryManagerSwitcher::CurrentManager();
	std::size_t allocatedSize = 0;
	CBlock* blocks = nullptr;
	std::byte* currentBlock = firstBlock;
	std::size_t currentBlockSize = FirstBlockSize;
	std::size_t currentBlockUsed = 0;
	alignas(BlockAlignment) std::byte firstBlock[FirstBlockSize];

	std::byte* cut(std::size_t size, std::size_t alignment)
	{
		const std::size_t begin = (currentBlockUsed + alignment - 1) & ~(alignment - 1);
		if (begin + size > currentBlockSize) [[unlikely]]
			return cutFromNewBlock(size);
		currentBlockUsed = begin + size;
		return currentBlock + begin;
	}

	// Of the old block and the new one, the one with more room left goes on serving.
	std::byte* cutFromNewBlock(std::size_t size)
	{
		const std::size_t rest = currentBlockSize - currentBlockUsed;
		std::size_t capacity = currentBlockSize;
		do
			capacity = std::min(2 * capacity, MaxBlockSize);
		while (capacity < rest + size && capacity < MaxBlockSize);
		if (capacity <= rest + size)
			return addBlock(size);

		currentBlock = addBlock(capacity);
		currentBlockSize = capacity;
		currentBlockUsed = size;
		return currentBlock;
	}

	std::byte* addBlock(std::size_t size)
	{
		void* const place = AllocFrom(parentManager, sizeof(CBlock) + size);
		if (place == nullptr)
			ThrowMemoryException();
		blocks = ::new (place) CBlock{blocks};
		return reinterpret_cast<std::byte*>(blocks + 1);
	}
};
