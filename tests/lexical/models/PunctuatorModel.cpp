/*
 * Checks how spaces, breaks, lines of signs, punctuators and emoticons become segments, with the
 * sample dictionary, with none and with a small one compiled on the spot. Most tests read a whole
 * text with this one model and compare the listing; the others call AddSegments at chosen
 * positions to see what is refused there. The last test leaves texts aside and compares spellings
 * with the punctuators of the dictionary.
 */
#include "lexical/models/PunctuatorModel.h"
#include "support/Languages.h"

#include "dictionary/forms/Punctuator.h"
#include "support/CompiledDictionary.h"
#include "support/LexicalText.h"

TEST(PunctuatorModel, FindsWhatIsNoWord)
{
	const CLexicalTools tools(English);
	CPunctuatorModel model(tools.Context());
	// Five hyphens make a Paragraph, with or without spaces between them, but four stay four
	// punctuators. Three full stops are read both singly and as one sign, with no segment for two
	// of them. Spaces and tabs are not joined.
	struct {
		std::u16string_view Text;
		std::string Segments;
	} const cases[] = {
		{u"\r\n", "0-1 LineBreak, 1-2 LineBreak"},
		{u"\u2029", "0-1 Paragraph"},
		{u"   \t", "0-3 Space, 3-4 Space"},
		{u"\u00AD\u00AD", "0-2 Space"},
		{u"x", ""},
		{u"...", "0-1 Punctuator, 0-3 Punctuator, 1-2 Punctuator, 2-3 Punctuator"},
		{u"-----", "0-5 Paragraph"},
		{u"- - - - -  ", "0-9 Paragraph, 9-11 Space"},
		{u"----", "0-1 Punctuator, 1-2 Punctuator, 2-3 Punctuator, 3-4 Punctuator"},
		{u"''", "0-2 Punctuator"},
		{u"->", "0-2 Expression #Expression"},
		{u"—", "0-1 Punctuator, 0-1 Punctuator rare"},
		{u"‒", "0-1 Punctuator"}, // a dash that the dictionary lacks is a hyphen
	};
	for (const auto& [text, segments] : cases)
		EXPECT_EQ(CLexicalText(tools, text).Read({&model}).Segments(), segments) << Utf8Str(text);
}

// A full stop with other signs behind it begins no line, but very many of them are one.
TEST(PunctuatorModel, FindsLinesOfFullStops)
{
	const CLexicalTools tools(English);
	CPunctuatorModel model(tools.Context());
	for (const int count : {20, 600}) {
		CLexicalText text(tools, std::u16string(count, u'.') + u"-----");
		model.AddSegments(CLexicalText::Begin, text.Structure);
		// The range stops before the hyphens, so a line made of them alone could not satisfy the
		// check. The two counts put the limit somewhere above 20 and at most at 600.
		EXPECT_EQ(text.Structure.HasSegmentOfKind(TLexicalSegmentKind::Paragraph, CLexicalText::Begin,
		                                          CLexicalText::Begin + count),
		          count == 600);
	}
}

TEST(PunctuatorModel, WorksWithoutADictionary)
{
	const CLexicalTools tools(English, CLexicalTools::TDictionary::None);
	CPunctuatorModel model(tools.Context());
	EXPECT_EQ(CLexicalText(tools, u"?a").Read({&model}).Segments(), "0-1 Punctuator");
	EXPECT_EQ(CLexicalText(tools, u"->").Read({&model}).Segments(), "0-2 Expression #Expression");
}

TEST(PunctuatorModel, StopsWhereTheDocumentMarksAStretch)
{
	const CLexicalTools tools(English);
	CPunctuatorModel model(tools.Context());
	CEngineTextWithFormatting text(u"    ");
	// Without the range the four spaces would be one segment; its borders at 1 and 3 split them
	// into three.
	text.LinkRanges = {{1, 3}};
	EXPECT_EQ(CLexicalText(tools, text).Read({&model}).Segments(), "0-1 Space, 1-3 Space, 3-4 Space");
}

TEST(PunctuatorModel, ReadsEmoticonsUnlessTheirBracketBelongsToAPhrase)
{
	DictionaryWriter::CDictionary description(English);
	description.Punctuators.Add({.Name = u"Emoticon", .Forms = {u":)", u":("}});
	description.Punctuators.Add({.Name = u"Opening", .Forms = {u"("}});
	description.Punctuators.Add({.Name = u"Closing", .Forms = {u")"}});
	// The context below is made from a pointer to this dictionary, so it is declared before the
	// model and outlives it.
	const CCompiledDictionary dictionary(description);
	const CLexicalTools sample(English, CLexicalTools::TDictionary::None);
	CPunctuatorModel model(
		MakeObject<LexicalAnalyser::CDictionaryContext>(sample.Context()->Morphology, &*dictionary, nullptr));

	EXPECT_EQ(CLexicalText(sample, u":)").Read({&model}).Segments(), "0-2 Punctuator");
	CLexicalText inBrackets(sample, u"(a:)");
	model.AddSegments(CLexicalText::Begin, inBrackets.Structure);
	// Here the closing bracket of the emoticon is needed for the one at 0. The small dictionary
	// has no colon of its own, so nothing at all begins at 2.
	model.AddSegments(CLexicalText::Begin + 2, inBrackets.Structure);
	EXPECT_EQ(inBrackets.Segments(), "0-1 Punctuator");
	CLexicalText closedLater(sample, u":(a) ");
	model.AddSegments(CLexicalText::Begin, closedLater.Structure);
	EXPECT_EQ(closedLater.Segments(), "");
}

TEST(PunctuatorModel, ComparesSpellings)
{
	const CLexicalTools tools(English);
	const CSemanticDictionary& dictionary = *tools.Context()->Dictionary;
	// Numbers are given out by the dictionary, so the quote is looked up by its spelling. The
	// start value lets the assertion below stop the test if there is none.
	std::int32_t quote = UndefinedPunctuator;
	for (const CPunctuator* punctuator : dictionary.Punctuators()) {
		if (HasDoubleQuoteSpelling(dictionary, punctuator->GetNumber()))
			quote = punctuator->GetNumber();
	}
	const std::int32_t hyphen = dictionary.Header().HyphenPunctuator;
	EXPECT_TRUE(MatchesPunctuatorSpelling(dictionary, hyphen, u"-"));
	EXPECT_TRUE(MatchesPunctuatorSpelling(dictionary, hyphen, u"‒"));
	EXPECT_FALSE(MatchesPunctuatorSpelling(dictionary, hyphen, u"->"));
	EXPECT_FALSE(MatchesPunctuatorSpelling(dictionary, hyphen, u""));
	ASSERT_NE(quote, UndefinedPunctuator);
	EXPECT_TRUE(MatchesPunctuatorSpelling(dictionary, quote, u"''"));
}
