// Giving a copy of the tree one set of chains, and each of their links one rule.

#include "syntax/coordination/ConjunctionChainsGenerator.h"

#include "syntax/coordination/ConjunctionLinksGenerator.h"
#include "syntax/coordination/ConjunctionPair.h"
#include "syntax/punctuation/PrecisePunctuation.h"

namespace {

using CChainVariant = CConjunctionLinksGenerator::CVariant;

// For one chain.
constexpr int MaxDrawnChainVariants = 200;
// Counts only the variants that got a quality, while the limit above also counts draws that gave
// nothing or broke the linear order.
constexpr int MaxRatedChainVariants = 5;

void rateAfterConjunctionChange(CPreciseConstituent& parent)
{
	parent.UpdateChildLinkQualities();
	CSlotPunctuationTable ofSlots(parent);
	UpdatePunctuationQuality(parent, ofSlots);
}

// Tries the variants of a chain on copies of its parent and its conjuncts, which stay as they are.
class CChainTrial {
public:
	// Keeps room for one copy of each conjunct, made only when a variant first needs it and reused
	// by the later ones.
	CChainTrial(const CPreciseConstituent& parent, int first, int last)
		: parent(parent), first(first), conjunctCopies(last - first + 1)
	{
	}

	// The quality of the parent; none when its children are out of order then.
	std::optional<CQuality> Rate(CChainVariant& variant)
	{
		// The filler lists are duplicated because the loop below puts other children into them,
		// which must not show in the real parent.
		const std::unique_ptr<CPreciseConstituent, CDeleteWithLists> copy(
			CPreciseConstituent::ConstructCopy(parent, TFillerLists::Duplicated));
		for (int i = 0; i < std::ssize(variant); ++i) {
			// The last conjunct has no link to a next one. The copy only borrows the link from the
			// variant, so it must not outlive this call.
			if (i + 1 < std::ssize(variant))
				copy->SetSingleConjunctionWithNext(first + i, &variant[i].LinkToNext);
			copy->Children[first + i].Head().Child = &conjunctWithValue(i, variant[i].GrammarValue);
		}
		if (!copy->RecheckLinearOrder())
			return {};
		rateAfterConjunctionChange(*copy);
		return copy->ProperQuality.Total();
	}

private:
	using TFillerLists = CPreciseConstituent::TFillerLists;
	struct CDeleteWithLists {
		void operator()(CPreciseConstituent* copy) const
		{
			// The duplicated lists belong to this copy alone and go with it. The copies of
			// conjuncts share their lists with the originals, and so they are deleted without this
			// step.
			copy->ClearFillerVariants();
			delete copy;
		}
	};

	const CPreciseConstituent& parent;
	const int first;
	CArray<std::unique_ptr<CPreciseConstituent>> conjunctCopies;

	CPreciseConstituent& conjunctWithValue(int index, const CGrammarValueSet& value)
	{
		CPreciseConstituent& conjunct = parent.GetChild(first + index);
		// A conjunct whose value the variant leaves alone is used directly, which saves a copy.
		if (conjunct.GrammarValue == value)
			return conjunct;
		std::unique_ptr<CPreciseConstituent>& copy = conjunctCopies[index];
		if (copy == nullptr)
			copy.reset(CPreciseConstituent::ConstructCopy(conjunct, TFillerLists::Shared));
		// The copy may still hold the value of an earlier variant, so it is set each time.
		copy->SetGrammarValue(value);
		return *copy;
	}
};

// Empty if there is none.
CChainVariant findBestChainVariant(const CPreciseConstituent& parent, int first, int last, TCheckMode agreement)
{
	CConjunctionLinksGenerator generator(agreement);
	generator.InitializeForAnalysis(parent, first, last);
	CChainTrial trial(parent, first, last);

	CChainVariant variant, best;
	CQuality bestQuality = ImpossibleQuality;
	for (int drawn = 0, rated = 0; drawn < MaxDrawnChainVariants && rated < MaxRatedChainVariants; ++drawn) {
		// Stops when the next path promises no more than the best variant has already reached
		// after rating on the whole parent.
		if (!generator.HasNextPath() || generator.GetNextPathQuality() <= bestQuality)
			break;
		const std::optional<CQuality> quality = generator.GetNextVariant(variant) ? trial.Rate(variant) : std::nullopt;
		if (!quality)
			continue;
		++rated;
		// The first rated variant is taken whatever its quality, so the result is empty only if
		// none could be rated.
		if (best.empty() || *quality > bestQuality) {
			// After the swap the old best lies in the variable for the next draw. Nothing points
			// into it, as the copy that borrowed its links is gone.
			best.swap(variant);
			bestQuality = *quality;
		}
	}
	return best;
}

void applyChainVariant(CPreciseConstituent& parent, int first, const CChainVariant& variant)
{
	for (int i = 0; i < std::ssize(variant); ++i) {
		CPreciseConstituent& conjunct = parent.GetChild(first + i);
		// The value is only ever narrowed: what the conjunct had already lost doesn't come back
		// through the variant.
		conjunct.SetGrammarValue(CGrammarValueSet::Intersection(conjunct.GrammarValue, variant[i].GrammarValue));
		if (i + 1 < std::ssize(variant)) {
			const CConjunctionLinkModel& link = variant[i].LinkToNext;
			// The parent gets a model of its own, since the variant is gone once BuildChainLinks
			// returns. A link without a rule becomes no conjunction at all.
			parent.SetSingleConjunctionWithNext(first + i,
			                                    link.Rule != nullptr ? new CConjunctionLinkModel(link) : nullptr);
		}
	}
	// The values of the children have changed, so slot variants prepared from the old ones must
	// not be used.
	parent.AreSlotVariantsPrepared = false;
}

// False when one of the two can't do without the other; what can be settled is settled all the same.
bool separateConjuncts(CPreciseConstituent& parent, int pair)
{
	parent.SetConjunctionWithNext(pair, {});
	CPreciseConstituent& left = parent.GetChild(pair);
	CPreciseConstituent& right = parent.GetChild(pair + 1);
	const CCoordinationGrammemes grammemes(left.GrammarValue);
	CGrammarValueSet leftValue = left.GrammarValue, rightValue = right.GrammarValue;
	// The results are joined with &= rather than &&, so that a failed choice doesn't keep the
	// later ones from being made.
	bool canStayApart = leftValue.SelectGrammeme(grammemes.NotFollowed);
	canStayApart &= leftValue.SelectGrammeme(grammemes.NoLeftBracket);
	canStayApart &= rightValue.SelectGrammeme(grammemes.NotPreceded);
	left.SetGrammarValue(leftValue);
	right.SetGrammarValue(rightValue);
	return canStayApart;
}

} // namespace

bool CConjunctionChainsGenerator::ApplyChains(CPreciseConstituent& root, std::span<const CConjunctionChain> chosen)
{
	const bool hasConjuncts = std::ranges::any_of(root.Children, &CPreciseChildSlot::HasConjunctionWithNext);
	// The parent comes before its children. In the tolerant mode each check below is waived or has
	// a fallback, so false can come only from the strict mode.
	return (!hasConjuncts || ApplyChainsToConstituent(root, chosen)) &&
	       std::ranges::all_of(root.Children,
	                           [&](const CPreciseChildSlot& slot) { return ApplyChains(slot.Child(), chosen); });
}

bool CConjunctionChainsGenerator::ApplyChainsToConstituent(CPreciseConstituent& parent,
                                                           std::span<const CConjunctionChain> chosen) const
{
	// Must come first: the loop below takes its runs from the conjunctions that are left.
	if (!dropUnchosenConjunctions(parent, chosen))
		return false;

	// Chains that have a conjunct in common get their rules together.
	for (int first = 0, last = 0; first < parent.ChildCount(); first = ++last) {
		// Chains 0 to 2 and 2 to 3 give one run from 0 to 3, and the next search begins at 4. A
		// child without conjunctions gives a run with equal ends, which is skipped.
		while (parent.Children[last].HasConjunctionWithNext())
			++last;
		// Even the tolerant mode first tries strict agreement, and loosens it for this run alone.
		if (first < last && !BuildChainLinks(parent, first, last, TCheckMode::Strict) &&
		    (mode == TCheckMode::Strict || !BuildChainLinks(parent, first, last, TCheckMode::Tolerant)))
			return false;
	}

	if (!accepts(parent.RecheckLinearOrder()))
		return false;
	// Rated only now, when each link has its final rule and the order has been checked.
	rateAfterConjunctionChange(parent);
	return accepts(parent.CheckMultipleFilling(failuresOf(parent)));
}

bool CConjunctionChainsGenerator::dropUnchosenConjunctions(CPreciseConstituent& parent,
                                                           std::span<const CConjunctionChain> chosen) const
{
	bool isAnyDropped = false;
	for (int pair = 0; pair < parent.ChildCount(); ++pair) {
		const auto hasPair = [&](const CConjunctionChain& chain) {
			// A chain from 1 to 3 covers pairs 1 and 2. The entry that stands for leaving children
			// apart has no parent, so it covers nothing.
			return chain.ParentIdentity == parent.OriginalConstituent && chain.FirstIndex <= pair &&
			       pair < chain.LastIndex;
		};
		const CConjunctionLinkModels& models = parent.Children[pair].ConjunctionWithNext;
		if (models.empty() || std::ranges::any_of(chosen, hasPair))
			continue;
		// Under the strict mode a pair may be left out only if its last model has no rule, that
		// is, if it may stay apart.
		Verify(accepts(models.back()->Rule == nullptr), "an obligatory conjunction is in no chain");
		isAnyDropped = true;
		if (!accepts(separateConjuncts(parent, pair)))
			return false;
	}
	// The order is checked once, after all the pairs are separated, and not at all if nothing was
	// dropped.
	return !isAnyDropped || accepts(parent.RecheckLinearOrder());
}

bool CConjunctionChainsGenerator::BuildChainLinks(CPreciseConstituent& parent, int first, int last,
                                                  TCheckMode agreement) const
{
	const CChainVariant best = findBestChainVariant(parent, first, last, agreement);
	if (!best.empty()) {
		// Applied before the parallel check, which reads the rules chosen for the parent.
		applyChainVariant(parent, first, best);
		return agreement == TCheckMode::Tolerant || areUnlikeConjunctsParallel(parent, first, last);
	}
	if (agreement == TCheckMode::Strict)
		return false;
	// Not even loose agreement gave a variant, so the whole run is left uncoordinated; the values
	// of its conjuncts stay as they are.
	for (int pair = first; pair < last; ++pair)
		parent.SetConjunctionWithNext(pair, {});
	return true;
}

// Which conjuncts go together as like ones is known only now.
bool CConjunctionChainsGenerator::areUnlikeConjunctsParallel(const CPreciseConstituent& parent, int first,
                                                             int last) const
{
	// Made for the first pair that needs it and shared by the rest of the run.
	std::unique_ptr<CPreciseConstituent> overLinkedChildren;
	for (int pair = first; pair < last; ++pair) {
		if (!parent.Children[pair].HasConjunctionWithNext() || parent.AreAllConjunctionRulesMarked(pair))
			continue;
		if (overLinkedChildren == nullptr) {
			const CPreciseConstituent* const* const source = chainParents.Find(parent.OriginalConstituent);
			Verify(source != nullptr && (*source)->ChildCount() == parent.ChildCount(),
			       "chains are applied to another tree");
			overLinkedChildren.reset(
				CPreciseConstituent::ConstructCopy(parent, CPreciseConstituent::TFillerLists::Shared));
			// The links lead to the children of the tree given to Initialize, not to those of this
			// copy. So the checker gets that tree's fillers together with the conjunctions just
			// chosen here.
			for (int slot = 0; slot < parent.ChildCount(); ++slot)
				overLinkedChildren->Children[slot].FillerVariants = (*source)->Children[slot].FillerVariants;
		}
		if (!checker->AreConjunctLinksParallel(*overLinkedChildren, pair))
			return false;
	}
	return true;
}
