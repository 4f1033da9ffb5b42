#include "base/Memory.h"

#include <algorithm>
#include <cstdlib>
#include <new>
#include <sys/mman.h>

namespace Brindle {

namespace Internal {

BRINDLE_THREAD_LOCAL IMemoryManager* currentMemoryManager = nullptr;

static constexpr std::size_t BigPageSize = 1 << 21;

// The graph of a long document fills hundreds of megabytes and is walked many times. With small pages, finding them
// takes a third of its time, and the system takes twice as long to clear them. So a block that fills a big page begins
// with one, and ends with one if it uses half of that. A system without big pages ignores the advice.
void* AllocPages(std::size_t size)
{
	void* start = nullptr;
	if (size < BigPageSize) {
		start = std::malloc(size);
	} else if (size <= PTRDIFF_MAX) {
		const std::size_t inBigPages = (size + BigPageSize / 2) / BigPageSize * BigPageSize;
		if (posix_memalign(&start, BigPageSize, std::max(size, inBigPages)) == 0)
			madvise(start, inBigPages, MADV_HUGEPAGE);
	}
	if (start == nullptr)
		ThrowMemoryException();
	return start;
}

// The word before a block needs room, the block its alignment: both together take one step of it. The word's tag tells
// which blocks fill pages of their own.
void* AllocFromProcess(std::size_t size)
{
	if (size > PTRDIFF_MAX)
		ThrowMemoryException();
	const bool fillsPages = size >= BigPageSize;
	void* start = fillsPages ? AllocPages(size + BlockAlignment) : ::operator new(size + BlockAlignment, std::nothrow);
	if (start == nullptr)
		ThrowMemoryException();
	void* block = static_cast<std::byte*>(start) + BlockAlignment;
	SetBlockOwner(block, nullptr, fillsPages);
	return block;
}

void FreeToProcess(void* block) noexcept
{
	void* start = static_cast<std::byte*>(block) - BlockAlignment;
	if (GetBlockTag(block) != 0)
		std::free(start);
	else
		::operator delete(start);
}

} // namespace Internal

} // namespace Brindle
