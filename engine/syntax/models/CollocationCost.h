#pragma once

#include "foundation/FixedPoint.h"

// What every collocation costs, so that one long one is better than two short ones. CollocationQuality weights it.
inline constexpr CQuality CollocationCost = CQuality::FromReal(-0.2);
