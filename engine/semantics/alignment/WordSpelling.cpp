/*
 * Matches words at two depths. MatchTexts compares text without regard to case, then tries again
 * with number punctuation and spaces removed; CSpellingComparer measures how far apart the letters
 * are through the engine's transliterators, which it fetches once and keeps.
 */
#include "semantics/alignment/WordSpelling.h"

#include "context/EngineContext.h"
#include "modules/letters/Letters.h"

static CUnicodeString GetNumberNormalizedText(const CTextOfWord& word)
{
	const auto& [text, language] = word;
	const CUnicodeSet& separators = Languages::GetNumberSeparators(language);
	const CUnicodeSet& prefixes = Languages::GetNumberPrefixes(language);
	const CUnicodeSet& suffixes = Languages::GetNumberSuffixes(language);
	CUnicodeString normalized = text;
	std::erase_if(normalized, [&](char16_t character) {
		return separators.Contains(character) || prefixes.Contains(character) || suffixes.Contains(character) ||
		       LettersSets::SpaceSeparators.Contains(character);
	});
	return normalized;
}

TTextMatch MatchTexts(const CTextOfWord& first, const CTextOfWord& second)
{
	if (CompareNoCase(first.Text, second.Text) == 0)
		return TTextMatch::Same;
	const CUnicodeString number = GetNumberNormalizedText(first);
	// A word made up only of removed characters leaves nothing, and two such words would otherwise
	// pass for the same number.
	return !number.empty() && CompareNoCase(number, GetNumberNormalizedText(second)) == 0 ? TTextMatch::SameNumber
	                                                                                      : TTextMatch::None;
}

CQuality CSpellingComparer::GetSpellingDistance(std::u16string_view source, std::u16string_view target)
{
	if (source.empty() || target.empty())
		return UnsetQuality;
	// A flag of its own is needed because a missing transliterator is a valid answer; testing the
	// pointers would repeat the search on each call.
	if (!areTransliteratorsFetched) {
		CEngineContext& context = GetCurrentEngineContext();
		toTarget = context.GetTransliterator(sourceLanguage, targetLanguage);
		toSource = context.GetTransliterator(targetLanguage, sourceLanguage);
		areTransliteratorsFetched = true;
	}
	constexpr double Farthest = 1;
	CQuality distance = UnsetQuality;
	if (toTarget)
		distance = CQuality::FromReal(toTarget->GetDistance(source, target, Farthest));
	// The closer direction wins: 0.4 one way and 0.2 the other give 0.2. With neither
	// transliterator the result stays UnsetQuality.
	if (toSource)
		distance = std::min(distance, CQuality::FromReal(toSource->GetDistance(target, source, Farthest)));
	return distance;
}
