#pragma once

#include "syntax/precise/PreciseConstituent.h"

class CCollocationItem;
class CPreciseNonTreeLink;

// Finds the collocations of the dictionary in trees of precise constituents, and tells a sink about each.
//
// Matching is not written yet. Where no word may begin a collocation nothing is found; any other input is an internal
// error.
class CPreciseCollocationMatcher {
public:
	// An item below the root, and the filler that is its word.
	struct CItemMatch {
		CPreciseConstituent* Parent;
		int SlotIndex;
		const CCollocationItem* Item;
		CPreciseFillerLink* Filler;
	};
	struct CMatch {
		CPreciseConstituent* Constituent; // the parent of the filler, if there is one
		int SlotIndex;
		const CCollocationItem* RootItem;
		CPreciseFillerLink* Filler; // missing where the root has matched without a slot
		std::span<const CItemMatch> ItemMatches;

		CPreciseConstituent& GetRootWord() const { return Filler != nullptr ? *Filler->Child : *Constituent; }
	};
	class IMatchSink {
	public:
		// A collocation may come more than once.
		virtual void OnMatch(const CMatch& match) = 0;

	protected:
		~IMatchSink() = default;
	};

	// A moved word belongs to a collocation in the place that it comes from.
	std::span<CPreciseNonTreeLink* const> NonTreeLinks;

	// Over the best tree: the idioms, and the collocations and terms from some sources.
	void MatchCollocationsInTree(CPreciseConstituent& root, const CDynamicBitSet& sources, IMatchSink& sink) const;

	static void VerifyNothingMayMatch(const CPreciseConstituentSet& constituents);
};
