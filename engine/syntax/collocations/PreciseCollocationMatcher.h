#pragma once

#include "syntax/precise/PreciseConstituent.h"

class CCollocation;
class CCollocationItem;
class CPreciseNonTreeLink;

// Finds the collocations, terms and idioms of the dictionary in trees of precise constituents, and tells a sink about
// each. It is nothing but settings; what a call works with is in CollocationMatchState.h.
//
// Every call names the sources whose collocations and terms it wants. Idioms need no source.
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
		// At any depth, in the order of the items in the dictionary. Only the first parent of a shared filler gets
		// them.
		std::span<const CItemMatch> ItemMatches;

		CPreciseConstituent& GetRootWord() const { return Filler != nullptr ? *Filler->Child : *Constituent; }
	};
	class IMatchSink {
	public:
		// A collocation may come more than once. The match is valid during the call.
		virtual void OnMatch(const CMatch& match) = 0;

	protected:
		~IMatchSink() = default;
	};
	using CLinks = std::optional<std::span<CPreciseNonTreeLink* const>>;

	// Semantic slots are not chosen yet: it is enough that a filler may get the one that an item asks for.
	bool SyntacticMode = false;
	// The best tree alone, or else all fillers of every slot.
	bool FirstFillerOnly = true;
	// A moved or shared word belongs to a collocation in the place that it comes from. Missing while the links are not
	// known, which is not the same as having none: until then a proform may turn out to mean anything.
	CLinks NonTreeLinks = {};
	// What stands for the controllers of these links; without it they stand for themselves.
	const CIdentityMap<CPreciseConstituent*>* ConstituentsByOriginal = nullptr;
	// Those that are used on request only.
	bool IncludeFlaggedCollocations = false;
	bool AllowIdioms = true;
	// Words that have moved away from their slots count, and in syntactic mode an item may wait for such a word.
	bool UseMovementResultSlots = false;
	bool CollectItemMatches = true;
	// The word of a root has no children but those of its items, even where the root allows others.
	bool StrictRootFreeChildren = false;

	// ---- Matching

	// At these constituents and all below them.
	void MatchCollocationsInTree(CPreciseConstituent& root, const CDynamicBitSet& sources, IMatchSink& sink) const;
	void MatchCollocations(std::span<CPreciseConstituent* const> roots, const CDynamicBitSet& sources,
	                       IMatchSink& sink) const;
	// At these alone: the roots that they are, and those that fill their slots.
	void MatchCollocationsAt(const CPreciseConstituentSet& constituents, const CDynamicBitSet& sources,
	                         IMatchSink& sink) const;
	// Only the roots that need no slot, and whatever the options say about free children.
	void MatchRootCollocations(CPreciseConstituent& constituent, const CDynamicBitSet& sources, IMatchSink& sink) const;
	// Whether the constituent has a single slot, and the collocation fills it.
	bool MatchesCollocationThroughChild(const CPreciseConstituent& constituent, const CCollocation& collocation) const;

	// ---- Questions

	// Whether a word may have this class or one below it.
	bool HasClassMatch(std::int32_t classNumber, const CPreciseConstituent& word) const;
	// Those of some classes of a model that may stand for an item.
	CDynamicBitSet GetClassesMatchingItem(const CCollocationItem& item, const CGenericModel& model,
	                                      const CDynamicBitSet& classes) const;
	// Whether the word of an item without children has one that counts as free.
	bool HasFreeChildren(const CCollocationItem& item, const CPreciseConstituent& word) const;
	// Analysis has supplied it, and it stands for no word of the text.
	bool IsEmptyChild(const CPreciseConstituent& child) const;

	// Those of movement are among them.
	bool HasCommonChildLinks() const;
	// The one that gives a proform its word; may be missing.
	const CPreciseNonTreeLink* FindCommonChildLinkTo(const CPreciseConstituent& proform) const;
	std::span<CPreciseNonTreeLink* const> GetLinks() const { return NonTreeLinks.value_or(CLinks::value_type()); }
	// The constituents that stand for a controller.
	template <class TVisit>
	void ForEachCopyOf(CPreciseConstituent& controller, TVisit visit) const
	{
		if (ConstituentsByOriginal == nullptr)
			return visit(controller);
		for (CPreciseConstituent* const copy : ConstituentsByOriginal->ValuesOf(controller.OriginalConstituent))
			visit(*copy);
	}
};
