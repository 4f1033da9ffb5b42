#pragma once

#include "base/Base.h"

// "English 0.1, Russian 0.1": the languages that have a dictionary here, and its version.
CUnicodeString DescribeDictionaries();

// Which of the sample languages a text is in.
std::uint16_t GuessLanguage(std::u16string_view text);

// Prints the words of a dictionary that are written so: their grammar, and each meaning with the classes above it
// and what it does in a sentence.
void PrintLexemes(std::uint16_t language, std::u16string_view lemma);

// What a dictionary calls a grammeme that a lexical result names.
std::u16string_view GetGrammemeName(std::uint16_t language, std::int32_t id);
