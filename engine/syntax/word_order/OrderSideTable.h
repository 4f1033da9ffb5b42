#pragma once

#include "dictionary/forms/OrderRule.h"
#include "syntax/word_order/OrderedModel.h"

// Numbers the distinct surface slots of a model that take part in word order. Child slots of one surface slot share an
// order index.
class COrderSlotIndex {
public:
	static constexpr int NoIndex = -1;

	explicit COrderSlotIndex(std::span<const CGenericChildSlot> children);

	// Those of an internal class and emergency slots may stand anywhere.
	static bool TakesPartInOrder(const CGenericChildSlot& child)
	{
		return !child.GetSlot().IsOfInternalClass() && !child.SlotInstance->IsEmergencySlot();
	}

	int Count() const { return slots.size(); }
	int Find(std::uint16_t slot) const
	{
		if (!members.Contains(slot)) // as most slots of most rules
			return NoIndex;
		const std::uint16_t* found = std::ranges::find(slots, slot);
		return static_cast<int>(found - slots.begin());
	}
	bool HasSlotOf(const CDictionaryBitSet& wanted) const { return members.Intersects(wanted.Words()); }
	// Whether a linear order variable can hold one of the slots.
	bool HasVariable(std::uint16_t variable) const { return variables.Contains(variable); }

private:
	CShortArray<std::uint16_t, 16> slots;
	CDynamicBitSet members; // the same
	CDynamicBitSet variables;
};

// What the order items on one side of the core mean for one model. All sets are sets of order indexes.
class COrderSideTable {
public:
	using TSide = CSurfaceSlot::TSide;

	// The model, and the value that the restrictions of members are tested on.
	struct CContext {
		const IOrderedModel& Model;
		const COrderSlotIndex& Slots;
		const CGrammarValueSet& ChildValue;
	};

	COrderSideTable(TSide side, int indexCount) : side(side), outerSets(indexCount) {}

	// Works out the items that are new, and answers the numbers of all that can hold something, from the outer edge to
	// the core. The child value is what any child may have in this sentence.
	using CItemNumbers = CShortArray<std::uint16_t, 8>;
	CItemNumbers AddItems(const CSideExpression& expression, const CContext& context);
	// Works out only those that a rule can't do without. False when one of them can hold nothing.
	bool AddObligatoryItems(const CSideExpression& expression, const CContext& context);

	// What an item can hold: by its number, or none if that is nothing.
	const CDynamicBitSet& GetItemSet(int number) const { return itemSets[number]; }
	const CDynamicBitSet* FindItemSet(const COrderItem& item) const;
	// What some element allows farther from the core than a slot.
	const CDynamicBitSet& GetOuterSet(int index) const { return outerSets[index]; }

	bool CanFillObligatoryItems(const CSideExpression& expression, const CDynamicBitSet& indexes) const;

	// The qualities of items for one child; rules may share items.
	struct CItemQuality {
		const COrderItem* Item;
		CQuality Quality;
	};
	using CItemQualities = CShortArray<CItemQuality, 8>;
	// Of the best place for a child with this index and the value of the context; impossible if there is none.
	CQuality CalculateSideExpressionQuality(const CSideExpression& expression, int index, const CContext& context,
	                                        CItemQualities& known) const;

private:
	TSide side;
	CArray<CDynamicBitSet> outerSets;
	CHashMap<std::uint16_t, CDynamicBitSet> variableSets;
	static constexpr int HoldsNothing = -1;
	CHashMap<const COrderItem*, int> itemNumbers; // of those that the model has slots for
	CArray<CDynamicBitSet> itemSets;

	int findOrAddItem(const COrderItem& item, const CContext& context);
	int addItem(const COrderItem& item, const CContext& context);
	CDynamicBitSet EvaluateElement(const COrderElement& element, const CContext& context);
	CDynamicBitSet EvaluateMember(const COrderElement& element, const COrderElementMember& member,
	                              const CContext& context);
	CDynamicBitSet uniteMembers(const COrderElement& element, const CContext& context);
	CDynamicBitSet chainMembers(const COrderElement& element, const CContext& context);
	const CDynamicBitSet& variableSet(const COrderElementMember& member, const CContext& context);
	void allowOutside(const CDynamicBitSet& inner, const CDynamicBitSet& outer);

	CQuality CalculateElementQuality(const COrderElement& element, int index, const CContext& context) const;
	CQuality qualityInside(const COrderElement& element, const COrderElementMember& member, int index,
	                       const CContext& context) const;
};

// Visits the items or members of a list, which is in the order of the text, from the outer edge to the core.
template <class T, class TVisit>
void VisitTowardsCore(const CObjectList<T>& list, CSurfaceSlot::TSide side, TVisit visit)
{
	for (int i = 0; i < list.Count(); ++i)
		visit(*list[side == CSurfaceSlot::TSide::Left ? i : list.Count() - 1 - i]);
}
