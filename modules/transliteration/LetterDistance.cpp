/*
 * Measures how far apart two spellings are, by an edit distance in which letters that sound alike,
 * doubled letters and some weak ones cost little. GetLetterDistance splits each text into small
 * letters, digits and word beginnings, wants the digits to be equal and hands the letters to
 * compareLetters. When the numbers of words differ, it also tries the shorter text against each
 * run of as many words in the longer one and takes the lowest result.
 */
#include "modules/transliteration/LetterDistance.h"

#include "modules/letters/Letters.h"

#include <numeric>

namespace Transliteration {

static constexpr double AlikeLetter = 0.3; // in place of another, or more in one of the words
static constexpr double OtherVowel = 0.5;
static constexpr double OtherConsonant = 2;
static constexpr double LeftOutWords = 0.15; // times their share of the letters

// A bit for each group of letters that sound alike.
static unsigned getAlikeGroups(char16_t letter)
{
	// A letter may be in several groups, and one in common is enough: c has bits 2 and 3, which
	// make 12, and so meets both k (4) and s (8), while k and s don't meet.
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
		// The penalty depends only on the word itself, so it is worked out once here instead of in
		// each cell of the table.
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

// The usual table of the distances between all beginnings of the two, of which one row is kept.
static double compareLetters(std::u16string_view letters, std::u16string_view otherLetters)
{
	const CArray<CSpelledLetter> otherWord = spell(otherLetters);
	// row[k] is the distance from the letters taken so far to the first k letters of the other
	// word. Before the first one is taken, that is the cost of inserting those k.
	CArray<double> row(otherWord.size() + 1);
	for (std::size_t k = 0; k < otherWord.size(); ++k)
		row[k + 1] = row[k] + otherWord[k].InsertPenalty;
	for (const CSpelledLetter& letter : spell(letters)) {
		double diagonal = row[0];
		row[0] += letter.InsertPenalty;
		for (std::size_t k = 0; k < otherWord.size(); ++k) {
			const double replaced = diagonal + replace(letter, otherWord[k]);
			// Saves the value of the previous row before it is overwritten, for the next column to
			// replace from.
			diagonal = row[k + 1];
			row[k + 1] = std::min({replaced, row[k + 1] + letter.InsertPenalty, row[k] + otherWord[k].InsertPenalty});
		}
	}
	// "gray" and "grey" differ by 0.3, which gives 0.3 / 4 = 0.075. At least one side must have
	// letters, or this would divide by 0.
	return std::min(1.0, row.back() / static_cast<double>(std::max(letters.size(), otherLetters.size())));
}

struct CSpelledText {
	CUnicodeString Letters; // of all words
	CUnicodeString Digits;
	CArray<std::size_t> WordBegins;

	explicit CSpelledText(std::u16string_view text)
	{
		bool isInWord = false;
		for (const char16_t character : text) {
			const bool isLetter = Unicode::GetLetters().Contains(character);
			// Anything but a letter ends a word, even a digit or an apostrophe. The beginning is
			// noted before the letter is appended.
			if (isLetter && !isInWord)
				WordBegins.push_back(Letters.size());
			isInWord = isLetter;
			if (isLetter)
				Letters += ToLowerCase(character);
			else if (Unicode::GetDigits().Contains(character))
				Digits += character;
		}
	}
	std::u16string_view Words(std::size_t first, std::size_t count) const
	{
		const std::size_t end = first + count < WordBegins.size() ? WordBegins[first + count] : Letters.size();
		return std::u16string_view(Letters).substr(WordBegins[first], end - WordBegins[first]);
	}
};

double GetLetterDistance(std::u16string_view first, std::u16string_view second)
{
	const CSpelledText text(first), other(second);
	if (text.Digits != other.Digits)
		return 1;
	// Here the digits are equal: "1-2" and "12" give 0. Without digits only identical texts do, so
	// "?" and "!" give 1.
	if (text.Letters.empty() && other.Letters.empty())
		return text.Digits.empty() && first != second ? 1 : 0;

	// Word breaks don't count in this comparison: "teapot" and "tea pot" give 0.
	const double distance = compareLetters(text.Letters, other.Letters);
	if (text.WordBegins.size() == other.WordBegins.size())
		return distance;
	const auto& [shorter, longer] = std::minmax(text, other, [](const CSpelledText& one, const CSpelledText& another) {
		return one.WordBegins.size() < another.WordBegins.size();
	});
	const std::size_t count = shorter.WordBegins.size();
	double shortest = distance;
	// A text without words is not tried, as its empty run would leave compareLetters nothing on
	// either side.
	for (std::size_t word = 0; count > 0 && word + count <= longer.WordBegins.size(); ++word) {
		const std::u16string_view named = longer.Words(word, count);
		// For "tea" and "green tea", 5 of 8 letters are left out, which adds 0.15 * 0.625, about
		// 0.09.
		const double leftOut = 1 - static_cast<double>(named.size()) / static_cast<double>(longer.Letters.size());
		shortest = std::min(shortest, compareLetters(shorter.Letters, named) + LeftOutWords * leftOut);
	}
	return shortest;
}

} // namespace Transliteration
