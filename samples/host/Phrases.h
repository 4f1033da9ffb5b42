#pragma once

#include "base/Base.h"

// Prints which expressions of the dictionary a phrase is, and how it is built. With a translation the same of that, and
// a letter for each two words that belong together.
void PrintPhrase(std::u16string_view phrase, std::u16string_view translation, std::u16string_view settingsFile);
