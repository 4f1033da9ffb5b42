#pragma once

#include "base/Containers.h"
#include "base/DynamicBitSet.h"

// The positions that an order rule offers, from left to right, and the ways through them. A child that takes position p
// leaves the way at p + 1; a skip leads on without a child. So a row of children follows the rule when some way leads
// from position 0 over theirs to the end. All skips lead to the right.
class COrderPositions {
public:
	void AddSkip(int from, int to) { skips.push_back({from, to}); }
	int SkipCount() const { return skips.size(); }
	// Forgets the later ones.
	void TruncateSkips(int count) { skips.resize(count); }

	// Then the ways are known.
	void SetEnd(int lastPosition);
	int End() const { return end; }

	// Where ways lead, by skips alone, from any of some positions; these are among them.
	CDynamicBitSet GetReachable(const CDynamicBitSet& positions) const
	{
		CDynamicBitSet reachable;
		for (const int position : positions)
			reachable.Unite(rowOf(position));
		return reachable;
	}

	// From where ways lead to one of some positions, if children stand on those that can be taken.
	CDynamicBitSet GetOrigins(const CDynamicBitSet& positions, const CDynamicBitSet& taken) const;

private:
	struct CSkip {
		int From;
		int To;
	};
	CShortArray<CSkip, 32> skips;
	int end = 0;
	int wordsInRow = 0;
	CArray<std::uint32_t> rows; // for each position those that are reachable from it

	std::span<const std::uint32_t> rowOf(int position) const
	{
		return {rows.data() + position * wordsInRow, static_cast<std::size_t>(wordsInRow)};
	}
};
