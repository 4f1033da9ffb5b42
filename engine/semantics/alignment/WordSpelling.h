#pragma once

#include "foundation/FixedPoint.h"
#include "modules/transliteration/Transliterator.h"

// A number without what languages put into, before and behind it: "1,000" and "1 000" are "1000".
CUnicodeString GetNumberNormalizedText(std::u16string_view text, std::uint16_t language);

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
