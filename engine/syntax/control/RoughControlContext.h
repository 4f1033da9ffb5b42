#pragma once

#include "dictionary/rules/ControlPath.h"
#include "dictionary/rules/SlotControlRule.h"
#include "syntax/rough/GenericConstituentsGraph.h"

// One link of the rough graph while the control checker looks at it, and the searches around that link.
struct CRoughControlContext {
	// Where the path of a rule begins. From the parent it goes through the link first.
	enum class TStart { Parent, Child };

	const CGenericConstituent& Parent;
	const CGrammarValueSet& ParentGrammarValue;
	const CSurfaceSlotInstance& SlotInstance;
	const CGenericConstituent& Child;
	const CGrammarValueSet& ChildGrammarValue;
	CRoughControlRange Range;

	const CGenericConstituentsGraph& Graph() const { return *Parent.Graph; }
	const CGenericConstituent& ConstituentAt(TStart start) const { return start == TStart::Parent ? Parent : Child; }
	CStateSet GetInitialStates(const CControlPath& path, TStart start) const
	{
		return path.GetInitialStateSet(start == TStart::Parent ? ParentGrammarValue : ChildGrammarValue,
		                               CControlPath::TCondition::SomeValueFits);
	}

	bool IsInRange(const CGenericConstituent& constituent) const;
	// Then it is another reading of one of the link's words, and in no tree together with the link.
	bool OverlapsLink(const CGenericConstituent& constituent) const;
	// The constituents at which the path may end. Only the first step below the child is tested.
	CDynamicBitSet CollectPathCandidates(const CControlPath& path, TStart start) const;
};

// The checker's two halves. Both remember in the checker which constituents have failed.
bool CheckDescendantRules(CRoughControlChecker& checker, const CRoughControlContext& context,
                          CRoughControlChecker::TParentRules parentRules);
bool CheckControlRules(CRoughControlChecker& checker, const CRoughControlContext& context);
