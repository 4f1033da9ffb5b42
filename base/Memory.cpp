#include "base/Memory.h"

#include <new>
#include <sys/mman.h>
#include <unistd.h>

namespace Brindle {

namespace Internal {

BRINDLE_THREAD_LOCAL IMemoryManager* currentMemoryManager = nullptr;

// The graph of a long document fills hundreds of megabytes and is walked many times. With small pages, finding them
// takes a third of its time. Only advice: a system without big pages ignores it.
void PreferBigPages(void* start, std::size_t size)
{
	constexpr std::size_t minSize = 4 << 20;
	if (size < minSize)
		return;
	// From the begin of its first page: then the system joins neighbouring blocks, and a big page may lie across them.
	const std::size_t offset = reinterpret_cast<std::uintptr_t>(start) % static_cast<std::size_t>(getpagesize());
	madvise(static_cast<std::byte*>(start) - offset, offset + size, MADV_HUGEPAGE);
}

// The word before a block needs room, the block its alignment: both together take one step of it.
void* AllocFromProcess(std::size_t size)
{
	void* start = size <= PTRDIFF_MAX - BlockAlignment ? ::operator new(size + BlockAlignment, std::nothrow) : nullptr;
	if (start == nullptr)
		ThrowMemoryException();
	PreferBigPages(start, size + BlockAlignment);
	void* block = static_cast<std::byte*>(start) + BlockAlignment;
	SetBlockOwner(block, nullptr);
	return block;
}

void FreeToProcess(void* block) noexcept { ::operator delete(static_cast<std::byte*>(block) - BlockAlignment); }

} // namespace Internal

} // namespace Brindle
