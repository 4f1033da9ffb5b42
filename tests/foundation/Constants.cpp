#include "foundation/Constants.h"

// The letters module must have its sets ready when the engine builds those that contain them.
TEST(Constants, SetsHoldThoseTheyAreMadeOf)
{
	const std::tuple<const CUnicodeSet&, std::u16string_view, std::u16string_view> cases[] = {
		{URLChars, u"aZ7/:\u00AD", u" ,("},         {EmailChars, u"é7+.", u"@ "},
		{RomanNumberChars, u"XvⅣ-х", u"a1"},        {AllPunctuation, u".—(«]", u"a$"},
		{QuoteLikeAccents, u"´\"ʼ", u"a-"},         {DigitsAndSpaces, u"0 \u00A0", u".a"},
		{EnumerationEndPunctuation, u")]:", u"(a"},
	};
	for (const auto& [set, members, others] : cases) {
		EXPECT_TRUE(set.ContainsAll(members)) << Utf8Str(members);
		EXPECT_FALSE(set.ContainsAny(others)) << Utf8Str(others);
	}
}

TEST(Constants, WordsAreFoundExactlyOrWhateverTheirCase)
{
	EXPECT_TRUE(KnownAbbreviations.Contains(u"в т.ч."));
	EXPECT_FALSE(KnownAbbreviations.Contains(u"mr."));
	EXPECT_TRUE(FileExtensions.ContainsNoCase(u"DocX"));
	EXPECT_TRUE(FileExtensions.ContainsNoCase(u"РФ"));
	EXPECT_FALSE(FileExtensions.ContainsNoCase(u""));
	EXPECT_FALSE(FileExtensions.ContainsNoCase(std::u16string(1000, u'x')));
	EXPECT_TRUE(LowerRomanNumerals.ContainsNoCase(u"XXVIII"));
	EXPECT_FALSE(LowerRomanNumerals.ContainsNoCase(u"XXXI"));
}
