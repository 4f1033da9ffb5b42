// What a template leaves behind for the later stages.

#include "syntax/ellipsis/EllipsisNeighboursCalculator.h"
#include "syntax/ellipsis/RoughEllipsisSteps.h"

namespace RoughEllipsis {

// --- On restored words

// The chain may lead through further words that the group has restored.
template <TCoreSide Side>
static void keepConjunctsOf(const CState& state, const CItem& group, const CGenericConstituent& restored,
                            CDynamicBitSet& partners)
{
	// The direct conjuncts of the restored word enter the chain untested, but the chain goes on
	// only through those that the group itself has matched. If A, B and C follow the word, each
	// with just the next one as its conjunct, C stays a partner only when both A and B are matches
	// of the group.
	CDynamicBitSet chain = SideOf<Side>(restored).Conjuncts();
	CloseOverConjuncts<Side>(state.Graph, chain, state.MatchesOf(group));
	partners.Intersect(chain);
}

static void keepPartnersInPlace(const CState& state, const CItem& group, const CGenericConstituent& restored,
                                CDynamicBitSet& partners)
{
	const CItem& partner = *group.GetPartner();
	// Both flags tell where the partner may lie as seen from the restored word. Ruling out one
	// side leaves the neighbours on the other, and if both are allowed the order is not looked at.
	const auto keepRelatives = [&](const CDynamicBitSet& relatives, bool canBeLeft, bool canBeRight) {
		partners.Intersect(relatives);
		if (!canBeRight)
			partners.Intersect(restored.LeftNeighbours);
		if (!canBeLeft)
			partners.Intersect(restored.RightNeighbours);
	};
	// The last branch swaps the flags, because a group to the right of its parent has that parent
	// on its left. A partner in none of these four relations is not narrowed down by place.
	if (group.FollowsPartner())
		keepConjunctsOf<TCoreSide::Left>(state, group, restored, partners);
	else if (group.PrecedesPartner())
		keepConjunctsOf<TCoreSide::Right>(state, group, restored, partners);
	else if (partner.GetParentGroup() == &group)
		keepRelatives(restored.Children, partner.CanBeLeft(), partner.CanBeRight());
	else if (group.GetParentGroup() == &partner)
		keepRelatives(restored.Parents, group.CanBeRight(), group.CanBeLeft());
}

static CDynamicBitSet findPartners(const CState& state, const CItem& group, const CGenericConstituent& restored)
{
	CDynamicBitSet partners = state.MatchesOf(*group.GetPartner());
	keepPartnersInPlace(state, group, restored, partners);
	for (const int id : partners) {
		if (!group.CheckGrammarValuePair(restored.GrammarValue, state.Graph.GetConstituent(id).GrammarValue))
			partners.Remove(id);
	}
	return partners;
}

static void recordMatchOfGroup(const CState& state, const CItem& group, CGenericConstituent& restored)
{
	if (group.GetPartner() != nullptr) {
		const CDynamicBitSet partners = findPartners(state, group, restored);
		// A group that has a partner but finds no fitting match for it leaves neither candidates
		// nor a match on this word.
		if (partners.IsEmpty())
			return;
		restored.ConjunctionCandidates.Unite(partners);
	}
	// The candidates are united before this test, so a repeated call can still add partners, while
	// the word gets no second match for the same group.
	if (restored.AnyEllipsisMatch([&](const CItem& known) { return &known == &group; }))
		return;
	CEllipsisMatch match;
	match.Item = &group;
	CEllipsisNeighboursCalculator(state.Graph).UpdateEllipsisQualities(restored, match);
	restored.InsertEllipsisMatch(match);
}

void RecordEllipsisTemplates(CState& state, const CItem& item)
{
	// This also cuts off the members below. An entry with an empty set counts as matched and lets
	// the walk go on.
	if (!state.IsMatched(item))
		return;
	if (item.IsGroup()) {
		for (const int id : state.MatchesOf(item))
			recordMatchOfGroup(state, item, state.Graph.GetConstituent(id));
	}
	for (const CItem* const member : item.GetMembers())
		RecordEllipsisTemplates(state, *member);
}

// --- In the graph

// False where there is an obligatory member on that side, and it has no match.
template <TCoreSide Side>
static bool findNearestObligatoryMatches(const CState& state, const CItem& group, CDynamicBitSet& ids)
{
	const CItems& members = group.GetMembers();
	// The centre is an index between members: with centre 2 of 4 members, the left search starts
	// at 1 and the right one at 2. A negative centre starts both outside the list, so they succeed
	// and leave the ids empty.
	const int nearest = group.GetCentre() - (Side == TCoreSide::Left ? 1 : 0);
	for (int i = nearest; i >= 0 && i < members.Count(); i += COutwards<Side>::Step) {
		if (members[i]->IsObligatory()) {
			ids = state.MatchesOf(*members[i]);
			return !ids.IsEmpty();
		}
	}
	return true;
}

static bool BuildGroupRecord(const CState& state, const CItem& group, CEllipsisGroupRecord& record)
{
	const CDynamicBitSet* const gaps = state.ItemFinalPositions.Find(&group);
	if (gaps == nullptr)
		return false;
	record.Positions = *gaps;
	return findNearestObligatoryMatches<TCoreSide::Left>(state, group, record.LeftConstituents) &&
	       findNearestObligatoryMatches<TCoreSide::Right>(state, group, record.RightConstituents);
}

void SaveGroupRecords(CState& state, const CItem& item)
{
	// The record is new for each item, so what a failed build has half filled is dropped. Unlike
	// in RecordEllipsisTemplates, the members are visited whatever became of the item.
	if (CEllipsisGroupRecord record; item.IsGroup() && BuildGroupRecord(state, item, record))
		state.Graph.MatchedEllipsisTemplates[&item] = std::move(record);
	for (const CItem* const member : item.GetMembers())
		SaveGroupRecords(state, *member);
}

} // namespace RoughEllipsis
