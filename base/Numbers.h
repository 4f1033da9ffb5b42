#pragma once

#include <cstdint>

namespace Brindle {

// The smallest prime that is not below the number: sizes of hash tables.
int UpperPrimeNumber(int number);

} // namespace Brindle
