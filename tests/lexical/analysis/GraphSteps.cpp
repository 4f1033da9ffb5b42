/*
 * Tests single steps on small graphs made by hand, without analysing a real text. Each test writes
 * segments as short strings, lets a step change the graph in place, and compares the segments
 * left, written out in the same notation.
 */
#include "lexical/analysis/GraphSteps.h"

#include "support/SampleAnalyser.h"

// A graph over a text of ten characters. Segments are written "0-3 Word" and the like; "!" makes one misspelled.
class CSmallGraph {
public:
	explicit CSmallGraph(std::initializer_list<std::string> segments)
		: Structure(CLexicalText::Begin, CEngineTextWithFormatting(u"abcdefghij"), 0x0409)
	{
		for (const std::string& text : segments)
			add(text);
	}

	CLexicalStructure Structure;

	// Lists the segments by their start, and those with the same start in the order the graph
	// holds them, so the expected strings depend on that order too.
	std::string Text() const
	{
		std::string text;
		for (int position = Structure.GetBegin(); position < Structure.GetEnd(); ++position) {
			for (const CLexicalSegment* segment : Structure.GetOutgoing(position))
				text += (text.empty() ? "" : ", ") + CLexicalText::Text(*segment);
		}
		return text;
	}

private:
	// Parses one segment. In "3-10 Number" the dash is at 1 and the space at 4, so the end is the
	// two characters from 2, giving 10. Positions are then shifted by CLexicalText::Begin, as the
	// graph does not start at 0. An unknown kind throws from at().
	void add(std::string_view text)
	{
		static const std::map<std::string_view, TLexicalSegmentKind> kinds = {
			{"Word", TLexicalSegmentKind::Word},
			{"Emergency", TLexicalSegmentKind::Emergency},
			{"Number", TLexicalSegmentKind::Number},
			{"Footnote", TLexicalSegmentKind::Footnote},
			{"Punctuator", TLexicalSegmentKind::Punctuator}};
		// As a number this is 0 or 1, which cuts the mark off the name of the kind below.
		const bool isMisspelled = text.ends_with('!');
		const std::size_t dash = text.find('-'), space = text.find(' ');
		const auto number = [](std::string_view digits) { return std::stoi(std::string(digits)); };
		auto segment =
			std::make_unique<CLexicalSegment>(kinds.at(text.substr(space + 1, text.size() - space - 1 - isMisspelled)),
		                                      CLexicalText::Begin + number(text.substr(0, dash)),
		                                      CLexicalText::Begin + number(text.substr(dash + 1, space - dash - 1)));
		segment->IsSpelledIncorrectly = isMisspelled;
		// A misspelling needs a cost as well as the flag, so that a correct word over the same
		// text can be better.
		segment->SpellingCorrectionCost = isMisspelled ? QualityUnit : CQuality();
		Structure.AddSegment(std::move(segment));
	}
};

// In the second case 0-5 Emergency leaves five unknown characters against ten for 0-10, so the
// long one goes. In the third both ways leave four, and one piece beats two. An Emergency of one
// character is kept beside a Word over the same text.
TEST(GraphSteps, KeepTheShortestPaths)
{
	struct {
		std::initializer_list<std::string> Segments;
		std::string Kept;
	} const cases[] = {
		// The least text that nobody knows, then the fewest pieces of it; how many words there are doesn't matter.
		{{"0-5 Word", "0-3 Emergency", "3-5 Word", "5-10 Word"}, "0-5 Word, 5-10 Word"},
		{{"0-10 Emergency", "0-5 Emergency", "5-10 Word"}, "0-5 Emergency, 5-10 Word"},
		{{"0-4 Emergency", "0-2 Emergency", "2-4 Emergency", "4-10 Word"}, "0-4 Emergency, 4-10 Word"},
		{{"0-10 Word", "0-5 Word", "5-10 Word"}, "0-10 Word, 0-5 Word, 5-10 Word"},
		{{"0-5 Word!", "0-5 Word", "5-10 Word"}, "0-5 Word, 5-10 Word"},
		{{"0-1 Emergency", "0-1 Word", "1-10 Word"}, "0-1 Emergency, 0-1 Word, 1-10 Word"},
		// What nothing reaches is no way to save anything.
		{{"0-6 Emergency", "2-6 Word", "6-10 Word"}, "0-6 Emergency, 6-10 Word"},
		{{"0-3 Word", "0-10 Emergency"}, "0-10 Emergency"},
	};
	for (const auto& [segments, kept] : cases) {
		CSmallGraph graph(segments);
		filterByShortestPath(graph.Structure);
		EXPECT_EQ(graph.Text(), kept);
	}
}

// A gap is filled from where the path breaks off to the next segment, as 2-6, or to the end of the
// text, as 5-10. An empty graph gets one segment over everything. Where the end can be reached
// already, nothing is added.
TEST(GraphSteps, LeadToTheEnd)
{
	const CSampleAnalyser analyser(English);
	struct {
		std::initializer_list<std::string> Segments;
		std::string Result;
	} const cases[] = {
		{{"0-5 Word", "5-10 Word"}, "0-5 Word, 5-10 Word"},
		{{"0-5 Word"}, "0-5 Word, 5-10 Emergency #ForeignWord"},
		{{"0-2 Word", "6-10 Word"}, "0-2 Word, 2-6 Emergency #ForeignWord, 6-10 Word"},
		{{"0-3 Word", "0-5 Word", "5-10 Word"}, "0-5 Word, 5-10 Word"},
		{{}, "0-10 Emergency #ForeignWord"},
	};
	for (const auto& [segments, result] : cases) {
		CSmallGraph graph(segments);
		makeEndReachable(analyser, graph.Structure);
		// The second step removes dead ends, such as 0-3 Word beside 0-5 Word, which the first may
		// leave behind.
		FilterUnreachableNodes(graph.Structure);
		EXPECT_EQ(graph.Text(), result);
	}
}

// Numbers lying inside the footnote 3-6 go, and 4-6 Word goes with 3-4, its only way in. The
// number 3-10 reaches beyond the footnote and stays.
TEST(GraphSteps, DeleteNumbersInFootnoteMarks)
{
	CSmallGraph graph({"0-3 Word", "3-6 Footnote", "3-4 Number", "4-6 Word", "3-6 Number", "6-10 Word", "3-10 Number"});
	filterNumbersOverReference(graph.Structure);
	EXPECT_EQ(graph.Text(), "0-3 Word, 3-6 Footnote, 3-10 Number, 6-10 Word");
}
