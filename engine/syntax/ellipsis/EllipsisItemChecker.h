#pragma once

#include "base/DynamicBitSet.h"
#include "dictionary/SurfaceSlot.h"

class CEllipsisTemplateItem;

// Follows, child by child from the core outwards, how the children on one side of a constituent fill the members of
// the group items that it may stand for. Each item is a small automaton; the states of all lie in one set.
class CEllipsisItemChecker {
public:
	using CItems = std::span<const CEllipsisTemplateItem* const>;

	// The list must live longer.
	CEllipsisItemChecker(CItems items, CSurfaceSlot::TSide side) : items(items), side(side) {}

	// Adds the states before any child.
	void InitializeAll(CDynamicBitSet& states) const;
	// The same for the items that accept a value. False when none does.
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
	// Replaces the next states by those behind one more child. False when it fills no member.
	bool Step(const CDynamicBitSet& states, const CChild& child, CDynamicBitSet& nextStates) const;
	bool IsAnyItemComplete(const CDynamicBitSet& states) const;
	// Adds the items, by index, that are still possible.
	void GetLiveItems(const CDynamicBitSet& states, CDynamicBitSet& live) const;
	// Adds the items, by index, that need no more children on this side.
	void GetCompleteItems(const CDynamicBitSet& states, CDynamicBitSet& complete) const;

private:
	CItems items;
	CSurfaceSlot::TSide side;
};
