#pragma once

#include <string_view>

// Prints what morphology and dictionary know of a word, for every language that has it.
void PrintWordForms(std::u16string_view word);
