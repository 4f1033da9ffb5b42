#pragma once

#include <string_view>

// Prints what the morphology knows of a word, for every language that has it.
void PrintWordForms(std::u16string_view word);
