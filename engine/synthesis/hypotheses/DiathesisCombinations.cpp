/*
 * Searches for combinations of one variant per child, best estimate first, without listing them
 * all. JoinChild has to run from the last child down to the first, because a variant's
 * CompletionQuality is built from those behind it; joining child 0 also fills the continuations of
 * the root, where paths start. GetNext then follows one path, whose steps are kept as nodes, and
 * the continuation after each step goes into a heap for later calls. Deferred variants are
 * expanded only once a complete path contains them, so the continuation lists can grow during the
 * search.
 */
#include "synthesis/hypotheses/DiathesisCombinations.h"

#include "syntax/coordination/ConjunctionPair.h"
#include "synthesis/hypotheses/ConstituentHypothesis.h"

namespace {

// A variant whose best combination is worse is of no use.
constexpr CQuality WorstCompletionQuality(-5119999);

bool shareLevel(const CSlotVariant& a, const CSlotVariant& b)
{
	// Two variants without a level don't share one, so their forms are never held against each
	// other.
	return a.Level != CSlotVariant::NoLevel && a.Level == b.Level;
}

// Keeps the forms that the other one allows as well; false when none is left.
bool narrowForms(CDynamicBitSet& forms, const CSlotVariant& variant, const CSlotVariant& other)
{
	if (!shareLevel(variant, other))
		return true;
	// The set is changed even when nothing is left of it; both callers pass a copy.
	forms.Intersect(other.Forms.Words());
	return !forms.IsEmpty();
}

void sortContinuations(std::span<CChildDiathesisVariant::CContinuation> continuations)
{
	// Stable, so that equally good continuations keep the order they had.
	std::ranges::stable_sort(continuations, std::greater(),
	                         &CChildDiathesisVariant::CContinuation::GetCompletionQuality);
}

} // namespace

// --- A variant

CQuality CChildDiathesisVariant::GetOwnQuality() const
{
	const CQuality child = Hypothesis != nullptr ? Hypothesis->Quality : CQuality();
	return child + Quality.Total + SlotPenalty + FormQuality + ModelQuality + AlternativePenalty + Normalization;
}

CChildDiathesisVariant CChildDiathesisVariant::CopyForForcedCombination(CQuality penalty)
{
	CChildDiathesisVariant copy = *this;
	// The copy points back to this variant, which has to stay alive as long as the copy is used.
	copy.original = this;
	copy.Quality.Add(&CSlotLinkQuality::Emergency, penalty);
	copy.ModelQuality = copy.AlternativePenalty = copy.Normalization = CQuality();
	return copy;
}

// --- Which slots go together

bool CSlotCompatibility::haveCommonSide(std::uint16_t slot, std::uint16_t other) const
{
	// Each round takes the lowest set bit as an index into the paradigm's forms and then clears
	// it: 0b1010 gives rules 1 and 3. An empty mask skips the loop, so OrderRules may be null
	// then.
	for (TOrderRuleMask rules = AllowedOrderRules; rules != 0; rules &= rules - 1) {
		const CCommunicativeForm& rule = *OrderRules->GetForms()[std::countr_zero(rules)];
		for (const CSurfaceSlot::TSide side : {CSurfaceSlot::TSide::Left, CSurfaceSlot::TSide::Right}) {
			const CDictionaryBitSet& slots = rule.GetSlots(side);
			if (slots.Contains(slot) && slots.Contains(other))
				return true;
		}
	}
	return false;
}

bool CSlotCompatibility::HasPlace(const CSurfaceSlot& slot) const
{
	// Asking with the same slot twice tests whether some side of an allowed rule lists it. With an
	// empty mask only internal slots pass, unlike in canBeCoordinated.
	return slot.IsOfInternalClass() || haveCommonSide(slot.GetNumber(), slot.GetNumber());
}

bool CSlotCompatibility::canBeCoordinated(const CSurfaceSlotInstance& slot, const CSurfaceSlotInstance& other) const
{
	return CanHoldConjuncts(slot, other) &&
	       (&slot == &other || AllowedOrderRules == 0 || slot.GetSlot().IsOfInternalClass() ||
	        other.GetSlot().IsOfInternalClass() || haveCommonSide(slot.GetSlotNumber(), other.GetSlotNumber()));
}

bool CSlotCompatibility::CanFillBoth(const CChildDiathesisVariant& variant, const CChildDiathesisVariant& other) const
{
	return AreConjuncts(variant.Position, other.Position) ? canBeCoordinated(*variant.Instance, *other.Instance)
	                                                      : variant.Instance->CanCoexistWith(*other.Instance);
}

bool CSlotCompatibility::AreCompatible(const CChildDiathesisVariant& variant, const CChildDiathesisVariant& other) const
{
	// What a deferred variant stands for isn't known yet, so it passes until it is expanded. The
	// root passes here too, before CanFillBoth would dereference its instance.
	if (IsEmergency || variant.IsDeferred || other.IsDeferred)
		return true;
	return CanFillBoth(variant, other) &&
	       (!shareLevel(variant, other) || variant.Forms.Intersects(other.Forms.Words()));
}

CQuality CSlotCompatibility::GetPairPenalty(const CChildDiathesisVariant& variant,
                                            const CChildDiathesisVariant& next) const
{
	// A variant without an instance leaves before its position is looked up among the conjuncts.
	if (variant.Instance == nullptr || variant.Instance == next.Instance ||
	    !AreConjuncts(variant.Position, next.Position))
		return CQuality();
	const bool haveSameRole =
		variant.SemanticSlot != UndefinedSemanticSlot && variant.SemanticSlot == next.SemanticSlot;
	// With a ConjunctPenalty of -50, conjuncts in different slots cost -50, or -100 if both fill
	// the same defined semantic slot.
	return haveSameRole ? 2 * ConjunctPenalty : ConjunctPenalty;
}

// --- Preparing, from the last child to the first

void CDiathesisCombinations::normalize(CVariants& variants) const
{
	// The best starts at zero, so qualities are never shifted upwards: totals of 30 and 10 both
	// get -30 and count as 0 and -20, while -5 and -8 stay as they are.
	CQuality best;
	for (const CChildDiathesisVariant& variant : variants)
		best = std::max(best, variant.Quality.Total);
	for (CChildDiathesisVariant& variant : variants)
		variant.Normalization = -best;
}

void CDiathesisCombinations::addContinuation(CChildDiathesisVariant& variant, CChildDiathesisVariant& next) const
{
	const CChildDiathesisVariant::CContinuation continuation = {&next, Compatibility.GetPairPenalty(variant, next)};
	if (continuation.GetCompletionQuality() >= WorstCompletionQuality && Compatibility.AreCompatible(variant, next))
		variant.Continuations.push_back(continuation);
}

void CDiathesisCombinations::joinToNext(CChildDiathesisVariant& variant)
{
	const std::size_t next = variant.Position + 1;
	if (next == children.size()) {
		variant.CompletionQuality = variant.GetOwnQuality();
		return;
	}
	// Relies on the CompletionQuality of the next child's variants, so that child must have been
	// joined before.
	for (CChildDiathesisVariant& continuation : children[next])
		addContinuation(variant, continuation);
	sortContinuations(variant.Continuations);
	if (!variant.Continuations.empty())
		variant.CompletionQuality = variant.GetOwnQuality() + variant.Continuations.front().GetCompletionQuality();
}

bool CDiathesisCombinations::JoinChild(int child)
{
	normalize(children[child]);
	CQuality best = ImpossibleQuality;
	for (CChildDiathesisVariant& variant : children[child]) {
		joinToNext(variant);
		best = std::max(best, variant.CompletionQuality);
	}
	// The root stands before the first child, and its list holds the starting points of all paths.
	// Without this step findNextPath has nothing to follow.
	if (child == 0) {
		for (CChildDiathesisVariant& variant : children.front())
			addContinuation(root, variant);
		sortContinuations(root.Continuations);
	}
	return best >= WorstCompletionQuality;
}

// --- Searching

bool CDiathesisCombinations::isExcluded(int node) const
{
	for (; node != NoNode; node = nodes[node].Previous) {
		if (nodes[node].Variant->IsExcluded())
			return true;
	}
	return false;
}

void CDiathesisCombinations::queueAlternatives()
{
	// lastNodes is emptied before the loop because queueAlternative may put the same index back
	// while it runs.
	if (std::exchange(haveListsGrown, false)) {
		for (const int index : std::exchange(lastNodes, {}))
			queueAlternative(index);
	}
	// New nodes wait for the next request, so that an expansion in between can still add to the
	// lists they look at.
	for (; queuedNodeCount < static_cast<int>(nodes.size()); ++queuedNodeCount)
		queueAlternative(queuedNodeCount);
}

void CDiathesisCombinations::queueAlternative(int index)
{
	const CNode& node = nodes[index];
	CChildDiathesisVariant& previous = variantOf(node.Previous);
	const int next = node.Index + 1;
	if (isExcluded(node.Previous))
		return;
	// Nothing follows yet; the node is kept in case expand lengthens the list.
	if (next == static_cast<int>(previous.Continuations.size())) {
		lastNodes.push_back(index);
		return;
	}
	previous.LastQueued = std::max(previous.LastQueued, next);
	// The estimate covers a whole combination: a path worth -10 so far, with a continuation worth
	// -25 up to the last child, waits at -35.
	queue.push_back({node.QualityBefore + previous.Continuations[next].GetCompletionQuality(), index});
	std::ranges::push_heap(queue);
}

int CDiathesisCombinations::findNextPath()
{
	if (!isStarted) {
		isStarted = true;
		Verify(!root.Continuations.empty(), "the variants of the children are not joined");
		return followPath(NoNode, 0);
	}
	queueAlternatives();
	while (!queue.empty()) {
		std::ranges::pop_heap(queue);
		const CNode& node = nodes[queue.back().Node];
		queue.pop_back();
		// Checked again, because a variant on the way may have been excluded after the entry was
		// queued.
		if (!isExcluded(node.Previous))
			return followPath(node.Previous, node.Index + 1);
	}
	return NoNode;
}

// From a continuation on over the best ones to the last child. NoNode where they don't go together.
int CDiathesisCombinations::followPath(int previous, int index)
{
	for (;; index = 0) {
		CChildDiathesisVariant& variant = variantOf(previous);
		variant.LastQueued = std::max(variant.LastQueued, index);
		const CChildDiathesisVariant::CContinuation& next = variant.Continuations[index];
		const CQuality before = previous == NoNode ? CQuality() : nodes[previous].QualityBehind;
		// The node is stored before it is checked, so that the continuation after it still gets
		// queued when the path fails here.
		nodes.push_back({.Variant = next.Variant,
		                 .Previous = previous,
		                 .Index = index,
		                 .QualityBefore = before,
		                 .QualityBehind = before + next.PairPenalty + next.Variant->GetOwnQuality()});
		previous = static_cast<int>(nodes.size()) - 1;
		if (!fitsBehindPrevious(previous))
			return NoNode;
		// An empty list ends the path, as variants of the last child have nothing to go on to.
		if (next.Variant->Continuations.empty())
			return previous;
	}
}

bool CDiathesisCombinations::fitsBehindPrevious(int node) const
{
	const CChildDiathesisVariant& variant = *nodes[node].Variant;
	if (variant.IsExcluded())
		return false;
	if (variant.IsDeferred || Compatibility.IsEmergency)
		return true;
	// Forms that overlap in pairs can still fail as a group: {1, 2} against {1, 3} and then {2, 3}
	// shrinks to {1} and then to nothing.
	CDynamicBitSet forms = variant.Forms;
	for (int i = nodes[node].Previous; i != NoNode; i = nodes[i].Previous) {
		const CChildDiathesisVariant& earlier = *nodes[i].Variant;
		if (!earlier.IsDeferred &&
		    (!Compatibility.AreCompatible(variant, earlier) || !narrowForms(forms, variant, earlier)))
			return false;
	}
	return true;
}

bool CDiathesisCombinations::GetNext(CChildDiathesis& combination)
{
	combination.clear();
	// No children make one empty combination; setting isStarted lets IsExhausted report the end.
	if (children.empty()) {
		isStarted = true;
		return true;
	}
	const int last = findNextPath();
	if (last == NoNode)
		return false;
	combination.resize(children.size());
	for (int node = last; node != NoNode; node = nodes[node].Previous)
		combination[nodes[node].Variant->Position] = nodes[node].Variant;

	if (expandDeferred(combination))
		return false;
	if (isAccepted(combination))
		return true;
	if (!Compatibility.IsEmergency)
		return false;
	CChildDiathesisVariant*& first = combination.front();
	// The copy goes only into the result, so the penalty stays out of the search. It lives in a
	// deque, which keeps pointers handed out earlier valid.
	first = &forcedVariants.emplace_back(first->CopyForForcedCombination(ForcedCombinationPenalty));
	return true;
}

bool CDiathesisCombinations::isAccepted(const CChildDiathesis& combination) const
{
	for (auto variant = combination.begin(); variant != combination.end(); ++variant) {
		CDynamicBitSet forms = (*variant)->Forms;
		const auto goesTogether = [&](const CChildDiathesisVariant* later) {
			// CanFillBoth is asked directly, since AreCompatible would let everything through in
			// an emergency.
			return Compatibility.CanFillBoth(**variant, *later) && narrowForms(forms, **variant, *later);
		};
		if (!std::all_of(variant + 1, combination.end(), goesTogether))
			return false;
	}
	const CArray<const CSlotVariant*> slots(combination.begin(), combination.end());
	return parent.AcceptsSlots(slots);
}

// --- Deferred variants

// Whether there were any.
bool CDiathesisCombinations::expandDeferred(const CChildDiathesis& combination)
{
	bool isAnyDeferred = false;
	for (CChildDiathesisVariant* const variant : combination) {
		if (!variant->IsDeferred)
			continue;
		if (IsExpansionAllowed)
			expand(*variant);
		// Drops the other paths through this variant as well. Where expansion isn't allowed,
		// nothing takes its place.
		variant->Exclude();
		isAnyDeferred = true;
	}
	return isAnyDeferred;
}

void CDiathesisCombinations::expand(const CChildDiathesisVariant& deferred)
{
	const int child = deferred.Position;
	CVariants& variants = children[child];
	// A count rather than an iterator, because adding to a deque invalidates iterators, though not
	// references such as the deferred variant. The parent must add at the end for this to find the
	// new ones.
	const std::ptrdiff_t oldCount = variants.size();
	parent.ExpandVariant(deferred, variants);
	const std::ranges::subrange added(variants.begin() + oldCount, variants.end());
	for (CChildDiathesisVariant& variant : added) {
		// The shift of the deferred variant is taken over, which keeps the new ones comparable
		// with those that JoinChild normalized.
		variant.Normalization = deferred.Normalization;
		joinToNext(variant);
	}

	// What the search has already seen of a list stays where it is.
	const auto offerTo = [&](CChildDiathesisVariant& previous) {
		for (CChildDiathesisVariant& variant : added)
			addContinuation(previous, variant);
		// Nodes and queue entries hold indices into this list, so with LastQueued at 1 only the
		// entries from 2 on are sorted.
		sortContinuations(std::span(previous.Continuations).subspan(previous.LastQueued + 1));
	};
	if (child == 0)
		offerTo(root);
	else
		std::ranges::for_each(children[child - 1], offerTo);
	haveListsGrown = true;
}
