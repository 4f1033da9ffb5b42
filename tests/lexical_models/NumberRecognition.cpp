/*
 * Lists the lengths at which a number at the start of a text may end, and checks whole texts as
 * plain or Roman numbers. A length of 0 means that there is none.
 */
#include "lexical_models/NumberRecognition.h"

#include "support/Morphology.h"

using LexicalAnalyser::CDictionaryContext;

// The lengths of the numbers that may begin the text, ascending.
static std::string recognize(const CDictionaryContext& context, std::u16string_view text, CNumberSyntax syntax = {})
{
	CShortArray<int, 8> lengths;
	const int longest = RecognizeNumber(context, text, syntax, lengths);
	// RecognizeNumber returns the longest length, which lengths may lack; it is added once, so
	// that 0 appears when nothing was found.
	if (lengths.empty() || lengths.back() < longest)
		lengths.push_back(longest);
	std::string result;
	for (const int length : lengths)
		result += (result.empty() ? "" : " ") + std::to_string(length);
	return result;
}

TEST(NumberRecognition, FindsWhereNumbersEnd)
{
	const CPtr<const CDictionaryContext> context = MakeObject<CDictionaryContext>(&*en, nullptr, nullptr);
	const std::pair<std::u16string_view, std::string_view> cases[] = {
		{u"123 ", "3"},        {u"1,000", "1 5"}, {u"1,234,567", "1 5 9"},
		{u"1.234.567", "5 9"}, {u"3.", "1"},      {u"1--2", "1 4"},
		{u"1...5", "1 5"},     {u"1.-2", "1"},    {u"~5", "2"},
		{u"+", "0"},           {u"", "0"},        {u"abc", "0"},
		{u"5%", "1"},          {u"20°", "3"},     {u"2x3", "3"},
		{u"9:30 ", "1 4"},
	};
	for (const auto& [text, expected] : cases)
		EXPECT_EQ(recognize(*context, text), expected) << Utf8Str(text);
	// German takes the stop along, as in an ordinal number, so the number ends at 1 or 2.
	EXPECT_EQ(recognize(*context, u"3.", {.IsGerman = true}), "1 2");
	// Here the number can also end after the 2, which the plain syntax doesn't allow.
	EXPECT_EQ(recognize(*context, u"2x3", {.IsCJK = true}), "1 3");

	EXPECT_TRUE(IsNumber(*context, u"1,234.5"));
	EXPECT_FALSE(IsNumber(*context, u"25th"));
	EXPECT_FALSE(IsNumber(*context, u""));
}

TEST(NumberRecognition, KnowsRomanNumbersUpToThirty)
{
	// Upper and lower case both count, but not mixed; a range needs a number on each side of its
	// one separator.
	for (const std::u16string_view text : {u"XIV", u"xiv", u"i", u"XXX", u"XXIX", u"ХХ", u"ⅣⅩ", u"XIV-XV", u"IV/V"})
		EXPECT_TRUE(IsRomanNumber(text)) << Utf8Str(text);
	for (const std::u16string_view text :
	     {u"", u"XXXI", u"XXXX", u"MCMXC", u"Xiv", u"IIII", u"VX", u"XIV-", u"-XIV", u"X--V", u"15"})
		EXPECT_FALSE(IsRomanNumber(text)) << Utf8Str(text);
}
