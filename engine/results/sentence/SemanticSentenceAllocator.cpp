#include "results/sentence/SemanticSentenceAllocator.h"

// A block remembers its size in front of it. The word that tells its owner follows there.

void* CSemanticSentenceAllocator::CMemoryManager::Alloc(std::size_t size)
{
	if (size > PTRDIFF_MAX - BlockAlignment)
		ThrowMemoryException();
	void* const start = Internal::AllocFromProcess(size + BlockAlignment);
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
	Internal::FreeToProcess(start);
}

CSemanticSentenceAllocator::CMemoryManager& CSemanticSentenceAllocator::GetMemoryManager()
{
	static CMemoryManager& manager = *new CMemoryManager;
	return manager;
}
