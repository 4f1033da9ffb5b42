/*
 * Sorts single UTF-16 units into scripts by fixed ranges, and names the scripts for the features
 * of words and gaps.
 */
#pragma once

#include <string_view>

namespace WordBreakNN {

// In the order of the features that tell of them.
enum class TScript { Katakana, Hiragana, Kanji, Latin, Digit, Other };

constexpr TScript GetScript(char16_t character)
{
	const auto isIn = [character](char16_t first, char16_t last) { return character >= first && character <= last; };
	// The last range holds the half-width forms.
	if (isIn(0x30A0, 0x30FF) || isIn(0x31F0, 0x31FF) || isIn(0xFF66, 0xFF9F))
		return TScript::Katakana;
	if (isIn(0x3041, 0x309F))
		return TScript::Hiragana;
	if (isIn(0x2E80, 0x2FD5) || isIn(0x3400, 0x4DB5) || isIn(0x4E00, 0x9FCB) || isIn(0xF900, 0xFA6A))
		return TScript::Kanji;
	if (isIn(u'A', u'Z') || isIn(u'a', u'z') || isIn(0xFF21, 0xFF3A) || isIn(0xFF41, 0xFF5A))
		return TScript::Latin;
	if (isIn(u'0', u'9') || isIn(0xFF10, 0xFF19))
		return TScript::Digit;
	// Halves of surrogate pairs end up here too, so a Kanji stored as such a pair doesn't count as
	// Kanji.
	return TScript::Other;
}

constexpr std::u16string_view GetScriptName(char16_t character)
{
	// The script's value is the index, so the names must keep the order of TScript.
	constexpr std::u16string_view names[] = {u"Katakana", u"Hiragana", u"Kanji", u"Latin", u"Digit", u"Other"};
	return names[static_cast<int>(GetScript(character))];
}

} // namespace WordBreakNN
