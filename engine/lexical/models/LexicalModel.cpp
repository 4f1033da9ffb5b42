/*
 * Holds the helpers that lexical models share for building and pruning segments. AddSimpleSegment
 * makes a whole segment from a lemma and hands it to the structure, while the free functions work
 * on a text or a segment that the caller owns. They keep no state between calls.
 */
#include "lexical/models/LexicalModel.h"

#include "dictionary/SemanticDictionary.h"

CLexicalSegment* CLexicalModel::AddSimpleSegment(int begin, int length, std::u16string_view text,
                                                 std::u16string_view lemma, CLexicalStructure& structure,
                                                 TRarity rarity) const
{
	auto segment = std::make_unique<CLexicalSegment>(SegmentKind, begin, begin + length);
	segment->Text = text;
	segment->Lemma = lemma;
	segment->IsRare = rarity == TRarity::Rare;
	// Without a dictionary the segment goes in with no lexemes.
	if (const CSemanticDictionary* dictionary = GetDictionary()) {
		dictionary->FindLexemePatternMatch(lemma, text, segment->Lexemes);
		if (segment->Lexemes.empty())
			return nullptr;
	}
	segment->CaseTypes = CalculateCapitalizationTypes(text);
	return structure.AddOrFindSegment(std::move(segment));
}

// "word" gives Lower, "Word" Proper, "WORD" Upper, "McDonald" ProperAndOccasionalProper and
// "eBook" OccasionalProper. A single "A" can be Proper or Upper, so it gets both.
CWordCaseTypes CalculateCapitalizationTypes(std::u16string_view text)
{
	using namespace Morphology;
	if (text.empty())
		return {};
	bool hasLower = false, hasUpper = false; // behind the first character
	for (const char16_t character : text.substr(1)) {
		hasLower |= Unicode::GetSymbolCase(character) == Unicode::SC_Lower;
		hasUpper |= Unicode::IsUpperCase(character);
	}
	const Unicode::TSymbolCase first = Unicode::GetSymbolCase(text[0]);
	if (first == Unicode::SC_Lower)
		return {hasUpper ? WCT_OccasionalProper : WCT_Lower};
	// A first character without case leaves the decision to the rest: "3D" is Upper, "1st" may be
	// Proper or Lower, and "123" gets an empty set.
	if (first == Unicode::SC_None) {
		if (hasUpper)
			return hasLower ? CWordCaseTypes{WCT_OccasionalProper, WCT_ProperAndOccasionalProper}
			                : CWordCaseTypes{WCT_Upper};
		return hasLower ? CWordCaseTypes{WCT_Proper, WCT_Lower} : CWordCaseTypes();
	}
	if (hasUpper)
		return {hasLower ? WCT_ProperAndOccasionalProper : WCT_Upper};
	return hasLower ? CWordCaseTypes{WCT_Proper} : CWordCaseTypes{WCT_Proper, WCT_Upper};
}

bool AddGrammarValueIfItFits(CLexicalSegment& segment, CGrammarValueSet value)
{
	// The test must come before the move below, which empties the value.
	if (std::ranges::none_of(segment.Lexemes,
	                         [&value](const CLexeme* lexeme) { return LexemeFitsGrammarValueSet(*lexeme, value); }))
		return false;
	segment.GrammarValueSets.push_back(std::move(value));
	return true;
}

void RemoveLexemesThatFitNoGrammarValue(CLexicalSegment& segment)
{
	if (segment.GrammarValueSets.empty())
		return;
	// A lexeme stays if it fits at least one of the sets.
	std::erase_if(segment.Lexemes, [&segment](const CLexeme* lexeme) {
		return std::ranges::none_of(segment.GrammarValueSets, [lexeme](const CGrammarValueSet& set) {
			return LexemeFitsGrammarValueSet(*lexeme, set);
		});
	});
}

// The lemma, the lexemes and the case types of the segment stay as they are.
void ForgetMorphology(CLexicalSegment& segment)
{
	segment.GrammarValueSets.clear();
	segment.GrammarValueNGrammQualities.clear();
	segment.MorphologyGrammarValues.clear();
	segment.MorphoLemma.clear();
	segment.MorphologyLemmas.clear();
	segment.MorphoLemmaIndices.clear();
}

CUnicodeString CorrectMixedScriptLetters(std::uint16_t language, std::u16string_view text)
{
	const auto correct = Languages::GetPrimaryLanguage(language) == Languages::PL_Russian
	                         ? Unicode::CorrectToCyrillicLetters
	                         : Unicode::CorrectCyrillicLetters;
	const auto isWrong = [correct](char16_t character) { return correct(character) != character; };
	if (std::ranges::none_of(text, isWrong))
		return {};
	CUnicodeString corrected = text;
	// Letters are replaced one for one, so the length and all positions stay valid.
	std::ranges::transform(corrected, corrected.begin(), correct);
	return corrected;
}

bool CorrectMixedScriptLettersInPlace(std::uint16_t language, CUnicodeString& text)
{
	CUnicodeString corrected = CorrectMixedScriptLetters(language, text);
	// Empty means that nothing had to change, and the text is left untouched.
	if (corrected.empty())
		return false;
	text = std::move(corrected);
	return true;
}
