#pragma once

#include "base/Base.h"

#include <span>

class CConstituent;

// The sentences that were analysed before the current one, in the order of the text.
class CLeftContext {
public:
	void Clear()
	{
		sentences.clear();
		position = 0;
	}

	// The sentences before the current one are counted from the nearest.
	int GetPrecedingCount() const { return position; }
	// The constituents of one that a later word may refer to, from right to left.
	std::span<const CConstituent* const> GetAntecedentCandidates(int sentence) const;

private:
	CArray<CPtr<const IObject>> sentences;
	int position = 0; // behind the last sentence before the current one
};
