/*
 * Collects the constituents at which a control path might end, and tells whether a constituent
 * lies in the range or overlaps the parent or child. CollectPathCandidates takes the step from
 * parent to child itself, then the child's slots decide on which sides to go on. Both sides add to
 * one candidate set. Below the child's own children the path is no longer followed, so callers
 * must still test each candidate.
 */
#include "syntax/control/RoughControlContext.h"

#include "syntax/word_order/OrderRankCalculator.h"

namespace {

bool coreLiesWithin(const CGenericConstituent& constituent, int begin, int end)
{
	// The extended bounds are compared, and may touch the limits: 3 to 7 lies within 3 to 7, but 2
	// to 7 doesn't.
	return constituent.ExtendedBegin >= begin && constituent.ExtendedEnd <= end;
}

bool Overlaps(const CGenericConstituent& a, const CGenericConstituent& b)
{
	// Cores that only touch don't overlap: for 2 to 4 and 4 to 6 the test 4 < 4 fails. Nothing
	// overlaps itself.
	return &a != &b && a.CoreBegin < b.CoreEnd && b.CoreBegin < a.CoreEnd && a.HasCore() && b.HasCore() &&
	       !a.IsBracketed() && !b.IsBracketed();
}

// One side of a constituent, on which a path may go on to its children.
class CPathSide {
public:
	// With a range of 2 to 9 and child limits of 4 and 6, the left side is 2 to 4 and the right 6
	// to 9. An empty side is never searched.
	CPathSide(const CRoughControlContext& context, CSurfaceSlot::TSide side)
		: owner(context.Child),
		  isLeft(side == CSurfaceSlot::TSide::Left),
		  isOpen(isLeft ? context.Range.IsLeftOpen : context.Range.IsRightOpen),
		  begin(isLeft ? context.Range.Begin : owner.RightLimit),
		  end(isLeft ? owner.LeftLimit : context.Range.End),
		  isSearched(begin < end)
	{
	}

	bool IsSearched() const { return isSearched; }

	// No order rules stand for any.
	bool IsServedBy(const CGenericChildSlot& slot, TOrderRuleMask orders) const
	{
		const TOrderRuleMask slotOrders = isLeft ? slot.LeftRankVariants : slot.RightRankVariants;
		return isSearched && (isLeft ? slot.HasLeftRanks() : slot.HasRightRanks()) && isFilled(slot) &&
		       (orders == 0 || (orders & slotOrders) != 0);
	}

	// This takes the children of all slots, and so ends the search on this side.
	void CollectChildren(int remainingSteps, CDynamicBitSet& candidates)
	{
		collect(owner.Children, remainingSteps, candidates);
		if (isOpen)
			collect(owner.SecondChildren, remainingSteps, candidates);
		isSearched = false;
	}

private:
	// The constructor computes later fields from earlier ones, so their order of declaration
	// matters.
	const CGenericConstituent& owner;
	const bool isLeft;
	const bool isOpen; // to the children that it shares with a conjunct
	const int begin;
	const int end;
	bool isSearched;

	bool isFilled(const CGenericChildSlot& slot) const
	{
		return (isLeft ? owner.LeftFilledSlots : owner.RightFilledSlots).Contains(slot.Index) ||
		       (isOpen && (isLeft ? owner.SecondLeftFilledSlots : owner.SecondRightFilledSlots).Contains(slot.Index));
	}

	void collect(const CDynamicBitSet& children, int remainingSteps, CDynamicBitSet& candidates) const
	{
		for (const int id : children) {
			const CGenericConstituent& child = owner.Graph->GetConstituent(id);
			// Only the child is held to this side's bounds, not the descendants added with it.
			if (candidates.Contains(id) || !coreLiesWithin(child, begin, end))
				continue;
			candidates.Add(id);
			// With one step left the child alone is added; with two or more, its descendants of
			// any depth.
			if (remainingSteps > 1)
				candidates.Unite(child.Descendants);
		}
	}
};

void collectCandidatesBelowChild(const CRoughControlContext& context, const CControlPath& path, const CStateSet& states,
                                 TOrderRuleMask orders, CDynamicBitSet& candidates)
{
	const int remainingSteps = path.GetRemainingLength(states);
	if (remainingSteps == 0)
		return;

	const CMainHeader& header = context.Graph().Dictionary.Header();
	CPathSide left(context, CSurfaceSlot::TSide::Left);
	CPathSide right(context, CSurfaceSlot::TSide::Right);
	for (const CGenericChildSlot& slot : context.Child.Model->ChildSlots) {
		if (!left.IsSearched() && !right.IsSearched())
			return;
		if (!slot.IsLive())
			continue;
		const bool servesLeft = left.IsServedBy(slot, orders);
		const bool servesRight = right.IsServedBy(slot, orders);
		if ((!servesLeft && !servesRight) || !path.CanPassSlot(states, slot.GetSlotNumber()))
			continue;

		// The filler loses the grammeme of a side that this slot doesn't serve, so a path that
		// demands that side is refused below.
		CGrammarValueSet filler = context.Graph().GetGrammarValueByExpression(slot.GetSlotNumber());
		if (!servesLeft)
			filler.ExcludeGrammeme(header.LeftChildGrammeme);
		if (!servesRight)
			filler.ExcludeGrammeme(header.RightChildGrammeme);
		if (!path.CanPassSlotWithGrammarValue(states, slot.GetSlotNumber(), filler))
			continue;
		if (servesLeft)
			left.CollectChildren(remainingSteps, candidates);
		if (servesRight)
			right.CollectChildren(remainingSteps, candidates);
	}
}

} // namespace

bool CRoughControlContext::IsInRange(const CGenericConstituent& constituent) const
{
	return coreLiesWithin(constituent, Range.Begin, Range.End);
}

bool CRoughControlContext::OverlapsLink(const CGenericConstituent& constituent) const
{
	return Overlaps(constituent, Parent) || Overlaps(constituent, Child);
}

CDynamicBitSet CRoughControlContext::CollectPathCandidates(const CControlPath& path, TStart start) const
{
	CDynamicBitSet candidates;
	TOrderRuleMask orders = 0;
	CStateSet states = GetInitialStates(path, start);
	if (start == TStart::Parent) {
		// If the slot fits none of the child's orders, nothing can be reached. Without ranks,
		// orders stays 0, which IsServedBy takes as no restriction.
		const COrderRankCalculator* ranks = Child.Model->OrderRanks;
		if (ranks != nullptr && !ranks->SelectRanksBySlotInstance(SlotInstance, orders))
			return candidates;
		if (path.CanEndIn(states))
			candidates.Add(Parent.Id);
		states = path.PassSlot(states, SlotInstance.GetSlotNumber(), ChildGrammarValue,
		                       CControlPath::TCondition::SomeValueFits);
	}
	// For a start at the child, the states are still the initial ones, so this accepts a path that
	// may end at once.
	if (path.CanEndIn(states))
		candidates.Add(Child.Id);
	collectCandidatesBelowChild(*this, path, states, orders, candidates);
	return candidates;
}
