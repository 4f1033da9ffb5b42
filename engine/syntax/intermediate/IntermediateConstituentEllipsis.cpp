// Which of its ellipsis templates a constituent without core can stand for, over certain positions and in a slot.

#include "dictionary/rules/EllipsisTemplate.h"
#include "syntax/ellipsis/EllipsisItemChecker.h"
#include "syntax/intermediate/IntermediateSide.h"
#include "syntax/models/QualityCalculator.h"

// --- Over certain positions

void CIntermediateConstituent::GetTemplatesForSpan(int begin, int end, CDynamicBitSet& templates) const
{
	// A template must be complete on both sides: with 0 and 2 complete at the begin and 2 and 3 at
	// the end, only 2 remains. The numbers are indexes into the EllipsisTemplates of the
	// constituent.
	const CEllipsisItemChecker::CItems items = Constituent->GetEllipsisTemplatePointers();
	CDynamicBitSet completeOnRight;
	CEllipsisItemChecker(items, TCoreSide::Left).GetCompleteItems(LeftTemplateStates[begin], templates);
	CEllipsisItemChecker(items, TCoreSide::Right).GetCompleteItems(RightTemplateStates[end], completeOnRight);
	templates.Intersect(completeOnRight);
}

bool CanEllipsisItemStandAlone(const CEllipsisTemplateItem& item)
{
	// A group above the item or surface slots of its own would tie it to something outside the
	// span.
	return item.GetParentGroup() == nullptr && item.GetSurfaceSlots().empty();
}

bool CIntermediateConstituent::HasCompleteVariant(int begin, int end) const
{
	CDynamicBitSet templates;
	GetTemplatesForSpan(begin, end, templates);
	return std::ranges::any_of(templates, [this](int index) {
		return CanEllipsisItemStandAlone(*Constituent->EllipsisTemplates[index].Item);
	});
}

// --- In a slot

bool CanMeetCentreOfGroup(const CEllipsisTemplateItem& item, const CGenericConstituent& parent, int begin, int end,
                          CConjunctSides possibleConjuncts)
{
	const CEllipsisTemplateItem* const group = item.GetParentGroup();
	// A negative centre means that the group sets no condition on where its members meet.
	if (group == nullptr || group->GetCentre() < 0)
		return true;
	// The centre may lie at either end of the group, so the index can fall outside the members;
	// then no item matches.
	const auto isMember = [&](int index) {
		return index >= 0 && index < group->GetMembers().Count() && group->GetMembers()[index] == &item;
	};
	// The centre lies between two members. In a group of three with centre 1, member 0 has to meet
	// it on its right and member 1 on its left, while member 2 is free. The last member before the
	// centre needs a conjunct on the right or must end exactly at the left limit of the parent.
	if (isMember(group->GetCentre() - 1))
		return possibleConjuncts.Right || end == parent.LeftLimit;
	if (isMember(group->GetCentre()))
		return possibleConjuncts.Left || begin == parent.RightLimit;
	return true;
}

// The template needs some words between the item and the core of the parent.
static bool leavesRoomTowardsCore(const CConstituentFragment& fragment, const CEllipsisTemplateItem& item)
{
	const CGenericConstituent& parent = fragment.GetRoughParent();
	// Each half concerns only a fragment on its own side of the parent. With a right limit of 10
	// and a fragment beginning at 12, an item with two ellipsed words fits, since 12 - 2 is 10,
	// but one with three does not. The left side mirrors this.
	return (fragment.Begin < parent.RightLimit ||
	        fragment.Begin - item.CountEllipsedUntilLeftBoundary() >= parent.RightLimit) &&
	       (fragment.End > parent.LeftLimit ||
	        fragment.End + item.CountEllipsedUntilRightBoundary() <= parent.LeftLimit);
}

static bool allowsPlaceOfFragment(const CEllipsisTemplateItem& item, const CConstituentFragment& fragment,
                                  CConjunctSides possibleConjuncts)
{
	const CGenericConstituent& parent = fragment.GetRoughParent();
	const CGenericConstituent& child = fragment.GetRoughChild();
	// The wrong side is for the item's grammar to refuse.
	if ((!item.CanBeLeft() && fragment.Begin < parent.CoreBegin) ||
	    (!item.CanBeRight() && fragment.End > parent.CoreEnd))
		return true;

	// Where the partner of the item is its own group, the child repeats the parent, so the parent
	// itself must be among its conjunction candidates.
	const bool repeatsParent = item.GetPartner() != nullptr && item.GetPartner() == item.GetParentGroup();
	// This tests the whole rough value of the child; ApplyEllipsisTemplates tests the value it is
	// given once more.
	return item.AcceptsGrammarValueInSlot(fragment.Link->GetSlotNumber(), child.GrammarValue) &&
	       (!item.NeedsPreviousConjunct() || possibleConjuncts.Left) &&
	       (!item.NeedsNextConjunct() || possibleConjuncts.Right) &&
	       (!repeatsParent || child.ConjunctionCandidates.Contains(parent.Id)) &&
	       leavesRoomTowardsCore(fragment, item) &&
	       (fragment.GetSlot().IsOfInternalClass() ||
	        CanMeetCentreOfGroup(item, parent, fragment.Begin, fragment.End, possibleConjuncts));
}

void CConstituentFragment::RestrictEllipsisTemplates(CDynamicBitSet& templates) const
{
	Child->GetTemplatesForSpan(Begin, End, templates);
	// These sides tell only what is possible at the edges. The caller of ApplyEllipsisTemplates
	// passes its own, which may rule out further templates.
	const CConjunctSides possibleConjuncts = {MayHaveConjunctAtEdge<TCoreSide::Left>(*this),
	                                          MayHaveConjunctAtEdge<TCoreSide::Right>(*this)};
	for (const int index : templates) {
		if (!allowsPlaceOfFragment(*GetRoughChild().EllipsisTemplates[index].Item, *this, possibleConjuncts))
			templates.Remove(index);
	}
}

namespace {

// Gathers what the groups above a child's templates leave of the value of its parent.
class CValueOfGroups {
public:
	explicit CValueOfGroups(CGrammarValueSet& value) : value(value) {}

	// False when the item's group refuses the value.
	bool Add(const CEllipsisTemplateItem& item)
	{
		const CEllipsisTemplateItem* const group = item.GetParentGroup();
		// An item without a group takes any parent, so from here on the value must not be
		// narrowed, whatever the other groups would leave.
		if (group == nullptr) {
			isNarrowing = false;
			return true;
		}
		// Once narrowing is off, a group can still refuse its item, but it no longer shapes the
		// result.
		if (!isNarrowing)
			return group->CheckGrammarValue(value);
		// Each group filters a copy of the full value, because the templates are alternatives.
		// From A, B and C, groups that leave A and B give A and B together.
		CGrammarValueSet narrowed = value;
		if (!group->FilterGrammarValue(narrowed))
			return false;
		united.Unite(narrowed);
		return true;
	}
	void Apply()
	{
		// If no group has added anything, the value stays as it was.
		if (isNarrowing && !united.IsNull())
			value = std::move(united);
	}

private:
	// Belongs to the caller and is changed only by Apply, so each group is asked about the same
	// value.
	CGrammarValueSet& value;
	CGrammarValueSet united;
	bool isNarrowing = true; // until an item takes any parent
};

} // namespace

// Rough analysis has counted the preferred members wherever they may be; now they must lie inside the fragment.
static CQuality rateMatchInFragment(const CEllipsisMatch& match, const CConstituentFragment& fragment)
{
	const CGenericConstituent& child = fragment.GetRoughChild();
	// Looks for an extra candidate whose core begins within the given positions, both ends
	// included.
	const auto hasPreferredChild = [&](int first, int last) {
		return std::ranges::any_of(child.ExtraCandidates, [&](int id) {
			const int coreBegin = child.Graph->GetConstituent(id).CoreBegin;
			return coreBegin >= first && coreBegin <= last;
		});
	};
	const CQuality penalty = child.Graph->QualityCalculator.Parameters().MissingPreferredEllipsisItem;
	// The share that rough analysis gave for preferred members is taken out and counted afresh. A
	// quality of -3 with a share of -1 restarts at -2, and each side lacking its flagged member
	// then adds the penalty.
	CQuality quality = match.Quality - match.PreferredItemQuality;
	if (match.Item->HasFlaggedMemberBefore() && !hasPreferredChild(fragment.Begin, child.CoreBegin))
		quality += penalty;
	if (match.Item->HasFlaggedMemberAfter() && !hasPreferredChild(child.CoreEnd, fragment.End))
		quality += penalty;
	return quality;
}

bool CIntermediateConstituent::ApplyEllipsisTemplates(CConstituentFragment& fragment, CGrammarValueSet& value,
                                                      const CGrammarValueSet& childValue,
                                                      CConjunctSides possibleConjuncts) const
{
	CDynamicBitSet templates;
	fragment.RestrictEllipsisTemplates(templates);

	CValueOfGroups valueOfGroups(value);
	// These begin as true and survive only if each accepted template has the need. One template
	// that does without a conjunct on the left is enough to keep that side from being opened.
	CConjunctSides allNeedConjunct = {true, true}, allNeedItInSameSlot = {true, true};
	CQuality best = ImpossibleQuality;
	for (const int index : templates) {
		const CEllipsisMatch& match = fragment.GetRoughChild().EllipsisTemplates[index];
		const CEllipsisTemplateItem& item = *match.Item;
		// Adding to the group values comes last in this condition because it has an effect: an
		// item that fails an earlier test must not widen the value of the parent.
		if ((item.NeedsPreviousConjunct() && !possibleConjuncts.Left) ||
		    (item.NeedsNextConjunct() && !possibleConjuncts.Right) || !item.CheckGrammarValue(childValue) ||
		    !CanMeetCentreOfGroup(item, *Constituent, fragment.Begin, fragment.End, possibleConjuncts) ||
		    !valueOfGroups.Add(item))
			continue;
		allNeedConjunct.Left &= item.NeedsPreviousConjunct();
		allNeedConjunct.Right &= item.NeedsNextConjunct();
		allNeedItInSameSlot.Left &= item.NeedsPreviousConjunctInSameSlot();
		allNeedItInSameSlot.Right &= item.NeedsNextConjunctInSameSlot();
		best = std::max(best, rateMatchInFragment(match, fragment));
	}
	// Has to wait for the end of the loop, since the groups are checked against the value before
	// narrowing.
	valueOfGroups.Apply();

	// Flags are only added here, so an edge that was already open stays open.
	fragment.LeftOpen |= allNeedConjunct.Left;
	fragment.RightOpen |= allNeedConjunct.Right;
	fragment.LeftControlFailed |= allNeedItInSameSlot.Left;
	fragment.RightControlFailed |= allNeedItInSameSlot.Right;
	// The best accepted template counts. With none accepted the component becomes impossible and
	// the result is false.
	fragment.ReplaceComponent(&CConstituentFragment::TemplateComponent, best);
	return best.IsPossible();
}
