/*
 * Builds the paths of children on one side of a core, from the outermost child inwards. Initialize
 * must come first, as it sets the slots by which all candidates are filtered, and it collects
 * those for the first place. EvaluateNode then rates a node against its parent, and either gives
 * it a list of successors or, once the path is complete, tests the path as a whole. The lists are
 * shared between paths that end with the same fragment, so whatever depends on the children
 * farther out is left to CanFollow and EvaluateNode.
 */
#include "syntax/intermediate/SequenceBuilder.h"

#include "dictionary/forms/SyntParadigm.h"
#include "dictionary/grammar_values/AgreementRule.h"
#include "syntax/intermediate/ChildEvaluation.h"
#include "syntax/models/QualityCalculator.h"
#include "syntax/precise/PreciseModel.h"

namespace {

// Of the fragment with its own children, but without a path to the core.
CQualityPair getQualityWithoutPath(const CConstituentFragment& fragment)
{
	return {fragment.InnerQuality + fragment.Quality.Sum, fragment.Quality.Bound};
}

// --- Word order. Slots of an internal class take no part in it.

template <TCoreSide Side>
const CDynamicBitSet& getSlotsAllowedOutside(const CChildSequencesGenerator& generator, const CGenericChildSlot& slot)
{
	// Farther out means earlier in the text on the left side and later on the right.
	const COrderRankRecord& ranks = generator.GetOrderRanksOf(slot);
	return OnSide<Side>(ranks.PrecedingSlots, ranks.FollowingSlots);
}

template <TCoreSide Side>
bool narrowOrderRulesBySlot(const CChildSequencesGenerator& generator, const CGenericChildSlot& slot,
                            std::uint32_t& rules)
{
	if (slot.GetSlot().IsOfInternalClass())
		return true;
	const COrderRankRecord& ranks = generator.GetOrderRanksOf(slot);
	// Each bit is one variant of the word order, and a path lives as long as one variant suits all
	// its slots. Rules 0111 and a slot with 0110 leave 0110; a further slot with 0001 leaves
	// nothing, and the path is refused.
	rules &= OnSide<Side>(ranks.LeftRankVariants, ranks.RightRankVariants);
	return rules != 0;
}

// Whether the last child of a path goes with all before it, up to one in its own slot: that one has been checked.
template <TCoreSide Side>
bool fitsOuterChildren(const CChildSequencesGenerator& generator, const CChildPathNode& node)
{
	const CConstituentFragment& fragment = *node.Fragment;
	const CGenericChildSlot& link = *fragment.Link;
	// Only right paths enter brackets, and a child that begins before the end of the core is
	// inside of them, where the order of slots is not checked.
	const bool isInsideBrackets = Side == TCoreSide::Right && fragment.Begin < generator.GetCore().CoreEnd;
	const bool isOrdered = !isInsideBrackets && !link.GetSlot().IsOfInternalClass();
	const CDynamicBitSet& allowedOutside = getSlotsAllowedOutside<Side>(generator, link);

	const CConstituentFragment* conjunct = &fragment; // the outermost one so far; none once the chain has ended
	for (const CConstituentFragment& outer : CPathFragments(node.Parent)) {
		if (!link.CompatibleSlots.Contains(outer.Link->Index))
			return false;
		// The chain grows outwards link by link, each fragment being matched with the one before
		// it. Once a link fails it stays broken, and from there on every outer child must be able
		// to coexist and share the slot with the new one by itself.
		conjunct = conjunct != nullptr && outer.CanCoordinateWith(*conjunct) ? &outer : nullptr;
		if (conjunct == nullptr &&
		    !(outer.Link->SlotInstance->CanCoexistWith(*link.SlotInstance) && outer.CanShareSlotWith(fragment)))
			return false;
		// This comes after the tests above, so the nearest child in the same slot is still checked
		// as a conjunct or a sharer, but not for order.
		if (outer.Link == &link)
			break;
		if (isOrdered && !allowedOutside.Contains(outer.Link->Index))
			return false;
	}
	return true;
}

// --- The words of the cores. One position may lie on both sides of a bracket, so they are compared in the text.

bool canShareBracket(const CGenericConstituent& child, bool (CBracketedConstruction::*canBeShared)() const)
{
	return child.IsBracketed() && std::ranges::any_of(child.GetFirstArc().BracketedConstructions, canBeShared);
}

template <TCoreSide Side>
bool keepsClearOfCoreWord(const CChildSequencesGenerator& generator, const CConstituentFragment& fragment)
{
	const CGenericConstituent& child = fragment.GetRoughChild();
	if (!child.HasCore() || !generator.GetCore().HasCore())
		return true;
	const CGenericLexicalArc& core = generator.GetCore().GetFirstArc();
	const CGenericLexicalArc& word = child.GetFirstArc();
	if constexpr (Side == TCoreSide::Left) {
		// With the core beginning at 10, a bracketed word whose inside ends at 10 and which itself
		// ends at 11 passes only if its closing bracket can be shared.
		return word.End <= core.Begin || (word.InternalEnd <= core.Begin &&
		                                  canShareBracket(child, &CBracketedConstruction::RightBracketCanBeShared));
	} else {
		if (fragment.Begin < generator.GetCore().CoreEnd) {
			// Normally the word must lie between the brackets; in emergency mode it may take in
			// the brackets themselves.
			return generator.EmergencyMode ? word.Begin >= core.Begin && word.End <= core.End
			                               : word.Begin >= core.InternalBegin && word.End <= core.InternalEnd;
		}
		return word.Begin >= core.End || (word.InternalBegin >= core.End &&
		                                  canShareBracket(child, &CBracketedConstruction::LeftBracketCanBeShared));
	}
}

bool doCoreWordsOverlap(const CGenericConstituent& left, const CGenericConstituent& right)
{
	// The arguments must come in the order of the text. A fragment without a core has no word, so
	// it overlaps with nothing.
	return left.HasCore() && right.HasCore() && right.GetFirstArc().Begin < left.GetFirstArc().End;
}

// --- Two neighbours

template <TCoreSide Side>
bool canChangeSlot(const CChildSequencesGenerator& generator, const CConstituentFragment& outer,
                   const CConstituentFragment& inner)
{
	// The edges tested are the two that meet. If either needs a conjunct in its own slot there,
	// the neighbour can't belong to another one.
	return !InnerEdgeOfChild<Side>(outer).NeedsConjunctInSameSlot() &&
	       !OuterEdgeOfChild<Side>(inner).NeedsConjunctInSameSlot() &&
	       (getSlotsAllowedOutside<Side>(generator, *inner.Link).Contains(outer.Link->Index) ||
	        inner.GetSlot().IsOfInternalClass());
}

template <TCoreSide Side>
bool canBeNeighbours(const CChildSequencesGenerator& generator, const CConstituentFragment& outer,
                     const CConstituentFragment& inner)
{
	// The order of slots is tested only on a change of slot, since a slot need not be allowed
	// outside of itself.
	return inner.ContinuationQuality.IsPossible() && outer.Link->CompatibleSlots.Contains(inner.Link->Index) &&
	       !doCoreWordsOverlap(OnSide<Side>(outer, inner).GetRoughChild(),
	                           OnSide<Side>(inner, outer).GetRoughChild()) &&
	       (outer.Link == inner.Link || canChangeSlot<Side>(generator, outer, inner)) &&
	       HaveCommonMember(generator.Model->LexicalClasses, outer.Link->Classes, inner.Link->Classes);
}

// --- A child and its parent

template <TCoreSide Side>
bool agreesWithParentValue(const CChildSequencesGenerator& generator, const CConstituentFragment& fragment)
{
	const CAgreementRule* const rule = fragment.GetSlot().GetAgreementRule();
	if (rule == nullptr)
		return true;
	// The edge of a left child that faces the core is its end, which is reached by the child's own
	// right paths; for a right child it is the other way round. Hence the opposite side.
	const auto& childValues = PathsOf<OppositeSide(Side)>(*fragment.Child).GrammarValues();
	return rule->IsSatisfied(generator.GrammarValue, childValues[InnerEdgeOfChild<Side>(fragment).Position()]);
}

// How common such a child is on this side, in the orders that the path leaves.
CQuality rateChildInOrders(const CChildSequencesGenerator& generator, TCoreSide side, const CChildPathNode& node)
{
	const CConstituentFragment& fragment = *node.Fragment;
	const CGenericConstituent& core = generator.GetCore();
	const CLogCoordSystem& coords = *core.Graph->LogCoords;
	const CLogCoordPosition& end = coords.GetPosition(fragment.End);
	// The mask must already be narrowed by the slot of this child, or variants that the path has
	// ruled out would count. The filler count comes from ordinals: from 6 to 9 it is 3, or 4 if
	// the end is a composite join.
	return core.Graph->QualityCalculator.CalculateSlotCombinationsQuality(
		{.Location = generator.Location, .IsElliptic = !core.HasCore()}, {*core.Model->Paradigm, node.OrderRankMask},
		side,
		{.SurfaceSlot = fragment.Link->GetSlotNumber(),
	     .Paradigm = fragment.GetRoughChild().Model->Paradigm->GetNumber(),
	     .FillerCount = end.Ordinal - coords.GetPosition(fragment.Begin).Ordinal + end.IsCompositeJoin});
}

// --- A complete path

template <TCoreSide Side>
bool areCorelessChildrenLicensed(const CChildPathNode& path)
{
	const CConstituentFragment* inner = nullptr;
	// Goes from the innermost child outwards. The neighbour is null beyond either end of the path,
	// and OnSide puts the two into the order of the text before they are checked.
	for (const CChildPathNode* node = &path; node != nullptr; inner = node->Fragment, node = node->Parent) {
		const CConstituentFragment* outer = node->Parent != nullptr ? node->Parent->Fragment : nullptr;
		if (!node->Fragment->GetRoughChild().HasCore() &&
		    !CheckEllipsisNeighbours(*node->Fragment, OnSide<Side>(outer, inner), OnSide<Side>(inner, outer)))
			return false;
	}
	return true;
}

} // namespace

template <TCoreSide Side>
CSequenceBuilder<Side>::CSequenceBuilder(IMemoryManager& memory, CChildSequencesGenerator& generator)
	: memory(memory),
	  generator(generator),
	  stopPosition(generator.GetStopPosition(Side)),
	  orderRankMask(generator.Constituent->OrderRankMask & generator.Model->ParadigmVariants),
	  successorCandidates(CSuccessors::allocator_type(&memory))
{
	Verify(COutwards<Side>::Distance(stopPosition, generator.GetOuterPosition(Side)) > 0, "no room for children");
}

template <TCoreSide Side>
bool CSequenceBuilder<Side>::Initialize(CSideSlotSets&& sideSlots)
{
	const CQualityPair best = generator.Constituent->EdgeQualities[generator.GetOuterPosition(Side)];
	if (best.GetValue() <= ImpossibleQualityPair.GetValue() || sideSlots.Allowed.IsEmpty())
		return false;
	slots = std::move(sideSlots);

	// The outermost child fills a required slot, or leaves room for it nearer to the core.
	firstSlots = slots.Allowed;
	for (const int index : slots.Required) {
		const CGenericChildSlot& required = generator.GetCore().Model->ChildSlots[index];
		// Asked before the intersections, because a slot need not be listed as compatible with
		// itself or allowed outside of itself. With two required slots A and B, A stays a possible
		// first slot only if it may stand outside of B, and B only if it may stand outside of A.
		const bool mayBeFirst = firstSlots.Contains(index);
		firstSlots.Intersect(required.CompatibleSlots);
		if (!required.GetSlot().IsOfInternalClass())
			firstSlots.Intersect(getSlotsAllowedOutside<Side>(generator, required));
		if (mayBeFirst)
			firstSlots.Add(index);
	}
	FirstCandidates = collectCandidates(nullptr);
	return !FirstCandidates.empty();
}

template <TCoreSide Side>
bool CSequenceBuilder<Side>::CanFollow(const CChildPathNode& node, const CConstituentFragment& fragment) const
{
	// A further child in the same slot leaves the order rules as they are, for the node was
	// already narrowed by that slot. The narrowing here works on a copy; EvaluateNode does it on
	// the new node.
	if (node.Fragment->Link != fragment.Link) {
		std::uint32_t rules = node.OrderRankMask;
		if (!narrowOrderRulesBySlot<Side>(generator, *fragment.Link, rules) ||
		    !HasClassForAllSlots(*generator.Model, node, {.Fragment = &fragment}))
			return false;
	}
	return !LeadsToKnownDeadEnd<Side>(generator, node, fragment);
}

template <TCoreSide Side>
bool CSequenceBuilder<Side>::EvaluateNode(CChildPathNode& node)
{
	const CConstituentFragment& fragment = *node.Fragment;
	node.Quality = getQualityWithoutPath(fragment);
	node.OrderRankMask = orderRankMask;
	if (const CChildPathNode* const parent = node.Parent) {
		node.Quality = Combine(node.Quality, parent->Quality);
		// Now that a real child follows, the parent's ContinuationComponent is taken out of the
		// sum. collectCandidates does the same for its trials, so both rate a follower alike.
		node.Quality.Sum -= parent->Fragment->ContinuationComponent;
		node.OrderRankMask = parent->OrderRankMask;
	}
	// Cheap tests of the order come before EvaluateChild. The mask has to be inherited before it
	// is narrowed, and it is final from here on.
	if (!narrowOrderRulesBySlot<Side>(generator, *fragment.Link, node.OrderRankMask) ||
	    !fitsOuterChildren<Side>(generator, node) || !EvaluateChild<Side>(generator, node))
		return false;

	// An incomplete node is accepted even if its list of successors turns out empty; it then
	// simply leads no further.
	if (!IsComplete(node))
		node.Candidates = getSuccessors(fragment);
	else if (!isCompletePathValid(node))
		return false;
	// Added last, as it relies on the narrowed mask and is of use only for nodes that are kept.
	node.Quality.Sum += rateChildInOrders(generator, Side, node);
	return true;
}

// Those that may follow a node, or be the first where there is none. Equal ones stay in the order of the graph.
template <TCoreSide Side>
CChildCandidates CSequenceBuilder<Side>::collectCandidates(const CChildPathNode* node)
{
	const CConstituentFragment* const outer = node != nullptr ? node->Fragment : nullptr;
	const int position =
		outer != nullptr ? InnerEdgeOfChild<Side>(*outer).Position() : generator.GetOuterPosition(Side);
	// Candidates are compared by their value combined with that of the node, since what counts is
	// the path that they would make together.
	const auto rankOf = [node](const CChildCandidate& candidate) {
		return (node != nullptr ? Combine(candidate.Quality, node->Quality) : candidate.Quality).GetValue();
	};

	CShortArray<CChildCandidate, 32> found;
	for (const CConstituentFragment* fragment : PathsOf<Side>(*generator.Constituent).FragmentsAt(position)) {
		CChildPathNode trial = {.Fragment = fragment, .Parent = node};
		if (outer != nullptr)
			trial.Quality.Sum = -outer->ContinuationComponent;
		if (!isAdmissible(outer, *fragment) || !EvaluateChild<Side>(generator, trial))
			continue;
		const CChildCandidate candidate = {fragment, Combine(fragment->GetValue(), trial.Quality)};
		// The list is kept best first while it grows. With ranks 9, 7, 7 and 4, another 7 goes in
		// just before the 4, behind its equals.
		found.insert(std::ranges::upper_bound(found, rankOf(candidate), std::greater(), rankOf), candidate);
	}
	if (found.empty())
		return {};
	// The list lives as long as the memory manager keeps it. Nothing here frees it or runs
	// destructors, so CChildCandidate must not come to own anything.
	auto* const list = static_cast<CChildCandidate*>(memory.Alloc(found.size() * sizeof(CChildCandidate)));
	return {list, std::uninitialized_copy(found.begin(), found.end(), list)};
}

template <TCoreSide Side>
CChildCandidates CSequenceBuilder<Side>::getSuccessors(const CConstituentFragment& fragment)
{
	// Empty lists are remembered too, so a fragment that nothing can follow is searched only once.
	if (const auto known = successorCandidates.find(&fragment); known != successorCandidates.end())
		return known->second;
	// The list serves every path that ends with the fragment, so it is made for none of them.
	const CChildPathNode alone = {
		.Fragment = &fragment, .Quality = getQualityWithoutPath(fragment), .OrderRankMask = orderRankMask};
	// The node has no parent and the full mask of the builder, so a candidate here may still fail
	// on a given path; that is found out when its own node is evaluated.
	return successorCandidates.emplace(&fragment, collectCandidates(&alone)).first->second;
}

template <TCoreSide Side>
bool CSequenceBuilder<Side>::isAdmissible(const CConstituentFragment* outer, const CConstituentFragment& fragment)
{
	const int slot = fragment.Link->Index;
	// Without an outer neighbour the fragment would be the outermost child, so the narrower set of
	// first slots applies and its outer edge must be able to stand alone.
	const bool hasPlace = outer != nullptr
	                          ? slots.Allowed.Contains(slot) && canBeNeighbours<Side>(generator, *outer, fragment)
	                          : firstSlots.Contains(slot) && OuterEdgeOfChild<Side>(fragment).CanBeOutermost();
	return hasPlace && keepsClearOfCoreWord<Side>(generator, fragment) &&
	       agreesWithParentValue<Side>(generator, fragment) &&
	       (fragment.GetRoughChild().HasCore() || CheckEllipsisEdge<Side>(generator, fragment)) &&
	       generator.AcceptsByControlPaths(fragment);
}

template <TCoreSide Side>
bool CSequenceBuilder<Side>::isCompletePathValid(const CChildPathNode& path) const
{
	// A required slot may be filled by any child of the path, and a fragment without a core is
	// judged by both its neighbours, so none of this can be decided before the path is complete.
	return std::ranges::all_of(slots.Required, [&](int slot) { return FillsChildSlot(path, slot); }) &&
	       (generator.GetCore().HasCore() || generator.CheckEllipsisItemsOfSide(Side, path)) &&
	       areCorelessChildrenLicensed<Side>(path);
}

// The member functions are defined in this source file, so both sides have to be instantiated here
// for other units to link with them.
template class CSequenceBuilder<TCoreSide::Left>;
template class CSequenceBuilder<TCoreSide::Right>;
