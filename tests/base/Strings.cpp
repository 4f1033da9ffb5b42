/*
 * Covers parsing of numbers, change of case, trimming and slicing, conversion from and to UTF-8,
 * formatting and hashing of strings. The number tests run over tables in which an empty
 * expectation means that the text must be refused.
 */
#include "base/Path.h"

#include <set>

namespace {

struct CNumberCase {
	std::u16string_view Text;
	int Radix;
	std::optional<std::int64_t> Expected;
};

TEST(UnicodeString, WholeTextsAreNumbersOrNothing)
{
	// The whole text must be a number: spaces, a second sign or a digit outside the radix refuse
	// it. Leading zeros do not count towards overflow, and both ends of the 64-bit range are
	// accepted while one step beyond is not. U+0661 is an Arabic digit, which does not count as
	// one here.
	const CNumberCase cases[] = {
		{u"0", 10, 0},
		{u"-17", 10, -17},
		{u"+17", 10, 17},
		{u"000000000000000000000000000017", 10, 17},
		{u"ff", 16, 255},
		{u"-FF", 16, -255},
		{u"9223372036854775807", 10, INT64_MAX},
		{u"-9223372036854775808", 10, INT64_MIN},
		{u"9223372036854775808", 10, {}},
		{u"-9223372036854775809", 10, {}},
		{u"", 10, {}},
		{u"-", 10, {}},
		{u"+-1", 10, {}},
		{u" 1", 10, {}},
		{u"1 ", 10, {}},
		{u"12a", 10, {}},
		{u"18", 8, {}},
		{u"\u0661", 10, {}},
	};
	for (const CNumberCase& test : cases) {
		SCOPED_TRACE(Utf8Str(test.Text));
		// A refused text must leave the variable untouched, which 42 makes visible.
		std::int64_t number = 42;
		EXPECT_EQ(ParseNumber(test.Text, number, test.Radix), test.Expected.has_value());
		EXPECT_EQ(number, test.Expected.value_or(42));
	}
	std::int32_t small = 42;
	EXPECT_TRUE(ParseNumber(u"-2147483648", small));
	EXPECT_FALSE(ParseNumber(u"2147483648", small));
	EXPECT_EQ(small, INT32_MIN);
	// The magnitude 2^63 has 64 binary digits, and the minus sign makes 65.
	EXPECT_EQ(UnicodeStr(INT64_MIN, 2).Length(), 65);
}

TEST(UnicodeString, RealsFollowTheCLocale)
{
	// The low byte of U+0130 is 0x30, the digit 0. Cutting characters down to bytes would turn the
	// last text into a valid 1.50.
	const std::pair<std::u16string_view, std::optional<double>> cases[] = {
		{u"1.5", 1.5}, {u"-.25", -.25}, {u"+2e-3", 2e-3}, {u"7", 7.}, {u"1,5", {}},  {u"nan", {}},
		{u"inf", {}},  {u"1e999", {}},  {u"", {}},        {u"+", {}}, {u"0x10", {}}, {u"1.5\u0130", {}},
	};
	for (const auto& [text, expected] : cases) {
		SCOPED_TRACE(Utf8Str(text));
		double number = 42;
		EXPECT_EQ(ParseNumber(text, number), expected.has_value());
		EXPECT_EQ(number, expected.value_or(42));
	}
}

TEST(UnicodeString, CaseCoversTheAlphabets)
{
	CUnicodeString text(u"Straße ÉTÉ Ελλάδα Ёлка 12");
	text.MakeUpper();
	// The sharp s has no single capital letter, so it stays and the length does not change.
	EXPECT_EQ(text, u"STRAßE ÉTÉ ΕΛΛΆΔΑ ЁЛКА 12");
	text.MakeLower();
	EXPECT_EQ(text, u"straße été ελλάδα ёлка 12");
	EXPECT_EQ(CompareNoCase(u"ОДОС οδος", u"одос ΟΔΟΣ"), 0);
	EXPECT_LT(CompareNoCase(u"Ab", u"abc"), 0);
	EXPECT_GT(CompareNoCase(u"b", u"ABC"), 0);
}

TEST(UnicodeString, PartsAndForms)
{
	// The ends hold a no-break space and a paragraph separator, which Trim has to treat as white
	// space too.
	CUnicodeString text(u" \t\u00A0two words\u2029\r\n");
	text.Trim();
	EXPECT_EQ(text, u"two words");
	EXPECT_EQ(text.Mid(4), u"words");
	EXPECT_EQ(text.Mid(0, 3), u"two");
	// A start equal to the length of 9 is valid and gives an empty text.
	EXPECT_EQ(text.Mid(9), u"");
	text = u" \n ";
	text.Trim();
	EXPECT_TRUE(text.empty());

	const CUnicodeString two(u"two");
	const std::u16string_view words(u" words");
	EXPECT_EQ(two + words, u"two " + CUnicodeString(u"words"));
	EXPECT_EQ((two + two).Length() + (u"a" + two + u'b').size(), 11u);

	// The stray byte becomes one replacement character, and decoding goes on with the four-byte
	// character after it.
	EXPECT_EQ(UnicodeStr("a\xFF\xF0\x9F\x98\x80"), u"a\uFFFD\U0001F600");
	EXPECT_EQ(Utf8Str(u"я\U0001F600"), "я\xF0\x9F\x98\x80");
	// A percent sign without a digit after it is kept as it is.
	EXPECT_EQ(Format(u"%1 of %0: 100%", {u"two", u"one"}), u"one of two: 100%");
	EXPECT_THROW(Format(u"%1", {u"one"}), CInternalException);
}

// Dictionary files and stored documents hold these values.
TEST(UnicodeString, HashStaysAsItIs)
{
	EXPECT_EQ(GetUnicodeStringHash(u""), 3783461787u);
	EXPECT_EQ(GetUnicodeStringHash(u"a"), 2277580135u);
	EXPECT_EQ(GetUnicodeStringHash(u"кошка"), 3488566031u);
	EXPECT_EQ(GetUnicodeStringHash(u"internationalisation"), 2229118370u);
}

TEST(UnicodeString, HashSpreadsSimilarWords)
{
	constexpr int buckets = 65536;
	std::set<std::uint32_t> hashes;
	std::vector<int> sizes(buckets);
	CUnicodeString word(u"слово000");
	for (int number = 0; number < buckets; ++number) {
		// Each place takes six bits of the number. Three places hold 18 bits, more than the 16 in
		// use, so all words differ.
		for (int digit = 0; digit < 3; ++digit)
			word[5 + digit] = static_cast<char16_t>(u'а' + (number >> (6 * digit)) % 64);
		const std::uint32_t hash = word.HashKey();
		hashes.insert(hash);
		++sizes[hash % buckets];
	}
	// At most 9 of the 65536 hashes may be lost to collisions, and no bucket may get more than 11
	// words where the average is one.
	EXPECT_GT(hashes.size(), buckets - 10u);
	EXPECT_LT(*std::max_element(sizes.begin(), sizes.end()), 12);
}

} // namespace
