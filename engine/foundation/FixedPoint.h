#pragma once

#include "base/UnicodeString.h"

#include <compare>
#include <cstdint>
#include <limits>

// A logarithmic score: 1024 units stand for one decimal order of likelihood. Scores of independent facts are added, the
// highest of several alternatives wins, and a coefficient weights a score by multiplication, 1024 being neutral.
// Results that leave the 32-bit range stay at its end.
class CQuality {
public:
	constexpr CQuality() = default;
	constexpr explicit CQuality(std::int32_t units) : units(units) {}

	// The nearest score; halves go away from zero.
	static constexpr CQuality FromReal(double orders) { return fromRealUnits(orders * 1024); }
	static constexpr CQuality FromUnits(std::int64_t units) { return CQuality(clamp(units)); }
	// Decimal orders of a number of occurrences; none counts as one.
	static CQuality FromCount(std::int64_t count);

	constexpr std::int32_t Units() const { return units; }
	constexpr double ToReal() const { return units / 1024.0; }

	constexpr bool IsFailed() const;
	constexpr bool IsPossible() const;

	constexpr auto operator<=>(const CQuality&) const = default;

	constexpr CQuality operator-() const { return FromUnits(-std::int64_t{units}); }
	friend constexpr CQuality operator+(CQuality a, CQuality b) { return FromUnits(std::int64_t{a.units} + b.units); }
	friend constexpr CQuality operator-(CQuality a, CQuality b) { return FromUnits(std::int64_t{a.units} - b.units); }
	// Weighting truncates toward zero each time, so the order of several coefficients is part of the result.
	friend constexpr CQuality operator*(CQuality a, CQuality b)
	{
		return FromUnits(std::int64_t{a.units} * b.units / 1024);
	}
	friend constexpr CQuality operator*(CQuality quality, std::int32_t times)
	{
		return FromUnits(std::int64_t{quality.units} * times);
	}
	friend constexpr CQuality operator*(std::int32_t times, CQuality quality) { return quality * times; }

	constexpr CQuality& operator+=(CQuality other) { return *this = *this + other; }
	constexpr CQuality& operator-=(CQuality other) { return *this = *this - other; }
	constexpr CQuality& operator*=(CQuality weight) { return *this = *this * weight; }

private:
	std::int32_t units = 0;

	static constexpr std::int32_t clamp(std::int64_t units)
	{
		constexpr std::int64_t lowest = std::numeric_limits<std::int32_t>::min();
		constexpr std::int64_t highest = std::numeric_limits<std::int32_t>::max();
		return static_cast<std::int32_t>(units < lowest ? lowest : units > highest ? highest : units);
	}
	static constexpr CQuality fromRealUnits(double units)
	{
		constexpr double beyondRange = 1e10;
		if (units >= beyondRange || units <= -beyondRange)
			return CQuality(clamp(units > 0 ? INT64_MAX : INT64_MIN));
		return FromUnits(static_cast<std::int64_t>(units >= 0 ? units + 0.5 : units - 0.5));
	}
};

// What cannot happen; a running maximum starts here.
inline constexpr CQuality ImpossibleQuality(-10240000);
// Not computed yet; a running minimum starts here.
inline constexpr CQuality UnsetQuality(10240000);
// What a failed check gives. Whatever is this low counts as failed and is not raised by later bonuses.
inline constexpr CQuality FailureQuality(-102400);
// One decimal order, and the neutral coefficient.
inline constexpr CQuality QualityUnit(1024);

constexpr bool CQuality::IsFailed() const { return *this <= FailureQuality; }
constexpr bool CQuality::IsPossible() const { return *this > ImpossibleQuality; }

// Text of numbers with 10 fraction bits, rounded to thousandths: "-1.5", "0.05", "2.0".
CUnicodeString FixedPointToString(std::int32_t value);
CUnicodeString FixedPoint64ToString(std::int64_t value);
inline CUnicodeString FixedPointToString(CQuality quality) { return FixedPointToString(quality.Units()); }

// Reads such a text, also with a comma, a sign or blanks around it. False, and the value untouched, when it is anything
// else or does not fit.
bool ParseFixedPoint(std::u16string_view text, std::int32_t& value);
bool ParseFixedPoint(std::u16string_view text, CQuality& quality);
