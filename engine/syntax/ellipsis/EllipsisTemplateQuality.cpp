/*
 * Rates a constituent whose word is left out against the groups of its ellipsis templates, and
 * narrows it on the way. CalculateConstituentEllipsisQuality keeps the groups whose automata
 * accept the children on both sides and whose grammar value agrees, stores them in the
 * constituent, and then asks for the best rating. A rating adds up the template, the place in the
 * text and the preferred members that were not found. The narrowing has to come before the rating,
 * because GetBestTemplateQuality reads the possible items that it leaves in the constituent.
 */
#include "syntax/ellipsis/EllipsisTemplateQuality.h"

#include "syntax/ellipsis/EllipsisItemChecker.h"
#include "syntax/ellipsis/EllipsisNarrowing.h"
#include "syntax/ellipsis/EllipsisNeighboursCalculator.h"
#include "syntax/models/QualityCalculator.h"
#include "syntax/precise/PreciseConstituent.h"

namespace {

using CTemplateItems = CArray<const CEllipsisTemplateItem*>;

// Leads the automata of some groups over the children on one side of a constituent, from its core outwards.
class CSidePass {
public:
	CSidePass(const CPreciseConstituent& parent, CEllipsisItemChecker::CItems groups, CSurfaceSlot::TSide side)
		: parent(parent), checker(groups, side), isLeft(side == CSurfaceSlot::TSide::Left)
	{
	}

	// The groups, by index, that take all overt children for which belongs(slot) is true, and need no others.
	template <class TBelongs>
	CDynamicBitSet FindCompleteGroups(TBelongs belongs, CTemplateItems* matchedMembers = nullptr) const
	{
		// An empty result stands for failure, whether no group can start with the parent's value
		// or a child stops them all.
		CDynamicBitSet states, nextStates, complete;
		if (!checker.InitializeForGrammarValue(parent.GrammarValue, states))
			return {};
		for (int step = 0; step < parent.ChildCount(); ++step) {
			// Both passes move away from the core. With four children the left one asks for slots
			// 3, 2, 1, 0 and the right one for 0, 1, 2, 3; belongs then drops those across the
			// core.
			const int slot = isLeft ? parent.ChildCount() - 1 - step : step;
			// A skipped child makes no step, so it can neither advance a group nor rule it out.
			if (!parent.GetChild(slot).IsOvert() || !belongs(slot))
				continue;
			const CGrammarValueSet value = parent.GetSlotFillersGrammarValue(slot);
			if (!checker.Step(states, describeChild(slot, value), nextStates, matchedMembers))
				return {};
			std::swap(states, nextStates);
		}
		// Surviving every step is not enough: a group that still waits for a member is left out
		// here. With no children on the side, the initial states are judged.
		checker.GetCompleteItems(states, complete);
		return complete;
	}

private:
	const CPreciseConstituent& parent;
	const CEllipsisItemChecker checker;
	const bool isLeft;

	CEllipsisItemChecker::CChild describeChild(int slot, const CGrammarValueSet& value) const
	{
		const CPreciseConstituent& child = parent.GetChild(slot);
		// The conjunction is noted on the left one of the two slots it joins, so slot 2 learns of
		// its left link from slot 1, and slot 0 has none.
		return {.GrammarValue = value,
		        .SurfaceSlot = parent.Children[slot].GetSlotNumber(),
		        .HasTextBeforeCore = child.Begin < child.CoreBegin,
		        .HasTextAfterCore = child.End > child.CoreEnd,
		        .MayRepeatOnLeft = slot > 0 && parent.Children[slot - 1].HasConjunctionWithNext(),
		        .MayRepeatOnRight = parent.Children[slot].HasConjunctionWithNext()};
	}
};

CDynamicBitSet CollectPassableTemplates(const CPreciseConstituent& constituent, const CTemplateItems& groups,
                                        CSurfaceSlot::TSide side)
{
	// Finds the slot after the last child that starts before the core. If that child is in slot 2
	// of five, leftCount is 3: slots 0 to 2 go to the left pass, 3 and 4 to the right, and no
	// child is missed by both.
	int leftCount = constituent.ChildCount();
	while (leftCount > 0 && !constituent.ChildStartsBeforeCore(leftCount - 1))
		--leftCount;
	return CSidePass(constituent, groups, side).FindCompleteGroups([&](int slot) {
		return (slot < leftCount) == (side == CSurfaceSlot::TSide::Left);
	});
}

// Appends the members that the children on one side may fill. False when they don't fit the group.
bool collectFilledMembers(const CPreciseConstituent& constituent, const CEllipsisTemplateItem* group,
                          CSurfaceSlot::TSide side, CTemplateItems& members)
{
	// Stricter than the split in CollectPassableTemplates: a child whose core reaches over an edge
	// of the parent's core may belong to neither side, and is then not stepped over.
	const auto standsOnSide = [&](int slot) {
		const CPreciseConstituent& child = constituent.GetChild(slot);
		return side == CSurfaceSlot::TSide::Left ? child.CoreEnd <= constituent.CoreBegin
		                                         : child.CoreBegin >= constituent.CoreEnd;
	};
	return !CSidePass(constituent, {&group, 1}, side).FindCompleteGroups(standsOnSide, &members).IsEmpty();
}

// None when a side with preferred members doesn't fit the group.
std::optional<int> countFilledPreferredMembers(const CPreciseConstituent& constituent,
                                               const CEllipsisTemplateItem& group)
{
	using enum CSurfaceSlot::TSide;
	CTemplateItems filled;
	// A side without flagged members is not run at all, so a misfit there goes unnoticed here.
	if ((group.HasFlaggedMemberBefore() && !collectFilledMembers(constituent, &group, Left, filled)) ||
	    (group.HasFlaggedMemberAfter() && !collectFilledMembers(constituent, &group, Right, filled)))
		return {};
	// Counts the members of the group, not the entries of filled, so a member that several
	// children repeat counts once.
	return static_cast<int>(std::ranges::count_if(group.GetMembers(), [&](const CEllipsisTemplateItem* member) {
		return member->IsPreferred() && std::ranges::find(filled, member) != filled.end();
	}));
}

// Among many slots one is all but sure to fit, and asking costs much.
bool mayFillSlotOfItem(const CEllipsisTemplateItem& item, const CGrammarValueSet& value)
{
	constexpr std::size_t ManySlots = 10;
	// An item with ten slots passes unasked, one with nine is tested. The caller filters the value
	// of either afterwards.
	return item.GetSurfaceSlots().size() >= ManySlots || item.AcceptsGrammarValueInSomeSlot(value);
}

} // namespace

CQuality CalculateOmittedCoreQuality(const CPreciseConstituent& constituent, const CEllipsisTemplateItem& group)
{
	const CGenericConstituent& rough = *constituent.GenericConstituent;
	const CEllipsisNeighboursCalculator neighbours(*rough.Graph);
	return neighbours.GetPunctuationQuality(rough.CoreBegin, group) +
	       neighbours.CalculateQuality(rough.CoreBegin, group);
}

CQuality CalculateMissingPreferredQuality(const CPreciseConstituent& constituent, const CEllipsisTemplateItem& group,
                                          int foundCount)
{
	// With three preferred members and one found, the parameter is charged twice. The check keeps
	// the factor from going negative, which would turn the charge round.
	const auto count = static_cast<int>(std::ranges::count_if(group.GetMembers(), &CEllipsisTemplateItem::IsPreferred));
	Verify(foundCount <= count, "more preferred members were found than a group has");
	return constituent.GetQualityCalculator().Parameters().MissingPreferredEllipsisItem * (count - foundCount);
}

CQuality CalculateTemplateQuality(const CPreciseConstituent& constituent, const CEllipsisTemplateItem& group)
{
	CQuality quality =
		constituent.GetQualityCalculator().ObjectQualities().GetEllipsisTemplateQuality(group.GetTemplate());
	// A group without a centre is charged nothing for missing preferred members.
	if (group.GetCentre() >= 0) {
		const std::optional<int> foundCount = countFilledPreferredMembers(constituent, group);
		if (!foundCount)
			return FailureQuality;
		quality += CalculateMissingPreferredQuality(constituent, group, *foundCount);
	}
	return quality + CalculateOmittedCoreQuality(constituent, group);
}

CQuality GetBestTemplateQuality(const CPreciseConstituent& constituent)
{
	if (!constituent.HasEllipsisItems() || !constituent.IsOvert())
		return {};
	CQuality best = ImpossibleQuality;
	for (const int index : constituent.PossibleItems)
		best =
			std::max(best, CalculateTemplateQuality(constituent, *constituent.GetGenericModel().EllipsisItems[index]));
	return best;
}

CQuality CalculateConstituentEllipsisQuality(CPreciseConstituent& constituent)
{
	Verify(constituent.HasEllipsisItems(), "a constituent that is not elliptic is rated by ellipsis templates");
	CTemplateItems groups;
	for (const int index : constituent.PossibleItems)
		groups.push_back(constituent.GetGenericModel().EllipsisItems[index]);
	CDynamicBitSet passable = CollectPassableTemplates(constituent, groups, CSurfaceSlot::TSide::Right);
	// Both passes number the same groups array, so intersecting the indexes leaves the groups that
	// fit on both sides.
	passable.Intersect(CollectPassableTemplates(constituent, groups, CSurfaceSlot::TSide::Left));

	CTemplateItems kept;
	CGrammarValueSet allowed;
	for (const int index : passable) {
		// Filtering changes the value, so each group starts from a fresh copy. If one group allows
		// only x and another only y, the constituent is narrowed to x and y together.
		CGrammarValueSet value = constituent.GrammarValue;
		if (mayFillSlotOfItem(*groups[index], value) && groups[index]->FilterGrammarValue(value)) {
			kept.push_back(groups[index]);
			allowed.Unite(value);
		}
	}
	if (kept.empty())
		return FailureQuality;
	constituent.SetPossibleEllipsisItems(kept);
	// An unchanged value needs no pass through the model.
	if (allowed != constituent.GrammarValue && !NarrowThroughModel(constituent, allowed, nullptr))
		return FailureQuality;
	return GetBestTemplateQuality(constituent);
}
