#pragma once

#include "base/Containers.h"

#include <concepts>
#include <cstdint>
#include <string>
#include <string_view>

namespace Brindle {

// The same in every run and on every machine: it picks buckets in dictionary files and is stored in documents.
std::uint32_t GetUnicodeStringHash(std::u16string_view text);

// Text of UTF-16 code units on the current memory manager. Everything that only reads text takes std::u16string_view.
class CUnicodeString : public std::basic_string<char16_t, std::char_traits<char16_t>, CManagedAllocator<char16_t>> {
public:
	using TBase = std::basic_string<char16_t, std::char_traits<char16_t>, CManagedAllocator<char16_t>>;
	using TBase::TBase;
	using TBase::operator=;
	CUnicodeString() = default;
	CUnicodeString(std::u16string_view text) : TBase(text) {}
	CUnicodeString(TBase text) noexcept : TBase(std::move(text)) {}

	int Length() const { return static_cast<int>(size()); }
	std::uint32_t HashKey() const { return GetUnicodeStringHash(*this); }

	// The whole text as a number; false, and the number untouched, when it is anything else or does not fit.
	bool Value(std::int32_t& number, int radix = 10) const;
	bool Value(std::int64_t& number, int radix = 10) const;
	bool Value(double& number) const;

	CUnicodeString Mid(int begin, int count = INT32_MAX) const;
	int CompareNoCase(std::u16string_view other) const;
	void MakeUpper();
	void MakeLower();
	void Trim();
};

template <class T>
concept CTextLike = std::convertible_to<const T&, std::u16string_view>;

// The operators of the standard string would return one.
template <std::same_as<CUnicodeString> TString, CTextLike T>
TString operator+(TString first, const T& second)
{
	first.append(std::u16string_view(second));
	return first;
}
template <CTextLike T, std::same_as<CUnicodeString> TString>
requires(!std::same_as<T, TString>) TString operator+(const T& first, const TString& second)
{
	return TString(std::u16string_view(first)) + second;
}

// For texts that are only read: the same questions without a copy.
bool ParseNumber(std::u16string_view text, std::int32_t& number, int radix = 10);
bool ParseNumber(std::u16string_view text, std::int64_t& number, int radix = 10);
bool ParseNumber(std::u16string_view text, double& number);
std::u16string_view TrimmedView(std::u16string_view text);
int CompareNoCase(std::u16string_view first, std::u16string_view second);

// White space, line and paragraph ends. Inline: asked for nearly every character of a text.
constexpr bool IsUnicodeSpace(char16_t character)
{
	if (character < 0x1680) // nearly all text, of whichever alphabet
		return character == u' ' || (character >= u'\t' && character <= u'\r') || character == 0x85 ||
		       character == 0xA0;
	return character == 0x1680 || (character >= 0x2000 && character <= 0x200A) || character == 0x2028 ||
	       character == 0x2029 || character == 0x202F || character == 0x205F || character == 0x3000;
}

namespace Internal {
// Filled before any other initialisation of the library.
extern char16_t upperCase[0x10000];
extern char16_t lowerCase[0x10000];
} // namespace Internal

// The case of single characters, the same whatever the locale; characters without a counterpart stay as they are.
inline char16_t ToUpperCase(char16_t character) { return Internal::upperCase[character]; }
inline char16_t ToLowerCase(char16_t character) { return Internal::lowerCase[character]; }

CUnicodeString UnicodeStr(std::int64_t number, int radix = 10);
template <std::floating_point T>
CUnicodeString UnicodeStr(T number); // the shortest text that gives the number back
CUnicodeString UnicodeStr(std::same_as<bool> auto value) { return CUnicodeString(value ? u"true" : u"false"); }
CUnicodeString UnicodeStr(std::string_view utf8);
std::string Utf8Str(std::u16string_view text);

// Replaces %0 to %9 in the format by the arguments.
CUnicodeString Format(std::u16string_view format, std::initializer_list<std::u16string_view> arguments);

struct CStringHash {
	using is_transparent = void;
	std::size_t operator()(std::u16string_view text) const { return GetUnicodeStringHash(text); }
};
template <class V>
using CStringMap = CHashMap<CUnicodeString, V, CStringHash, std::equal_to<>>;
using CStringSet = CHashSet<CUnicodeString, CStringHash, std::equal_to<>>;

} // namespace Brindle

template <>
struct std::hash<Brindle::CUnicodeString> : Brindle::CStringHash {
};
