#pragma once

#include "dictionary/grammar_values/GrammarValueConvertor.h"
#include "modules/letters/Letters.h"

namespace LexicalAnalyser {

// What the lexical models know about the language of the text. A dictionary may be missing: then they find words by the
// morphology alone.
class CDictionaryContext : public virtual IObject {
public:
	CDictionaryContext(CPtr<const Morphology::ILanguage> morphology, const CSemanticDictionary* dictionary,
	                   const CGrammarValueConvertor* convertor);

	const std::uint16_t Language;
	const CPtr<const Morphology::ILanguage> Morphology;
	const CSemanticDictionary* const Dictionary;
	const CGrammarValueConvertor* const GrammarValueConvertor;
	CUnicodeSet ListMarkerSymbols;
	Morphology::CLanguageProperties LanguageProperties;
	// Neither letters nor digits; empty without a dictionary.
	const CUnicodeSet& NonAlphanumerics;
	// Unknown words with a capital may be names, too.
	bool UnknownNamesEnabled = true;

	Languages::TPrimaryLanguage GetPrimaryLanguage() const { return Languages::GetPrimaryLanguage(Language); }
	bool IsLanguage(std::initializer_list<Languages::TPrimaryLanguage> languages) const
	{
		return std::ranges::find(languages, GetPrimaryLanguage()) != languages.end();
	}

	bool IsWordSeparator(char16_t character) const;
	// Between the first character and the last.
	bool HasInnerWordSeparator(std::u16string_view text) const;
	bool IsListMarkerSymbol(char16_t character) const { return ListMarkerSymbols.Contains(character); }
	bool IsAlphabetCharacter(char16_t character) const { return LanguageProperties.Alphabet.Contains(character); }
	// What acronyms consist of.
	const CUnicodeSet& GetExtendedAlphabet() const;

private:
	mutable std::optional<CUnicodeSet> extendedAlphabet;
	// For the Latin, Greek and Cyrillic scripts. A short text asks for few of them.
	enum class TAnswer : std::uint8_t { Unknown, No, Yes };
	mutable std::array<TAnswer, 0x500> commonSeparators = {};

	bool isSeparator(char16_t character) const;
};

} // namespace LexicalAnalyser
