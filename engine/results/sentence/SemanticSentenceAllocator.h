#pragma once

#include "base/DynamicBitSet.h"

#include <atomic>
#include <string>

// Sentences outlive the analysis that made them. So all of them live on a heap of their own, which can be measured,
// with everything that they own, whichever memory manager is current when something is added.
class CSemanticSentenceAllocator {
public:
	class CMemoryManager : public IMemoryManager {
	public:
		void* Alloc(std::size_t size) override;
		void Free(void* block) noexcept override;

		std::size_t GetAllocatedSize() const { return allocatedSize.load(std::memory_order_relaxed); }

	private:
		std::atomic<std::size_t> allocatedSize = 0;
	};

	// Made on its first use and never destroyed: a host may keep a sentence to the very end.
	static CMemoryManager& GetMemoryManager();

	static void* Alloc(std::size_t size) { return GetMemoryManager().Alloc(size); }
	static void Free(void* block) noexcept { doFree(block); }
};

// For containers that know nothing of the heap: they are made and grow on it while this lives.
class CSentenceHeapScope : CMemoryManagerSwitcher {
public:
	CSentenceHeapScope() : CMemoryManagerSwitcher(&CSemanticSentenceAllocator::GetMemoryManager()) {}
};

// For standard containers.
template <class T>
class CSentenceHeapAllocator {
public:
	using value_type = T;

	CSentenceHeapAllocator() = default;
	template <class TOther>
	CSentenceHeapAllocator(const CSentenceHeapAllocator<TOther>&) noexcept
	{
	}

	T* allocate(std::size_t count)
	{
		if (count > PTRDIFF_MAX / sizeof(T))
			ThrowMemoryException();
		return static_cast<T*>(CSemanticSentenceAllocator::Alloc(count * sizeof(T)));
	}
	void deallocate(T* block, std::size_t) noexcept { CSemanticSentenceAllocator::Free(block); }

	template <class TOther>
	bool operator==(const CSentenceHeapAllocator<TOther>&) const
	{
		return true;
	}
};

template <class T>
using CSentenceArray = std::vector<T, CSentenceHeapAllocator<T>>;
using CSentenceText = std::basic_string<char16_t, std::char_traits<char16_t>, CSentenceHeapAllocator<char16_t>>;

// The structures of a sentence that an object belongs to.
class CStructureNumbers {
public:
	int GetFirst() const { return set.FindNext(0); } // -1 for none
	bool IsEmpty() const { return set.IsEmpty(); }
	bool Contains(int structure) const { return structure >= 0 && set.Contains(structure); }
	const CDynamicBitSet& Get() const { return set; }

	void Add(int structure)
	{
		const CSentenceHeapScope sentenceHeap;
		set.Add(structure);
	}
	void Unite(const CDynamicBitSet& other)
	{
		const CSentenceHeapScope sentenceHeap;
		set.Unite(other);
	}

	// These structures are gone, and the ones behind them have lower numbers.
	void RemoveAndRenumber(const CDynamicBitSet& removed)
	{
		const CSentenceHeapScope sentenceHeap;
		CDynamicBitSet renumbered;
		int removedCount = 0;
		for (int structure = 0; set.FindNext(structure) != -1; ++structure) {
			if (removed.Contains(structure))
				++removedCount;
			else if (set.Contains(structure))
				renumbered.Add(structure - removedCount);
		}
		set = std::move(renumbered);
	}

private:
	CDynamicBitSet set;
};
