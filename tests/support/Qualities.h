#pragma once

#include "foundation/FixedPoint.h"

// Short, for tables of cases.
constexpr CQuality q(std::int32_t units) { return CQuality(units); }
