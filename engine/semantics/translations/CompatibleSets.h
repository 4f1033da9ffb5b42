#pragma once

#include "base/Containers.h"

// Which of some items go together, pair by pair. No item goes with itself.
class CCompatibilityMatrix {
public:
	explicit CCompatibilityMatrix(int count) : count(count), pairs(static_cast<std::size_t>(count) * count) {}

	int Count() const { return count; }
	void SetCompatible(int a, int b) { pairs[indexOf(a, b)] = pairs[indexOf(b, a)] = true; }
	bool AreCompatible(int a, int b) const { return pairs[indexOf(a, b)]; }

private:
	int count;
	CArray<bool> pairs;

	std::size_t indexOf(int a, int b) const { return a + static_cast<std::size_t>(count) * b; }
};

using CItemSet = CArray<int>; // ascending

// The sets in which all items go together and to which no other one can be added, larger ones first. For a few items
// these are all such sets; for many, up to 16 that are quickly found.
CArray<CItemSet> FindMaximalCompatibleSets(const CCompatibilityMatrix& matrix);
