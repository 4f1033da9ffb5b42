#pragma once

#include "syntax/word_order/OrderSideTable.h"

// What the order rules of a paradigm say about the child slots of one generic model, in a form that rough analysis can
// ask cheaply while it attaches children outward from the core: on which side a slot may stand, what may stand farther
// out, which rules remain possible, and how good a place is. The exact order is checked in precise analysis.
class COrderRankCalculator : public CManaged {
public:
	using TSide = CSurfaceSlot::TSide;
	using CSideTable = COrderSideTable;

	// The rank of a slot whose fillers lie inside their parent, and that of an emergency slot.
	static constexpr std::int16_t InternalRank = -16382;
	static constexpr std::int16_t EmergencyRank = 0;

	// The model has its child slots and its common conjunction slots already.
	explicit COrderRankCalculator(CGenericModel& model) : COrderRankCalculator(IOrderedModel::Of(model)) {}
	explicit COrderRankCalculator(std::unique_ptr<IOrderedModel> model);
	// For a copy of the other's model, which may still be incomplete.
	COrderRankCalculator(const COrderRankCalculator& other, CGenericModel& model)
		: COrderRankCalculator(other, IOrderedModel::Of(model))
	{
	}
	COrderRankCalculator(const COrderRankCalculator& other, std::unique_ptr<IOrderedModel> model);

	bool HasOrderRules() const { return hasOrderRules; }
	// The rules whose conditions the model can meet.
	TOrderRuleMask GetRuleMask() const { return ruleMask; }

	// A record for each child slot of the model, under some rules.
	void CalculateRanks(TOrderRuleMask mask, CArray<COrderRankRecord>& records) const;
	// Those for the rules that a narrower value leaves; none where it leaves all or no rules. They stay valid until
	// Recalculate.
	const CArray<COrderRankRecord>* GetRanksForGrammarValue(const CGrammarValueSet& value) const;
	// Follows a model whose value has been narrowed, and updates its child slots. False when no rule is left.
	bool Recalculate();

	// These answer some of the model's rules, and whether an order is still possible. A last rule is never tested.
	bool SelectRanksByGrammarValue(const CGrammarValueSet& value, TOrderRuleMask& selected) const;
	// For the model as the filler of a slot.
	bool SelectRanksBySlotInstance(const CSurfaceSlotInstance& instance, TOrderRuleMask& selected) const;
	// Also drops the rules that require more than these child slots, by index.
	bool SelectRanksByChildren(const CGrammarValueSet& value, const CDynamicBitSet& leftChildren,
	                           const CDynamicBitSet& rightChildren, TOrderRuleMask& selected) const;

	// Of the best place on a side for a child, against the best of some rules; impossible if they have none.
	CQuality CalculateOrderQuality(TOrderRuleMask mask, std::uint16_t slot, const CGrammarValueSet& childValue,
	                               TSide side) const;

private:
	// One that the model could meet at first.
	struct CRule {
		const CCommunicativeForm* Form = nullptr;
		CQuality Quality;
		CDynamicBitSet Children; // the order indexes that its condition leaves
		// The items of each side that can hold something, towards the core.
		CSideTable::CItemNumbers LeftItems;
		CSideTable::CItemNumbers RightItems;
	};
	class CRankEntries;

	std::unique_ptr<IOrderedModel> model;
	bool hasOrderRules = false;
	COrderSlotIndex slotIndex;
	CSideTable leftTable;
	CSideTable rightTable;
	CArray<CRule> rules; // by their numbers in the paradigm
	TOrderRuleMask ruleMask = 0;
	// Among the rules that the words could meet in any form.
	CQuality bestRuleQuality = ImpossibleQuality;

	mutable CHashMap<TOrderRuleMask, CArray<COrderRankRecord>> rankCache;
	mutable CHashMap<const CSurfaceSlotInstance*, TOrderRuleMask> slotInstanceMasks;

	const CSideTable& tableOf(TSide side) const { return side == TSide::Left ? leftTable : rightTable; }
	void addRule(int number, const CCommunicativeForm& form, const CGrammarValueSet& childValue);
	CDynamicBitSet GetOrderIndicesOfChildren(const CDynamicBitSet& children) const;
	bool canFillObligatoryItems(const CRule& rule, const CDynamicBitSet& left, const CDynamicBitSet& right) const;
	TOrderRuleMask rulesFor(const CGrammarValueSet& value) const;
	bool hasChoiceOfRules() const { return std::popcount(ruleMask) > 1; }
	bool leavesAnOrder(TOrderRuleMask mask) const { return mask != 0 || !hasOrderRules; }
};

// Visits the numbers of the rules in a mask, ascending.
template <class TVisit>
void VisitOrderRules(TOrderRuleMask mask, TVisit visit)
{
	for (; mask != 0; mask &= mask - 1)
		visit(std::countr_zero(mask));
}
