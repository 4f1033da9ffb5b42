/*
 * Finds the letter case of a text from its first letter and the capitals behind it; other
 * characters are passed over, so "3D" is FirstCapital.
 */
#include "lexical/sentences/CapitalizationDetector.h"

#include "modules/letters/Letters.h"

TLetterCase DetectCapitalization(std::u16string_view text)
{
	Verify(!text.empty(), "an empty text has no capitalization");
	const auto isIn = [](const CUnicodeSet& set) {
		return [&set](char16_t character) { return set.Contains(character); };
	};
	const auto first = std::ranges::find_if(text, isIn(LettersSets::Letters));
	if (first == text.end())
		return TLetterCase::NoLetters;

	const std::u16string_view rest(first + 1, text.end());
	const bool hasMoreCapitals = std::ranges::any_of(rest, isIn(LettersSets::UppercaseLetters));
	// A first letter outside the uppercase set counts as small, even if it has no case.
	if (!LettersSets::UppercaseLetters.Contains(*first))
		return hasMoreCapitals ? TLetterCase::MixedFromLower : TLetterCase::Lower;
	if (!hasMoreCapitals)
		return TLetterCase::FirstCapital;
	// "USA" leaves "SA" and is AllCapitals; "McD" leaves "cD" and is MixedFromCapital; a lone "A"
	// has returned above.
	return std::ranges::any_of(rest, isIn(LettersSets::LowercaseLetters)) ? TLetterCase::MixedFromCapital
	                                                                      : TLetterCase::AllCapitals;
}
