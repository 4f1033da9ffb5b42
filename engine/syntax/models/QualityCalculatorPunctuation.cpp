/*
 * Rates punctuators beside links and the function words that go with a link. Punctuators are rated
 * from counted statistics by slot and side, or on a fixed scale when they come only as a bit set.
 * For function words, CFunctionWordLink holds the key and the variants of a link, and the public
 * methods ask it about a given word, the best lexeme of a model or a set of filled slots.
 */
#include "syntax/models/QualityCalculator.h"

#include "dictionary/forms/Punctuator.h"
#include "syntax/models/GenericModel.h"
#include "syntax/models/RelativeQuality.h"

namespace {

bool partsClauses(const CPunctuator& punctuator)
{
	// The first character of a form decides, and one matching form is enough.
	return !punctuator.IsVirtual() && std::ranges::any_of(punctuator.GetForms(), [](const char16_t* form) {
		return *form == u';' || *form == u':';
	});
}

// A link as the statistics of function words see it: the classes of parent and child count one by one.
class CFunctionWordLink {
public:
	// Collects the variants once, so that CalculateBestFillingPunctuationQuality can rate many
	// lexemes against them. The object keeps references obtained from the calculator and must not
	// outlive what they refer to.
	CFunctionWordLink(const CQualityCalculator& calculator, const CSlotLink& link)
		: switches(calculator.Switches()),
		  statistics(calculator.Statistics().SlotFillings),
		  key{link.SurfaceSlot, link.ParentParadigm, link.ChildParadigm},
		  parents(link.Parent.Collect()),
		  children(link.Child.Collect())
	{
	}

	// Parent and child are rated apart and added, so the variants of one side do not bind those of
	// the other.
	CQuality RateWord(const CFillingPunctuationKey& word) const
	{
		return rate(parents, [&](const CClassChain& parent) { return statistics.GetClassQuality(word, key, parent); }) +
		       rate(children, [&](const CClassChain& child) {
				   return statistics.GetQuality(word, key, key.ChildParadigm, child);
			   });
	}
	CQuality RateMissingWords(const CDynamicBitSet& filledSlots) const
	{
		const auto missing = [&](bool isParent) {
			// isParent is copied, since the returned function is called after the parameter is
			// gone.
			return [&, isParent](const CClassChain& chain) {
				return statistics.GetEntryListQuality(key, filledSlots, chain, isParent);
			};
		};
		return rate(parents, missing(true)) + rate(children, missing(false));
	}

private:
	const CStatisticsSwitches& switches;
	const CSlotFillingStatistics& statistics;
	const CFilledSlotKey key;
	const CLexicalVariantList parents;
	const CLexicalVariantList children;

	template <class TLookUp>
	CQuality rate(const CLexicalVariantList& side, TLookUp lookUp) const
	{
		return RateOverVariants(side, [&](const CSemanticClass& meaning) { return switches.Weigh(lookUp(&meaning)); });
	}
};

// A model without lexemes of its own may be any word of the class that its grammar allows.
template <class TVisit>
void forEachLexemeOfMeaning(const CGenericModel& model, const CSemanticClass& meaning, TVisit visit)
{
	for (const CLexeme* lexeme : model.Lexemes) {
		// The binary search requires the variants of a lexeme to be sorted in ascending order.
		if (std::ranges::binary_search(lexeme->GetLexicalVariants(), meaning.GetNumber()))
			visit(*lexeme);
	}
	// A model with lexemes ends here even if none of them has this meaning.
	if (!model.Lexemes.empty())
		return;
	const CGrammarValueSet& value = model.GrammarValue;
	for (const std::int32_t number : meaning.GetLexemes()) {
		const CLexeme& lexeme = *model.GetDictionary().GetLexeme(number);
		if (value.AllowsGrammemesWithDefaults(value.GetCategoryTable(), lexeme.GetClassifyingGrammemes()))
			visit(lexeme);
	}
}

} // namespace

CQuality CQualityCalculator::CalculatePunctuatorQuality(std::uint16_t surfaceSlot, std::uint16_t parentParadigm,
                                                        CSurfaceSlot::TSide side,
                                                        const CSlotPunctuationVariant& punctuation) const
{
	// A punctuator that was left out counts as if it were there.
	const std::int32_t omitted = Dictionary().Header().SentenceBreakPunctuator;
	const CQuality counted =
		statistics.SlotPunctuation.GetQuality(surfaceSlot, parentParadigm, side == CSurfaceSlot::TSide::Left,
	                                          punctuation.IsLeftReplacement ? omitted : punctuation.LeftPunctuator,
	                                          punctuation.IsRightReplacement ? omitted : punctuation.RightPunctuator);
	return punctuation.Quality + Switches().Weigh(counted);
}

// The checks run in order of rank: a composite join costs one unit whatever else is set; an
// optional punctuator, or nothing left to count, gives zero; one that parts clauses gives two
// units and anything else one. Optional punctuators are looked for before the uncounted ones are
// removed, so one that is both also gives zero.
CQuality CQualityCalculator::CalculateAttachmentMaskQuality(std::uint32_t punctuators, std::uint32_t uncounted) const
{
	const CMainHeader& header = Dictionary().Header();
	if ((punctuators & GetPunctuatorSet(header.CompositeJoinPunctuator)) != 0)
		return -QualityUnit;
	punctuators &= ~GetPunctuatorSet(header.EmptyPunctuator);
	const std::uint32_t counted = punctuators & ~uncounted;
	if ((punctuators & header.OptionalPunctuators) != 0 || counted == 0)
		return CQuality();
	for (const CPunctuator* punctuator : Dictionary().Punctuators()) {
		if ((counted & punctuator->GetBit()) != 0 && partsClauses(*punctuator))
			return 2 * QualityUnit;
	}
	return QualityUnit;
}

CQuality CQualityCalculator::CalculateFillingPunctuationQuality(const CSlotLink& link,
                                                                const CFillingPunctuationKey& word) const
{
	return CFunctionWordLink(*this, link).RateWord(word);
}

CQuality CQualityCalculator::CalculateBestFillingPunctuationQuality(const CSlotLink& link, std::uint16_t wordSlot,
                                                                    const CGenericModel& word,
                                                                    const CDynamicBitSet& wordClasses) const
{
	const CFunctionWordLink marked(*this, link);
	CQuality best = ImpossibleQuality;
	for (const int index : wordClasses) {
		const CSemanticClass& meaning = word.GetClass(index);
		forEachLexemeOfMeaning(word, meaning, [&](const CLexeme& lexeme) {
			best = std::max(best, marked.RateWord({wordSlot, meaning.GetNumber(), lexeme.GetNumber()}));
		});
	}
	// If no lexeme was visited, best is still impossible, and zero is returned in its place.
	return best.IsPossible() ? best : CQuality();
}

CQuality CQualityCalculator::CalculatePreciseFillingPunctuationQuality(const CSlotLink& link,
                                                                       const CDynamicBitSet& filledSlots) const
{
	// Asked first, to spare collecting the variants of a link that was never counted.
	const bool wasCounted =
		statistics.SlotFillings.WasCounted({link.SurfaceSlot, link.ParentParadigm, link.ChildParadigm});
	return wasCounted ? CFunctionWordLink(*this, link).RateMissingWords(filledSlots) : CQuality();
}
