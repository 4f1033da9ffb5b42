#pragma once

#include "base/Base.h"

// Writes words of one language in the letters of another. Created as "Sembra.TransliteratorClass".
class ITransliterator : public virtual IObject {
public:
	virtual void SetDataFolder(std::u16string_view folder) = 0;
	// False when the pair is not supported; the object is of no use then.
	virtual bool Initialize(std::uint16_t sourceLanguage, std::uint16_t targetLanguage) = 0;

	virtual CUnicodeString Transliterate(std::u16string_view word) const = 0;
	// How far a word is from what another one becomes: 0 for the same, up to the maximum.
	virtual double GetDistance(std::u16string_view word, std::u16string_view other, double maximum) const = 0;
};
