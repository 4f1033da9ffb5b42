#pragma once

#include "base/DynamicBitSet.h"
#include "dictionary/forms/SurfaceSlot.h"

class CEllipsisTemplateItem;

// Follows, child by child from the core outwards, how the children on one side of a constituent fill the members of
// the group items that it may stand for. Each item is a small automaton; the states of all lie in one set.
// An item without a centre says nothing about children: it takes any, and is always complete.
class CEllipsisItemChecker {
public:
	using CItems = std::span<const CEllipsisTemplateItem* const>;

	// The list must live longer.
	CEllipsisItemChecker(CItems items, CSurfaceSlot::TSide side) : items(items), side(side) {}

	// Adds the states before any child.
	void InitializeAll(CDynamicBitSet& states) const;
	// The same for the items that accept the value of the constituent. False when none does.
	bool InitializeForGrammarValue(const CGrammarValueSet& value, CDynamicBitSet& states) const;

	// A child, as members are compared with it.
	struct CChild {
		const CGrammarValueSet& GrammarValue;
		std::uint16_t SurfaceSlot;
		bool HasTextBeforeCore;
		bool HasTextAfterCore;
		// A conjunct on that side may fill the same member.
		bool MayRepeatOnLeft;
		bool MayRepeatOnRight;
	};
	// Replaces the next states by those behind one more child, and appends the members that it may fill to the list, if
	// there is one. False when no item takes it.
	bool Step(const CDynamicBitSet& states, const CChild& child, CDynamicBitSet& nextStates,
	          CArray<const CEllipsisTemplateItem*>* matchedMembers = nullptr) const;

	bool IsAnyItemComplete(const CDynamicBitSet& states) const;
	// Adds the items, by index, that are still possible.
	void GetLiveItems(const CDynamicBitSet& states, CDynamicBitSet& live) const;
	// Adds the items, by index, that need no more children on this side.
	void GetCompleteItems(const CDynamicBitSet& states, CDynamicBitSet& complete) const;

private:
	CItems items;
	CSurfaceSlot::TSide side;

	template <class TVisit>
	void forEachAutomaton(TVisit visit) const;
};
