// Which neighbouring children of a precise constituent are conjuncts, and what that means for their grammar values.

#include "dictionary/rules/ConjunctionRule.h"
#include "syntax/coordination/ConjunctionPair.h"
#include "syntax/punctuation/PreciseChildEdge.h"
#include "syntax/punctuation/PrecisePunctuation.h"

// --- One pair

bool CPreciseConstituent::MayBeConjuncts(int pair) const
{
	const CPreciseConstituent& left = GetChild(pair);
	const CPreciseConstituent& right = GetChild(pair + 1);
	const int junction = left.End;
	// Children that merely follow each other are not enough: they must touch, not at the begin of
	// the core, and their surface slots must be able to hold conjuncts.
	if (junction != right.Begin || junction == CoreBegin ||
	    !CanHoldConjuncts(*Children[pair].SurfaceSlot, *Children[pair + 1].SurfaceSlot))
		return false;
	const CGenericConstituent& roughLeft = *left.GenericConstituent;
	const CGenericConstituent& roughRight = *right.GenericConstituent;
	// Either list of the left constituent may name the right one. Besides, the two must have a
	// position flag in common at the junction: 0101 and 0100 do, 0101 and 0010 don't.
	return (roughLeft.RightConjuncts.Contains(roughRight.Id) || roughLeft.LeftConjuncts.Contains(roughRight.Id)) &&
	       (roughLeft.PositionFlags[junction] & roughRight.PositionFlags[junction]) != 0;
}

// Whether some filler can do without a conjunct on one side. The grammemes say that there is none on that side, none on
// the other one, and none at all.
static bool hasFillerWithoutConjunct(const CPreciseChildSlot& slot, TGrammeme noneHere, TGrammeme noneOpposite,
                                     TGrammeme uncoordinated)
{
	// One and the same filler must meet both conditions. If it has no conjunct here, it must
	// either be able to have one on the other side or be allowed to stand uncoordinated; having
	// none on both sides without that grammeme is a contradiction.
	return std::ranges::any_of(slot.Fillers(), [&](const CPreciseFillerLink& link) {
		const CGrammarValueSet& value = link.Child->GrammarValue;
		return value.AllowsGrammeme(noneHere) &&
		       (value.HasOtherValuesInCategory(noneOpposite) || value.AllowsGrammeme(uncoordinated));
	});
}

static bool doesJunctionNeedConjunction(const CPreciseConstituent& parent, int pair,
                                        CPreciseConstituent::TConjunctChain chain)
{
	const CPreciseChildEdge<TCoreSide::Right> leftEdge{parent, pair};
	const CLogCoordPosition& gap = leftEdge.Gap();
	std::uint32_t explained = parent.GetJunctionExplainedPunctuators(pair, chain);
	// What the edges allow for coordination is added only if something is still unexplained.
	// Punctuators that remain even then make the conjunction necessary.
	if ((gap.Punctuators & ~explained) != 0)
		explained |= leftEdge.CoordinationPunctuators() | leftEdge.Facing().CoordinationPunctuators();
	return (gap.Punctuators & ~GetWrittenPunctuators(gap, explained)) != 0;
}

// One reason out of four is enough: slots that exclude each other, a left slot where no filler can
// do without a conjunct behind it, a right slot where none can do without one before it, or a
// junction whose punctuators need it.
bool CPreciseConstituent::IsCoordinationObligatory(int pair, TConjunctChain chain) const
{
	const CPreciseChildSlot& left = Children[pair];
	const CPreciseChildSlot& right = Children[pair + 1];
	const CCoordinationGrammemes grammemes(GetDictionary().Header());
	return !left.SurfaceSlot->CanCoexistWith(*right.SurfaceSlot) ||
	       !hasFillerWithoutConjunct(left, grammemes.NotFollowed, grammemes.NotPreceded, grammemes.Uncoordinated) ||
	       !hasFillerWithoutConjunct(right, grammemes.NotPreceded, grammemes.NotFollowed, grammemes.Uncoordinated) ||
	       doesJunctionNeedConjunction(*this, pair, chain);
}

// Widens the explained set step by step, from the position itself to the fillers and then to the
// slot variants. Each later source is asked only while some punctuator in the gap is still
// unexplained.
std::uint32_t CPreciseConstituent::GetJunctionExplainedPunctuators(int pair, TConjunctChain chain) const
{
	const CPreciseChildEdge<TCoreSide::Right> leftEdge{*this, pair};
	const CPreciseChildEdge<TCoreSide::Left> rightEdge{*this, pair + 1};
	const CLogCoordPosition& gap = leftEdge.Gap();
	// An emergency slot on the left accounts for everything in the gap, so its punctuators give no
	// reason to look for a conjunction.
	if (Children[pair].IsEmergency())
		return gap.Punctuators;

	// The plain border stands beside every comma too, and is no sign of a conjunction.
	std::uint32_t explained = GetEmptyPunctuatorSet(*this) | gap.IgnorablePunctuators | gap.BoundPunctuators |
	                          GetContractionPunctuators(*this, leftEdge.Position());
	explained |= GetWrittenPunctuators(gap, explained);
	if ((gap.Punctuators & ~explained) != 0)
		explained |= leftEdge.FillerPunctuators() | rightEdge.FillerPunctuators();
	if ((gap.Punctuators & ~explained) != 0)
		explained |= leftEdge.SlotVariantPunctuators(chain) | rightEdge.SlotVariantPunctuators(chain);
	return GetWrittenPunctuators(gap, explained);
}

bool CPreciseConstituent::AreAllConjunctionRulesMarked(int pair) const
{
	// Pair -1 is accepted and gives false, so callers may ask about the pair before the first
	// slot. A model without a rule also gives false, as the two may then stay apart.
	return pair >= 0 && Children[pair].HasConjunctionWithNext() &&
	       std::ranges::all_of(Children[pair].ConjunctionWithNext, [](const CConjunctionLinkModel* model) {
			   return model->Rule != nullptr && model->Rule->IsHomogeneous();
		   });
}

// --- All pairs of a new constituent

namespace {

// Classifies each pair of neighbours, narrows one common grammar value per slot by that, finds the
// rules, filters the fillers and at last makes conjuncts and parent agree. A strict check stops at
// the first failure; a tolerant one notes it and goes on. At least two children are needed.
class CChildCoordinator {
public:
	CChildCoordinator(CPreciseConstituent& parent, TCheckMode mode)
		: parent(parent),
		  grammemes(parent.GetDictionary().Header()),
		  isTolerant(mode == TCheckMode::Tolerant),
		  pairCount(parent.ChildCount() - 1),
		  hasFailed(parent.HasAgreementFailure)
	{
		joins.resize(pairCount, TJoin::None);
	}

	bool Run()
	{
		findCandidates();
		if (!narrowValuesByPositions())
			return false;
		const bool isFound = std::ranges::any_of(joins, [](TJoin join) { return join != TJoin::None; });
		// Fillers are narrowed even if no pair was found, because then each neighbour must be able
		// to do without a conjunct.
		if ((isFound && !buildLinkModels()) || !narrowFillers())
			return false;
		// After a failure the values are no longer fit for a common agreement, so that step is
		// left out. If it runs and fails, a tolerant check still succeeds.
		return !isFound || hasFailed || AgreeCoordinatedGrammarValues() || isTolerant;
	}

private:
	// The order counts: ApplyConjunctPositionGrammemes takes the maximum of two joins, so
	// Obligatory must outrank Possible, and Possible None.
	enum class TJoin : std::uint8_t { None, Possible, Obligatory };

	CPreciseConstituent& parent;
	const CCoordinationGrammemes grammemes;
	const bool isTolerant;
	const int pairCount;
	bool hasFailed;
	CShortArray<TJoin, 16> joins; // by pair
	// By slot: those of the fillers that may be conjuncts, else null. Empty while there are none.
	CArray<CGrammarValueSet> values;

	// Also for the pairs before the first slot and behind the last one.
	TJoin getJoin(int pair) const { return pair >= 0 && pair < pairCount ? joins[pair] : TJoin::None; }
	void part(int pair)
	{
		// The test also keeps the index in range: the pairs before the first slot and behind the
		// last one read as None, so parting them does nothing.
		if (getJoin(pair) != TJoin::None)
			joins[pair] = TJoin::None;
	}
	// Whether to go on.
	bool tolerateFailure()
	{
		hasFailed = true;
		return isTolerant;
	}

	void findCandidates()
	{
		for (int pair = 0; pair < pairCount; ++pair) {
			if (!parent.MayBeConjuncts(pair))
				continue;
			// Sized at the first candidate, so an empty array tells the later steps that there are
			// no conjuncts.
			values.resize(pairCount + 1);
			// In a chain the left slot was already filled in as the right one of the previous
			// pair. For pairs 0 and 1, slot 1 is asked for once.
			if (values[pair].IsNull())
				values[pair] = parent.GetSlotFillersGrammarValue(pair);
			values[pair + 1] = parent.GetSlotFillersGrammarValue(pair + 1);
			joins[pair] = parent.IsCoordinationObligatory(pair, CPreciseConstituent::TConjunctChain::Possible)
			                  ? TJoin::Obligatory
			                  : TJoin::Possible;
		}
	}

	bool narrowValuesByPositions()
	{
		for (int slot = 0; slot < std::ssize(values); ++slot) {
			if (values[slot].IsNull() || ApplyConjunctPositionGrammemes(slot))
				continue;
			if (!tolerateFailure())
				return false;
			// Reached in a tolerant check only. The slot leaves both of its pairs, and its null
			// value makes later steps pass over it.
			part(slot - 1);
			part(slot);
			values[slot] = CGrammarValueSet();
		}
		return true;
	}

	// The grammeme says that there is no conjunct.
	static bool applyJoin(TJoin join, TGrammeme noConjunct, CGrammarValueSet& value)
	{
		// A possible join says nothing yet and leaves the value alone. No join keeps only the
		// grammeme, and an obligatory one removes it.
		return join == TJoin::Possible ||
		       (join == TJoin::None ? value.SelectGrammeme(noConjunct) : value.ExcludeGrammeme(noConjunct));
	}

	bool ApplyConjunctPositionGrammemes(int slot)
	{
		CGrammarValueSet& value = values[slot];
		const TJoin before = getJoin(slot - 1);
		const TJoin behind = getJoin(slot);
		// The stronger of the two joins decides whether the slot may be uncoordinated. With none
		// before and an obligatory one behind, NotFollowed is excluded, NotPreceded selected and
		// Uncoordinated excluded. If the one behind is only possible, Uncoordinated stays open.
		if (!applyJoin(behind, grammemes.NotFollowed, value) ||
		    (behind == TJoin::None && !value.SelectGrammeme(grammemes.NoLeftBracket)) ||
		    !applyJoin(before, grammemes.NotPreceded, value) ||
		    !applyJoin(std::max(before, behind), grammemes.Uncoordinated, value))
			return false;

		// A tolerant check goes on with the parent's value, so a failure must not spoil it.
		CGrammarValueSet parentValue = parent.GrammarValue;
		if (!parent.Children[slot].SurfaceSlot->RestrictFillerAndParentGrammarValues(value, parentValue))
			return false;
		// The slots after this one are then tested against the narrowed parent.
		parent.SetGrammarValue(parentValue);
		return true;
	}

	// All are collected before any is set, so that no pair sees the conjunctions of another one.
	bool buildLinkModels()
	{
		CArray<CConjunctionLinkModels> models(pairCount);
		int chainStart = 0;
		for (int pair = 0; pair < pairCount; ++pair) {
			if (joins[pair] != TJoin::None)
				parent.CollectConjunctionLinkModels(pair, chainStart, getChainValues(chainStart), models[pair]);
			if (!models[pair].empty())
				continue;
			// Without a rule, a possible pair is simply parted. An obligatory one fails a strict
			// check, while a tolerant check parts it too.
			if (joins[pair] == TJoin::Obligatory && !isTolerant)
				return false;
			part(pair);
			// The next chain starts behind the break, so rules for later pairs don't see values
			// from before it.
			chainStart = pair + 1;
		}
		for (int pair = 0; pair < pairCount; ++pair) {
			// Added after the real models, as SetConjunctionWithNext accepts a model without a
			// rule only in last place.
			if (joins[pair] == TJoin::Possible) // they may also stay apart
				models[pair].push_back(new CConjunctionLinkModel());
			if (joins[pair] != TJoin::None)
				parent.SetConjunctionWithNext(pair, std::move(models[pair]));
		}
		return true;
	}

	std::span<const CGrammarValueSet> getChainValues(int firstSlot) const
	{
		int lastSlot = firstSlot;
		// For joins Possible, Obligatory, None, Possible and first slot 0, this stops at slot 2
		// and gives three values. Behind the last pair getJoin answers None, which ends the loop.
		while (getJoin(lastSlot) != TJoin::None)
			++lastSlot;
		return std::span(values).subspan(firstSlot, lastSlot - firstSlot + 1);
	}

	// Goes over all pairs, the parted ones included. The left slot is filtered by what stands
	// behind it and the right one by what stands before it, so an inner slot is filtered from both
	// sides.
	bool narrowFillers()
	{
		for (int pair = 0; pair < pairCount; ++pair) {
			if ((!narrowFillers(pair, joins[pair], grammemes.NotFollowed) && !tolerateFailure()) ||
			    (!narrowFillers(pair + 1, joins[pair], grammemes.NotPreceded) && !tolerateFailure()))
				return false;
		}
		return true;
	}
	bool narrowFillers(int slot, TJoin join, TGrammeme noConjunct)
	{
		if (join == TJoin::Possible)
			return true;
		const TFilterResult result = join == TJoin::None ? parent.FilterSlotFillersByGrammeme(slot, noConjunct)
		                                                 : FilterSlotFillersByOtherValue(slot, noConjunct);
		return result != TFilterResult::NonePassed;
	}
	// For obligatory joins: a filler stays if its value offers something else in the category than
	// having no conjunct.
	TFilterResult FilterSlotFillersByOtherValue(int slot, TGrammeme grammeme)
	{
		return parent.FilterSlotFillers(slot, [grammeme](const CPreciseFillerLink& link) {
			return link.Child->GrammarValue.HasOtherValuesInCategory(grammeme);
		});
	}

	bool AgreeCoordinatedGrammarValues()
	{
		// Done a second time, because pairs without a rule have been parted since, and because the
		// parent may have been narrowed by slots that came after this one.
		for (int slot = 0; slot <= pairCount; ++slot) {
			if (!values[slot].IsNull() && !ApplyConjunctPositionGrammemes(slot))
				return false;
		}
		for (int pair = 0; pair < pairCount; ++pair) {
			const CConjunctionLinkModels& models = parent.Children[pair].ConjunctionWithNext;
			// Both values are narrowed in place, so what pair 0 leaves of slot 1 goes into pair 1.
			if (!models.empty() && !FilterConjunctsByLinkModels(models, values[pair], values[pair + 1]))
				return false;
		}
		return narrowParentByConjuncts();
	}

	// Tries the narrowing on a copy, which becomes the parent's value only if every slot agrees.
	// The slots without conjuncts are asked only if the conjuncts have changed something.
	bool narrowParentByConjuncts()
	{
		CGrammarValueSet narrowed = parent.GrammarValue;
		const auto agrees = [&](int slot, const CGrammarValueSet& filler) {
			return parent.Children[slot].SurfaceSlot->FilterParentGrammarValueByFiller(filler, narrowed);
		};
		for (int slot = 0; slot <= pairCount; ++slot) {
			if (!values[slot].IsNull() && !agrees(slot, values[slot]))
				return false;
		}
		if (narrowed == parent.GrammarValue)
			return true;
		for (int slot = 0; slot <= pairCount; ++slot) {
			if (values[slot].IsNull() && !agrees(slot, parent.GetSlotFillersGrammarValue(slot)))
				return false;
		}
		parent.SetGrammarValue(narrowed);
		return true;
	}
};

} // namespace

bool CPreciseConstituent::ProcessCoordinations(TCheckMode mode)
{
	if (ChildCount() < 2)
		return true;
	const auto beginOf = [](const CPreciseChildSlot& slot) { return slot.Child().Begin; };
	// A pair is two neighbouring slots, so the children must stand in text order before any pair
	// is looked at. The stable sort keeps children with the same begin in their order.
	if (!std::ranges::is_sorted(Children, {}, beginOf))
		std::ranges::stable_sort(Children, {}, beginOf);
	for (int slot = 0; slot < ChildCount(); ++slot) {
		Children[slot].ConjunctionWithNext.clear();
		// Each slot starts as a group of its own, numbered by its index, which is what
		// SetConjunctionWithNext builds on.
		Children[slot].ConjunctionGroup = static_cast<std::int16_t>(slot);
	}
	AreSlotVariantsPrepared = false;
	return CChildCoordinator(*this, mode).Run();
}

// Appends the links of this constituent and of everything below it: a child's link to its
// neighbour comes before those inside the child. Choices to stay apart are left out.
void CPreciseConstituent::CollectLinksBetweenAdjacentChildren(CArray<CAdjacentChildrenLink>& links) const
{
	for (int slot = 0; slot < ChildCount(); ++slot) {
		for (CConjunctionLinkModel* const model : Children[slot].ConjunctionWithNext) {
			if (model->Rule != nullptr)
				links.push_back({&GetChild(slot), &GetChild(slot + 1), model});
		}
		GetChild(slot).CollectLinksBetweenAdjacentChildren(links);
	}
}
