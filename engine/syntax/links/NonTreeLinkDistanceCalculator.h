#pragma once

#include "base/Containers.h"

#include <cstdlib>

class CPreciseConstituent;

// Measures distances in one tree by its words. Function words, brackets and words that are left out don't count.
class CNonTreeLinkDistanceCalculator {
public:
	explicit CNonTreeLinkDistanceCalculator(const CPreciseConstituent& root);

	// Where the root begins, and one more for each word before the position, which must lie within the root.
	int GetWordIndex(int position) const { return wordIndexes[offsetOf(position)]; }
	int GetWordDistance(int first, int second) const { return std::abs(GetWordIndex(first) - GetWordIndex(second)); }

private:
	const int begin;
	CArray<int> wordIndexes;

	int offsetOf(int position) const;
	void MarkWords(const CPreciseConstituent& parent);
};
