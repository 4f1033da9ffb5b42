/*
 * Runs the number model over short texts and compares the segments it adds with expected ends,
 * lexemes or listings. A CLexicalTools supplies the context that the models are built from, and a
 * CLexicalText holds the structure that AddSegments or Read fills. Positions in a structure count
 * from CLexicalText::Begin, so an offset in the text is a position less Begin.
 */
#include "lexical/models/NumberModel.h"
#include "support/Languages.h"

#include "lexical/models/PunctuatorModel.h"
#include "support/LexicalText.h"

TEST(NumberModel, FindsNumbersAndWhatTheyMayEndWith)
{
	const CLexicalTools tools(English);
	CNumberModel model(tools.Context());
	// Ends must come in the order of the segments found: 1,000 gives 1 and 5, the bare 1 and the
	// whole, while 1.234.567 gives 5 and 9 but not 1. A soft hyphen counts as a character, so the
	// 2 behind one ends at 3.
	struct {
		std::u16string_view Text;
		std::vector<int> Ends; // of numbers that begin the text
	} const cases[] = {
		{u"123 ", {3}},    {u"123", {3}},      {u"1,000", {1, 5}}, {u"1.234.567", {5, 9}}, {u"3.", {1}},
		{u"1--2", {1, 4}}, {u"1...5", {1, 5}}, {u"1.-2", {1}},     {u"~5", {2}},           {u"$5", {}},
		{u"abc", {}},      {u"12abc", {}},     {u"-", {}},         {u"1\u00AD2", {3}},     {u"", {}},
	};
	for (const auto& [text, ends] : cases) {
		CLexicalText lexicalText(tools, text);
		// An empty text has no character at Begin to start from, so the model is not called for
		// it.
		if (!text.empty())
			model.AddSegments(CLexicalText::Begin, lexicalText.Structure);
		std::vector<int> found;
		for (const CLexicalSegment* segment : lexicalText.Structure.GetOutgoing(CLexicalText::Begin)) {
			EXPECT_EQ(segment->Lemma, u"#Number");
			found.push_back(segment->End - CLexicalText::Begin);
		}
		EXPECT_EQ(found, ends) << Utf8Str(text);
	}
}

TEST(NumberModel, KnowsTheLexemesOfANumber)
{
	const CLexicalTools tools(English);
	CNumberModel model(tools.Context());
	const auto countLexemes = [&](std::u16string_view text) {
		CLexicalText lexicalText(tools, text);
		model.AddSegments(CLexicalText::Begin, lexicalText.Structure);
		model.AddSegments(CLexicalText::Begin, lexicalText.Structure); // finds its own segment
		const auto& segments = lexicalText.Structure.GetOutgoing(CLexicalText::Begin);
		// Anything but exactly one segment gives 0, so a duplicate from the repeated call fails
		// the test.
		return segments.size() == 1 ? segments[0]->Lexemes.size() : 0;
	};
	EXPECT_EQ(countLexemes(u"45"), 1u);
	EXPECT_EQ(countLexemes(u"25"), 2u);   // may be a day
	EXPECT_EQ(countLexemes(u"2026"), 2u); // may be a year
}

TEST(NumberModel, LeavesExponentsOut)
{
	const CLexicalTools tools(English);
	CNumberModel model(tools.Context());
	CEngineTextWithFormatting text(u"102");
	text.Styles = {{0, 0, 0}, {0x10, 0, 0}};
	// Holds an index into Styles for each character: 1 and 0 take the first style, 2 the second.
	// With the 2 behind it, not even 10 may be read as a number.
	text.CharacterStyles = {0, 0, 1};
	CLexicalText lexicalText(tools, text);
	model.AddSegments(CLexicalText::Begin, lexicalText.Structure);
	EXPECT_EQ(lexicalText.Segments(), "");
}

TEST(NumberModel, TakesItsSignsFromThePunctuators)
{
	struct {
		std::uint16_t Language;
		std::u16string_view Text;
		std::string Segments;
	} const cases[] = {
		{English, u"1,000", "0-5 Number #Number"},
		{English, u"3,14", "0-1 Number #Number rare, 0-4 Number #Number, 1-2 Punctuator, 2-4 Number #Number rare"},
		{Russian, u"3,14", "0-4 Number #Number"},
	};
	for (const auto& [language, text, segments] : cases) {
		const CLexicalTools tools(language);
		CPunctuatorModel punctuators(tools.Context());
		CNumberModel numbers(tools.Context());
		CLexicalText lexicalText(tools, text);
		lexicalText.Read({&punctuators, &numbers});
		// Comes after Read, when the segments of both models are there. In English 3,14 still
		// keeps its comma and its parts, which are marked rare.
		DeletePunctuatorsInsideNumbers(*tools.Context(), lexicalText.Structure, CLexicalText::Begin,
		                               static_cast<int>(text.size()));
		EXPECT_EQ(lexicalText.Segments(), segments) << Utf8Str(text);
	}
}
