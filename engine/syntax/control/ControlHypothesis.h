#pragma once

#include "syntax/links/NonTreeLink.h"

class CControlChecker;

// One candidate controller for one position of a tree, before there is a link: where it stands, which words are behind
// it, and the grammar value that it gives to its proform. Searches fill it in, and the checker makes links of it.
class CControlHypothesis {
public:
	using CLinks = CShortArray<CBaseNonTreeLink*, 2>;

	// ---- What its links get

	const CNonTreeLinkModel* Model = nullptr;
	CPreciseNonTreeLink* BaseLink = nullptr; // may be missing, and so may the parent and the slot
	CPreciseConstituent* Controller = nullptr;
	CPreciseConstituent* ControllerParent = nullptr;
	const CSurfaceSlotInstance* ControllerSlot = nullptr;
	bool IsRequired = false;
	CLinks GoesThrough;
	CLinks AdditionalDependencies;

	// Of a common child: it hangs on the left one of the two conjuncts.
	bool IsOfLeftConjunct = true;

	// ---- What Prepare works out

	CGrammarValueSet ProformGrammarValue; // only for a proform that the link puts in
	CGrammarValueSet ControllerGrammarValue;
	// The words that the controller may stand for, itself among them; and their classes.
	CShortArray<const CPreciseConstituent*, 4> Controllers;
	COrderedMap<const CGenericModel*, CDynamicBitSet> ControllerClasses;

	// ---- The search by a rule of slot control; a common child has nothing of it

	CPreciseConstituent* PathStart = nullptr;
	CPreciseConstituent* ProformParent = nullptr; // has the slot of the rule
	const CSlotControlRuleVariant* RuleVariant = nullptr;
	const CPreciseConstituent* ControlledPosition = nullptr; // fills that slot

	// The links that the path has still to pass, each with the item that led to it.
	static constexpr int NoPathItem = -1;
	struct CPathItem {
		int Previous;
		CPreciseNonTreeLink* Link;
		CStateSet States;
	};
	CShortArray<CPathItem, 8> PathQueue;
	int CurrentPathItem = NoPathItem;
	CNonTreeLinkMap<CStateSet> VisitedStates;
	CStateSet LinkStates; // in which the path has reached the proform

	// Once model, base link, controller and rule are set; anew for each controller. False when it can't be one.
	bool Prepare(const CControlChecker& checker);
	// The value that the controller itself would have in the place of the proform.
	const CGrammarValueSet& GetAdjustedControllerGrammarValue();
	// Whether the links that it builds on have put a proform into this slot already.
	bool IsSlotTakenInBaseChain(const CPreciseConstituent& parent, std::uint16_t surfaceSlot) const;

	// Whether the path may pass one more link: the chain stays short, and holds no other link for the same position.
	bool CanChainLink(const CPreciseNonTreeLink& link) const;
	// With those states in which it has not been queued yet, unless it leads back to where the path has been.
	void QueueLink(CPreciseNonTreeLink& link, const CStateSet& states);
	// Appends the links that have led to an item of the queue, and then its own.
	void RebuildGoesThroughLinks(int pathItem);

private:
	CGrammarValueSet adjustedControllerGrammarValue; // null until it is asked for

	bool takeControllerGrammarValue(const CPreciseConstituent& source, const CControlChecker& checker);
	bool narrowByControllerPlace(CGrammarValueSet& value, const CControlChecker& checker) const;
	bool narrowControllerByRule();
	void CollectControllers(CPreciseConstituent& candidate, const CControlChecker& checker,
	                        CShortArray<const CPreciseConstituent*, 8>& visited);
	bool NarrowByControllerClasses(const CPreciseConstituent& source);
	bool hasFittingPronoun() const;
	bool prepareProformGrammarValue(const CControlChecker& checker);
};

// A constituent that a walk has found as a controller, and the links that led there.
struct CControllerCandidate {
	CPreciseConstituent* Constituent;
	const CSurfaceSlotInstance* Slot; // these two may be missing
	CPreciseConstituent* Parent;
	CControlHypothesis::CLinks GoesThrough;
	CControlHypothesis::CLinks AdditionalDependencies;

	CControllerCandidate(CPreciseConstituent& constituent, const CSurfaceSlotInstance* slot,
	                     CPreciseConstituent* parent, const CControlHypothesis& hypothesis)
		: Constituent(&constituent),
		  Slot(slot),
		  Parent(parent),
		  GoesThrough(hypothesis.GoesThrough),
		  AdditionalDependencies(hypothesis.AdditionalDependencies)
	{
	}
};
