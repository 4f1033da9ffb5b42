#pragma once

#include <string_view>

namespace Transliteration {

// How differently two words of one alphabet are spelled: 0 for the same letters, a little for letters that sound alike
// or aren't heard, 1 for words that have nothing in common. Capitals and signs don't count, but every digit does.
double GetLetterDistance(std::u16string_view first, std::u16string_view second);

} // namespace Transliteration
