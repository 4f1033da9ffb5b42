#include "syntax/intermediate/ChildEvaluation.h"

#include "dictionary/rules/EllipsisTemplate.h"

namespace {

// A group with more slots than this is taken to find one.
constexpr std::size_t MaxCheckedGroupSlots = 10;

template <class TTest>
bool anyTemplateOfFragment(const CConstituentFragment& fragment, TTest test)
{
	CDynamicBitSet templates;
	fragment.RestrictEllipsisTemplates(templates);
	const CArray<CEllipsisMatch>& matches = fragment.GetRoughChild().EllipsisTemplates;
	return std::ranges::any_of(templates, [&](int index) { return test(*matches[index].Item); });
}

// Whether a child reaches far enough from its core for the members of the item, and has none where the item has none.
bool hasRoomForMembers(const CConstituentFragment& fragment, const CEllipsisTemplateItem& item)
{
	if (item.GetCentre() < 0)
		return true;
	const int before = fragment.GetRoughChild().CoreBegin - fragment.Begin;
	const int after = fragment.End - fragment.GetRoughChild().CoreEnd;
	return (item.HasLeftPart() || before <= 0) && (item.HasRightPart() || after <= 0) &&
	       before >= item.CountEllipsedBefore() && after >= item.CountEllipsedAfter();
}

// A neighbour that has no core itself is checked by its own templates.
bool canRepeatNeighbour(const CConstituentFragment& fragment, const CEllipsisTemplateItem& item,
                        const CConstituentFragment& neighbour)
{
	return !neighbour.GetRoughChild().HasCore() ||
	       (fragment.GetRoughChild().ConjunctionCandidates.Contains(neighbour.GetRoughChild().Id) &&
	        hasRoomForMembers(neighbour, *item.GetPartner()));
}

// What an item asks of the child beside it.
struct CNeighbourDemands {
	bool IsConjunct;
	bool IsInSameSlot;
	bool IsPartner;
};

bool meetsNeighbourDemands(const CConstituentFragment& fragment, const CEllipsisTemplateItem& item,
                           const CConstituentFragment* neighbour, CNeighbourDemands demands)
{
	if (neighbour == nullptr)
		return !demands.IsConjunct && !demands.IsInSameSlot && !demands.IsPartner;
	return (!demands.IsInSameSlot || neighbour->Link == fragment.Link) &&
	       (!demands.IsConjunct || fragment.CanCoordinateWith(*neighbour)) &&
	       (!demands.IsPartner || canRepeatNeighbour(fragment, item, *neighbour));
}

// The outermost member of a group has no other child beyond it but a conjunct.
template <TCoreSide Side>
bool keepsToEdgeOfGroup(const CChildSequencesGenerator& generator, const CConstituentFragment& fragment,
                        const CEllipsisTemplateItem& item, const CEllipsisTemplateItem& group)
{
	const CObjectList<CEllipsisTemplateItem>& members = group.GetMembers();
	if (group.GetCentre() < 0 || members.IsEmpty() ||
	    members[Side == TCoreSide::Left ? 0 : members.Count() - 1] != &item)
		return true;
	return OuterEdgeOfChild<Side>(fragment).Position() == generator.GetOuterPosition(Side) ||
	       MayHaveConjunctAtEdge<Side>(fragment);
}

bool canFillSlotOfGroup(const CChildSequencesGenerator& generator, const CEllipsisTemplateItem& group)
{
	const std::span<const std::uint16_t> slots = group.GetSurfaceSlots();
	if (slots.empty() || slots.size() > MaxCheckedGroupSlots)
		return true;
	const CGenericConstituentsGraph& graph = *generator.GetCore().Graph;
	return std::ranges::any_of(slots, [&](std::uint16_t slot) {
		return graph.ActiveSlots.Contains(slot) &&
		       CGrammarValueExpression::IsSatisfied(graph.Dictionary.SurfaceSlots()[slot]->GetFillerExpression(),
		                                            generator.GrammarValue);
	});
}

bool canStandForGroup(const CChildSequencesGenerator& generator, const CEllipsisTemplateItem& group)
{
	const CGenericConstituent& core = generator.GetCore();
	return generator.Begin + group.CountEllipsedBefore() <= core.LeftLimit &&
	       generator.End - group.CountEllipsedAfter() >= core.RightLimit &&
	       group.CheckGrammarValue(generator.GrammarValue) && canFillSlotOfGroup(generator, group);
}

} // namespace

template <TCoreSide Side>
bool CheckEllipsisEdge(const CChildSequencesGenerator& generator, const CConstituentFragment& fragment)
{
	return anyTemplateOfFragment(fragment, [&](const CEllipsisTemplateItem& item) {
		const CEllipsisTemplateItem* const group = item.GetParentGroup();
		return group == nullptr ||
		       (canStandForGroup(generator, *group) && keepsToEdgeOfGroup<Side>(generator, fragment, item, *group));
	});
}

template bool CheckEllipsisEdge<TCoreSide::Left>(const CChildSequencesGenerator&, const CConstituentFragment&);
template bool CheckEllipsisEdge<TCoreSide::Right>(const CChildSequencesGenerator&, const CConstituentFragment&);

bool CheckEllipsisNeighbours(const CConstituentFragment& fragment, const CConstituentFragment* left,
                             const CConstituentFragment* right)
{
	return anyTemplateOfFragment(fragment, [&](const CEllipsisTemplateItem& item) {
		const CNeighbourDemands before = {item.NeedsPreviousConjunct(), item.NeedsPreviousConjunctInSameSlot(),
		                                  item.FollowsPartner()};
		const CNeighbourDemands behind = {item.NeedsNextConjunct(), item.NeedsNextConjunctInSameSlot(),
		                                  item.PrecedesPartner()};
		return meetsNeighbourDemands(fragment, item, left, before) &&
		       meetsNeighbourDemands(fragment, item, right, behind);
	});
}
