#pragma once

#include <cstdint>
#include <string_view>

// How the letters of a text are written. Stored networks know these numbers.
enum class TLetterCase : std::int32_t {
	Lower,            // "word"
	FirstCapital,     // "Word"
	MixedFromCapital, // "WoRd"
	MixedFromLower,   // "woRd"
	AllCapitals,      // "WORD"
	NoLetters,        // "1999"
};
inline constexpr int LetterCaseCount = 6;

// The text must not be empty.
TLetterCase DetectCapitalization(std::u16string_view text);
