/*
 * Decides whether the children of a word fit the child items of a collocation item, and gathers
 * the matches if they do. Match lists the fillers as candidates, gives them the first item that
 * fits, settles slots in which an obligatory item leaves no choice, and then tries the remaining
 * combinations slot by slot. The slots hold pointers into the candidate array, so all candidates
 * must be in it before the first slot is filled. Matching a filler goes back to CMatchState, which
 * may start another matcher for the items further down.
 */
#include "syntax/collocations/CollocationChildrenMatcher.h"

namespace {

// Whether a test holds for the obligatory items of both lists, in their order.
template <class TTest>
bool allObligatoryChildren(const CCollocationItem& item, TTest test)
{
	// Optional items pass untested, and the first failure ends the walk; forceObligatoryItems uses
	// this as a loop with an early exit.
	const auto passes = [&](const CCollocationItem& child) { return !child.IsObligatory() || test(child); };
	return std::ranges::all_of(item.GetChildren(), passes) && std::ranges::all_of(item.GetAdditionalChildren(), passes);
}

bool repeatsLinkedItem(const CCollocationItem& item)
{
	return item.GetLinkedItem() != nullptr && item.IsLinkClassReplicating();
}

bool hasOnlyRepeatingItemsBelow(const CCollocationItem& item)
{
	return allObligatoryChildren(item, [](const CCollocationItem& child) {
		return repeatsLinkedItem(child) && hasOnlyRepeatingItemsBelow(child);
	});
}

} // namespace

bool CChildrenMatcher::Match(CMatchState& state, const CCollocationItem& item, CPreciseConstituent& word,
                             CPreciseItemMatches& matches)
{
	CChildrenMatcher matcher(state, item, word, matches);
	if (!matcher.prepare())
		return false;
	for (int slot = 0; slot < word.ChildCount(); ++slot) {
		if (!matcher.fillSlot(slot))
			return false;
	}
	if (!matcher.forceObligatoryItems())
		return false;
	matcher.limitCombinations();
	return matcher.enumerate(0);
}

// --- What each filler is

bool CChildrenMatcher::prepare()
{
	using enum TSurfaceSlotType;
	for (const CPreciseChildSlot& child : word.Children) {
		const TSurfaceSlotType type = child.GetSlot().GetType();
		// Once there are links, its proform is judged in its place.
		if (type == MovementResult && !state.Settings.NonTreeLinks && !state.AllowsFreeChildren(item))
			return false;
		const int begin = candidates.size();
		if (type == Grammar || type == Lexical || (type == Idiomatic && IsIdiomRoot(item))) {
			for (CPreciseFillerLink& filler : child.Fillers()) {
				candidates.push_back({&filler});
				if (state.Settings.FirstFillerOnly)
					break;
			}
		}
		// Slots without candidates get an empty range too, so that an index here is the same as in
		// word.Children.
		slots.push_back({begin, candidates.size()});
	}
	return true;
}

bool CChildrenMatcher::fillSlot(int slot)
{
	CSlot& filled = slots[slot];
	if (filled.Begin == filled.End)
		return true;
	// The order matters: a filler that a primary item has taken isn't offered to the additional
	// ones.
	tryChildItemsInSlot(TList::Primary, slot);
	tryChildItemsInSlot(TList::Additional, slot);
	groupCandidates(filled);
	return filled.IsAmbiguous || filled.Chosen->Item != nullptr || mayStayFree(slot, *filled.Chosen->Filler);
}

void CChildrenMatcher::tryChildItemsInSlot(TList list, int slot)
{
	const auto children = list == TList::Primary ? item.GetChildren() : item.GetAdditionalChildren();
	const std::span<CCandidate> ofSlot = candidatesOf(slots[slot]);
	for (int index = 0; index < std::ssize(children) && !std::ranges::all_of(ofSlot, &CCandidate::Item); ++index) {
		const CCollocationItem& child = children[index];
		if (child.StandsForFreeChildren() || !state.IsItemAdmissibleInSlot(child, word, slot))
			continue;
		for (CCandidate& candidate : ofSlot) {
			if (candidate.Item != nullptr || !state.AllowsFillerSemanticSlot(child, *candidate.Filler))
				continue;
			// Below points into the cache of the state, so MatchRoot, which clears it, must not
			// run while a matcher is at work.
			if (const CPreciseItemMatches* const below = state.MatchItemCached(child, *candidate.Filler->Child))
				candidate = {candidate.Filler, &child, list, index, below};
		}
	}
}

void CChildrenMatcher::groupCandidates(CSlot& slot)
{
	const std::span<CCandidate> ofSlot = candidatesOf(slot);
	// The first filler with an item stands for the others with the same one, and free fillers form
	// a group too: A, A, none gives two usable candidates and an ambiguous slot, while A, A leaves
	// no choice.
	for (CCandidate& candidate : ofSlot)
		candidate.IsUsable = &*std::ranges::find(ofSlot, candidate.Item, &CCandidate::Item) == &candidate;
	slot.IsAmbiguous = std::ranges::count_if(ofSlot, &CCandidate::IsUsable) > 1;
	slot.Chosen = slot.IsAmbiguous ? nullptr : &ofSlot.front();
}

bool CChildrenMatcher::mayStayFree(int slot, const CPreciseFillerLink& filler)
{
	const TSurfaceSlotType type = word.Children[slot].GetSlot().GetType();
	// An idiomatic slot has candidates only at the root of an idiom, which must explain all that stand there.
	if (type != TSurfaceSlotType::Lexical)
		return type != TSurfaceSlotType::Idiomatic;
	return state.AllowsFreeChildren(item) || state.Settings.IsEmptyChild(*filler.Child);
}

// --- Fewer choices

// An obligatory item that only one slot can hold settles this slot, which may leave another item a single slot.
bool CChildrenMatcher::forceObligatoryItems()
{
	// This value starts the loop and asks for another pass. If A fits slot 1 alone and B fits
	// slots 1 and 2, settling slot 1 for A leaves B a single slot, which the next pass finds. The
	// loop ends, as such a result makes at least one more candidate unusable.
	TForcing result = TForcing::DisplacedObligatoryItem;
	while (result == TForcing::DisplacedObligatoryItem && hasAmbiguousSlot()) {
		result = TForcing::Done;
		allObligatoryChildren(item, [&](const CCollocationItem& child) {
			result = forceItem(child);
			return result == TForcing::Done;
		});
	}
	return result != TForcing::Failed;
}

CChildrenMatcher::TForcing CChildrenMatcher::forceItem(const CCollocationItem& child)
{
	const auto holds = [&](const CCandidate& candidate) { return candidate.IsUsable && candidate.Item == &child; };
	const auto count = std::ranges::count_if(candidates, holds);
	if (count > 1 || canBeAbsent(child))
		return TForcing::Done;
	if (count == 0)
		return TForcing::Failed;

	CCandidate* const holder = std::ranges::find_if(candidates, holds);
	// The ranges lie one behind the other, so the first slot that ends behind the holder has it;
	// empty slots before it end too early to be taken.
	CSlot& slot = *std::ranges::find_if(slots, [&](const CSlot& one) { return holder < candidates.begin() + one.End; });
	slot.Chosen = holder;
	slot.IsAmbiguous = false;
	TForcing result = TForcing::Done;
	for (CCandidate& other : candidatesOf(slot)) {
		if (&other != holder && std::exchange(other.IsUsable, false) && other.Item != nullptr &&
		    other.Item->IsObligatory())
			result = TForcing::DisplacedObligatoryItem;
	}
	return result;
}

void CChildrenMatcher::limitCombinations()
{
	std::int64_t count = 1;
	for (const CSlot& slot : slots) {
		// No factor is added once the limit is passed, which keeps the product small. Twelve slots
		// with two choices make 4096 and are still tried out; thirteen make 8192 and are not.
		if (slot.IsAmbiguous && count <= MaxCombinationCount)
			count *= std::ranges::count_if(candidatesOf(slot), &CCandidate::IsUsable);
	}
	if (count <= MaxCombinationCount)
		return;
	// Of two choices at most one is to stay free.
	for (CSlot& slot : slots) {
		// A slot that is still ambiguous has usable candidates with different items, so one with
		// an item is there to be found, and the first such is usable. A match that needs another
		// choice is lost.
		if (std::exchange(slot.IsAmbiguous, false))
			slot.Chosen = &*std::ranges::find_if(candidatesOf(slot), &CCandidate::Item);
	}
}

// --- Trying the choices

bool CChildrenMatcher::enumerate(int slot)
{
	if (slot == slots.size())
		return finish();
	if (!slots[slot].IsAmbiguous)
		return checkChosen(slot) && enumerate(slot + 1);
	bool isMatched = false;
	for (CCandidate& candidate : candidatesOf(slots[slot])) {
		if (candidate.IsUsable) {
			slots[slot].Chosen = &candidate;
			// There is no stop at the first success, because finish collects the matches of each
			// choice that works out.
			isMatched |= checkChosen(slot) && enumerate(slot + 1);
		}
	}
	return isMatched;
}

// Against the slots before it.
bool CChildrenMatcher::checkChosen(int slot)
{
	if (!checkFollower(slot))
		return false;
	const CCandidate* const chosen = slots[slot].Chosen;
	if (chosen == nullptr)
		return true;
	if (chosen->Item == nullptr)
		return mayStayFree(slot, *chosen->Filler);
	if (chosen->List == TList::Primary && !isConjunctOfEarlierHolder(slot))
		return false;
	// A conjunct can't be in slot 0, as IsItemAdmissibleInSlot wants a conjunction with the slot
	// before, so slot - 1 exists here. For a conjunct with index 3, that slot must hold index 2 or
	// 3 of the same list.
	return !chosen->Item->IsConjunct() || (chosen->ChildIndex > 0 && chosen->Follows(slots[slot - 1].Chosen));
}

// The head of a conjunction needs its conjunct in the next slot, which may be the one behind the last.
bool CChildrenMatcher::checkFollower(int slot) const
{
	const CCandidate* const before = slot > 0 ? slots[slot - 1].Chosen : nullptr;
	if (before == nullptr || before->Item == nullptr || !before->Item->IsConjunctionHead())
		return true;
	return slot < slots.size() && slots[slot].Chosen != nullptr && slots[slot].Chosen->Follows(before);
}

// Several words are one item only in a coordination. True for the first of them.
bool CChildrenMatcher::isConjunctOfEarlierHolder(int slot) const
{
	bool isJoined = true;
	for (int earlier = slot - 1; earlier >= 0; --earlier) {
		// All gaps between the two must be joined: for holders in slots 0 and 2, that is 0 with 1
		// and 1 with 2. The nearest holder is enough, as it was itself checked against those
		// before it.
		isJoined &= word.Children[earlier].HasConjunctionWithNext();
		if (slots[earlier].Chosen != nullptr && slots[earlier].Chosen->Item == slots[slot].Chosen->Item)
			return isJoined;
	}
	return true;
}

bool CChildrenMatcher::finish()
{
	const auto isSatisfied = [this](const CCollocationItem& child) {
		const auto holds = [&](const CSlot& slot) { return slot.Chosen != nullptr && slot.Chosen->Item == &child; };
		return std::ranges::any_of(slots, holds) || canBeAbsent(child);
	};
	if (!checkFollower(slots.size()) || !allObligatoryChildren(item, isSatisfied))
		return false;
	if (state.Settings.CollectItemMatches) {
		for (int slot = 0; slot < slots.size(); ++slot)
			collect(slot);
	}
	return true;
}

void CChildrenMatcher::collect(int slot)
{
	CCandidate* const chosen = slots[slot].Chosen;
	// Several choices may come by the same candidate, whose fillers are to be added once. It
	// speaks for its group, so the loop below adds the other fillers with its item as well.
	if (chosen == nullptr || chosen->Item == nullptr || chosen->List != TList::Primary ||
	    std::exchange(chosen->IsCollected, true))
		return;
	for (const CCandidate& candidate : candidatesOf(slots[slot])) {
		if (candidate.Item != chosen->Item)
			continue;
		AddPreciseItemMatch(matches, {&word, slot, candidate.Item, candidate.Filler});
		for (const CPreciseCollocationMatcher::CItemMatch& below : *candidate.Below)
			AddPreciseItemMatch(matches, below);
	}
}

// --- Items whose words a link outside the tree may still bring

bool CChildrenMatcher::canBeAbsent(const CCollocationItem& child) const
{
	if (!state.Settings.SyntacticMode || !state.Settings.UseMovementResultSlots)
		return false;
	const bool isIdiom = child.GetCollocation().IsIdiom();
	// Outside of idioms an item may be missing only if it names no classes and all obligatory
	// items below it repeat linked ones.
	if (!isIdiom && !(child.GetClasses().IsAbsent() && hasOnlyRepeatingItemsBelow(child)))
		return false;
	const CItemRestriction surfaceSlots = child.GetSurfaceSlots();
	if (surfaceSlots.IsAbsent())
		return isIdiom || repeatsLinkedItem(child);
	return std::ranges::any_of(surfaceSlots, [&](std::uint16_t slot) { return canSlotStayEmpty(child, slot); });
}

bool CChildrenMatcher::canSlotStayEmpty(const CCollocationItem& child, std::uint16_t surfaceSlot) const
{
	const CPreciseModel& model = *word.PreciseModel;
	const CSurfaceSlot& slot = model.GetSurfaceSlot(surfaceSlot);
	const bool isIdiom = child.GetCollocation().IsIdiom();
	const bool isFilled =
		std::ranges::find(word.Children, surfaceSlot, &CPreciseChildSlot::GetSlotNumber) != word.Children.end();
	// A filled slot has no room for a word from elsewhere, except in an idiom, if the slot allows
	// several fillers and may also be empty.
	if (isFilled && !(isIdiom && slot.AllowsMultipleFilling() && slot.CanStayEmpty()))
		return false;

	const bool isOpen = isIdiom || repeatsLinkedItem(child)
	                        ? model.HasActiveFormWithSlot(word.LexicalClasses, word.GrammarValue, surfaceSlot)
	                        : model.AcceptsFillerInSlot(word.LexicalClasses, word.GrammarValue, surfaceSlot);
	const auto isExpressed = [&](std::uint16_t role) {
		return model.CanSlotExpress(surfaceSlot, word.LexicalClasses, word.GrammarValue, role);
	};
	const CItemRestriction roles = child.GetSemanticSlots();
	return isOpen && (roles.IsAbsent() || std::ranges::any_of(roles, isExpressed));
}
