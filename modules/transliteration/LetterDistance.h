#pragma once

#include <string_view>

namespace Transliteration {

// How differently two texts of one alphabet are spelled: 0 for the same letters, a little for letters that sound alike
// or aren't heard, 1 for words that have nothing in common. Whole words may be left out at little cost, for "Brown"
// still names Charlie Brown. Capitals and signs don't count, but every digit does.
double GetLetterDistance(std::u16string_view first, std::u16string_view second);

} // namespace Transliteration
