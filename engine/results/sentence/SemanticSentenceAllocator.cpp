#include "results/sentence/SemanticSentenceAllocator.h"

#include <new>

// A block remembers its size in front of it. The word that tells its owner follows there. Blocks are small and many,
// so they don't come from the default manager, which would put as much again in front.

void* CSemanticSentenceAllocator::CMemoryManager::Alloc(std::size_t size)
{
	void* const start =
		size <= PTRDIFF_MAX - BlockAlignment ? ::operator new(size + BlockAlignment, std::nothrow) : nullptr;
	if (start == nullptr)
		ThrowMemoryException();
	*static_cast<std::size_t*>(start) = size;
	void* const block = static_cast<std::byte*>(start) + BlockAlignment;
	SetBlockOwner(block, this);
	allocatedSize.fetch_add(size, std::memory_order_relaxed);
	return block;
}

void CSemanticSentenceAllocator::CMemoryManager::Free(void* block) noexcept
{
	void* const start = static_cast<std::byte*>(block) - BlockAlignment;
	allocatedSize.fetch_sub(*static_cast<std::size_t*>(start), std::memory_order_relaxed);
	::operator delete(start);
}

CSemanticSentenceAllocator::CMemoryManager& CSemanticSentenceAllocator::GetMemoryManager()
{
	static CMemoryManager& manager = *new CMemoryManager;
	return manager;
}
