#pragma once

#include "base/Base.h"

namespace Transliteration {

// Finds the words that were meant where somebody wrote a language in foreign letters: "privet" for "привет". Created as
// "Sembra.MorphoTransliterator".
class IMorphoTransliterator : public virtual IObject {
public:
	virtual void Initialize(std::uint16_t language) = 0;
	virtual bool IsLanguageSupported(std::uint16_t language) const = 0;
	// The words that it may stand for, likeliest first, up to a number of them; false when there is none.
	virtual bool GetVariants(std::u16string_view word, int maximumCount, CArray<CUnicodeString>& variants) const = 0;
};

} // namespace Transliteration
