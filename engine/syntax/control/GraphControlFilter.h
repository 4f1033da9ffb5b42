#pragma once

#include "syntax/control/GraphPathSearch.h"

class CConstituentFragment;

// Asks, while a precise constituent is being built, whether the control rules of its slots can still be satisfied
// somewhere below it. It makes no links. One filter serves one candidate, with its operations in their order; where one
// answers false the candidate is dropped.
class CGraphControlFilter {
public:
	// The children, in the order of the text.
	using CPath = std::span<const CConstituentFragment* const>;

	explicit CGraphControlFilter(CPreciseConstituent& candidate) : candidate(candidate) {}

	// ---- Before the children are attached

	// Finds the conjuncts that may share dependents, and so may satisfy a rule for each other.
	void MarkLinkedRuns(CPath path);
	// Drops from the list of each child those that can never satisfy the rules.
	bool FilterChildAlternatives(CPath path, std::span<CPreciseConstituents> alternatives);

	// ---- Afterwards

	// These look at the conjuncts from one slot on, and answer the slot behind them.
	bool CheckMatchingDescendantInRun(int start, int& next);
	bool CheckControlRulesInRun(int start, int& next);
	// Narrows the candidate's value to the forms whose rules about descendants hold.
	bool ApplyDiathesisRestrictions();

	// ---- The searches below the candidate that these are built on (GraphControlFilterSearch.cpp)

	// For a rule about all children: adds the alternatives that may satisfy it, and answers whether it added any,
	// or else whether the rule says nothing about the slot.
	bool FilterByUniversalRule(const CSlotCheckDescendantRule& rule, const CSurfaceSlot& slot,
	                           const CPreciseConstituents& alternatives, CDynamicBitSet& kept);
	// For a slot whose rule asks for a descendant.
	bool HasMatchingDescendant(const CSurfaceSlot& slot, const CPreciseConstituent& alternative);
	// Whether the control that the slot requires may be possible.
	bool CheckControlRules(const CSurfaceSlot& slot, const CPreciseConstituent& alternative);
	// False where a controller stands next to the parent of its proform, on a side on which it could fill the slot
	// itself. The start is where the path began.
	static bool CheckAdjacentSlot(const CSlotControlRuleVariant& variant, const CPreciseConstituent& start,
	                              const CPreciseConstituent& controller, const CPreciseConstituent& parent,
	                              const CSurfaceSlotInstance& slot);

private:
	CPreciseConstituent& candidate;
	CDynamicBitSet markedPositions;
	CPathSearchMemo memo;

	bool FilterBySlotRule(const CSurfaceSlot& slot, CPreciseConstituents& alternatives);
	bool FilterByRuleGroup(const CPreciseModel::CDescendantRules& group, const CSurfaceSlot& slot,
	                       CPreciseConstituents& alternatives);
	bool RestrictRunAlternatives(CPath path, std::span<CPreciseConstituents> alternatives, int start, int& next);
	bool MayDiathesisRestrictionHold(const CSlotCheckDescendantRule& rule);

	// The searches take the rule along as their context.
	class CVariantContext;
	bool SearchPath(const CSlotCheckDescendantRule& rule, const CPreciseConstituent& constituent,
	                const CStateSet& states);
	// Whether some tree has the descendant that a rule asks for; or whether all violate a rule about all children.
	bool SearchPathStep(const CSlotCheckDescendantRule& rule, const CPreciseConstituent& constituent,
	                    const CStateSet& states);
	bool CheckRuleVariant(const CSurfaceSlot& slot, const CSlotControlRuleVariant& variant,
	                      const CPreciseConstituent& alternative);
};
