/*
 * Packs a sorted set into one 64-bit word. With the top bit clear the word is the only number;
 * with the top bit alone it is the empty set; otherwise the rest is the address of a block that
 * the set owns. Readers go through Elements, which hides these forms, while Append and reserve
 * make the set grow. A block stays after removals and may hold one number or none, so equal sets
 * can differ in form.
 */
#pragma once

#include "results/sentence/SemanticSentenceAllocator.h"

// A small sorted set of dictionary objects. Sentences have very many of them, and most hold one number or none: that
// takes one word, more numbers take a block on the sentence heap. Numbers ascend as unsigned ones, so "none" comes
// last.
template <class T>
class CCompactSet {
public:
	CCompactSet() = default;
	CCompactSet(const CCompactSet& other) { CopyFrom(other); }
	// The source must be left empty, or both destructors would free the same block.
	CCompactSet(CCompactSet&& other) noexcept : word(std::exchange(other.word, Empty)) {}
	~CCompactSet() { FreeBuffer(); }
	CCompactSet& operator=(const CCompactSet& other)
	{
		CopyFrom(other);
		return *this;
	}
	CCompactSet& operator=(CCompactSet&& other) noexcept
	{
		std::swap(word, other.word);
		return *this;
	}

	std::span<const T> Elements() const
	{
		// An inline number is read in place from the low bytes of the word, which needs a
		// little-endian machine. The span then points into the set itself, so moving or changing
		// the set makes it stale.
		if (isInline())
			return {reinterpret_cast<const T*>(&word), 1};
		const CBlock* const block = getBlock();
		return block != nullptr ? std::span(block->Ids(), block->Count) : std::span<const T>();
	}
	operator std::span<const T>() const { return Elements(); }
	int Count() const { return static_cast<int>(Elements().size()); }
	bool IsEmpty() const { return Count() == 0; }
	T ElementAt(int index) const { return Elements()[index]; }
	bool Contains(T id) const { return std::ranges::binary_search(Elements(), id, {}, toUnsigned); }
	bool IsEqual(const CCompactSet& other) const { return std::ranges::equal(Elements(), other.Elements()); }

	// These answer whether the set has changed.
	bool Add(T id)
	{
		const std::span<const T> ids = Elements();
		const auto place = std::ranges::lower_bound(ids, toUnsigned(id), {}, toUnsigned);
		if (place != ids.end() && *place == id)
			return false;
		// The index is taken before Append, which may move the numbers and leave place dangling.
		// With 3 and 9 in the set, adding 5 gives index 1, Append makes 3, 9, 5, and rotating the
		// last two makes 3, 5, 9.
		const std::ptrdiff_t index = place - ids.begin();
		Append(id);
		std::rotate(data() + index, data() + Count() - 1, data() + Count());
		return true;
	}
	bool AddArray(std::span<const T> ids)
	{
		bool hasChanged = false;
		for (const T id : ids)
			hasChanged |= Add(id);
		return hasChanged;
	}
	bool Remove(T id)
	{
		const std::span<const T> ids = Elements();
		const auto place = std::ranges::find(ids, id);
		if (place == ids.end())
			return false;
		RemoveAt(static_cast<int>(place - ids.begin()));
		return true;
	}
	template <class TCondition>
	bool RemoveIf(TCondition condition)
	{
		bool hasChanged = false;
		// Goes from the end, since RemoveAt shifts only the numbers behind the index.
		for (int i = Count(); i-- > 0;) {
			if (!condition(ElementAt(i)))
				continue;
			RemoveAt(i);
			hasChanged = true;
		}
		return hasChanged;
	}

	void RemoveAt(int index)
	{
		// An inline number is the only one, so the index isn't looked at. An empty set without a
		// block must not come here.
		if (isInline()) {
			word = Empty;
			return;
		}
		CBlock& block = *getBlock();
		std::copy(block.Ids() + index + 1, block.Ids() + block.Count, block.Ids() + index);
		--block.Count;
	}
	// A block stays for the next numbers.
	void Clear()
	{
		if (CBlock* const block = getBlock())
			block->Count = 0;
		else
			word = Empty;
	}
	void FreeBuffer() noexcept
	{
		CSemanticSentenceAllocator::Free(getBlock());
		word = Empty;
	}
	void CopyFrom(const CCompactSet& other)
	{
		if (this == &other)
			return;
		Clear();
		const std::span<const T> ids = other.Elements();
		ReserveAtLeast(static_cast<int>(ids.size()));
		for (const T id : ids)
			Append(id);
	}

	void ReserveAtLeast(int capacity)
	{
		if (capacity > 1 && (getBlock() == nullptr || getBlock()->Capacity < capacity))
			reserve(capacity);
	}
	// Whoever builds a set from numbers that ascend already may spare the search.
	void Append(T id)
	{
		if (word == Empty) {
			word = toUnsigned(id);
			return;
		}
		// An inline number moves into a block of two. A full block grows by half, rounded up to an
		// even capacity: 2, 4, 6, 10, 16.
		CBlock* block = getBlock();
		if (block == nullptr)
			reserve(2);
		else if (block->Count == block->Capacity)
			reserve((block->Capacity + std::max(block->Capacity / 2, 1) + 1) / 2 * 2);
		block = getBlock();
		block->Ids()[block->Count++] = id;
	}

private:
	using TUnsigned = std::make_unsigned_t<T>;
	struct CBlock {
		std::uint16_t Capacity;
		std::uint16_t Count;

		T* Ids() { return reinterpret_cast<T*>(this + 1); }
		const T* Ids() const { return reinterpret_cast<const T*>(this + 1); }
	};

	// A number, or the address of a block with the highest bit set.
	static constexpr std::uint64_t Empty = std::uint64_t{1} << 63;
	std::uint64_t word = Empty;

	static TUnsigned toUnsigned(T id) { return static_cast<TUnsigned>(id); }
	bool isInline() const { return (word & Empty) == 0; }
	CBlock* getBlock() const { return isInline() ? nullptr : reinterpret_cast<CBlock*>(word & ~Empty); }
	T* data() { return const_cast<T*>(Elements().data()); }

	void reserve(int capacity)
	{
		Verify(capacity <= UINT16_MAX, "a set of dictionary objects is too big");
		auto* const block =
			static_cast<CBlock*>(CSemanticSentenceAllocator::Alloc(sizeof(CBlock) + capacity * sizeof(T)));
		const std::span<const T> ids = Elements();
		block->Capacity = static_cast<std::uint16_t>(capacity);
		block->Count = static_cast<std::uint16_t>(ids.size());
		std::ranges::copy(ids, block->Ids());
		// ids views the old block or the word itself, so both must stay untouched until the copy
		// is done.
		FreeBuffer();
		word = reinterpret_cast<std::uint64_t>(block) | Empty;
	}
};

using CCompactIdSet = CCompactSet<std::int32_t>;
using CCompactGrammemeSet = CCompactSet<std::uint16_t>;
