#include "modules/transliteration/LetterDistance.h"

#include "modules/letters/Letters.h"

#include <numeric>

namespace Transliteration {

static constexpr double AlikeLetter = 0.3; // in place of another, or more in one of the words
static constexpr double OtherVowel = 0.5;
static constexpr double OtherConsonant = 2;

// A bit for each group of letters that sound alike.
static unsigned getAlikeGroups(char16_t letter)
{
	static constexpr std::u16string_view alikeLetters[] = {
		u"aeiouy",      u"bp", u"cgkqx", u"csz", u"dt",  u"fvw",   u"gj",
		u"аеёиоуыэюяй", u"бп", u"гкх",   u"дт",  u"вуф", u"жшщчц", u"зсц",
	};
	unsigned groups = 0;
	for (std::size_t i = 0; i < std::size(alikeLetters); ++i)
		groups |= unsigned{alikeLetters[i].find(letter) != std::u16string_view::npos} << i;
	return groups;
}

// One word has a letter more, behind the previous one.
static double insert(char16_t letter, char16_t previous)
{
	if (letter == previous || std::u16string_view(u"ehyейьъ").find(letter) != std::u16string_view::npos)
		return AlikeLetter;
	return LettersSets::Vowels.Contains(letter) ? OtherVowel : OtherConsonant;
}

// A letter of a word, and what is asked of it for each letter of the other one.
struct CSpelledLetter {
	char16_t Letter;
	unsigned AlikeGroups;
	double InsertPenalty;
};

static CArray<CSpelledLetter> spell(std::u16string_view word)
{
	CArray<CSpelledLetter> letters;
	letters.reserve(word.size());
	char16_t previous = u'\0';
	for (const char16_t letter : word) {
		letters.push_back({letter, getAlikeGroups(letter), insert(letter, previous)});
		previous = letter;
	}
	return letters;
}

static double replace(const CSpelledLetter& first, const CSpelledLetter& second)
{
	if (first.Letter == second.Letter)
		return 0;
	return (first.AlikeGroups & second.AlikeGroups) != 0 ? AlikeLetter : OtherConsonant;
}

static void split(std::u16string_view word, CUnicodeString& letters, CUnicodeString& digits)
{
	for (const char16_t character : word) {
		if (Unicode::GetDigits().Contains(character))
			digits += character;
		else if (Unicode::GetLetters().Contains(character))
			letters += ToLowerCase(character);
	}
}

double GetLetterDistance(std::u16string_view first, std::u16string_view second)
{
	CUnicodeString letters, otherLetters, digits, otherDigits;
	split(first, letters, digits);
	split(second, otherLetters, otherDigits);
	if (digits != otherDigits)
		return 1;
	if (letters.empty() && otherLetters.empty())
		return digits.empty() && first != second ? 1 : 0;

	// The usual table of the distances between all beginnings of the two, of which one row is kept.
	const CArray<CSpelledLetter> otherWord = spell(otherLetters);
	CArray<double> row(otherWord.size() + 1);
	for (std::size_t k = 0; k < otherWord.size(); ++k)
		row[k + 1] = row[k] + otherWord[k].InsertPenalty;
	for (const CSpelledLetter& letter : spell(letters)) {
		double diagonal = row[0];
		row[0] += letter.InsertPenalty;
		for (std::size_t k = 0; k < otherWord.size(); ++k) {
			const double replaced = diagonal + replace(letter, otherWord[k]);
			diagonal = row[k + 1];
			row[k + 1] =
				std::min({replaced, row[k + 1] + letter.InsertPenalty, row[k] + otherWord[k].InsertPenalty});
		}
	}
	return std::min(1.0, row.back() / static_cast<double>(std::max(letters.size(), otherLetters.size())));
}

} // namespace Transliteration
