#include "semantics/alignment/WordSpelling.h"

#include "context/EngineContext.h"
#include "modules/letters/Letters.h"

CUnicodeString GetNumberNormalizedText(std::u16string_view text, std::uint16_t language)
{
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

CQuality CSpellingComparer::GetSpellingDistance(std::u16string_view source, std::u16string_view target)
{
	if (source.empty() || target.empty())
		return UnsetQuality;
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
	if (toSource)
		distance = std::min(distance, CQuality::FromReal(toSource->GetDistance(target, source, Farthest)));
	return distance;
}
