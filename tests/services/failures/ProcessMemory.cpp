// The memory of the process, which is also that of the default manager.

#include "services/failures/Failures.h"

// Initialised before any code runs, since initialisers elsewhere may already call operator new.
constinit CFailures processAllocations;
constinit std::int64_t liveBlockCount = 0;

void* operator new(std::size_t size, const std::nothrow_t&) noexcept
{
	// malloc may return null for a size of 0, which would look like a failure, so at least one
	// byte is asked for.
	void* const block = processAllocations.FailsHere() ? nullptr : std::malloc(std::max<std::size_t>(size, 1));
	liveBlockCount += block != nullptr;
	return block;
}
void* operator new(std::size_t size)
{
	// The nothrow form does the counting, so an allocation is one place whichever form is called.
	if (void* block = operator new(size, std::nothrow))
		return block;
	throw std::bad_alloc();
}
void* operator new[](std::size_t size) { return operator new(size); }
void* operator new[](std::size_t size, const std::nothrow_t&) noexcept { return operator new(size, std::nothrow); }
void operator delete(void* block) noexcept
{
	liveBlockCount -= block != nullptr;
	std::free(block);
}
void operator delete(void* block, std::size_t) noexcept { operator delete(block); }
void operator delete[](void* block) noexcept { operator delete(block); }
void operator delete[](void* block, std::size_t) noexcept { operator delete(block); }
