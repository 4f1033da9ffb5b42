/*
 * Rates how the function words below a child suit the parent's slot that the child fills. For each
 * slot of function words in the child the best filler counts, and these ratings are summed. In a
 * coordination, words that the child lacks may be borrowed from neighbouring conjuncts, which are
 * walked outwards from it. A set of filled slots grows along the way and goes to the punctuation
 * rating, so the words must be rated before it. Single ratings are remembered for one parent,
 * which is why the key of the cache leaves the parent out.
 */
#include "syntax/precise/SlotFillingContext.h"

#include "dictionary/forms/SyntParadigm.h"
#include "syntax/models/QualityCalculator.h"

namespace {

const CDictionaryBitSet& getSlotsOfFunctionWords(const CPreciseConstituent& constituent)
{
	return constituent.GetQualityCalculator().Statistics().SlotFillings.GetFunctionWordSlots();
}

// The link between conjuncts is kept at the left one, so the previous slot has to be asked as
// well; slot 0 has none.
bool standsInCoordination(const CPreciseConstituent& parent, int slot)
{
	return parent.Children[slot].HasConjunctionWithNext() ||
	       (slot > 0 && parent.Children[slot - 1].HasConjunctionWithNext());
}

// As far as rough analysis can tell.
bool mayBorrowFillerOfSlot(const CGenericConstituent& conjunct, std::uint16_t surfaceSlot)
{
	// SecondFilledSlots holds indexes of the generic model's child slots, so the surface slot is
	// translated first. One match is enough.
	return std::ranges::any_of(conjunct.Model->GetChildSlotsBySlot(surfaceSlot),
	                           [&](int index) { return conjunct.SecondFilledSlots.Contains(index); });
}

} // namespace

CQuality CSlotFillingContext::CalculateChildFillingQuality(int slot, const CPreciseConstituent& child)
{
	if (!child.IsOvert())
		return {};
	const CDictionaryBitSet& wordSlots = getSlotsOfFunctionWords(Parent);
	CQuality sum;
	CDynamicBitSet filledSlots;
	for (const CPreciseChildSlot& words : child.Children) {
		if (wordSlots.Contains(words.GetSlotNumber())) {
			filledSlots.Add(words.GetSlotNumber());
			sum += rateBestWord(slot, child, child.CapitalizationClass, words);
		}
	}
	if (Statistics == TStatistics::Cached && !wordSlots.Words().empty() && standsInCoordination(Parent, slot))
		sum += rateSharedWords(slot, child, filledSlots);
	return sum + Parent.GetQualityCalculator().CalculatePreciseFillingPunctuationQuality(
					 Parent.DescribeLink(Parent.Children[slot].GetSlotNumber(), child), filledSlots);
}

// The position is a separate argument because a borrowed word is rated with the neighbour's
// position but with the conjunct's model and classes. A slot without fillers stays impossible.
CQuality CSlotFillingContext::rateBestWord(int slot, const CPreciseConstituent& owner, TSentencePosition position,
                                           const CPreciseChildSlot& words)
{
	CQuality best = ImpossibleQuality;
	for (const CPreciseFillerLink& link : words.Fillers()) {
		best = std::max(best, GetSlotStatisticsQuality({.ParentSlot = Parent.Children[slot].GetSlotNumber(),
		                                                .OwnerModel = owner.GetEffectiveModel().GenericModel,
		                                                .OwnerClasses = &owner.GetEffectiveClasses(),
		                                                .OwnerPosition = position,
		                                                .WordSlot = words.GetSlotNumber(),
		                                                .Word = link.Child}));
	}
	return best;
}

CQuality CSlotFillingContext::GetSlotStatisticsQuality(const CFunctionWord& word)
{
	if (const auto found = known.find(word); found != known.end())
		return found->second;
	const CSlotLink link = {.SurfaceSlot = word.ParentSlot,
	                        .ParentParadigm = Parent.GetEffectiveModel().GenericModel->Paradigm->GetNumber(),
	                        .Parent = Parent.GetEffectiveVariants(),
	                        .ChildParadigm = word.OwnerModel->Paradigm->GetNumber(),
	                        .Child = {*word.OwnerModel, *word.OwnerClasses, word.OwnerPosition}};
	const CQuality quality = Parent.GetQualityCalculator().CalculateBestFillingPunctuationQuality(
		link, word.WordSlot, word.Word->GetGenericModel(), word.Word->LexicalClasses);
	// A direct context never stores, so its lookup above finds nothing.
	if (Statistics == TStatistics::Cached)
		known.emplace(word, quality);
	return quality;
}

// In "depends on sun and rain" the preposition counts for both.
CQuality CSlotFillingContext::rateSharedWords(int slot, const CPreciseConstituent& conjunct,
                                              CDynamicBitSet& filledSlots)
{
	using enum CSurfaceSlot::TSide;
	CDynamicBitSet openSlots;
	conjunct.PreciseModel->GetSlotObjectsOfKinds({TSurfaceSlotType::Grammar}, openSlots);
	openSlots.Intersect(getSlotsOfFunctionWords(Parent).Words());
	openSlots.Subtract(filledSlots);
	// The walk below may ask about positions just outside the children, -1 among them, so the
	// group test must come first and answer false there.
	const auto isPartner = [&](int other) {
		return Parent.AreInOneConjunctionGroup(slot, other) &&
		       Parent.Children[other].SurfaceSlot == Parent.Children[slot].SurfaceSlot;
	};

	CQuality sum;
	for (const int open : openSlots) {
		const CSurfaceSlot& wordSlot = *Parent.GetDictionary().SurfaceSlots()[open];
		const std::uint16_t number = wordSlot.GetNumber();
		bool isObligatory = false;
		if (!wordSlot.CanBeCommonInConjunction() || !mayBorrowFillerOfSlot(*conjunct.GenericConstituent, number) ||
		    !conjunct.PreciseModel->GetSlotPresence(conjunct.LexicalClasses, conjunct.GrammarValue, number,
		                                            isObligatory))
			continue;

		// An optional slot starts at 0, so a lent word rated -4 leaves it at 0; in an obligatory
		// one the same word gives -4. An obligatory slot for which no word is lent stays
		// impossible and adds nothing to the sum.
		CQuality best = isObligatory ? ImpossibleQuality : CQuality();
		const auto borrow = [&](CSurfaceSlot::TSide side) {
			const int step = side == Left ? -1 : 1;
			for (int other = slot + step; isPartner(other); other += step) {
				// Noted for the punctuation rating even if this neighbour turns out to lend
				// nothing.
				filledSlots.Add(number);
				// The nearest neighbour whose fillers all lend ends the walk on this side; until
				// then a farther one may still raise the quality.
				if (CalculateNeighbourFillingQuality(best, slot, conjunct, side, other, number))
					break;
			}
		};
		if (wordSlot.CanBeLeft())
			borrow(Left);
		if (wordSlot.CanBeRight())
			borrow(Right);
		if (best.IsPossible())
			sum += best;
	}
	return sum;
}

bool CSlotFillingContext::CalculateNeighbourFillingQuality(CQuality& best, int slot,
                                                           const CPreciseConstituent& conjunct,
                                                           CSurfaceSlot::TSide side, int neighbour,
                                                           std::uint16_t wordSlot)
{
	const TSentencePosition position = Parent.GetChild(neighbour).CapitalizationClass;
	bool doAllLend = true;
	for (const CPreciseFillerLink& link : Parent.Children[neighbour].Fillers()) {
		const CPreciseConstituent& lender = *link.Child;
		bool lends = false;
		for (int i = 0; i < lender.ChildCount(); ++i) {
			const bool isOnSide =
				side == CSurfaceSlot::TSide::Left ? lender.ChildStartsBeforeCore(i) : lender.ChildEndsAfterCore(i);
			if (isOnSide && lender.Children[i].GetSlotNumber() == wordSlot) {
				lends = true;
				best = std::max(best, rateBestWord(slot, conjunct, position, lender.Children[i]));
			}
		}
		// One filler without the word keeps the walk going, though the words of the others have
		// been counted.
		doAllLend &= lends;
	}
	return doAllLend;
}
