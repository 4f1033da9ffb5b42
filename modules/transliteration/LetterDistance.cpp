#include "modules/transliteration/LetterDistance.h"

#include "modules/letters/Letters.h"

#include <numeric>

namespace Transliteration {

static constexpr double AlikeLetter = 0.3; // in place of another, or more in one of the words
static constexpr double OtherVowel = 0.5;
static constexpr double OtherConsonant = 2;

static bool areAlike(char16_t first, char16_t second)
{
	static constexpr std::u16string_view alikeLetters[] = {
		u"aeiouy",      u"bp", u"cgkqx", u"csz", u"dt",  u"fvw",   u"gj",
		u"аеёиоуыэюяй", u"бп", u"гкх",   u"дт",  u"вуф", u"жшщчц", u"зсц",
	};
	return std::ranges::any_of(alikeLetters, [&](std::u16string_view letters) {
		return letters.find(first) != letters.npos && letters.find(second) != letters.npos;
	});
}

static double replace(char16_t first, char16_t second)
{
	return first == second ? 0 : areAlike(first, second) ? AlikeLetter : OtherConsonant;
}

// One word has a letter more, behind the previous one.
static double insert(char16_t letter, char16_t previous)
{
	if (letter == previous || std::u16string_view(u"ehyейьъ").find(letter) != std::u16string_view::npos)
		return AlikeLetter;
	return LettersSets::Vowels.Contains(letter) ? OtherVowel : OtherConsonant;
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
	const auto before = [](const CUnicodeString& word, std::size_t index) {
		return index > 0 ? word[index - 1] : u'\0';
	};
	CArray<double> row(otherLetters.size() + 1);
	for (std::size_t k = 0; k < otherLetters.size(); ++k)
		row[k + 1] = row[k] + insert(otherLetters[k], before(otherLetters, k));
	for (std::size_t i = 0; i < letters.size(); ++i) {
		double diagonal = row[0];
		row[0] += insert(letters[i], before(letters, i));
		for (std::size_t k = 0; k < otherLetters.size(); ++k) {
			const double replaced = diagonal + replace(letters[i], otherLetters[k]);
			diagonal = row[k + 1];
			row[k + 1] = std::min({replaced, row[k + 1] + insert(letters[i], before(letters, i)),
			                       row[k] + insert(otherLetters[k], before(otherLetters, k))});
		}
	}
	return std::min(1.0, row.back() / static_cast<double>(std::max(letters.size(), otherLetters.size())));
}

} // namespace Transliteration
