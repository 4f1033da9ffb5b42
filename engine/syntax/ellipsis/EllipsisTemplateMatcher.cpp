/*
 * Finds the constituents of a graph that together fit an ellipsis template. MatchForward walks the
 * items from left to right, carrying the set of positions reached so far and descending into the
 * members of groups; MatchBackward then walks from right to left and confirms only what the
 * forward pass had accepted. Both share the states, kept per pair of constituent and item, and the
 * candidates, which stand for ellipted items and take up no room in the text. Matches can be
 * exported once both passes have succeeded; after RejectMatch, Revalidate repeats the backward
 * pass over what is left.
 */
#include "syntax/ellipsis/EllipsisTemplateMatcher.h"

#include "syntax/ellipsis/EllipsisNarrowing.h"
#include "syntax/models/QualityCalculator.h"
#include "syntax/rough/GenericConstituentsGraph.h"

// --- Templates

void CEllipsisTemplateList::AddTemplateOf(const CEllipsisTemplateItem& item)
{
	// Several items can belong to one template, which is listed once.
	AddOnce(templates, &item.GetTemplate());
}

void CEllipsisTemplateList::AddRestoringTemplates(const CGenericConstituentsGraph& graph)
{
	// The extra models list the items that they can stand for, and the templates to try are
	// derived from those.
	for (const CGenericModel* const model : graph.ExtraModels) {
		for (const CEllipsisTemplateItem* const item : model->EllipsisItems)
			AddTemplateOf(*item);
	}
}

// --- The graph

CEllipsisTemplateMatcher::CPreciseConstituentArc::CPreciseConstituentArc(CPreciseConstituent& constituent,
                                                                         CPreciseConstituent* parent, int slot)
	: Constituent(&constituent), Parent(parent), Begin(constituent.Begin), End(constituent.End)
{
	// Without a parent there is no row of siblings, so the slot and the conjunct flags keep their
	// initial values.
	if (parent == nullptr)
		return;
	const CArray<CPreciseChildSlot>& row = parent->Children;
	Slot = row[slot].SurfaceSlot;
	// The conjunction is recorded in the left one of two neighbours. So the slot itself answers
	// for the next conjunct and slot - 1 for the previous one; slot 0 has no previous one.
	HasNextConjunct = row[slot].HasConjunctionWithNext();
	HasPreviousConjunct = slot > 0 && row[slot - 1].HasConjunctionWithNext();
	// The next slot is read only if there is a conjunction with it, which keeps the index within
	// the row.
	HasNextConjunctInSameSlot = HasNextConjunct && row[slot + 1].SurfaceSlot == Slot;
	HasPreviousConjunctInSameSlot = HasPreviousConjunct && row[slot - 1].SurfaceSlot == Slot;
}

CEllipsisTemplateMatcher::CPreciseConstituentArc::CPreciseConstituentArc(const CEllipsisItemCandidate& candidate)
	: CPreciseConstituentArc(*candidate.Constituent, nullptr, CPreciseConstituent::NoSlot)
{
	// Set afterwards, because a restored word isn't in the row of its parent, and the constructor
	// above would look there for its slot.
	Parent = candidate.Parent;
	Slot = candidate.Slot;
}

void CEllipsisTemplateMatcher::CConstituentsGLD::Add(CPreciseConstituent& constituent, CPreciseConstituent* parent,
                                                     int slot)
{
	ExtendRange(constituent.Begin, constituent.End);
	// Released only after AddArc has returned, so that the arc isn't leaked if that throws.
	auto arc = std::make_unique<CPreciseConstituentArc>(constituent, parent, slot);
	AddArc(arc.get());
	arc.release();
}

// --- Single constituents

bool CEllipsisTemplateMatcher::CheckArc(const CItem& item, const CPreciseConstituentArc& arc)
{
	// Only overt constituents are held to a side of the parent's core. With a core from 3 to 4, an
	// item that can't be right accepts an arc from 1 to 3 and refuses one from 4 to 6, since 6 >
	// 3.
	const CPreciseConstituent& constituent = *arc.Constituent;
	if (constituent.IsOvert() && arc.Parent != nullptr &&
	    ((!item.CanBeRight() && arc.End > arc.Parent->CoreBegin) ||
	     (!item.CanBeLeft() && arc.Begin < arc.Parent->CoreEnd)))
		return false;
	return (!item.NeedsPreviousConjunct() || arc.HasPreviousConjunct) &&
	       (!item.NeedsNextConjunct() || arc.HasNextConjunct) &&
	       (!item.NeedsPreviousConjunctInSameSlot() || arc.HasPreviousConjunctInSameSlot) &&
	       (!item.NeedsNextConjunctInSameSlot() || arc.HasNextConjunctInSameSlot) &&
	       item.AcceptsGrammarValueInSlot(arc.Slot != nullptr ? arc.Slot->GetSlotNumber() : UndefinedSurfaceSlot,
	                                      constituent.GrammarValue);
}

bool CEllipsisTemplateMatcher::CheckConstituent(const CItem& item, const CPreciseConstituent& constituent)
{
	// An item with an omitted core accepts only constituents whose generic model names that very
	// item.
	const CArray<const CItem*>& omittedAs = constituent.GetGenericModel().EllipsisItems;
	if (item.HasOmittedCore() && std::ranges::find(omittedAs, &item) == omittedAs.end())
		return false;
	// An ellipted item needs a constituent that isn't overt, and any other item needs an overt
	// one.
	if (item.IsEllipted() == constituent.IsOvert() || !item.CheckGrammarValue(constituent.GrammarValue))
		return false;

	// Lexeme and classes are tested on the original word of a substituted pronoun, if there is
	// one, while the grammar value above is that of the constituent itself.
	const CPreciseModel* const original = constituent.PreciseModel->OriginalModel;
	const CPreciseModel& word = original != nullptr ? *original : *constituent.PreciseModel;
	const auto hasClassUnder = [&](std::int32_t number) {
		return word.HasLexicalClassUnder(word.LexicalClasses, number);
	};
	return (item.GetLexeme() == nullptr || word.HasLexeme(*item.GetLexeme())) &&
	       (item.GetClasses().empty() || std::ranges::any_of(item.GetClasses(), hasClassUnder));
}

// --- The two passes

bool CEllipsisTemplateMatcher::MatchTemplate(const CEllipsisTemplate& ellipsis)
{
	// The backward pass judges only the states that the forward pass leaves, so they start empty
	// and the two can't change places.
	states.clear();
	return MatchForward(ellipsis) && MatchBackward(ellipsis);
}

bool CEllipsisTemplateMatcher::MatchForward(const CEllipsisTemplate& ellipsis)
{
	// Every position from 0 to the end of the graph is a possible start, so the template may begin
	// in the middle of the text. An end of 5 gives six positions.
	CPositions positions = CPositions::Full(graph.GetEnd() + 1);
	return std::ranges::all_of(ellipsis.GetItems(),
	                           [&](const CItem* item) { return StepForward(*item, nullptr, positions); });
}

template <class TTest>
int CEllipsisTemplateMatcher::removeCandidates(TTest isRemoved)
{
	// The difference in size tells the caller whether anything was removed.
	const int countBefore = candidates.size();
	for (auto entry = candidates.begin(); entry != candidates.end();)
		entry = isRemoved(entry->second) ? candidates.erase(entry) : std::next(entry);
	return countBefore - candidates.size();
}

bool CEllipsisTemplateMatcher::MatchBackward(const CEllipsisTemplate& ellipsis)
{
	// Starts from all positions again, as the template may also end anywhere; the states, not the
	// positions, carry over the result of the forward pass.
	CPositions positions = CPositions::Full(graph.GetEnd() + 1);
	bool isMatched = true;
	for (int index = ellipsis.GetItems().Count() - 1; isMatched && index >= 0; --index)
		isMatched = StepBackward(*ellipsis.GetItems()[index], nullptr, positions);

	// Also done when the match has failed. A candidate survives only if its group was confirmed
	// under the same parent, so those of groups that passed forward alone are dropped.
	removeCandidates([this](const CEllipsisItemCandidate& candidate) {
		const TState* const group = states.Find({candidate.Parent, candidate.Item->GetParentGroup()});
		return group == nullptr || *group != TState::Confirmed;
	});
	return isMatched;
}

// Positions that are added on the way lie ahead, and are visited too.
bool CEllipsisTemplateMatcher::StepForward(const CItem& item, const CPreciseConstituent* parent, CPositions& positions)
{
	Verify(!item.IsEllipted(), "an ellipted item is looked for in the text");
	// An optional item may be skipped, so the positions before it remain valid behind it. An
	// obligatory one keeps only the ends of the arcs that it accepts.
	CPositions ends = item.IsObligatory() ? CPositions() : positions;
	for (const int begin : positions) {
		if (parent != nullptr) {
			// Children don't run across the core of their parent, so a walk that arrives at the
			// core must be carried to its other side.
			if (begin == parent->CoreBegin)
				positions.Add(parent->CoreEnd);
			if (!item.CanBeLeft() && begin < parent->CoreBegin)
				continue;
			// Positions come in ascending order, so all that follow lie to the right of the core
			// as well.
			if (!item.CanBeRight() && begin >= parent->CoreEnd)
				break;
		}
		for (const CPreciseConstituentArc* const arc : graph.GetOutgoing(begin)) {
			if ((parent != nullptr && arc->Parent != parent) || !passesForward(item, *arc))
				continue;
			ends.Add(arc->End);
			// Lets the same item take another arc from there, because it is repeatable or because
			// conjuncts fill it jointly. From 2, with arcs 2 to 4 and 4 to 6 that both pass, a
			// repeatable obligatory item yields the ends 4 and 6.
			if (item.IsRepeatable() || arc->HasNextConjunct)
				positions.Add(arc->End);
		}
	}
	positions = std::move(ends);
	return !positions.IsEmpty();
}

bool CEllipsisTemplateMatcher::StepBackward(const CItem& item, const CPreciseConstituent* parent, CPositions& positions)
{
	Verify(!item.IsEllipted(), "an ellipted item is looked for in the text");
	// The mirror of StepForward: positions are now the places where the item may end, and the
	// result is where it may begin.
	CPositions begins = item.IsObligatory() ? CPositions() : positions;
	// Runs downwards by index, so positions added on the way, which lie further left, are still
	// visited.
	for (int end = positions.FindLast(); end >= 0; --end) {
		if (!positions.Contains(end))
			continue;
		if (parent != nullptr) {
			if (end == parent->CoreEnd)
				positions.Add(parent->CoreBegin);
			if (!item.CanBeRight() && end > parent->CoreEnd)
				continue;
			// No smaller end can lie to the right of the core either, so the walk can stop.
			if (!item.CanBeLeft() && end <= parent->CoreBegin)
				break;
		}
		for (const CPreciseConstituentArc* const arc : graph.GetIncoming(end)) {
			if ((parent != nullptr && arc->Parent != parent) || !passesBackward(item, *arc))
				continue;
			begins.Add(arc->Begin);
			if (item.IsRepeatable() || arc->HasPreviousConjunct)
				positions.Add(arc->Begin);
		}
	}
	positions = std::move(begins);
	return !positions.IsEmpty();
}

// The constituent itself is examined once, however many places it has.
bool CEllipsisTemplateMatcher::passesForward(const CItem& item, const CPreciseConstituentArc& arc)
{
	// The state covers the constituent and its group but not its place, so CheckArc is asked again
	// for each arc even if the state is known.
	const CMatch match = {arc.Constituent, &item};
	if (const TState* const known = states.Find(match))
		return *known != TState::Rejected && CheckArc(item, arc);
	// No state is stored here: the same constituent may fit the item in another place.
	if (!CheckArc(item, arc))
		return false;
	// The state is added only after the group has been matched, since CollectEllipsisCandidates
	// takes an existing state to mean that the group was collected before.
	const bool isMatched = CheckConstituent(item, *arc.Constituent) && MatchGroupForward(*arc.Constituent, item);
	states.Add(match, isMatched ? TState::MatchedForward : TState::Rejected);
	return isMatched;
}

bool CEllipsisTemplateMatcher::passesBackward(const CItem& item, const CPreciseConstituentArc& arc)
{
	// The pointer is held across the recursion below. The backward pass only changes states that
	// it finds and adds none.
	TState* const state = states.Find({arc.Constituent, &item});
	if (state == nullptr || *state == TState::Rejected || !CheckArc(item, arc))
		return false;
	// A group is examined backwards once; later arcs of the same constituent get the stored
	// verdict.
	if (*state == TState::MatchedForward)
		*state = MatchGroupBackward(*arc.Constituent, item) ? TState::Confirmed : TState::Rejected;
	return *state == TState::Confirmed;
}

bool CEllipsisTemplateMatcher::MatchGroupForward(CPreciseConstituent& constituent, const CItem& item)
{
	// An item without members makes no demands on the children of the constituent.
	if (item.GetMembers().IsEmpty())
		return true;
	CPositions positions;
	// The members together must cover the constituent from its beginning to its end, except for
	// the core.
	positions.Add(constituent.Begin);
	for (const CItem* const member : item.GetMembers()) {
		// Ellipted members leave the positions alone; they need only a candidate, unless they are
		// optional.
		if (member->IsEllipted())
			CollectEllipsisCandidates(constituent, *member);
		if (!(member->IsEllipted() ? HasEllipsisCandidate(constituent, *member)
		                           : StepForward(*member, &constituent, positions)))
			return false;
	}
	// Steps over the core if no member follows it. For a constituent from 1 to 4 with its core
	// from 3 to 4 and a member from 1 to 3, the positions go from 1 to 3, and 4 is added, which is
	// the end.
	if (positions.Contains(constituent.CoreBegin))
		positions.Add(constituent.CoreEnd);
	return positions.Contains(constituent.End);
}

bool CEllipsisTemplateMatcher::MatchGroupBackward(CPreciseConstituent& constituent, const CItem& item)
{
	if (item.GetMembers().IsEmpty())
		return true;
	// Candidates are only looked up here, not collected anew. So if RejectMatch has removed the
	// last one of an obligatory member, the group fails.
	CPositions positions;
	positions.Add(constituent.End);
	for (int index = item.GetMembers().Count() - 1; index >= 0; --index) {
		const CItem& member = *item.GetMembers()[index];
		if (!(member.IsEllipted() ? HasEllipsisCandidate(constituent, member)
		                          : StepBackward(member, &constituent, positions)))
			return false;
	}
	if (positions.Contains(constituent.CoreEnd))
		positions.Add(constituent.CoreBegin);
	return positions.Contains(constituent.Begin);
}

// --- Ellipted items

void CEllipsisTemplateMatcher::CollectEllipsisCandidates(CPreciseConstituent& parent, const CItem& item)
{
	// Collecting twice would enter the same candidates again. The state of the group appears only
	// when MatchGroupForward is done, so its presence shows a second round.
	Verify(!states.contains({&parent, item.GetParentGroup()}), "the ellipted members of a group are collected twice");
	if (words == TElliptedWords::Restored)
		return restoreCandidates(parent, item);
	// In a finished tree the omitted words are children already, so those that aren't overt and
	// may stand for the item are taken.
	for (const CPreciseChildSlot& slot : parent.Children) {
		if (!slot.Child().IsOvert() && MayStandForItem(slot.Child(), item))
			offerCandidate({&item, &slot.Child(), slot.SurfaceSlot, &parent});
	}
}

void CEllipsisTemplateMatcher::restoreCandidates(CPreciseConstituent& parent, const CItem& item)
{
	const CGenericConstituent& rough = *parent.GenericConstituent;
	CPreciseConstituent::CInstanceList slots;
	parent.GetCompatibleSlotVariants(item.GetSurfaceSlots(), slots);
	CArray<const CPreciseModel*> models;
	for (const CSurfaceSlotInstance* const slot : slots) {
		// Skips slots for which the rough constituent has no entry with this very item as the
		// filler.
		if (std::ranges::find(rough.SlotMap, CExternalFiller{slot, &item}) == rough.SlotMap.end())
			continue;
		CreatePreciseModelsForTemplateItem(rough.Graph->ExtraModels, item, *slot, parent.GrammarValue, models);
		// One item can get several candidates, one for each fitting pair of slot and model.
		for (const CPreciseModel* const model : models)
			offerCandidate({&item, CPreciseConstituent::ConstructFromModel(*model), slot, &parent});
	}
}

void CEllipsisTemplateMatcher::offerCandidate(const CEllipsisItemCandidate& candidate)
{
	const CItem& item = *candidate.Item;
	// Filtered as a copy: a refused constituent, which may be a child in a tree, keeps its value.
	CGrammarValueSet value = candidate.Constituent->GrammarValue;
	if (CheckArc(item, CPreciseConstituentArc(candidate)) && CheckConstituent(item, *candidate.Constituent) &&
	    item.FilterGrammarValue(value)) {
		candidate.Constituent->SetGrammarValue(value);
		candidates.Add({candidate.Parent, &item}, candidate);
	}
}

bool CEllipsisTemplateMatcher::HasEllipsisCandidate(CPreciseConstituent& parent, const CItem& item) const
{
	return !item.IsObligatory() || candidates.contains({&parent, &item});
}

CEllipsisItemCandidates CEllipsisTemplateMatcher::GetCandidates() const
{
	CEllipsisItemCandidates all;
	for (const auto& [place, candidate] : candidates)
		all.push_back(candidate);
	// Sorted by the ids of the items; candidates of the same item stay in the order in which the
	// map lists them.
	std::ranges::stable_sort(all, {},
	                         [](const CEllipsisItemCandidate& one) { return GetObjectId(one.Item, one.Item); });
	return all;
}

CEllipsisCandidateQuality CEllipsisTemplateMatcher::GetCandidateQuality(const CEllipsisItemCandidate& candidate)
{
	const CPreciseConstituent& word = *candidate.Constituent;
	const CQualityCalculator& calculator = word.GetQualityCalculator();
	// Rates the link as if the word already filled the slot of its parent, counting just the two
	// terms listed. The quality for a constituent without a core is added to that.
	const CQuality ofLink =
		calculator.CalculateSlotLinkQuality(CPreciseSlotOwner(*candidate.Parent), *candidate.Slot, &word.GrammarValue,
	                                        word.GetGenericModel().Paradigm->GetNumber(), word.GetVariants(),
	                                        {TSlotLinkTerm::DiathesisRestrictions, TSlotLinkTerm::SlotTerms});
	return {candidate.Constituent, candidate.Slot, candidate.Parent,
	        calculator.Parameters().CorelessConstituentQuality + ofLink};
}

// --- What was found

template <class TVisit>
void CEllipsisTemplateMatcher::forEachMatch(TVisit visit) const
{
	// A state that is merely matched forward isn't a match. Candidates have no state of their own;
	// MatchBackward has already dropped those whose group wasn't confirmed.
	for (const auto& [match, state] : states) {
		if (state == TState::Confirmed)
			visit(match);
	}
	for (const auto& [place, candidate] : candidates)
		visit(CMatch{candidate.Constituent, candidate.Item});
}

void CEllipsisTemplateMatcher::ExportMatchesByConstituent(CItemsByConstituent& items) const
{
	forEachMatch([&](CMatch match) { items.Add(match.Constituent, match.Item); });
}

void CEllipsisTemplateMatcher::ExportMatchesByItem(CConstituentsByItem& constituents) const
{
	forEachMatch([&](CMatch match) { constituents.Add(match.Item, match.Constituent); });
}

void CEllipsisTemplateMatcher::RejectMatch(CMatch match)
{
	// Only this pair is struck out. The groups and neighbours that relied on it keep their states
	// until Revalidate is called.
	if (!match.Item->IsEllipted()) {
		states[match] = TState::Rejected;
		return;
	}
	const int removedCount = removeCandidates([&](const CEllipsisItemCandidate& candidate) {
		return CMatch{candidate.Constituent, candidate.Item} == match;
	});
	Verify(removedCount > 0 || words == TElliptedWords::InTree, "a restored word is rejected that was never offered");
}

bool CEllipsisTemplateMatcher::Revalidate()
{
	// The template isn't stored, so it is taken from a confirmed item; MatchTemplate clears the
	// states, so they all belong to one template.
	const CEllipsisTemplate* ellipsis = nullptr;
	for (auto& [match, state] : states) {
		if (state == TState::Confirmed)
			ellipsis = &match.Item->GetTemplate();
		// Confirmed pairs go back to the forward stage, which makes the backward pass examine them
		// again. Pairs that were never confirmed are rejected for good.
		state = state == TState::Confirmed ? TState::MatchedForward : TState::Rejected;
	}
	return ellipsis != nullptr && MatchBackward(*ellipsis);
}

bool CEllipsisTemplateMatcher::AreCompatibleNeighbours(CMatch left, CMatch right, const CArcMap& arcs)
{
	// Neighbours are compared by their order in a row of items, so both items must belong to the
	// same one.
	const CObjectList<CItem>& row = GetRowOfItem(*left.Item);
	Verify(&row == &GetRowOfItem(*right.Item), "ellipsis items of different rows are compared");
	const auto arcOf = [&arcs](CMatch match) -> const CPreciseConstituentArc& {
		const CPreciseConstituentArc* const arc = arcs.Find(match.Constituent);
		Verify(arc != nullptr, "a matched constituent has no place");
		return *arc;
	};
	const CPreciseConstituent* const parent = arcOf(left).Parent;
	if (arcOf(right).Parent != parent)
		return false;
	// Words that aren't overt take up no room, so a common parent is all that they need.
	if (!left.Constituent->IsOvert() || !right.Constituent->IsOvert())
		return true;
	Verify(left.Item != right.Item, "an ellipsis item is compared with itself");
	// From here on, left is the item that comes first in the row, whatever the order of the
	// arguments.
	if (GetIndexInRow(*left.Item) > GetIndexInRow(*right.Item))
		std::swap(left, right);

	// Where the left item must end for the right one to follow, …
	CPositions needed;
	needed.Add(right.Constituent->Begin);
	// The right constituent may be a later repetition, so the left one may end before an earlier
	// one. StepBackward replaces the set, hence the second Add. For a repeatable obligatory item
	// at 5 to 7 with another match at 3 to 5, needed becomes {3} and then {3, 5}.
	if (right.Item->IsRepeatable() || arcOf(right).HasPreviousConjunct) {
		StepBackward(*right.Item, parent, needed);
		needed.Add(right.Constituent->Begin);
	}
	// Steps over the items in between. Ellipted ones are skipped, as they have no extent and
	// StepBackward refuses them.
	for (int index = GetIndexInRow(*right.Item) - 1; row[index] != left.Item; --index) {
		if (!row[index]->IsEllipted())
			StepBackward(*row[index], parent, needed);
	}

	// … and where it can.
	CPositions reached;
	reached.Add(left.Constituent->End);
	// The same in the other direction: the left constituent may be followed by further repetitions
	// or conjuncts of its own item.
	if (left.Item->IsRepeatable() || arcOf(left).HasNextConjunct) {
		StepForward(*left.Item, parent, reached);
		reached.Add(left.Constituent->End);
	}
	// The two may stand on either side of the core. With a core from 3 to 4, a left end at 3 and a
	// right beginning at 4 meet only because 4 is added here.
	if (parent != nullptr && reached.Contains(parent->CoreBegin))
		reached.Add(parent->CoreEnd);
	return reached.Intersects(needed);
}
