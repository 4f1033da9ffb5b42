#pragma once

#include "base/UnicodeString.h"

namespace Brindle {

// A new random identifier, different from all others: "{" and "}" around groups of hexadecimal digits.
CUnicodeString CreateGuidText();

} // namespace Brindle
