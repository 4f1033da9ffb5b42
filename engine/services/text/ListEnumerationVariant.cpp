/*
 * Reads the list mark at the begin of a paragraph, such as "1.2)", and decides whether two marks
 * can belong to consecutive items. A mark is split into levels, and each level keeps all its
 * equally long readings, because "i" may be a Roman one or a letter; comparison with another mark
 * settles which reading fits. Comparisons need marks with at least one level, so they must follow
 * a successful parse. Within a level all readings have the same length and terminator, so the
 * first can stand for the others where just these matter.
 */
#include "services/text/ListEnumerationVariant.h"

#include "foundation/Constants.h"
#include "modules/letters/Letters.h"

using CLevel = CListEnumerationVariants::CLevel;

static constexpr std::uint16_t EnglishLetters = 0x0409; // are used in lists of any language

static bool isGapAt(std::u16string_view text, std::size_t position)
{
	// The end of the text counts as a gap, so a paragraph that holds nothing but a mark is still
	// read.
	return position >= text.size() || IsUnicodeSpace(text[position]);
}

// --- What follows what

bool CListMarkerLevel::IsSuccessorOf(const CListMarkerLevel& previous) const
{
	// "2)" does not follow "1.", as the terminators differ.
	if (Kind != previous.Kind || Terminator != previous.Terminator)
		return false;
	// For letters the value is the character code, so "b" follows "a" just as 2 follows 1.
	if (Kind != LMK_Bullet && Kind != LMK_HollowBullet)
		return Value - 1 == previous.Value;
	// Bullets have no number, so their length decides: one bullet may follow one bullet, and
	// otherwise the run must grow by one, as in "***" behind "**". Two runs of two do not follow
	// each other.
	return (Text.size() == 1 && previous.Text.size() == 1) || Text.size() == previous.Text.size() + 1;
}

bool CListMarkerLevel::IsFirst(std::uint16_t language) const
{
	const auto isFirstBy = [&](char16_t (*getFirstLetter)(std::uint16_t)) {
		return Text[0] == getFirstLetter(EnglishLetters) || (language != 0 && Text[0] == getFirstLetter(language));
	};
	// Firsts have a single character, so "01" is not one, nor is a run of several bullets. The
	// check also ensures that there is a first character to compare.
	if (Text.size() != 1)
		return false;
	switch (Kind) {
	case LMK_LowercaseLetter:
		return isFirstBy(Languages::GetFirstLowercaseLetter);
	case LMK_UppercaseLetter:
		return isFirstBy(Languages::GetFirstUppercaseLetter);
	case LMK_Number:
	case LMK_LowercaseRoman:
	case LMK_UppercaseRoman:
		return Value == 1;
	case LMK_Bullet:
	case LMK_HollowBullet:
		return true;
	}
	GenerateInternalError("a list marker of an unknown kind");
}

int CListEnumerationVariants::GetLength() const
{
	int length = 0;
	// A terminator adds one character, so "1.2)" has length 4. Spaces before the mark are not
	// included.
	for (const CLevel& level : Levels)
		length += level.front().Text.Length() + (level.front().Terminator != 0);
	return length;
}

// Do any readings of two levels go together?
static bool haveReadings(const CLevel& level, const CLevel& previous, auto goTogether)
{
	return std::ranges::any_of(level, [&](const CListMarkerLevel& reading) {
		return std::ranges::any_of(previous, [&](const auto& before) { return goTogether(reading, before); });
	});
}

static bool haveSameBegin(const CListEnumerationVariants& next, const CListEnumerationVariants& previous,
                          std::size_t depth)
{
	// One common reading per level is enough. Both marks must have at least as many levels as are
	// compared; with a depth of 0 nothing is compared and the answer is true.
	const auto areSame = [](const CLevel& level, const CLevel& before) {
		return haveReadings(level, before, std::equal_to());
	};
	return std::equal(next.Levels.begin(), next.Levels.begin() + depth, previous.Levels.begin(), areSame);
}

static bool isSuccessor(const CLevel& level, const CLevel& previous)
{
	return haveReadings(level, previous, std::mem_fn(&CListMarkerLevel::IsSuccessorOf));
}

bool CListEnumerationVariants::IsSuccessorOf(const CListEnumerationVariants& previous) const
{
	// "1.3." follows "1.2.": the levels before the last agree, and the last one goes on by one.
	return Language == previous.Language && Levels.size() == previous.Levels.size() &&
	       haveSameBegin(*this, previous, Levels.size() - 1) && isSuccessor(Levels.back(), previous.Levels.back());
}

static bool endAlike(const CListEnumerationVariants& first, const CListEnumerationVariants& second)
{
	return first.Levels.back().front().Terminator == second.Levels.back().front().Terminator;
}

// "2." behind "1.3."
static bool goesOnAbove(const CListEnumerationVariants& next, const CListEnumerationVariants& previous)
{
	// The last level of the shorter mark is compared with the last but one of the longer. For "2."
	// behind "1.3." that is 2 against 1, with no levels before them to agree. A return over two
	// levels at once, such as "2." behind "1.1.1.", is not accepted here.
	const std::size_t last = next.Levels.size() - 1;
	return next.Levels.size() + 1 == previous.Levels.size() && endAlike(next, previous) &&
	       haveSameBegin(next, previous, last) && isSuccessor(next.Levels[last], previous.Levels[last]);
}

// "1.1." behind "1.", and "1.1" behind "1"
static bool beginsBelow(const CListEnumerationVariants& next, const CListEnumerationVariants& previous)
{
	// The terminator is left out on purpose: in "1" the parent level has none, but in "1.1" the
	// same level ends with a full stop.
	const auto isSame = [](const CListMarkerLevel& reading, const CListMarkerLevel& before) {
		return reading.Kind == before.Kind && reading.Text == before.Text;
	};
	const std::size_t parent = previous.Levels.size() - 1;
	return next.Levels.size() == previous.Levels.size() + 1 && endAlike(next, previous) &&
	       haveSameBegin(next, previous, parent) &&
	       haveReadings(next.Levels[parent], previous.Levels[parent], isSame) &&
	       std::ranges::any_of(next.Levels.back(),
	                           [&next](const CListMarkerLevel& reading) { return reading.IsFirst(next.Language); });
}

bool AreConsecutiveListItems(const CListEnumerationVariants& previous, const CListEnumerationVariants& next)
{
	// The helpers take the later mark first, the reverse of the parameters here.
	return next.IsSuccessorOf(previous) || goesOnAbove(next, previous) || beginsBelow(next, previous);
}

std::int64_t RomanToInt(std::u16string_view text)
{
	const auto valueOf = [](char16_t digit) {
		constexpr std::pair<char16_t, int> values[] = {{u'I', 1},   {u'V', 5},   {u'X', 10},  {u'L', 50},
		                                               {u'C', 100}, {u'D', 500}, {u'M', 1000}};
		// The digit must be one of these seven in either case, because the result of the search is
		// used without a check.
		return std::ranges::find(values, ToUpperCase(digit), &std::pair<char16_t, int>::first)->second;
	};
	std::int64_t number = 0;
	int behind = 0;
	// Read from the back, a digit smaller than the one behind it is subtracted. "XIV" gives 5,
	// then 4, then 14. Whether the numeral is well formed is not checked, so "IIII" gives 4, and
	// an empty text gives 0.
	for (auto digit = text.rbegin(); digit != text.rend(); ++digit) {
		const int value = valueOf(*digit);
		number += value < behind ? -value : value;
		behind = value;
	}
	return number;
}

// --- What stands at the begin of a paragraph

static std::u16string_view readRun(std::u16string_view text, auto isPart)
{
	return text.substr(0, std::ranges::find_if_not(text, isPart) - text.begin());
}

static void ParseBulletMarker(std::u16string_view text, CLevel& level)
{
	// The text must not be empty. parseLevels ensures this by going on only where something other
	// than a gap stands.
	if (!BulletChars.Contains(text[0]))
		return;
	const bool isHollow = text[0] == u'○' || text[0] == u'◊';
	// The run repeats the very same character, so a different bullet ends it.
	const std::u16string_view run = readRun(text, [&](char16_t character) { return character == text[0]; });
	level.push_back({isHollow ? LMK_HollowBullet : LMK_Bullet, run});
}

static void parseNumberMarker(std::u16string_view text, CLevel& level)
{
	const std::u16string_view run =
		readRun(text, [](char16_t character) { return Unicode::GetDigits().Contains(character); });
	std::int64_t value;
	if (ParseNumber(run, value)) // not one that is too long to be anything but a code
		level.push_back({LMK_Number, run, value});
}

static void ParseRomanMarker(std::u16string_view text, CLevel& level)
{
	const Unicode::TSymbolCase letterCase = Unicode::GetSymbolCase(text[0]);
	// The first character sets the case for the whole run, so "Iv" is read as "I" alone.
	const std::u16string_view run = readRun(text, [letterCase](char16_t character) {
		return EnumerationRomanDigits.Contains(character) && Unicode::GetSymbolCase(character) == letterCase;
	});
	if (!run.empty())
		level.push_back(
			{letterCase == Unicode::SC_Lower ? LMK_LowercaseRoman : LMK_UppercaseRoman, run, RomanToInt(run)});
}

static void ParseLetterMarker(std::u16string_view text, std::uint16_t language, CLevel& level)
{
	const char16_t letter = text[0];
	if (!Languages::GetAlphabet(EnglishLetters).Contains(letter) &&
	    (language == 0 || !Languages::GetAlphabet(language).Contains(letter)))
		return;
	// A letter that is not lowercase counts as uppercase, even one of a script without case.
	const bool isLower = LettersSets::LowercaseLetters.Contains(letter);
	level.push_back({isLower ? LMK_LowercaseLetter : LMK_UppercaseLetter, text.substr(0, 1), letter});
}

// The longest readings of what stands there.
static CLevel ParseMarkerLevel(std::u16string_view text, std::uint16_t language)
{
	CLevel level;
	ParseBulletMarker(text, level);
	parseNumberMarker(text, level);
	ParseRomanMarker(text, level);
	ParseLetterMarker(text, language, level);
	std::size_t longest = 0;
	for (const CListMarkerLevel& reading : level)
		longest = std::max(longest, reading.Text.size());
	// "ii" stays Roman, as the letter reading covers just one character. "i" keeps both readings,
	// so "ii" can follow it as 2 behind 1, and "j" as the next letter.
	std::erase_if(level, [longest](const CListMarkerLevel& reading) { return reading.Text.size() < longest; });
	return level;
}

// Answers whether the level can end so. The position moves behind its terminator if it has one.
static bool ParseMarkerTerminator(std::u16string_view text, std::size_t& position, CLevel& level)
{
	if (isGapAt(text, position))
		return true;
	const char16_t terminator = text[position];
	// Success without a terminator does not yet make a mark: in "1abc" the level is accepted, but
	// parseLevels refuses the text when it goes on to the next level.
	if (!EnumerationEndPunctuation.Contains(terminator))
		return true;
	const bool isBracket = LettersSets::ClosePunctuationMarks.Contains(terminator);
	// Bullets take no terminator, so these readings fall away; if no other is left, the text is no
	// mark.
	std::erase_if(level, [](const CListMarkerLevel& reading) {
		return reading.Kind == LMK_Bullet || reading.Kind == LMK_HollowBullet;
	});
	// A closing bracket can only end the whole mark: "1.2)" is read, but "1)2" is not.
	if (level.empty() || (isBracket && !isGapAt(text, position + 1)))
		return false;
	for (CListMarkerLevel& reading : level)
		reading.Terminator = terminator;
	++position;
	return true;
}

// Answers whether a mark begins the text, and nothing else follows it immediately.
static bool parseLevels(std::u16string_view text, CListEnumerationVariants& variants)
{
	constexpr int maximumDepth = 11;
	// For "1.2) Text" the first level takes "1." and moves to 2, the second takes "2)" and moves
	// to 4, where the space ends the mark. A mark with more than 11 levels is refused.
	std::size_t position = 0;
	for (int depth = 0; depth < maximumDepth; ++depth) {
		if (depth > 0 && variants.Levels.back().front().Terminator == 0)
			return false; // a word
		CLevel level = ParseMarkerLevel(text.substr(position), variants.Language);
		if (level.empty())
			return false;
		position += level.front().Text.size();
		if (!ParseMarkerTerminator(text, position, level))
			return false;
		variants.Levels.push_back(std::move(level));
		if (isGapAt(text, position))
			return true;
	}
	return false;
}

int ParseListMarkers(std::u16string_view text, CListEnumerationVariants& variants, std::uint16_t language)
{
	variants = {language, {}};
	const auto begin = std::ranges::find_if_not(text, IsUnicodeSpace) - text.begin();
	if (begin == std::ssize(text))
		return -1;
	if (!parseLevels(text.substr(begin), variants)) {
		// A failed parse may have stored some levels already. They are removed, so that -1 always
		// comes with no levels.
		variants.Levels.clear();
		return -1;
	}
	// The result is the offset of the mark behind leading spaces: 2 for "  1. Text". With
	// GetLength it gives the range of the mark in the text.
	return static_cast<int>(begin);
}
