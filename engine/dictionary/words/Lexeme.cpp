/*
 * Finds a lexeme's part of speech among its grammemes, and the first of its patterns that fits a
 * purpose. The pattern searches share findPattern and differ only in the test they pass to it.
 */
#include "dictionary/words/Lexeme.h"

#include "dictionary/SemanticDictionary.h"
#include "dictionary/grammar_values/GrammarCategories.h"
#include "dictionary/rules/RegularExpression.h"

TGrammeme CLexeme::GetPartOfSpeech() const
{
	// Which category is the part of speech is written in the header of the lexeme's dictionary,
	// not fixed in code.
	const TGrammarCategory partOfSpeech = CMainHeader::Of(this).PartOfSpeechCategory;
	for (const TGrammeme grammeme : GetClassifyingGrammemes()) {
		if (CGrammeme::Get(this, grammeme).GetCategory() == partOfSpeech)
			return grammeme;
	}
	return UndefinedGrammeme;
}

// Stops at the first fit, so the order of patterns in the dictionary decides between several, and
// captures filled by the test are those of the returned pattern.
template <class TFits>
static const CRegularExpression* findPattern(const CLexeme& lexeme, TFits fits)
{
	for (const CRegularExpression* pattern : CSemanticDictionary::Of(&lexeme).GetLexemePatterns(lexeme)) {
		if (fits(*pattern))
			return pattern;
	}
	return nullptr;
}

const CRegularExpression* CLexeme::FindMatchingPattern(std::u16string_view text) const
{
	return findPattern(*this, [&](const CRegularExpression& pattern) { return pattern.Matches(text); });
}

const CRegularExpression* CLexeme::FindCapturingPattern(std::u16string_view text, CArray<CTextSpan>& captures) const
{
	return findPattern(*this,
	                   [&](const CRegularExpression& pattern) { return pattern.MatchWithCaptures(text, captures); });
}

const CRegularExpression* CLexeme::FindSynthesisPattern(std::u16string_view text, const CRegularExpression& capturing,
                                                        std::span<const CTextSpan> captures) const
{
	return findPattern(*this, [&](const CRegularExpression& pattern) {
		// The captures come from a pattern of another lexeme, so the named parts must agree before
		// the blocks are asked to accept them.
		return pattern.IsForSynthesis() && pattern.HasSameNamedBlocks(capturing) &&
		       pattern.BlocksAccept(text, captures);
	});
}
