#include "base/UnicodeString.h"

#include "base/Error.h"

#include <bit>
#include <charconv>
#include <cmath>
#include <cstring>
#include <limits>
#include <unicode/uchar.h>
#include <unicode/ustring.h>

namespace Brindle {

namespace Internal {
char16_t upperCase[0x10000];
char16_t lowerCase[0x10000];

__attribute__((constructor(101))) static void fillCaseTables()
{
	for (char32_t character = 0; character < 0x10000; ++character) {
		const char32_t upper = u_toupper(character);
		const char32_t lower = u_tolower(character);
		upperCase[character] = static_cast<char16_t>(upper < 0x10000 ? upper : character);
		lowerCase[character] = static_cast<char16_t>(lower < 0x10000 ? lower : character);
	}
}
} // namespace Internal

// ---------------------------------------------------------------------------------------------------------------------
// Hash. Dictionary files and stored documents depend on its values: they can never change.

static std::uint64_t multiplyAndFold(std::uint64_t value)
{
	const unsigned __int128 product = static_cast<unsigned __int128>(value) * 0x9E3779B97F4A7C15;
	return static_cast<std::uint64_t>(product) ^ static_cast<std::uint64_t>(product >> 64);
}

static std::uint64_t fourUnits(const char16_t* text)
{
	static_assert(std::endian::native == std::endian::little, "four code units are read as one number");
	std::uint64_t units;
	std::memcpy(&units, text, sizeof(units));
	return units;
}

std::uint32_t GetUnicodeStringHash(std::u16string_view text)
{
	const std::size_t length = text.size();
	const char16_t* const units = text.data();
	std::uint64_t state = 0xA0761D6478BD642F + length;
	std::uint64_t last = 0;
	if (length >= 4) {
		for (std::size_t position = 0; position + 4 < length; position += 4)
			state = multiplyAndFold(state ^ fourUnits(units + position));
		last = fourUnits(units + length - 4); // may overlap what was taken before
	} else if (length > 0) {
		last = units[0] | std::uint64_t{units[length / 2]} << 16 | std::uint64_t{units[length - 1]} << 32;
	}
	state = multiplyAndFold(state ^ last);
	return static_cast<std::uint32_t>(state ^ (state >> 32));
}

// ---------------------------------------------------------------------------------------------------------------------
// Numbers

static int digitValue(char16_t character)
{
	if (character >= u'0' && character <= u'9')
		return character - u'0';
	if (character >= u'a' && character <= u'z')
		return character - u'a' + 10;
	if (character >= u'A' && character <= u'Z')
		return character - u'A' + 10;
	return std::numeric_limits<int>::max();
}

bool ParseNumber(std::u16string_view text, std::int64_t& number, int radix)
{
	const bool isNegative = text.starts_with(u'-');
	if (isNegative || text.starts_with(u'+'))
		text.remove_prefix(1);
	if (text.empty())
		return false;
	std::int64_t result = 0; // built with its sign: the smallest number has no positive counterpart
	for (char16_t character : text) {
		const int digit = digitValue(character);
		if (digit >= radix || __builtin_mul_overflow(result, radix, &result) ||
		    __builtin_add_overflow(result, isNegative ? -digit : digit, &result))
			return false;
	}
	number = result;
	return true;
}

bool ParseNumber(std::u16string_view text, std::int32_t& number, int radix)
{
	std::int64_t result;
	if (!ParseNumber(text, result, radix) || result != static_cast<std::int32_t>(result))
		return false;
	number = static_cast<std::int32_t>(result);
	return true;
}

bool ParseNumber(std::u16string_view text, double& number)
{
	if (text.starts_with(u'+') && !text.starts_with(u"+-"))
		text.remove_prefix(1);
	std::string digits;
	for (char16_t character : text) {
		if (character >= 0x80)
			return false;
		digits.push_back(static_cast<char>(character));
	}
	double result;
	const char* const end = digits.data() + digits.size();
	const auto [parsedEnd, error] = std::from_chars(digits.data(), end, result);
	if (error != std::errc() || parsedEnd != end || !std::isfinite(result))
		return false;
	number = result;
	return true;
}

bool CUnicodeString::Value(std::int32_t& number, int radix) const { return ParseNumber(*this, number, radix); }
bool CUnicodeString::Value(std::int64_t& number, int radix) const { return ParseNumber(*this, number, radix); }
bool CUnicodeString::Value(double& number) const { return ParseNumber(*this, number); }

CUnicodeString UnicodeStr(std::int64_t number, int radix)
{
	char digits[65];
	const auto [end, error] = std::to_chars(std::begin(digits), std::end(digits), number, radix);
	Verify(error == std::errc(), "no such radix");
	return CUnicodeString(std::begin(digits), end);
}

template <std::floating_point T>
CUnicodeString UnicodeStr(T number)
{
	char digits[32];
	const auto [end, error] = std::to_chars(std::begin(digits), std::end(digits), number);
	Verify(error == std::errc(), "no room for the number");
	return CUnicodeString(std::begin(digits), end);
}
template CUnicodeString UnicodeStr(double number);
template CUnicodeString UnicodeStr(float number);

// ---------------------------------------------------------------------------------------------------------------------
// Parts, case and order

CUnicodeString CUnicodeString::Mid(int begin, int count) const
{
	Verify(begin >= 0 && count >= 0, "a part of a text begins inside of it");
	return begin < Length() ? CUnicodeString(std::u16string_view(*this).substr(begin, count)) : CUnicodeString();
}

void CUnicodeString::MakeUpper()
{
	for (char16_t& character : *this)
		character = ToUpperCase(character);
}

void CUnicodeString::MakeLower()
{
	for (char16_t& character : *this)
		character = ToLowerCase(character);
}

std::u16string_view TrimmedView(std::u16string_view text)
{
	while (!text.empty() && IsUnicodeSpace(text.front()))
		text.remove_prefix(1);
	while (!text.empty() && IsUnicodeSpace(text.back()))
		text.remove_suffix(1);
	return text;
}

void CUnicodeString::Trim()
{
	const std::u16string_view trimmed = TrimmedView(*this);
	const std::size_t begin = trimmed.data() - data();
	erase(begin + trimmed.size());
	erase(0, begin);
}

int CompareNoCase(std::u16string_view first, std::u16string_view second)
{
	const std::size_t commonLength = std::min(first.size(), second.size());
	for (std::size_t index = 0; index < commonLength; ++index) {
		const int difference = ToUpperCase(first[index]) - ToUpperCase(second[index]);
		if (difference != 0)
			return difference;
	}
	return (first.size() > second.size()) - (first.size() < second.size());
}

int CUnicodeString::CompareNoCase(std::u16string_view other) const { return Brindle::CompareNoCase(*this, other); }

// ---------------------------------------------------------------------------------------------------------------------
// Other forms

static constexpr UChar32 replacementCharacter = 0xFFFD;

static int checkedLength(std::size_t length)
{
	Verify(length <= std::numeric_limits<int>::max() / 3, "a text too long to convert");
	return static_cast<int>(length);
}

CUnicodeString UnicodeStr(std::string_view utf8)
{
	CUnicodeString result;
	result.resize(utf8.size());
	int length = 0;
	UErrorCode error = U_ZERO_ERROR;
	u_strFromUTF8WithSub(result.data(), result.Length(), &length, utf8.data(), checkedLength(utf8.size()),
	                     replacementCharacter, nullptr, &error);
	Verify(U_SUCCESS(error), u_errorName(error));
	result.resize(length);
	return result;
}

std::string Utf8Str(std::u16string_view text)
{
	std::string result(std::size_t{3} * checkedLength(text.size()), '\0');
	int length = 0;
	UErrorCode error = U_ZERO_ERROR;
	u_strToUTF8WithSub(result.data(), static_cast<int>(result.size()), &length, text.data(),
	                   static_cast<int>(text.size()), replacementCharacter, nullptr, &error);
	Verify(U_SUCCESS(error), u_errorName(error));
	result.resize(length);
	return result;
}

CUnicodeString Format(std::u16string_view format, std::initializer_list<std::u16string_view> arguments)
{
	CUnicodeString result;
	for (std::size_t position = 0; position < format.size(); ++position) {
		const char16_t next = position + 1 < format.size() ? format[position + 1] : u'\0';
		if (format[position] != u'%' || next < u'0' || next > u'9') {
			result.push_back(format[position]);
			continue;
		}
		const std::size_t argument = next - u'0';
		Verify(argument < arguments.size(), "a format asks for an argument that is not given");
		result.append(arguments.begin()[argument]);
		++position;
	}
	return result;
}

} // namespace Brindle
