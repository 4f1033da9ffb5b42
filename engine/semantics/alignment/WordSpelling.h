#pragma once

#include "foundation/FixedPoint.h"
#include "modules/transliteration/Transliterator.h"

struct CTextOfWord {
	std::u16string_view Text;
	std::uint16_t Language;
};

// What languages put into, before and behind a number doesn't count: "1,000" and "1 000" are the same one.
enum class TTextMatch { Same, SameNumber, None };
TTextMatch MatchTexts(const CTextOfWord& first, const CTextOfWord& second);

// Compares words of two languages letter by letter, each way that the engine can write the one in letters of the other.
class CSpellingComparer {
public:
	CSpellingComparer(std::uint16_t sourceLanguage, std::uint16_t targetLanguage)
		: sourceLanguage(sourceLanguage), targetLanguage(targetLanguage)
	{
	}

	// UnsetQuality when they can't be compared.
	CQuality GetSpellingDistance(std::u16string_view source, std::u16string_view target);

private:
	const std::uint16_t sourceLanguage;
	const std::uint16_t targetLanguage;
	bool areTransliteratorsFetched = false;
	CPtr<ITransliterator> toTarget; // may be none
	CPtr<ITransliterator> toSource; // may be none
};
