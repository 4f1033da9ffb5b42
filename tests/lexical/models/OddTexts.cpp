/*
 * Runs the whole set of lexical models together, once on strange texts and once on ordinary
 * sentences. The strange ones are made by repeating a short piece, and are checked for a reading
 * that reaches the end and for a bounded number of segments. The sentences are compared with the
 * full listing of their segments, so a segment that a model adds or drops shows up here.
 */
#include "support/Languages.h"
#include "support/LexicalModels.h"

static int countSegments(const CLexicalStructure& structure)
{
	int count = 0;
	// A segment leaves one position, its begin, so the sum counts it once.
	for (int position = structure.GetBegin(); position <= structure.GetEnd(); ++position)
		count += structure.GetOutgoing(position).size();
	return count;
}

// Whatever the text, it can be read from its begin to its end, with no more segments than a few for each character.
TEST(LexicalModels, ReadAnyText)
{
	const CLexicalTools tools(English);
	CAllLexicalModels models(tools);
	constexpr std::u16string_view pieces[] = {
		u"a",  u"A",      u"1",   u"-",  u".",   u"(",  u"'",  u"=",      u"*",      u"%",      u"1,", u"I-",
		u"a.", u"a-",     u"i)",  u"• ", u" \t", u"/a", u"#a", u"\xD800", u"\x0001", u"\uFFFC", u"a'", u"a@",
		u"ﬁ",  u"\u00AD", u"cat", u"x1", u"J. ", u"\\", u"~1", u"Ⅳ",      u"中",     u"\u0301", u"''", u"1.-",
	};
	for (const std::u16string_view piece : pieces) {
		constexpr std::size_t length = 500;
		std::u16string longText;
		// The last piece may overshoot: cat goes in 167 times and makes 501 characters.
		while (longText.size() < length)
			longText += piece;
		CLexicalText text(models.Tools, longText);
		models.Read(text);
		EXPECT_FALSE(text.Structure.GetIncoming(text.Structure.GetEnd()).empty()) << Utf8Str(piece);
		// The limit is 12 times 500, or 6000. One segment for each pair of positions would make
		// about 125,000, so quadratic growth fails here.
		EXPECT_LT(countSegments(text.Structure), 12 * static_cast<int>(length)) << Utf8Str(piece);
	}
}

TEST(LexicalModels, ReadRunningText)
{
	struct {
		std::uint16_t Language;
		std::u16string_view Text;
		std::string Segments;
	} const cases[] = {
		{0x0409, u"Dr. Brown sees 1,234 dogs, e.g. a cat.",
	     "0-3 Word Dr., 0-2 Word Dr., 2-3 Punctuator, 3-4 Space, 4-9 Word Brown, 4-9 Word brown, 9-10 Space, "
	     "10-14 Word see, "
	     "14-15 Space, 15-16 Number #Number, 15-20 Number #Number, 16-17 Punctuator, 17-20 Number #Number, "
	     "20-21 Space, 21-25 Word dog, 25-26 Punctuator, 26-27 Space, 27-31 RigidForm e.g., 27-30 RigidForm "
	     "e.g., 30-31 Punctuator, 31-32 Space, 32-33 Word a, 33-34 Space, 34-37 Word cat, 37-38 Punctuator"},
		{0x0419, u"Кошка видит модуль.",
	     "0-5 Word кошка, 5-6 Space, 6-11 Word видеть, 11-12 Space, 12-18 Emergency #UnknownWord, 18-19 Punctuator"},
	};
	for (const auto& [language, text, segments] : cases) {
		const CLexicalTools tools(language);
		CAllLexicalModels models(tools);
		CLexicalText lexicalText(models.Tools, text);
		EXPECT_EQ(models.Read(lexicalText).Segments(), segments) << Utf8Str(text);
	}
}
