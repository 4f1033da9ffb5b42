#pragma once

#include "base/Base.h"

namespace UnknownWordTranslator {

// A line of a word list has no translation.
inline constexpr CError ERR_BAD_WORD_LIST("ERR_BAD_WORD_LIST");

// Translates words that the semantic dictionaries lack. Created as "Sembra.LexicalTranslationDictionary".
class ILexicalTranslationDictionary : public virtual IObject {
public:
	virtual void SetDataFolder(std::u16string_view folder) = 0;
	virtual void Initialize(std::uint16_t sourceLanguage, std::uint16_t targetLanguage) = 0;

	virtual CUnicodeString Translate(std::u16string_view lemma) const = 0; // empty for a word that it lacks too
};

} // namespace UnknownWordTranslator
