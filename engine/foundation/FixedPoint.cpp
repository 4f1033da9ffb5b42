/*
 * Converts between decimal text and numbers with 10 fraction bits, and turns counts into
 * logarithmic scores. Both directions work in integers, so text conversion does not depend on
 * floating-point rounding. The parser writes its result only after syntax and range have passed.
 */
#include "foundation/FixedPoint.h"

#include <cmath>

namespace {

constexpr int FractionBits = 10;
constexpr int FractionUnits = 1 << FractionBits;

constexpr bool IsDigit(char16_t character) { return character >= u'0' && character <= u'9'; }

// Fraction digits as they are read: more than nine change nothing.
class CFractionDigits {
public:
	void Add(int digit)
	{
		// Nine digits keep the product with 1024 in Rounded() well inside 64 bits, however long
		// the text is.
		if (power == 1'000'000'000)
			return;
		digits = digits * 10 + digit;
		power *= 10;
	}
	// May be a whole unit, which then carries into the integer part.
	std::int64_t Rounded() const { return (digits * FractionUnits + power / 2) / power; }

private:
	std::int64_t digits = 0;
	std::int64_t power = 1;
};

} // namespace

CQuality CQuality::FromCount(std::int64_t count)
{
	// A count of 1000 gives 3 orders, or 3072 units; zero and negative counts give 0 and keep the
	// logarithm defined.
	return FromReal(std::log10(static_cast<double>(std::max<std::int64_t>(count, 1))));
}

CUnicodeString FixedPointToString(std::int32_t value) { return FixedPoint64ToString(value); }

CUnicodeString FixedPoint64ToString(std::int64_t value)
{
	const bool isNegative = value < 0;
	// Negating as unsigned gives even the lowest 64-bit value its right magnitude.
	const std::uint64_t magnitude = isNegative ? -static_cast<std::uint64_t>(value) : static_cast<std::uint64_t>(value);
	CUnicodeString text(isNegative ? u"-" : u"");
	text += UnicodeStr(static_cast<std::int64_t>(magnitude >> FractionBits));
	text += u'.';

	// No carry is possible: the largest fraction, 1023, gives 1023512 >> 10 = 999.
	int thousandths = static_cast<int>(((magnitude % FractionUnits) * 1000 + FractionUnits / 2) >> FractionBits);
	int place = 100;
	// At least one digit is written, then trailing zeros are dropped: 51 units round to 50
	// thousandths and become "05", while 0 becomes "0".
	do {
		text += static_cast<char16_t>(u'0' + thousandths / place);
		thousandths %= place;
		place /= 10;
	} while (thousandths != 0);
	return text;
}

bool ParseFixedPoint(std::u16string_view text, std::int32_t& value)
{
	constexpr std::int64_t largestInteger = 4194303;

	text = TrimmedView(text);
	const bool isNegative = text.starts_with(u'-');
	if (isNegative || text.starts_with(u'+'))
		text.remove_prefix(1);

	std::size_t position = 0;
	std::int64_t integer = 0;
	for (; position < text.size() && IsDigit(text[position]); ++position) {
		integer = integer * 10 + (text[position] - u'0');
		if (integer > largestInteger)
			return false;
	}
	std::size_t digitCount = position;

	CFractionDigits fraction;
	if (position < text.size() && (text[position] == u'.' || text[position] == u',')) {
		for (++position; position < text.size() && IsDigit(text[position]); ++position, ++digitCount)
			fraction.Add(text[position] - u'0');
	}
	// Digits on either side suffice, so ".5" and "5." are read, but a lone sign or point is not.
	if (digitCount == 0 || position != text.size())
		return false;

	// "1.9999" rounds its fraction to 1024 units, which makes 2048, the same as "2".
	const std::int64_t magnitude = integer * FractionUnits + fraction.Rounded();
	const std::int64_t result = isNegative ? -magnitude : magnitude;
	// The integer bound alone is too wide: 2097152 passes it but is refused here, while -2097152
	// is exactly the lowest 32-bit value.
	if (result != static_cast<std::int32_t>(result))
		return false;
	value = static_cast<std::int32_t>(result);
	return true;
}

bool ParseFixedPoint(std::u16string_view text, CQuality& quality)
{
	std::int32_t units;
	if (!ParseFixedPoint(text, units))
		return false;
	quality = CQuality(units);
	return true;
}
