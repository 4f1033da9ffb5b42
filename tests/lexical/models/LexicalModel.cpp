/*
 * Checks how the case of a text is classified and how letters of a foreign script that look alike
 * are replaced.
 */
#include "lexical/models/LexicalModel.h"

TEST(LexicalModel, TellsHowATextIsWritten)
{
	using namespace Morphology;
	// Some texts allow two readings: a single "A" may be a capitalised word or one in capitals. A
	// leading digit changes the result, so "1a" is also Proper.
	struct {
		std::u16string_view Text;
		CWordCaseTypes Types;
	} const cases[] = {
		{u"", {}},
		{u"123", {}},
		{u"abc", {WCT_Lower}},
		{u"a", {WCT_Lower}},
		{u"aBc", {WCT_OccasionalProper}},
		{u"A", {WCT_Proper, WCT_Upper}},
		{u"A1", {WCT_Proper, WCT_Upper}},
		{u"Abc", {WCT_Proper}},
		{u"ABC", {WCT_Upper}},
		{u"ABc", {WCT_ProperAndOccasionalProper}},
		{u"1a", {WCT_Proper, WCT_Lower}},
		{u"1A", {WCT_Upper}},
		{u"1aB", {WCT_OccasionalProper, WCT_ProperAndOccasionalProper}},
	};
	for (const auto& [text, types] : cases)
		EXPECT_EQ(CalculateCapitalizationTypes(text), types) << Utf8Str(text);
}

TEST(LexicalModel, PutsLettersIntoOneScript)
{
	constexpr std::uint16_t english = 0x0409, russian = 0x0419;
	EXPECT_EQ(CorrectMixedScriptLetters(english, u"сat"), u"cat"); // a Cyrillic letter first
	EXPECT_EQ(CorrectMixedScriptLetters(russian, u"кoт"), u"кот"); // a Latin letter inside
	// An empty result means that there was nothing to correct; the variant below returns false and
	// leaves its text alone.
	EXPECT_EQ(CorrectMixedScriptLetters(english, u"cat"), u"");
	CUnicodeString text = u"cat";
	EXPECT_FALSE(CorrectMixedScriptLettersInPlace(english, text));
	EXPECT_EQ(text, u"cat");
}
