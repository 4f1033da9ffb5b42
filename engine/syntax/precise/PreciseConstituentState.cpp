// What a constituent knows of its best tree and of the next one, so that trees are drawn best first without ever being
// spelled out. Fillers are ranked slot by slot; where the heads of two slots don't go together, the slots are marked.

#include "syntax/precise/PreciseConstituent.h"

#include "dictionary/rules/ConjunctionRule.h"
#include "dictionary/words/SemanticSlot.h"
#include "syntax/precise/FillerListBuilder.h"
#include "syntax/punctuation/PreciseChildEdge.h"
#include "syntax/punctuation/PrecisePunctuation.h"
#include "syntax/rough/GenericConstituentsGraph.h"

namespace {

// --- Heads that don't go together

void markHeadAsProvisional(CPreciseChildSlot& slot, TPossibleStep step)
{
	// The step is only ever raised, so several conflicts can mark one slot in any order. This
	// relies on the enumerators being declared from the least to the most restrictive.
	slot.PossibleStep = std::max(slot.PossibleStep, step);
	slot.IsHeadFinal = false;
}

// The heads must be conjuncts, but agree by none of their rules.
bool areDisagreeingConjuncts(const CPreciseChildSlot& left, const CPreciseChildSlot& right)
{
	// A link model without a rule demands nothing, and a single model that is satisfied settles
	// the pair.
	const auto letsThemStand = [&](const CConjunctionLinkModel* model) {
		return model->Rule == nullptr ||
		       model->Rule->CheckHeadConjunctAgreement(left.Child().GrammarValue, right.Child().GrammarValue);
	};
	return left.HasConjunctionWithNext() && std::ranges::none_of(left.ConjunctionWithNext, letsThemStand);
}

bool doSemanticSlotsGoTogether(const CPreciseConstituent& parent, int slot, const CSemanticSlot& meaning, int other,
                               const CSemanticSlot& otherMeaning)
{
	// Conjuncts of one group are held to compatibility, other slots to coexistence. Either way the
	// parent's model must also be able to express both through these surface slots.
	return (parent.AreInOneConjunctionGroup(slot, other) ? meaning.IsCompatibleWith(otherMeaning)
	                                                     : meaning.CanCoexistWith(otherMeaning)) &&
	       parent.PreciseModel->CanExpressTogether(parent.LexicalClasses, parent.GrammarValue,
	                                               *parent.Children[slot].SurfaceSlot,
	                                               *parent.Children[other].SurfaceSlot, meaning, otherMeaning);
}

CPreciseChildSlot* findLaterConflictingSlot(CPreciseConstituent& parent, int slot)
{
	// Only the current heads are compared, and only the nearest later conflict is reported. A head
	// without a semantic slot conflicts with nothing.
	const CSemanticSlot* const meaning = parent.Children[slot].Head().SemanticSlot;
	for (int later = slot + 1; meaning != nullptr && later < parent.ChildCount(); ++later) {
		const CSemanticSlot* const other = parent.Children[later].Head().SemanticSlot;
		if (other != nullptr && !doSemanticSlotsGoTogether(parent, slot, *meaning, later, *other))
			return &parent.Children[later];
	}
	return nullptr;
}

void MarkSemanticSlotConflicts(CPreciseConstituent& parent)
{
	for (int slot = 0; slot < parent.ChildCount(); ++slot) {
		CPreciseChildSlot* const second = findLaterConflictingSlot(parent, slot);
		if (second == nullptr)
			continue;
		CPreciseChildSlot& first = parent.Children[slot];
		const bool canFirstYield = first.FindOtherSemanticSlot() != nullptr;
		const bool canSecondYield = second->FindOtherSemanticSlot() != nullptr;
		// If just one of the two has a filler with another semantic slot, only that one is marked,
		// as only it can resolve the conflict. If both have one or neither has, both are marked;
		// with neither, no step can repair the pair and the slots simply stay open.
		if (canFirstYield || !canSecondYield)
			markHeadAsProvisional(first, TPossibleStep::ToDifferentSemanticSlot);
		if (canSecondYield || !canFirstYield)
			markHeadAsProvisional(*second, TPossibleStep::ToDifferentSemanticSlot);
	}
}

// Whether something explains each punctuator between the heads of a pair.
bool IsBoundarySettled(const CPreciseConstituent& parent, int pair)
{
	const CPreciseConstituent& left = parent.GetChild(pair);
	const CPreciseConstituent& right = parent.GetChild(pair + 1);
	// With a head that isn't overt, an emergency filler or a gap between the two, there is no
	// common boundary to judge.
	if (!left.IsOvert() || !right.IsOvert() || parent.Children[pair].IsEmergency() ||
	    parent.Children[pair + 1].IsEmergency() || right.Begin > left.End)
		return true;

	const int position = left.End;
	const CLogCoordSystem& coords = left.GetLogCoords();
	std::uint32_t unexplained = coords.GetPosition(position).Punctuators;
	// Each source strikes out its own punctuators from the shared remainder, so several may
	// explain a boundary together. If the remainder is binary 11 and one source covers 01, the
	// next has only 10 left to cover. The chain below stops as soon as nothing remains, and later
	// sources are then not computed.
	const auto explainsRest = [&](std::uint32_t punctuators) { return (unexplained &= ~punctuators) == 0; };
	constexpr auto chain = CPreciseConstituent::TConjunctChain::FollowConjunction;
	constexpr auto conjunctions = TConjunctionPunctuators::Counted;
	const CPreciseChildEdge<TCoreSide::Right> leftEdge{parent, pair};
	const CPreciseChildEdge<TCoreSide::Left> rightEdge{parent, pair + 1};
	return explainsRest(coords.GetPosition(position).IgnorablePunctuators) ||
	       explainsRest(GetEmptyPunctuatorSet(parent)) || explainsRest(left.RightPunctuators.GetAllowedPunctuators()) ||
	       explainsRest(right.LeftPunctuators.GetAllowedPunctuators()) ||
	       explainsRest(coords.GetBracketPunctuatorKinds(position, position, position)) ||
	       explainsRest(GetContractionPunctuators(parent, position)) ||
	       explainsRest(leftEdge.SlotVariantPunctuators(chain)) ||
	       explainsRest(rightEdge.SlotVariantPunctuators(chain)) ||
	       explainsRest(leftEdge.ExplainedPunctuators(conjunctions)) ||
	       explainsRest(rightEdge.ExplainedPunctuators(conjunctions));
}

// Another filler may explain what the heads don't.
void markUnsettledBoundary(CPreciseConstituent& parent, int pair)
{
	const auto hasSecondFiller = [](const CPreciseChildSlot& slot) { return slot.Head().Next != nullptr; };
	const std::span<CPreciseChildSlot> both = std::span(parent.Children).subspan(pair, 2);
	// Without a second filler on either side a mark would lead nowhere, so the boundary isn't even
	// examined.
	if (std::ranges::none_of(both, hasSecondFiller) || IsBoundarySettled(parent, pair))
		return;
	for (CPreciseChildSlot& slot : both) {
		if (hasSecondFiller(slot))
			markHeadAsProvisional(slot, TPossibleStep::Nonrecursive);
	}
}

void PrepareSlotVariants(CPreciseConstituent& parent)
{
	// The marks depend on the heads, so whatever changes a filler list has to clear this flag, or
	// the old marks stay in force.
	if (parent.AreSlotVariantsPrepared)
		return;
	// The marks must be reset before any conflict is looked for, since marking only makes them
	// stricter.
	for (CPreciseChildSlot& slot : parent.Children) {
		slot.PossibleStep = TPossibleStep::Any;
		slot.IsHeadFinal = true;
	}
	for (int pair = 0; pair + 1 < parent.ChildCount(); ++pair) {
		if (areDisagreeingConjuncts(parent.Children[pair], parent.Children[pair + 1])) {
			// Both conjuncts are marked, even one without a second filler: its next loss is then
			// unset, and it still counts as open.
			markHeadAsProvisional(parent.Children[pair], TPossibleStep::Nonrecursive);
			markHeadAsProvisional(parent.Children[pair + 1], TPossibleStep::Nonrecursive);
		}
		markUnsettledBoundary(parent, pair);
	}
	MarkSemanticSlotConflicts(parent);
	parent.AreSlotVariantsPrepared = true;
}

// --- The next tree

bool isSlotOpen(const CPreciseChildSlot& slot) { return !slot.IsHeadFinal || !slot.Child().IsSuccessfullyChecked; }

CQuality calculateNextVariantLoss(const CPreciseChildSlot& slot)
{
	// Shows how much is lost by going from the head to another filler. With no such filler the
	// loss is unset, which ranks behind every real loss.
	const auto lossOf = [&](const CPreciseFillerLink* other) {
		return other != nullptr ? slot.Head().GetRankingKey() - other->GetRankingKey() : UnsetQuality;
	};
	switch (slot.PossibleStep) {
	case TPossibleStep::Any: {
		// The next tree comes either from inside the head's child or from the next filler,
		// whichever costs less. A child going from -2 to -5 loses 3; a next filler ranked -4
		// against -2 loses 2, so the answer is 2. This needs the fillers sorted by rank.
		const CQuality insideChild = slot.Child().BestSubtreeQuality - slot.Child().NextSubtreeQuality;
		return slot.Head().Next != nullptr ? std::min(insideChild, lossOf(slot.Head().Next)) : insideChild;
	}
	case TPossibleStep::Nonrecursive:
		// Another tree of the same head child isn't considered: only a change of filler counts.
		return lossOf(slot.Head().Next);
	case TPossibleStep::ToDifferentSemanticSlot:
		return lossOf(slot.FindOtherSemanticSlot());
	case TPossibleStep::None:
		return UnsetQuality;
	}
	GenerateInternalError("a slot has an unknown step");
}

// While a slot is open the best tree is in doubt, and alternatives in the others would share that doubt. Of equal open
// slots the last is taken, of equal closed ones the first.
int chooseNextVariantSlot(std::span<const CPreciseChildSlot> slots)
{
	const bool isAnyOpen = std::ranges::any_of(slots, isSlotOpen);
	int chosen = 0;
	CQuality smallest = UnsetQuality;
	for (int slot = 0; slot < std::ssize(slots); ++slot) {
		// A good leaf is farther than that from its impossible next tree.
		const CQuality loss = std::min(slots[slot].NextVariantLoss, UnsetQuality);
		// Equality is allowed for open slots so that one whose loss is unset can still be chosen
		// over a closed slot. Closed losses 3, 1, 1 give slot 1; if slots 1 and 3 are open with
		// loss 2 each, slot 3 is taken.
		if (isAnyOpen ? isSlotOpen(slots[slot]) && loss <= smallest : loss < smallest) {
			chosen = slot;
			smallest = loss;
		}
	}
	return chosen;
}

// --- Semantic slots without a partner

// The semantic slots that each slot may still express. Those whose fillers have none take no part.
class CSemanticSlotDomains {
public:
	explicit CSemanticSlotDomains(const CPreciseConstituent& parent) : parent(parent), domains(parent.ChildCount())
	{
		for (int slot = 0; slot < parent.ChildCount(); ++slot) {
			for (const CPreciseFillerLink& link : parent.Children[slot].Fillers()) {
				if (link.SemanticSlot != nullptr && !Contains(slot, link.SemanticSlot))
					domains[slot].push_back(link.SemanticSlot);
			}
		}
	}

	bool Contains(int slot, const CSemanticSlot* meaning) const
	{
		return std::ranges::find(domains[slot], meaning) != domains[slot].end();
	}
	const CDynamicBitSet& GetNarrowedSlots() const { return narrowed; }

	// Until each has a partner in every other slot. False when a slot loses all.
	bool Narrow(CDynamicBitSet changed)
	{
		// Only partners in slots that have just shrunk are checked again, as the others can't have
		// lost any. Every further round follows a removal, so the loop ends. Partners are checked
		// pair by pair: what remains need not fit together in one whole combination.
		while (!changed.IsEmpty()) {
			CDynamicBitSet changedNow;
			for (int slot = 0; slot < parent.ChildCount(); ++slot) {
				if (!dropUnpartnered(slot, changed))
					continue;
				// A slot that had no semantic slots from the start never gets here, because
				// nothing can be dropped from it.
				if (domains[slot].empty())
					return false;
				changedNow.Add(slot);
			}
			narrowed.Unite(changedNow);
			changed = std::move(changedNow);
		}
		return true;
	}

private:
	using CDomain = CShortArray<const CSemanticSlot*, 4>;

	// Held by reference, so the constituent must outlive this object. The domains are read once
	// and don't follow later changes to the filler lists.
	const CPreciseConstituent& parent;
	CArray<CDomain> domains;
	CDynamicBitSet narrowed;

	bool hasPartnerIn(int slot, const CSemanticSlot& meaning, int other) const
	{
		// Narrow stops as soon as it empties a domain, so an empty one here belongs to a slot that
		// expresses nothing and sets no condition.
		return other == slot || domains[other].empty() ||
		       std::ranges::any_of(domains[other], [&](const CSemanticSlot* partner) {
				   return doSemanticSlotsGoTogether(parent, slot, meaning, other, *partner);
			   });
	}
	// Answers whether there were any.
	bool dropUnpartnered(int slot, const CDynamicBitSet& others)
	{
		CDomain& domain = domains[slot];
		const int countBefore = domain.size();
		// Going backwards, an erasure moves only the entries already checked.
		for (int i = countBefore - 1; i >= 0; --i) {
			if (!std::ranges::all_of(others, [&](int other) { return hasPartnerIn(slot, *domain[i], other); }))
				domain.erase(&domain[i]);
		}
		return domain.size() < countBefore;
	}
};

} // namespace

void CPreciseConstituent::UpdateChildrenState()
{
	// The marks come first, since both the test for open slots and the losses below read them. The
	// children must be up to date by now, because their qualities and checks are used as they are.
	PrepareSlotVariants(*this);
	IsSuccessfullyChecked = IsUsable() && std::ranges::none_of(Children, isSlotOpen);
	BestSubtreeQuality = ProperQuality.Total();
	if (Children.empty()) {
		// A leaf has one tree only, so there is no slot to vary.
		NextSubtreeQuality = ImpossibleQuality;
		return;
	}
	for (CPreciseChildSlot& slot : Children) {
		BestSubtreeQuality += slot.Head().GetRankingKey();
		slot.NextVariantLoss = calculateNextVariantLoss(slot);
	}
	NextVariantSlot = chooseNextVariantSlot(Children);
	// With an own quality of -1 and heads ranked -2 and -3, the best tree is worth -6. If the
	// slots would lose 2 and 1, the next one is worth -7 and comes from slot 1.
	NextSubtreeQuality = BestSubtreeQuality - Children[NextVariantSlot].NextVariantLoss;
}

void CPreciseConstituent::UpdateStateRecursively()
{
	// Children go before the parent, whose sums are built from theirs. Only the head of each slot
	// is followed; the states of other fillers aren't refreshed.
	for (const CPreciseChildSlot& slot : Children)
		slot.Child().UpdateStateRecursively();
	UpdateChildrenState();
}

void PrepareFillerVariantsRecursively(CPreciseConstituent& root, CPreciseConstituentSet& visited,
                                      TConjunctRating rating)
{
	// A constituent can be a filler in several places and is prepared just once. It is recorded
	// only after its fillers are done, so the recursion relies on there being no cycles.
	if (visited.Contains(root))
		return;
	for (const CPreciseChildSlot& slot : root.Children) {
		for (const CPreciseFillerLink& link : slot.Fillers())
			PrepareFillerVariantsRecursively(*link.Child, visited, rating);
	}
	for (int slot = 0; slot < root.ChildCount();) {
		// A whole conjunction group is evaluated in one call, which returns the slot to go on
		// with.
		if (rating == TConjunctRating::BySemanticSlots)
			slot = root.EvaluateConjunctionGroup(slot);
		else
			root.UpdateConjunctionComponents(slot++);
	}
	// Sorting has to follow the rating of conjuncts, which can change the ranks, and precede the
	// state, which takes the head as the best filler and Next as the second best.
	for (int slot = 0; slot < root.ChildCount(); ++slot)
		root.SortFillerVariants(slot);
	root.UpdateChildrenState();
	visited.Add(root);
}

bool CPreciseConstituent::FilterConflictingSemanticSlots(TFillerLists lists, int changedSlot, bool& isHeadChanged)
{
	isHeadChanged = false;
	if (ChildCount() < 2)
		return true;
	CDynamicBitSet changed;
	// With no particular slot given, every slot counts as changed and all pairs are checked.
	// Otherwise the check spreads from that one slot.
	if (changedSlot == NoSlot)
		changed = CDynamicBitSet::Full(ChildCount());
	else
		changed.Add(changedSlot);
	CSemanticSlotDomains domains(*this);
	// On failure the filler lists are still untouched, and isHeadChanged stays false.
	if (!domains.Narrow(std::move(changed)))
		return false;

	for (const int slot : domains.GetNarrowedSlots()) {
		// Links of a shared list must be copied, as building the new list relinks them and would
		// disturb the other owner. The changed slot is taken to have its own list already.
		const bool isShared = lists == TFillerLists::Shared && slot != changedSlot;
		// Has to be asked before the list is replaced below, while the old head is still in place.
		isHeadChanged |= !domains.Contains(slot, Children[slot].Head().SemanticSlot);
		CFillerListBuilder kept;
		for (CPreciseFillerLink& link : Children[slot].Fillers()) {
			// A link without a semantic slot is in no domain, so it goes too once its slot has
			// been narrowed. At least one link remains, because each domain left is non-empty and
			// was drawn from these links.
			if (domains.Contains(slot, link.SemanticSlot))
				kept.Append(isShared ? *link.Copy() : link);
		}
		Children[slot].FillerVariants = kept.Finish();
		// Qualities and the next variant aren't recalculated here; they hold again only after
		// UpdateChildrenState.
		AreSlotVariantsPrepared = false;
	}
	return true;
}
