#include "base/Memory.h"

#include <new>
#include <sys/mman.h>

namespace Brindle {

namespace Internal {

BRINDLE_THREAD_LOCAL IMemoryManager* currentMemoryManager = nullptr;

// The graph of a long document fills hundreds of megabytes and is walked many times. With small pages, finding them
// takes a third of its time. Only advice: a system without big pages ignores it.
void PreferBigPages(void* start, std::size_t size)
{
	constexpr std::uintptr_t bigPage = 2 << 20;
	if (size < 2 * bigPage)
		return;
	const std::uintptr_t address = reinterpret_cast<std::uintptr_t>(start);
	const std::uintptr_t begin = (address + bigPage - 1) / bigPage * bigPage,
						 end = (address + size) / bigPage * bigPage;
	madvise(reinterpret_cast<void*>(begin), end - begin, MADV_HUGEPAGE);
}

// The word before a block needs room, the block its alignment: both together take one step of it.
void* AllocFromProcess(std::size_t size)
{
	void* start = size <= PTRDIFF_MAX - BlockAlignment ? ::operator new(size + BlockAlignment, std::nothrow) : nullptr;
	if (start == nullptr)
		ThrowMemoryException();
	PreferBigPages(start, size);
	void* block = static_cast<std::byte*>(start) + BlockAlignment;
	SetBlockOwner(block, nullptr);
	return block;
}

void FreeToProcess(void* block) noexcept { ::operator delete(static_cast<std::byte*>(block) - BlockAlignment); }

} // namespace Internal

} // namespace Brindle
