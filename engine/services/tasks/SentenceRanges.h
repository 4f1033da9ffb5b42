#pragma once

#include "base/Base.h"

// Some sentences, by their positions in a lexical structure.
struct CSubtaskRange {
	int Begin;
	int End;

	bool operator==(const CSubtaskRange&) const = default;
};

// Cuts the sentences between ascending borders into chunks of about a size. Each begins at least a sentence before the
// end of the one before it, so that its pronouns find their nouns. None if there is no sentence.
CArray<CSubtaskRange> SplitSentenceRange(std::span<const int> borders, int targetSize);

// The share of one of several, with halves rounded away from zero.
inline int DivideToNearest(std::int64_t total, int count)
{
	return static_cast<int>((total > 0 ? total + count / 2 : total - count / 2) / count);
}
