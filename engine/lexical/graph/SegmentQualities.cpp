/*
 * Adds up what a segment earns or loses by itself, with the weights taken from the calculator.
 * CalculateWordQuality starts from CalculateErrorQuality and adds what concerns the word as a
 * whole, while CalculateLexemeQuality rates a single lexeme and repeats none of that. Nothing is
 * kept between calls.
 */
#include "lexical/graph/SegmentQualities.h"

#include "context/TextMarkup.h"
#include "dictionary/SemanticDictionary.h"
#include "dictionary/words/SemanticClass.h"

CQuality CalculateErrorQuality(const CLexicalReading& reading, const CQualityCalculatorBase& calculator)
{
	CQuality quality;
	if (reading.IsRare)
		quality += calculator.Parameters().RareMorphologicalFormPenalty;
	// Both penalties may apply to one reading, and they add up.
	if (reading.IsSpelledIncorrectly)
		quality += calculator.CalculateSpellingCorrectionQuality(reading.SpellingCorrectionCost);
	return quality;
}

CQuality CalculateWordQuality(const CLexicalSegment& word, const CTextMarkup& markup,
                              const CQualityCalculatorBase& calculator)
{
	CQuality quality = CalculateErrorQuality(word, calculator);
	if (word.IsCompositeFallback)
		quality += calculator.Parameters().EmergencyLexicalModelPenalty;
	if (IsSegmentPreferredByMarkup(word, markup, calculator.Dictionary()))
		quality += calculator.Parameters().PreferredLexicalVariantQuality;
	return quality;
}

CQuality CalculateLexemeQuality(const CLexicalSegment& word, const CLexeme& lexeme,
                                const CQualityCalculatorBase& calculator)
{
	const CQuality quality = calculator.CalculateClassFrequencyQuality(lexeme).Total();
	if (!lexeme.IsSpecial())
		return quality;
	// The length is that of the lemma where there is one, otherwise that of the word as written.
	const CUnicodeString& text = word.MorphoLemma.empty() ? word.Text : word.MorphoLemma;
	return quality +
	       calculator.CalculateSpecialClassQuality(lexeme, calculator.Dictionary().GetWeightedTextLength(text));
}

bool IsSegmentPreferredByMarkup(const CLexicalSegment& segment, const CTextMarkup& markup,
                                const CSemanticDictionary& dictionary)
{
	const std::span<const std::int32_t> wholeTextClasses = markup.WholeTextPreferredClasses();
	// Leaves before any lookup if neither the whole text nor an item prefers a class.
	if (wholeTextClasses.empty() &&
	    !markup.AttributeKinds().Contains(CTextMarkupItem::TAttribute::PreferredLexicalClass))
		return false;
	const CTextMarkupItem* const item = markup.FindItem(segment.Begin, segment.End, CTextMarkupItem::Word);
	const auto isPreferred = [&](std::int32_t classNumber) {
		const CSemanticClass* const meaning = dictionary.GetClass(classNumber);
		// A number without a class in the dictionary counts as not preferred. Without an item at
		// this place, only the list for the whole text can decide.
		return meaning != nullptr &&
		       (IsLexicalClassInClassList(*meaning, wholeTextClasses) ||
		        (item != nullptr && IsLexicalClassInClassList(*meaning, item->PreferredLexicalClass)));
	};
	// One matching variant of one lexeme is enough. A segment without lexemes is not preferred.
	return std::ranges::any_of(segment.Lexemes, [&](const CLexeme* lexeme) {
		return std::ranges::any_of(lexeme->GetLexicalVariants(), isPreferred);
	});
}
