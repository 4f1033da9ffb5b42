/*
 * Holds the character sets by which the text of one language is divided into words. The
 * constructor checks that morphology, dictionary and convertor belong together, and completes the
 * alphabet. The dictionary may be null; separators then come from general sets of punctuation. The
 * answers about common separators and the extended alphabet are worked out when first asked for,
 * and kept.
 */
#include "lexical/models/DictionaryContext.h"

#include "dictionary/SemanticDictionary.h"
#include "foundation/Constants.h"
#include "lexical/models/TextCharacters.h"

using namespace Languages;

namespace LexicalAnalyser {

static const CUnicodeSet& getNonAlphanumerics()
{
	static const CUnicodeSet others = [] {
		CUnicodeSet set;
		// The counter is an int because a char16_t would wrap around at 0xFFFF and the loop would
		// never end.
		for (int code = 0; code <= 0xFFFF; ++code) {
			const char16_t character = static_cast<char16_t>(code);
			if (!Unicode::GetLetters().Contains(character) && !Unicode::GetDigits().Contains(character))
				set.Add(character);
		}
		return set;
	}();
	return others;
}

static CUnicodeSet makeListMarkers(TPrimaryLanguage language)
{
	CUnicodeSet markers(u"*>^·∘∙•‣⁃↑©ⒶⒸ℗■□▪▶▷▸▹►▻◆◇◊○●◯❍❏❐❑❒✓✔★☆☐☑☒♢♦✰");
	for (char16_t numbered = 0x2460; numbered <= 0x24EA; ++numbered)
		markers.Add(numbered);
	if (language != PL_Japanese)
		markers.Add(u"⋅・"); // there they stand between words
	return markers;
}

// The check stands inside the first initialiser so that it runs before the morphology is used.
// Members are initialised in the order of their declaration, so Language must be declared before
// ListMarkerSymbols, which is made from it.
CDictionaryContext::CDictionaryContext(CPtr<const Morphology::ILanguage> morphology,
                                       const CSemanticDictionary* dictionary, const CGrammarValueConvertor* convertor)
	: Language((Verify(bool(morphology), "lexical analysis needs a morphology"),
                static_cast<std::uint16_t>(morphology->GetLanguage()))),
	  Morphology(morphology),
	  Dictionary(dictionary),
	  GrammarValueConvertor(convertor),
	  ListMarkerSymbols(makeListMarkers(Languages::GetPrimaryLanguage(Language))),
	  LanguageProperties(morphology->GetProperties()),
	  NonAlphanumerics(dictionary != nullptr ? getNonAlphanumerics() : []() -> const CUnicodeSet& {
		  // Static, because the lambda returns a reference that must outlive the call.
		  static const CUnicodeSet none;
		  return none;
	  }())
{
	Verify(dictionary == nullptr || dictionary->GetLanguage() == Language, "the dictionary is of another language");
	// A convertor made with a dictionary is refused if none is given here, and the other way
	// round.
	Verify(convertor == nullptr ||
	           (&convertor->GetMorphology() == morphology.Get() && convertor->GetDictionary() == dictionary),
	       "the grammar value convertor belongs to another language");

	CUnicodeSet& alphabet = LanguageProperties.Alphabet;
	if (GetPrimaryLanguage() == PL_Korean)
		alphabet.Add(GetAlphabet(Language));
	// Where the apostrophe is a letter, the typographic one and the combining acute accent count
	// as letters, too.
	if (alphabet.Contains(u'\''))
		alphabet.Add(u"\u2019\u0301");
}

bool CDictionaryContext::IsWordSeparator(char16_t character) const
{
	// Only characters below the size of the table have their answer stored; the others are worked
	// out on each call.
	if (character >= commonSeparators.size())
		return isSeparator(character);
	TAnswer& answer = commonSeparators[character];
	if (answer == TAnswer::Unknown)
		answer = isSeparator(character) ? TAnswer::Yes : TAnswer::No;
	return answer == TAnswer::Yes;
}

bool CDictionaryContext::isSeparator(char16_t character) const
{
	if (IsGap(character) || OtherSymbolsExtended.Contains(character))
		return true;
	// Apart from the gaps and symbols above, a dictionary decides alone; the punctuation below
	// counts only without one.
	if (Dictionary != nullptr)
		return Dictionary->SeparatorCharacters().Contains(character);
	return character != u'N' && character != u'_' &&
	       (GetInterwordPunctuators(Language).Contains(character) || AllPunctuation.Contains(character));
}

bool CDictionaryContext::HasInnerWordSeparator(std::u16string_view text) const
{
	// The first and last characters are not asked: "a-b" has an inner separator, "-a" has none.
	// The test of the size also keeps the range valid for an empty text.
	return text.size() > 2 && std::any_of(text.begin() + 1, text.end() - 1,
	                                      [this](char16_t character) { return IsWordSeparator(character); });
}

const CUnicodeSet& CDictionaryContext::GetExtendedAlphabet() const
{
	if (!extendedAlphabet) {
		constexpr std::uint16_t english = 0x0409;
		CUnicodeSet letters = GetAlphabet(english);
		if (!IsLanguage({PL_Japanese, PL_Korean, PL_Chinese}))
			letters.Add(LanguageProperties.Alphabet);
		// Must come before the dashes and numerals are added, or it could remove them again.
		letters.Intersect(LettersSets::Letters);
		extendedAlphabet = letters | LettersSets::DashPunctuationMarks | LettersSets::DecimalNumerals;
	}
	return *extendedAlphabet;
}

} // namespace LexicalAnalyser
