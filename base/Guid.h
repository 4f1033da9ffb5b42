#pragma once

#include "base/UnicodeString.h"

#include <array>

namespace Brindle {

using CGuid = std::array<std::uint8_t, 16>;

// A new random identifier, different from all others.
CGuid CreateGuid();
// The same as a text: "{" and "}" around groups of hexadecimal digits.
CUnicodeString CreateGuidText();

} // namespace Brindle
