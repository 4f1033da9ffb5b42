#pragma once

#include "syntax/control/GraphControlChecker.h"
#include "syntax/control/GraphPathSearch.h"

// The two searches by which a variant of a control rule gets its links: first for controllers, then for the proforms of
// each. Both work on one hypothesis, which also lists the links that they are passing.

// The controllers that the graph offers. An alternative is one word over one stretch, in one slot of one parent.
class CGraphControlChecker::CControllerAlternatives {
public:
	// Finds them all, for these fillers of the rule's slot.
	CControllerAlternatives(const CGraphControlChecker& checker, CGraphControlHypothesis& hypothesis,
	                        const CSurfaceSlotInstance& ruleSlot, CFillers fillers);

	// Puts one more into the hypothesis, beginning with the first. False when none is left.
	bool Next();

private:
	struct CKey {
		CControlIdentity Parent;
		const CSurfaceSlotInstance* Slot;
		CControlIdentity Controller;
		int Begin;
		int End;

		bool operator==(const CKey&) const = default;
	};
	struct CAlternative {
		CKey Key;
		// On the way with the fewest links.
		CGraphControlHypothesis::CPassedLinks GoesThrough;
		CGraphControlHypothesis::CPassedLinks AdditionalDependencies;
		CGraphNonTreeLink::CEnds Holders = {};
		CGraphNonTreeLink::CEnds Controllers = {};
	};

	const CGraphControlChecker& checker;
	CGraphControlHypothesis& hypothesis;
	const CSlotControlRuleVariant& variant;
	const CSurfaceSlotInstance& ruleSlot;
	const CControlPath* const pathToController;
	CExploredStates explored;
	CArray<CAlternative> alternatives;
	std::size_t nextIndex = 0;

	CVariantPath path() const { return CVariantPath(*pathToController); }

	void addOwnerOrFillers(CFillers fillers);
	void searchFromFillers(CFillers fillers);
	void searchFromOwner();
	// The owner, as a controller, has neither parent nor slot.
	void AddController(CPreciseConstituent* parent, const CSurfaceSlotInstance* slot, CPreciseConstituent& controller);

	void enter(CPreciseConstituent& parent, const CSurfaceSlotInstance& slot, CPreciseConstituent& child,
	           const CStateSet& states);
	void WalkFrom(CPreciseConstituent& constituent, const CStateSet& reached);
	void WalkChildren(CPreciseConstituent& parent, const CStateSet& states);
	void WalkThroughMovementLink(CGraphNonTreeLink& link, const CStateSet& states);
};

// One search along the variant's path, for the controllers in the hypothesis. It makes and lists a link for every
// proform; all its steps answer whether they found any.
class CGraphControlChecker::CProformSearch {
public:
	CProformSearch(CGraphControlChecker& checker, CGraphControlHypothesis& hypothesis)
		: checker(checker), hypothesis(hypothesis), variant(*hypothesis.RuleVariant), path(variant.GetPath())
	{
	}

	// Through the filler of the rule's slot.
	bool SearchProformFromFiller(CPreciseConstituent& filler, const CSurfaceSlotInstance& slot);
	// Through all children of the start, but for the filler of a slot, if these are given.
	bool SearchProformFromStart(const CPreciseConstituent* excluded, const CSurfaceSlotInstance* excludedSlot);

private:
	using TProformType = CSlotControlRuleVariant::TProformType;
	struct CExcludedChild;
	struct CStretch {
		int Begin;
		int End;
	};

	CGraphControlChecker& checker;
	CGraphControlHypothesis& hypothesis;
	const CSlotControlRuleVariant& variant;
	const CVariantPath path;
	CExploredStates explored;

	const CPreciseConstituent& controller() const { return *hypothesis.Controllers[0]; }
	bool suppliesProform() const { return variant.GetProformType() == TProformType::Proform; }

	// --- The walk

	CStateSet prepare();
	bool SearchProformFrom(CPreciseConstituent& constituent, const CStateSet& reached);
	bool SearchProformAt(CPreciseConstituent& constituent, const CStateSet& states);
	bool searchChildren(const CPreciseConstituent& parent, const CStateSet& states, const CExcludedChild& excluded);
	bool enterProformOf(CGraphNonTreeLink& link, const CStateSet& reached);
	// A link is met in the slot that it has supplied, or at a proform that has been reached in some other way.
	enum class TLinkSide : bool { Parent, Proform };
	bool SearchThroughLink(CGraphNonTreeLink& link, const CStateSet& states, TLinkSide side);
	bool SearchFromLinkController(CPreciseConstituent& linkController, const CStateSet& states);
	bool endsAtProformOf(const CGraphNonTreeLink& link) const;
	bool isOnlyPassedThrough(const CPreciseConstituent& constituent) const;

	enum class TExtent : bool { Core, Whole };
	CStretch getStretch(const CPreciseConstituent& constituent, TExtent extent) const;
	bool IsControllerSideAllowed(const CPreciseConstituent& candidate, TExtent extent) const;

	// --- Where the path ends

	bool AcceptProform(CPreciseConstituent& candidate, const CStateSet& states);
	bool mayBeProform(const CPreciseConstituent& candidate) const;
	bool mayBeMovedPronoun(const CPreciseConstituent& candidate) const;
	bool takesController(const CPreciseConstituent& parent, const CSurfaceSlotInstance& slot) const;
	bool linkProform(CPreciseConstituent& parent, const CSurfaceSlotInstance& slot, CPreciseConstituent& proform,
	                 const CStateSet& states);
	bool CreateProformInSlots(CPreciseConstituent& parent, const CStateSet& states);
	bool IsCoordinatedWithController(const CPreciseConstituent& candidate) const;
	bool isJoinedWithController(const CPreciseConstituent& holder, int slot) const;
};
