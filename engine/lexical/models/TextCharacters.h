#pragma once

#include "base/UnicodeString.h"

// Kinds of character that several lexical models tell apart.

constexpr bool IsSurrogate(char16_t character) { return character >= 0xD800 && character <= 0xDFFF; }

// Control characters, halves of surrogate pairs and the like belong to no word.
constexpr bool IsValidTextCharacter(char16_t character)
{
	return character == u'\t' || (character >= 0x20 && character <= 0x2027) ||
	       (character >= 0x202A && character <= 0xD7FF) || (character >= 0xE000 && character <= 0xFFFB) ||
	       character == 0xFFFD;
}

// Spaces, and what can't be shown.
inline bool IsGap(char16_t character) { return IsUnicodeSpace(character) || !IsValidTextCharacter(character); }

constexpr bool IsLineBreak(char16_t character)
{
	return character == u'\n' || character == u'\r' || character == u'\u2028' || character == u'\u2029';
}

// What shows as blank, or as nothing, within a line.
inline bool IsBlank(char16_t character)
{
	constexpr char16_t embeddedObject = 0xFFFC;
	if (IsLineBreak(character))
		return false;
	return IsUnicodeSpace(character) || character == embeddedObject || (character < 0x20 && character != u'\t') ||
	       IsSurrogate(character) || character >= 0xFFFE;
}
