#pragma once

#include "base/HeapManager.h"

// Watches how far the current heap grows from now on. Where the current memory manager is no heap, nothing grows.
class CHeapGrowth {
public:
	bool Exceeds(std::size_t bytes) const { return heap != nullptr && heap->AllocatedSize() > startSize + bytes; }

private:
	const CHeapManager* heap = dynamic_cast<const CHeapManager*>(CMemoryManagerSwitcher::CurrentManager());
	std::size_t startSize = heap != nullptr ? heap->AllocatedSize() : 0;
};
