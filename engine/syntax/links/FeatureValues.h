#pragma once

#include "base/Error.h"

#include <limits>

// Measurements become features of a classifier only through these, so that none wraps around or turns infinite unseen.
// What is not a number lies in no range.

// Towards zero.
inline int ToFeatureInteger(double value)
{
	Verify(value >= std::numeric_limits<int>::min(), "a feature is too small for an integer");
	Verify(value <= std::numeric_limits<int>::max(), "a feature is too big for an integer");
	return static_cast<int>(value);
}

// Within the range in which a float has every integer.
inline float ToFeatureFloat(double value)
{
	constexpr double limit = 1 << std::numeric_limits<float>::digits;
	Verify(value >= -limit, "a feature is too small for a float");
	Verify(value <= limit, "a feature is too big for a float");
	return static_cast<float>(value);
}
