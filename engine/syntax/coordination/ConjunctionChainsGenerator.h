#pragma once

#include "foundation/SimpleGenerator.h"
#include "syntax/links/NonTreeLink.h"

// Neighbouring children of one constituent that may be coordinated. Without a parent it stands for leaving them apart.
struct CConjunctionChain {
	TConstituentIdentity ParentIdentity = NoConstituentIdentity;
	const CSurfaceSlotInstance* FirstSlot = nullptr;
	int FirstIndex = -1;
	int LastIndex = -1; // of the last conjunct
	bool IsObligatory = false;
	CQuality Quality;
};

// Offers the ways to choose which of the possible coordinations of a tree are real, best first.
class CConjunctionChainsGenerator : public Zentha::CSimpleGenerator<CConjunctionChain> {
public:
	// Failures under the rough constituent with this id, which may be -1, are logged.
	CConjunctionChainsGenerator(TCheckMode mode, int conjunctionParentId)
		: mode(mode), conjunctionParentId(conjunctionParentId)
	{
	}

	// Finds the chains; the first list is without the links of common children. False when the tree can have no set.
	bool Initialize(CPreciseConstituent& root, const CPreciseNonTreeLinks& nonTreeLinks,
	                const CPreciseNonTreeLinks& commonChildLinks);
	// Gives a copy of that tree the chains of a set, and no others. False when it can't have them.
	bool ApplyChains(CPreciseConstituent& root, std::span<const CConjunctionChain> chosen);

private:
	const TCheckMode mode;
	const int conjunctionParentId;
};
