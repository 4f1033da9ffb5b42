// A template that fits the positions is put together from the inside out: members first, then the word that they hang
// on, its conjuncts, and at last a parent for the whole.

#include "syntax/ellipsis/RoughEllipsisSteps.h"
#include "syntax/rough/RoughAnalysisDispatcher.h"

namespace RoughEllipsis {

// The live words of the text, and the restored ones with a group that passes the test.
static CDynamicBitSet CollectParentCandidates(const CGenericConstituentsGraph& graph, bool (*test)(const CItem&))
{
	// Going by the test alone would lose the words with a core, which need no match at all; the
	// test is asked only of restored ones, and one passing match is enough.
	CDynamicBitSet ids;
	for (const CGenericConstituent* const constituent : graph.Constituents) {
		if (constituent->IsAlive() && (constituent->HasCore() || constituent->AnyEllipsisMatch(test)))
			ids.Add(constituent->Id);
	}
	return ids;
}

// --- Conjuncts. The dispatcher pairs only words of the text.

namespace {

// Ids that took part in at least one accepted pair. Which went with which is not kept.
struct CPairedConstituents {
	CDynamicBitSet Left;
	CDynamicBitSet Right;
};

// With Any, every conjunct link will do; with Same, both sides must also share a homogeneous
// conjunction rule.
enum class TConjunctSlots { Any, Same };

} // namespace

static bool isWithinConjunctionDistance(const CState& state, const CGenericConstituent& left,
                                        const CGenericConstituent& right)
{
	// The limits concern restored words only: two words with cores pass at any distance, and so
	// does every pair while the graph sets no cutoff.
	if (!state.Graph.CutoffByCoreDistance || (left.HasCore() && right.HasCore()))
		return true;
	return left.GetWordDistance(right) <= (left.HasCore() || right.HasCore()
	                                           ? state.Settings.MaxEllipsisConjunctionDistance
	                                           : state.Settings.MaxEllipsisToEllipsisConjunctionDistance);
}

static bool areConjuncts(const CGenericConstituent& one, const CGenericConstituent& other, TConjunctSlots slots)
{
	// The link is looked up on both sides, so the arguments may come in either order.
	const bool isOtherLeft = one.LeftConjuncts.Contains(other.Id);
	if (!isOtherLeft && !one.RightConjuncts.Contains(other.Id))
		return false;
	if (slots == TConjunctSlots::Any)
		return true;
	// A copy, since the intersection is made in place and must not touch the rules of the
	// constituent.
	CDynamicBitSet rules = (isOtherLeft ? other : one).LeftConjunctRules;
	rules.Intersect((isOtherLeft ? one : other).RightConjunctRules);
	// Homogeneous rules have the lowest numbers, so the lowest common rule decides. With a count
	// of 3, common rules {2, 7} pass and {5, 7} do not.
	return !rules.IsEmpty() && rules.FindNext(0) < one.Graph->Dictionary.Header().HomogeneousConjunctionRuleCount;
}

// At least so many words stand between the cores.
static CPairedConstituents PairNeighbourConstituents(const CState& state, const CDynamicBitSet& leftIds,
                                                     const CDynamicBitSet& rightIds, int gap,
                                                     TConjunctSlots slots = TConjunctSlots::Any)
{
	// Apart from the returned ids, this leaves conjunct links on the constituents, and some
	// callers want nothing else from it.
	CPairedConstituents paired;
	for (const int leftId : leftIds) {
		CGenericConstituent& left = state.Graph.GetConstituent(leftId);
		for (const int rightId : rightIds) {
			CGenericConstituent& right = state.Graph.GetConstituent(rightId);
			// With a left core that ends at 4 and a gap of 1, the right core may begin at 5 at the
			// earliest. The extended ranges must not overlap either.
			if (rightId == leftId || right.ExtendedBegin < left.ExtendedEnd || right.CoreBegin < left.CoreEnd + gap ||
			    !isWithinConjunctionDistance(state, left, right))
				continue;
			// Any link settles a pair of text words, even when the same slot is asked for; that
			// stricter test is made below on the rules already recorded.
			const bool isSettled = left.HasCore() && right.HasCore() && areConjuncts(left, right, TConjunctSlots::Any);
			if (!isSettled && IsConjunctionCheckOutdated(right, left))
				right.CheckConjunctionPair(left);
			if (areConjuncts(left, right, slots)) {
				paired.Left.Add(leftId);
				paired.Right.Add(rightId);
			}
		}
	}
	return paired;
}

static bool CheckNeighbourItems(CState& state, const CItem& previous, const CItem& item, bool isPreparatory)
{
	const bool areRequired = previous.IsRequiredInText() && item.IsRequiredInText();
	// These point to the sets kept in the state, so narrowing them below changes what all later
	// steps see as matches.
	CDynamicBitSet* const leftIds = state.ItemFinalConstituents.Find(&previous);
	CDynamicBitSet* const rightIds = state.ItemFinalConstituents.Find(&item);
	if (leftIds == nullptr || rightIds == nullptr) {
		const bool mayComeLater =
			leftIds != nullptr || (state.ItemFinalModels.contains(&previous) &&
		                           (rightIds != nullptr || state.ItemFinalModels.contains(&item)));
		return !areRequired || (isPreparatory && mayComeLater);
	}

	CPairedConstituents paired = PairNeighbourConstituents(
		state, *leftIds, *rightIds, previous.CountEllipsedAfter() + item.CountEllipsedBefore(),
		previous.NeedsNextConjunctInSameSlot() ? TConjunctSlots::Same : TConjunctSlots::Any);
	// For an optional item the pairing above still leaves its links, but no match is dropped for
	// want of a conjunct.
	if (!areRequired)
		return true;
	// The pairs are widened before the intersection, because a match that is not among them by
	// then is lost to its item.
	CloseOverConjuncts<TCoreSide::Left>(state.Graph, paired.Left, *leftIds);
	CloseOverConjuncts<TCoreSide::Right>(state.Graph, paired.Right, *rightIds);
	leftIds->Intersect(paired.Left);
	rightIds->Intersect(paired.Right);
	return !paired.Left.IsEmpty();
}

// Handed over as a plain function pointer, so it cannot capture anything; the same holds for its
// mirror image below.
static bool IsUnanchored(const CItem& group)
{
	return group.GetParentGroup() == nullptr && !group.NeedsPreviousConjunct();
}

static bool isUnanchoredOnRight(const CItem& group)
{
	return group.GetParentGroup() == nullptr && !group.NeedsNextConjunct();
}

// What has grown by the template may be a conjunct of something outside it.
static void pairWithOuterNeighbours(const CState& state, const CItems& items)
{
	const auto others = [&](const CItem& item, bool (*test)(const CItem&)) {
		CDynamicBitSet ids = CollectParentCandidates(state.Graph, test);
		// The item's own matches are taken out, so that only constituents from outside are offered
		// to it.
		ids.Subtract(state.MatchesOf(item));
		return ids;
	};
	// The returned pairs are dropped on purpose: the links made during the check are the result.
	if (const CItem& first = *items[0]; !HasOrdinaryEdges(first)) {
		PairNeighbourConstituents(state, others(first, isUnanchoredOnRight), state.MatchesOf(first),
		                          first.CountEllipsedBefore());
	}
	if (const CItem& last = LastOf(items); !HasOrdinaryEdges(last))
		PairNeighbourConstituents(state, state.MatchesOf(last), others(last, IsUnanchored), last.CountEllipsedAfter());
}

// --- Items

static bool CheckItem(CState& state, const CItem& item, bool isPreparatory);

// The words of the text come first: whether anything is restored depends on them.
static bool checkRowOfItems(CState& state, const CItems& items, bool isPreparatory)
{
	for (const bool isRestored : {false, true}) {
		for (const CItem* const item : items) {
			if (item->HasOmittedCore() == isRestored && !CheckItem(state, *item, isPreparatory))
				return false;
		}
	}
	// Neighbours wait until every item of the row has been checked, as they are compared by the
	// matches that are left.
	for (int i = 1; i < items.Count(); ++i) {
		if (items[i]->NeedsPreviousConjunct() && !CheckNeighbourItems(state, *items[i - 1], *items[i], isPreparatory))
			return false;
	}
	return true;
}

// From the core outwards, since a child is found through the neighbours of the one before.
static bool attachMembers(CState& state, const CItem& item, CDynamicBitSet& parents)
{
	const CItems& members = item.GetMembers();
	// The end is exclusive in both directions, so a walk down to the first member ends at -1.
	const auto attach = [&](int first, int end, int step) {
		for (int i = first; i != end; i += step) {
			if (!AttachItem(state, *members[i], parents, TAttachment::Demanded))
				return false;
		}
		return true;
	};
	const int centre = item.GetCentre();
	// Without a centre the first round may fail freely, and the second demands every member. Three
	// members are tried as 0, 1 and then demanded as 2, 1, 0.
	if (centre < 0) {
		for (int i = 0; i < members.Count() - 1; ++i)
			AttachItem(state, *members[i], parents, TAttachment::Tried);
		return attach(members.Count() - 1, -1, -1);
	}
	// With five members and the centre at 2 the order is 2, 3, 4, 1, 0, or 1, 0, 2, 3, 4 when
	// something is omitted before the centre.
	return item.HasEllipsedItemBefore() ? attach(centre - 1, -1, -1) && attach(centre, members.Count(), 1)
	                                    : attach(centre, members.Count(), 1) && attach(centre - 1, -1, -1);
}

static bool CheckGroupItem(CState& state, const CItem& item, bool isPreparatory)
{
	if (item.IsEllipted())
		return true;
	const CItems& members = item.GetMembers();
	// A group is restored only after its members have passed. Members with an omitted core among
	// them end the preparatory leniency for the whole row.
	if (!checkRowOfItems(state, members, isPreparatory && !HasOmittedCoreAmong(members)) ||
	    (item.IsGroup() && !RestoreItem(state, item)))
		return false;
	// In preparation a model that may be restored later stands in for a match, and there is
	// nothing yet to attach members to.
	if (isPreparatory && state.MatchesOf(item).IsEmpty())
		return state.ItemFinalModels.contains(&item);

	CDynamicBitSet& matches = *state.ItemFinalConstituents.Find(&item);
	const auto fillsSlots = [&](const CItem* member) { return FilterByPartnerGrammarValue(state, *member, matches); };
	if (!attachMembers(state, item, matches) || !std::ranges::all_of(members, fillsSlots))
		return false;
	// Both sides are the same set; the pairing itself keeps a constituent from becoming its own
	// conjunct.
	if (!HasOrdinaryEdges(item))
		PairNeighbourConstituents(state, matches, matches, item.CountEllipsedAfter() + item.CountEllipsedBefore());
	return true;
}

static bool CheckItem(CState& state, const CItem& item, bool isPreparatory)
{
	if (item.HasOmittedCore() || state.IsMatched(item) || (isPreparatory && state.ItemFinalModels.contains(&item))) {
		// A failed item takes back the records of all its members too: if there were 5 and it
		// added 2 before failing, 5 remain. An optional item can then be passed over without a
		// trace in them.
		const std::size_t recordCount = state.MatchRecords.size();
		if (CheckGroupItem(state, item, isPreparatory))
			return true;
		state.MatchRecords.resize(recordCount);
	}
	return !item.IsRequiredInText();
}

// --- The whole

// Conjuncts must have the same parent. A restored one at the end goes first, as it has the fewest.
static bool attachTopItems(CState& state, const CItems& items, const CDynamicBitSet& candidates)
{
	const bool isBackwards = LastOf(items).HasOmittedCore();
	CDynamicBitSet parents = candidates;
	for (int step = 0; step < items.Count(); ++step) {
		const CItem& item = *items[isBackwards ? items.Count() - 1 - step : step];
		// The parents left by the item just attached bind the next one only if the two are
		// conjuncts; otherwise the choice starts again from all candidates. Going backwards, the
		// item just attached is the next one in the text.
		if (!(isBackwards ? item.NeedsNextConjunct() : item.NeedsPreviousConjunct()))
			parents = candidates;
		if (!AttachItem(state, item, parents, TAttachment::Demanded))
			return false;
	}
	return true;
}

bool CheckTemplate(CState& state, const CEllipsisTemplate& ellipsis, bool isPreparatory)
{
	const CItems& items = ellipsis.GetItems();
	if (items.IsEmpty())
		return false;
	// Collected before the items are checked, so a constituent that the check adds to the graph is
	// not among them.
	CDynamicBitSet parents = CollectParentCandidates(state.Graph, HasOvertEdge);
	for (const int id : parents) {
		if (!HasSlotAmong(*items[0], state.Graph.GetConstituent(id).Model->FormSlots))
			parents.Remove(id);
	}

	isPreparatory = isPreparatory && !HasOmittedCoreAmong(items);
	if (!checkRowOfItems(state, items, isPreparatory))
		return false;
	pairWithOuterNeighbours(state, items);
	// Attachment is tried in preparation as well, but there its failure does not reject the
	// template.
	return attachTopItems(state, items, parents) || isPreparatory;
}

} // namespace RoughEllipsis
