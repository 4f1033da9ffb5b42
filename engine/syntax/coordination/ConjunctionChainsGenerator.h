#pragma once

#include "foundation/SimpleGenerator.h"
#include "syntax/links/NonTreeLinkSetChecker.h"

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

	// Finds the chains, and leaves the tree only such conjunctions as go with its links; the first list is without
	// those of common children. False when the tree can have no set. Tree and links must outlive the generator's use.
	bool Initialize(CPreciseConstituent& root, const CPreciseNonTreeLinks& nonTreeLinks,
	                const CPreciseNonTreeLinks& commonChildLinks);
	// Gives a copy of that tree the chains of a set, and no others. False when it can't have them.
	bool ApplyChains(CPreciseConstituent& root, std::span<const CConjunctionChain> chosen);

private:
	const TCheckMode mode;
	const int conjunctionParentId;

	CNonTreeLinkTreeIndex treeIndex;
	std::optional<CNonTreeLinkSetChecker> checker;
	// Those of the tree that have chains: the links lead to their children, not to those of their copies.
	CIdentityMap<const CPreciseConstituent*> chainParents;

	// Whether the work goes on after a check.
	bool accepts(bool isPassed) const { return isPassed || mode == TCheckMode::Tolerant; }
	TCheckFailures failuresOf(const CPreciseConstituent& parent) const;

	// ConjunctionChainsGenerator.cpp
	bool CollectChains(CPreciseConstituent& root);
	bool FindChains(CPreciseConstituent& parent);
	bool filterConjunctions(CPreciseConstituent& parent, int pair) const;
	bool BreakControlledCoordinations(CPreciseConstituent& parent) const;
	void ExtractChains(const CPreciseConstituent& parent);
	void addChain(const CConjunctionChain& chain, const CPreciseConstituent& parent);

	// ConjunctionChainsGeneratorApplying.cpp
	bool ApplyChainsToConstituent(CPreciseConstituent& parent, std::span<const CConjunctionChain> chosen) const;
	bool dropUnchosenConjunctions(CPreciseConstituent& parent, std::span<const CConjunctionChain> chosen) const;
	bool BuildChainLinks(CPreciseConstituent& parent, int first, int last, TCheckMode agreement) const;
	bool areUnlikeConjunctsParallel(const CPreciseConstituent& parent, int first, int last) const;
};
