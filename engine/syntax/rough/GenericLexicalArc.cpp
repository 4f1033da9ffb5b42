/*
 * Turns one segment of a lexical graph into an arc that holds pointers to dictionary objects and
 * its own grammar value sets. The constructor leads: it copies the marks, settles the text, looks
 * up the lexemes, then has the grammar and punctuators copied, and ends with the bracketed
 * constructions. Every object, grammeme and punctuator number is checked before it is used, so a
 * segment that does not fit the dictionary fails here and not later in the analysis.
 * GetBestConstructionQuality then works on the pointers gathered this way.
 */
#include "syntax/rough/GenericLexicalArc.h"

#include "dictionary/SemanticDictionary.h"
#include "dictionary/expressions/BracketedConstruction.h"
#include "dictionary/forms/Punctuator.h"
#include "dictionary/words/Lexeme.h"

using SembraEngine::ILexicalGLD;
using SembraEngine::ILexicalSegment;

// copyMarks masks both sets of case types with this one, so a bit outside it never gets into an
// arc.
static constexpr CWordCaseTypes knownCaseTypes = {
	Morphology::WCT_Native,
	Morphology::WCT_Proper,
	Morphology::WCT_Upper,
	Morphology::WCT_OccasionalProper,
	Morphology::WCT_ProperAndOccasionalProper,
	Morphology::WCT_Lower,
};

// The member pointer lets one loop serve lexemes and bracketed constructions alike. A number
// outside the table and a null entry inside it both end as a null object, so one check covers
// them: with a table of 5, the numbers -1 and 5 fail just as a null entry at 3 does.
template <class TArray, class T>
static void copyObjects(TArray& objects, const CObjectList<T>& table, const ILexicalSegment& segment, int count,
                        std::int32_t (ILexicalSegment::*getNumber)(int) const)
{
	objects.reserve(count);
	for (int i = 0; i < count; ++i) {
		const std::int32_t number = (segment.*getNumber)(i);
		const T* const object = number >= 0 && number < table.Count() ? table[number] : nullptr;
		Verify(object != nullptr, "a segment names an object that the dictionary lacks");
		objects.push_back(object);
	}
}

CGenericLexicalArc::CGenericLexicalArc(const ILexicalSegment& segment, const CSemanticDictionary& dictionary,
                                       const ILexicalGLD& graph)
	: CLexicalReading(segment.GetBegin(), segment.GetEnd()), Type(segment.GetType()), IsEmergency(segment.IsEmergency())
{
	InternalBegin = segment.GetInternalBegin();
	InternalEnd = segment.GetInternalEnd();
	// Has to come before the text is chosen, since it sets IsMainSentence, which the test below
	// reads.
	copyMarks(segment);
	Text = segment.GetText();
	// A segment without text of its own gets the graph's text between its internal bounds. A main
	// sentence is left with empty text.
	if (Text.empty() && !IsMainSentence)
		Text = graph.GetSubText(InternalBegin, InternalEnd);

	copyObjects(Lexemes, dictionary.Lexemes(), segment, segment.GetLexemeCount(), &ILexicalSegment::GetLexeme);
	// The first lexeme gives the lemma, so the order in which the segment names its lexemes
	// matters.
	if (!Lexemes.empty())
		Lemma = Lexemes.front()->GetLemma();
	copyGrammar(segment, dictionary);
	copyPunctuators(segment, dictionary);
	copyObjects(BracketedConstructions, dictionary.BracketedConstructions(), segment,
	            segment.GetBracketedConstructionCount(), &ILexicalSegment::GetBracketedConstruction);
}

CQuality CGenericLexicalArc::GetBestConstructionQuality() const
{
	// std::ranges::max must not be given an empty range.
	if (BracketedConstructions.empty())
		return {};
	return std::ranges::max(BracketedConstructions, {}, &CBracketedConstruction::GetQuality)->GetQuality();
}

void CGenericLexicalArc::copyMarks(const ILexicalSegment& segment)
{
	CaseTypes = segment.GetCaseTypes() & knownCaseTypes;
	ClassifyingCaseTypes = segment.GetClassifyingCaseTypes() & knownCaseTypes;
	BracketedConstructionsCapitalization = segment.GetBracketedConstructionsCapitalization();
	IsRare = segment.IsRareForm();
	IsCompositeFallback = segment.IsCompositeFallback();
	IsSureGrammatical = segment.IsSureGrammatical();
	IsCompositePartOnly = segment.IsCompositePartOnly();
	IsCompositePartChecked = segment.IsCompositePartChecked();
	LeftCompositePart = segment.IsLeftCompositePart();
	RightCompositePart = segment.IsRightCompositePart();
	IsSpelledIncorrectly = segment.IsSpelledIncorrectly();
	IsMainSentence = segment.IsMainSentence();
	IsPseudolemmatized = segment.IsPseudolemmatized();
	IsWaitingForMorphology = segment.IsWaitingForMorphology();
	SpellingCorrectionCost = CQuality(segment.GetSpellingCorrectionCost());
	ContextProperNameQuality = CQuality(segment.GetContextProperNameQuality());
	NGrammQuality = CQuality(segment.GetNGrammQuality());
}

// A category of which no grammeme is named may have any value.
static CGrammarValueSet makeGrammarValueSet(const CGrammarCategoryTable& table, std::span<const std::int32_t> grammemes)
{
	// Starting from no values lets the last loop tell which categories were never named. If the
	// table has categories A and B and the grammemes name one value of A, then A keeps just that
	// value and B becomes full. Without grammemes every category of the table becomes full.
	CGrammarValueSet set = CGrammarValueSet::Create(table, CGrammarValueSet::TValues::None);
	for (const std::int32_t grammeme : grammemes) {
		// The range is tested before the cast, so a large number cannot be narrowed into a valid
		// grammeme, and GetBit is asked only about numbers that passed.
		Verify(grammeme >= 0 && grammeme < UndefinedGrammeme && table.GetBit(static_cast<TGrammeme>(grammeme)) >= 0,
		       "a segment has a grammeme that words don't have");
		set.AddGrammeme(static_cast<TGrammeme>(grammeme));
	}
	// Must wait until all grammemes are in: a category filled earlier would allow values that the
	// segment does not name.
	for (const TGrammarCategory category : table.GetCategories()) {
		if (set.IsCategoryEmpty(category))
			set.SetCategoryFull(category);
	}
	return set;
}

void CGenericLexicalArc::copyGrammar(const ILexicalSegment& segment, const CSemanticDictionary& dictionary)
{
	MorphoLemma = segment.GetMorphoLemma();
	if (const int count = segment.GetGrammarValueCount(); count > 0) {
		const CGrammarCategoryTable& table = CGrammarCategoryTable::GetLexical(&dictionary.Header());
		GrammarValueSets.reserve(count);
		// Each group of grammemes becomes a set of its own; the alternatives are not merged here.
		for (int i = 0; i < count; ++i)
			GrammarValueSets.push_back(makeGrammarValueSet(table, segment.GetGrammarValues(i)));
	}
	for (int i = 0; i < segment.GetMorphologyLemmaCount(); ++i)
		MorphologyLemmas.emplace_back(segment.GetMorphologyLemma(i));
	for (int i = 0; i < segment.GetMorphoLemmaIndexCount(); ++i)
		MorphoLemmaIndices.push_back(segment.GetMorphoLemmaIndex(i));
	for (int i = 0; i < segment.GetGrammarValueSetCount(); ++i) {
		const SembraEngine::CGrammarValueSetQuality& quality = segment.GetGrammarValueSet(i);
		GrammarValueNGrammQualities.push_back({quality.GrammarValues, CQuality(quality.Quality)});
	}
}

void CGenericLexicalArc::copyPunctuators(const ILexicalSegment& segment, const CSemanticDictionary& dictionary)
{
	// A punctuator set has 32 bits, so a higher number is refused even if the dictionary has it:
	// with 40 punctuators, 31 passes and 32 fails.
	const int numberEnd = std::min(dictionary.Punctuators().Count(), 32);
	for (int i = 0; i < segment.GetPunctuatorCount(); ++i) {
		const std::int32_t number = segment.GetPunctuator(i);
		Verify(number >= 0 && number < numberEnd, "a segment names a punctuator that the dictionary lacks");
		Punctuators |= GetPunctuatorSet(number);
	}
	// Spacing that names no punctuator stands for the dictionary's empty one. The loop has added
	// nothing in this case, so plain assignment loses nothing.
	if (segment.GetPunctuatorCount() == 0 && SpacingSegmentTypes.Contains(Type))
		Punctuators = GetPunctuatorSet(dictionary.Header().EmptyPunctuator);
}
