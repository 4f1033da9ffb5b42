#pragma once

#include "base/Base.h"

#include <cstdint>

class CSurfaceSlotInstance;

// A slot as models ask about it: those that serve ellipsis get answers of their own.
struct CSlotInstanceKey {
	const CSurfaceSlotInstance* Slot;
	bool HasEllipsisItems;
};

// A set of them. Models ask for every slot of every form, most often in vain, so the keys stand in a single table: each
// where its hash points, or in the next free place.
class CSlotInstanceSet {
public:
	bool contains(const CSlotInstanceKey& key) const { return count != 0 && table[findPlace(wordOf(key))] != Free; }
	void insert(const CSlotInstanceKey& key)
	{
		if (2 * count >= table.size()) // so that the next free place is near
			grow();
		CWord& place = table[findPlace(wordOf(key))];
		count += place == Free;
		place = wordOf(key);
	}
	void clear()
	{
		if (count != 0)
			std::ranges::fill(table, Free);
		count = 0;
	}

private:
	using CWord = std::uintptr_t;
	static constexpr CWord Free = 0;

	CArray<CWord> table; // its size is a power of two
	std::size_t count = 0;

	// Records have even addresses.
	static CWord wordOf(const CSlotInstanceKey& key)
	{
		return reinterpret_cast<CWord>(key.Slot) | key.HasEllipsisItems;
	}

	// Where the word stands, or could.
	std::size_t findPlace(CWord word) const
	{
		constexpr std::uint64_t goldenRatio = 0x9E3779B97F4A7C15;
		const std::size_t last = table.size() - 1;
		std::size_t place = word * goldenRatio >> 32 & last;
		while (table[place] != word && table[place] != Free)
			place = (place + 1) & last;
		return place;
	}

	void grow()
	{
		constexpr std::size_t smallestSize = 64;
		CArray<CWord> old(std::max(4 * table.size(), smallestSize), Free, table.get_allocator());
		table.swap(old);
		for (const CWord word : old) {
			if (word != Free)
				table[findPlace(word)] = word;
		}
	}
};
