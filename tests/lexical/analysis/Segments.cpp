/*
 * Checks the graph that the analyser makes of a text, segment by segment. The helper analyse runs
 * the analysis, validates the graph and writes it as one string, which the tests compare whole or
 * search for a part. Marks set on the text, such as ranges not to translate, must shape the graph
 * without breaking it, and random texts try this in many combinations. The remaining tests cover
 * the search for an unknown word and what the constructor demands for each mode.
 */
#include "support/SampleAnalyser.h"

#include <random>

// What the analysis makes of a text: "0-3 Word the, 3-4 Space". Sentences, which lie over it, are left out.
static std::string analyse(const CLexicalAnalyser& analyser, CEngineTextWithFormatting text)
{
	// The graph is validated on each call, so a test that ignores the returned string still checks
	// something.
	const auto structure = analyser.Analyze(std::move(text), CTextMarkup(), CLexicalText::Begin);
	EXPECT_TRUE(analyser.ValidateLexicalStructure(*structure));
	std::string segments;
	for (int position = structure->GetBegin(); position < structure->GetEnd(); ++position) {
		// Readings that begin at the same place are listed one after another, so "saw" gives both
		// see and saw at 0-3.
		for (const CLexicalSegment* segment : structure->GetOutgoing(position)) {
			if (!segment->IsOverlay())
				segments += (segments.empty() ? "" : ", ") + CLexicalText::Text(*segment);
		}
	}
	return segments;
}

TEST(LexicalAnalyser, CutsTextsIntoSegments)
{
	// The table holds references to these two, so they must live as long as it does.
	const CSampleAnalyser english(English), russian(Russian);
	struct {
		const CLexicalAnalyser& Analyser;
		std::u16string_view Text;
		std::string Segments;
	} const cases[] = {
		{english, u"", ""},
		{english, u"The cat sleeps.",
	     "0-3 Word the, 3-4 Space, 4-7 Word cat, 7-8 Space, 8-14 Word sleep, 14-15 Punctuator"},
		{english, u"saw", "0-3 Word see, 0-3 Word saw"},
		{english, u"Dr. Brown", "0-3 Word Dr., 3-4 Space, 4-9 Word Brown, 4-9 Word brown"},
		{english, u"1,234.5 cats",
	     "0-1 Number #Number rare, 0-7 Number #Number, 1-2 Punctuator, 2-7 Number #Number rare, 7-8 Space, "
	     "8-12 Word cat"},
		{english, u"at 9:30.", "0-2 Word at, 0-2 RigidForm at, 2-3 Space, 3-7 Number #Number, 7-8 Punctuator"},
		{english, u"XIV cats", "0-3 Number #RomanNumber, 0-3 Acronym #Acronym, 3-4 Space, 4-8 Word cat"},
		{english, u"See http://cats.example/a?b=1.", "0-3 Word see, 3-4 Space, 4-29 Expression #URL, 29-30 Punctuator"},
		{english, u"The glorp", "0-3 Word the, 3-4 Space, 4-9 Emergency #UnknownWord"},
		{english, u"ca\u00ADts come", "0-5 Word cat, 5-6 Space, 6-10 Word come"},
		{english, u"cat\u2029dog", "0-3 Word cat, 3-4 Paragraph, 4-7 Word dog"},
		{russian, u"Пять книг лежат на столе.",
	     "0-4 Word пять, 4-5 Space, 5-9 Word книга, 9-10 Space, 10-15 Word лежать, 15-16 Space, 16-18 Word на, "
	     "18-19 Space, 19-24 Word стол, 24-25 Punctuator"},
		{russian, u"Глорп спит",
	     "0-5 Emergency #UnknownWord, 0-5 PersonalName #UnknownName, 5-6 Space, 6-10 Word спать"},
	};
	for (const auto& [analyser, text, segments] : cases)
		EXPECT_EQ(analyse(analyser, CEngineTextWithFormatting(text)), segments) << Utf8Str(text);
}

// Marks take precedence over the words below them. The range 12-18 covers "on the", two words and
// a blank, and becomes a single unknown word.
TEST(LexicalAnalyser, KeepsToWhatTheDocumentMarks)
{
	const CSampleAnalyser analyser(English);
	CEngineTextWithFormatting text(u"The cat sat on the mat");
	// The first range is empty and must not disturb the second, which begins at the same place.
	text.MarkedToNotTranslate = {{4, 4}, {4, 7}};
	text.MarkedForTransliteration = {{12, 18}};
	// The first entry offers a comma as another reading of "sat".
	text.AlternativeTexts = {{8, 11, u","}, {0, 3, u"cat"}};
	const std::string segments = analyse(analyser, text);
	// The start of the next segment belongs to the searched string: it shows that the foreign word
	// is the last reading listed from 4.
	EXPECT_NE(segments.find("4-7 Emergency #ForeignWord, 7-8"), std::string::npos) << segments;
	EXPECT_NE(segments.find("12-18 Emergency #UnknownWord, 18-19"), std::string::npos) << segments;
	// A full analysis lets no word be a punctuator too.
	EXPECT_EQ(segments.find("Punctuator"), std::string::npos) << segments;
	// The second analyser is built from the parts of the first, so only the mode and the flags can
	// make a difference.
	const CLexicalAnalyser::CContext& context = *analyser.Context();
	const CLexicalAnalyser reduced(context.Morphology, context.Dictionary, context.GrammarValueConvertor,
	                               TLexicalAnalysisMode::Reduced, false, false);
	// In this mode the comma survives as a rare reading of "sat".
	EXPECT_NE(analyse(reduced, text).find("8-11 Punctuator rare, 11-12"), std::string::npos);

	// A mark may run over the end of a paragraph, but a segment may not. The range 0-7 is cut into
	// 0-3 and 4-7, and the alternative texts, which all touch the paragraph mark at 3, leave no
	// trace.
	CEngineTextWithFormatting paragraphs(u"cat\u2029dog");
	paragraphs.MarkedToNotTranslate = {{0, 7}};
	paragraphs.AlternativeTexts = {{0, 4, u","}, {3, 4, u"."}, {0, 7, u"."}};
	EXPECT_EQ(analyse(analyser, paragraphs), "0-3 Emergency #ForeignWord, 3-4 Paragraph, 4-7 Emergency #ForeignWord");
}

// Marks that cross leave a gap. What stands behind it is read all the same.
TEST(LexicalAnalyser, GoesOnBehindDeadEnds)
{
	// The marks share the letter at 1. The enumeration takes 0-2, so only the rest of the other
	// mark, 2-3, becomes a foreign word.
	const CSampleAnalyser analyser(English);
	CEngineTextWithFormatting text(u"cat\u2029dog");
	text.EnumerationRanges = {{0, 2}};
	text.MarkedToNotTranslate = {{1, 3}};
	EXPECT_EQ(
		analyse(analyser, text),
		"0-2 Enumeration #Enumeration, 2-3 Emergency #ForeignWord, 2-3 Acronym #Acronym, 3-4 Paragraph, 4-7 Word dog");
}

// Whatever the text, and whatever is marked in it.
TEST(LexicalAnalyser, LeavesSoundGraphs)
{
	// Some pieces are unfinished on purpose, such as "http:/" and "(s". The last is half of a
	// surrogate pair, which is not valid UTF-16 by itself.
	constexpr std::u16string_view pieces[] = {
		u"the", u"cat", u"saw",   u"Dr.", u" ",   u" ",   u" ",   u".",    u",",  u"(",      u")",  u"\"",
		u"'",   u"-",   u"—",     u"1",   u"1,2", u"XIV", u"a)",  u"me@x", u"•",  u"http:/", u"/",  u":",
		u"=",   u"*",   u"кошка", u"\t",  u"ﬁ",   u"漢",  u"J. ", u"NY",   u"(s", u"x",      u"\n", u"\xDE00"};
	const CSampleAnalyser analyser(English);
	// The default seed gives the same texts on every run, so a failure can be repeated.
	std::minstd_rand random;
	for (int i = 0; i < 500; ++i) {
		std::u16string content;
		// There are 0 to 19 pieces, so the empty text occurs too.
		for (int count = random() % 20; count > 0; --count)
			content += random() % 15 == 0 ? u"\u2029" : pieces[random() % std::size(pieces)];
		CEngineTextWithFormatting text(content);
		for (CEngineTextWithFormatting::CRanges* ranges :
		     {&text.EnumerationRanges, &text.MarkedForTransliteration, &text.MarkedToNotTranslate}) {
			// The begin may lie at the very end and the size may be 0, which gives empty ranges.
			// The end is clipped: length 10, begin 8 and size 7 give 8-10.
			const int length = text.Text.Length(), begin = random() % (length + 1), size = random() % 8;
			if (random() % 2 == 0)
				ranges->push_back({begin, std::min(begin + size, length)});
		}
		analyse(analyser, text);
		// Stops at the first text that fails and prints it, since later failures would only bury
		// it.
		if (HasFailure())
			FAIL() << Utf8Str(content);
	}
}

// The result is null if all words are known. A word marked as not to be translated no longer
// counts as unknown, so the search goes on from glorp to zyxxo.
TEST(LexicalAnalyser, FindsTheFirstUnknownWord)
{
	const CSampleAnalyser analyser(English);
	const auto find = [&analyser](CEngineTextWithFormatting text) {
		return analyser.FindFirstUnknownSegment(std::move(text));
	};
	EXPECT_EQ(find(CEngineTextWithFormatting(u"The cat sleeps")), nullptr);
	CEngineTextWithFormatting text(u"The glorp sees zyxxo");
	EXPECT_EQ(find(text)->Text, u"glorp");
	text.MarkedToNotTranslate = {{4, 9}};
	EXPECT_EQ(find(text)->Text, u"zyxxo");
}

// Morphology alone is enough for segmentation, but not for the full mode. A dictionary without a
// convertor is refused even where segmentation could do without both.
TEST(LexicalAnalyser, NeedsWhatItsModeUses)
{
	const CLexicalTools tools(0x0409), plainTools(0x0409, CLexicalTools::TDictionary::None);
	using enum TLexicalAnalysisMode;
	const auto& morphology = tools.Context()->Morphology;
	const CSemanticDictionary* dictionary = tools.Context()->Dictionary;
	EXPECT_THROW(CLexicalAnalyser(nullptr, nullptr, nullptr, SegmentationOnly, true, false), CInternalException);
	EXPECT_THROW(CLexicalAnalyser(morphology, nullptr, nullptr, Full, true, false), CInternalException);
	EXPECT_THROW(CLexicalAnalyser(morphology, dictionary, nullptr, SegmentationOnly, true, false), CInternalException);

	const CLexicalAnalyser plain(morphology, nullptr, nullptr, SegmentationOnly, true, false);
	EXPECT_EQ(analyse(plain, CEngineTextWithFormatting(u"The cats, glorp")),
	          "0-3 Word the, 3-4 Space, 4-8 Word cat, 8-9 Punctuator, 9-10 Space, 10-15 Emergency #UnknownWord");
}
