#include "base/Memory.h"

#include <new>

namespace Brindle {

namespace Internal {

BRINDLE_THREAD_LOCAL IMemoryManager* currentMemoryManager = nullptr;

// The word before a block needs room, the block its alignment: both together take one step of it.
void* AllocFromProcess(std::size_t size)
{
	void* start = size <= PTRDIFF_MAX - BlockAlignment ? ::operator new(size + BlockAlignment, std::nothrow) : nullptr;
	if (start == nullptr)
		ThrowMemoryException();
	void* block = static_cast<std::byte*>(start) + BlockAlignment;
	SetBlockOwner(block, nullptr);
	return block;
}

void FreeToProcess(void* block) noexcept { ::operator delete(static_cast<std::byte*>(block) - BlockAlignment); }

} // namespace Internal

} // namespace Brindle
