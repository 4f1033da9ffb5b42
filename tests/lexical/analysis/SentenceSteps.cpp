/*
 * Checks the steps that choose sentences, first each by itself and then within the whole analysis.
 * The fixture lays segments over six letters, a test runs one step on them, and the sentences left
 * are compared as pairs of begin and end. The tests on the analyser then turn its switches and try
 * random texts.
 */
#include "lexical/analysis/SentenceSteps.h"

#include "support/MarkedText.h"
#include "support/SampleAnalyser.h"

#include <gtest/gtest.h>
#include <random>

namespace {

// Segments over a text of single letters, by their begins and ends.
class SentenceSteps : public testing::Test {
protected:
	// The graph starts at 0, so positions are simply places in the text.
	CLexicalStructure structure{0, CEngineTextWithFormatting(u"abcdef"), 1033};

	// Only a bracketed phrase counts as a sentence here. Without an internalEnd the segment keeps
	// the value its constructor gave it.
	CLexicalSegment& Add(TLexicalSegmentKind kind, int begin, int end, int internalEnd = -1)
	{
		auto segment = std::make_unique<CLexicalSegment>(kind, begin, end);
		CLexicalSegment& added = *segment;
		added.IsMainSentence = kind == TLexicalSegmentKind::BracketedPhrase;
		if (internalEnd != -1)
			added.InternalEnd = internalEnd;
		// The graph owns the segment from here on. The reference was taken before, as the pointer
		// is empty after the move.
		structure.AddSegment(std::move(segment));
		return added;
	}
	void AddWords(std::initializer_list<int> ends)
	{
		// Each word begins where the last one ended: {2, 5, 6} gives 0-2, 2-5 and 5-6.
		int begin = 0;
		for (const int end : ends)
			Add(TLexicalSegmentKind::Word, std::exchange(begin, end), end);
	}
	std::string Sentences() const
	{
		std::string text;
		for (int position = 0; position < structure.GetEnd(); ++position) {
			for (const CLexicalSegment* segment : structure.GetOutgoing(position)) {
				if (segment->IsMainSentence)
					text += std::to_string(segment->Begin) + "-" + std::to_string(segment->End) + " ";
			}
		}
		return text;
	}
};

using enum TLexicalSegmentKind;

// Two sentences span 0-6, one with its inner end at 5, before the full stop, and one without. A
// single one of them is left, while 2-6 has no rival and stays.
TEST_F(SentenceSteps, ACommonFullStopBelongsToTheSentence)
{
	AddWords({2, 5, 6});
	Add(Word, 2, 6); // with its full stop
	Add(BracketedPhrase, 0, 6, 5);
	Add(BracketedPhrase, 0, 6);
	Add(BracketedPhrase, 2, 6);
	FilterAbbreviationAtSentenceEnd(structure, 6);
	EXPECT_EQ(Sentences(), "0-6 2-6 ");
}

// The word 1-4 runs over the border at 3 and goes. The shorter words still lead across, so no gap
// opens.
TEST_F(SentenceSteps, NoWordCrossesTheirBorders)
{
	AddWords({1, 3, 4, 6});
	Add(Word, 1, 4); // over the border
	Add(Word, 4, 6); // behind it
	Add(BracketedPhrase, 0, 3);
	Add(BracketedPhrase, 3, 6);
	deleteSegmentsCrossingSentenceBounds(structure);
	EXPECT_FALSE(structure.HasArc(1, 4));
	EXPECT_TRUE(structure.HasArc(1, 3) && structure.HasArc(3, 4) && structure.HasArc(4, 6));
	EXPECT_EQ(Sentences(), "0-3 3-6 ");
}

// Two ways lead to the end: 1-2 with 2-6, or 1-3 and 4-5 with a blank and a punctuator between and
// behind them. The second is kept.
TEST_F(SentenceSteps, OneChainOfSentencesStays)
{
	Add(Paragraph, 0, 1);
	Add(BracketedPhrase, 1, 2);
	Add(BracketedPhrase, 1, 3);
	Add(BracketedPhrase, 2, 6);
	Add(Space, 3, 4);
	Add(BracketedPhrase, 4, 5);
	Add(Punctuator, 5, 6);
	// The failed call must leave the graph fit for the next one.
	EXPECT_THROW(structure.KeepSingleSentenceChain(false), CInternalException);
	structure.KeepSingleSentenceChain(true);
	EXPECT_EQ(Sentences(), "1-3 4-5 ");
}

// The switches add up: each expectation also rests on those set before it.
TEST(LexicalAnalyserSentences, FollowItsSwitches)
{
	CSampleAnalyser analyser(English);
	constexpr std::u16string_view text = u"Dr. Brown came. \"He sleeps.\"";
	const auto findSentences = [&] {
		return MarkPhrases(*analyser.Analyze(CEngineTextWithFormatting(text), CTextMarkup(), 0));
	};
	analyser.KeepSingleSentenceChain = true;
	EXPECT_EQ(findSentences(), "{Dr. Brown came.} {<\"<He sleeps.>\">}");
	analyser.UseDictionaryConstructions = false;
	EXPECT_EQ(findSentences(), "{Dr. Brown came.} {\"He sleeps.\"}");
	analyser.FindSentences = false;
	analyser.SetFindProperNames(false); // without sentences any capital would make one
	EXPECT_EQ(findSentences(), Utf8Str(text));
}

// Whatever stands in a text, some chain of sentences leads from its begin to its end.
TEST(LexicalAnalyserSentences, CoverAnyText)
{
	CSampleAnalyser analyser(English);
	analyser.KeepSingleSentenceChain = true;
	constexpr std::u16string_view parts[] = {u"The", u"cat", u"sleeps", u"glorp", u"DOGS",  u"Dr.", u"XIV", u"1.",
	                                         u"a)",  u" ",   u" ",      u" ",     u"\n",    u".",   u"...", u"?",
	                                         u",",   u"\"",  u"“",      u"”",     u"(",     u")",   u"-",   u"—",
	                                         u"|",   u"//",  u"@",      u"9:30",  u"\u2029"};
	std::minstd_rand random(1);
	for (int i = 0; i < 500; ++i) {
		std::u16string text;
		// Lengths run from 3 to 42 parts.
		for (int length = 3 + i % 40; length > 0; --length)
			text += parts[random() % std::size(parts)];
		analyser.UseDictionaryConstructions = i % 4 != 0;
		// Looking for a single chain can throw, so the absence of an exception is the whole check.
		EXPECT_NO_THROW(analyser.Analyze(CEngineTextWithFormatting(text), CTextMarkup(), 0)) << Utf8Str(text);
	}
}

} // namespace
