/*
 * Checks which sentences and bracketed phrases of a word graph become candidates, how many are
 * kept and how they are cut to a stretch. Word n of the text starts at character 4 * n, and a
 * phrase over words a to b ends at 4 * b - 1, before the space. The fixture first detaches the
 * bracketed arcs that the graph came with; tests then add their own and call collect, which builds
 * a new constituents graph each time.
 */
#include "syntax/rough/SentenceCandidates.h"
#include "support/AnalysedSentence.h"
#include "support/TinyGrammar.h"

#include <gtest/gtest.h>

namespace {

// A long text whose phrases in brackets the tests put in by hand.
class SentenceCandidates : public testing::Test {
protected:
	static constexpr int WordCount = 160;

	// Initialised in the order of declaration, which must stay: the sentence needs the grammar,
	// and the structure needs the sentence.
	CTinyGrammar grammar;
	CTestSentence sentence{longText(), grammar};
	CGenericLexicalStructure words{*sentence.Fragment().LexicalGraph, sentence.Dictionary()};
	std::optional<CGenericConstituentsGraph> graph;

	SentenceCandidates()
	{
		for (int node = words.GetBegin(); node < words.GetEnd(); ++node) {
			for (CGenericLexicalArc* const arc : CGenericLexicalStructure::CArcs(words.GetOutgoing(node))) {
				if (arc->Type == SembraEngine::LWT_BracketedOrUnknown)
					words.DetachArc(arc);
			}
		}
	}

	static std::u16string longText()
	{
		std::u16string text = u"cat";
		for (int i = 1; i < WordCount; ++i)
			text += u" cat";
		return text;
	}
	// Over the words from one number up to another.
	CGenericLexicalArc& addPhrase(int from, int to, int quality = 0)
	{
		auto* const arc = new CGenericLexicalArc(SembraEngine::LWT_BracketedOrUnknown, 4 * from, 4 * to - 1);
		arc->NGrammQuality = CQuality(quality);
		words.AddArc(arc);
		return *arc;
	}
	void addSentence(int from, int to, int quality = 0) { addPhrase(from, to, quality).IsMainSentence = true; }
	CSentenceCandidates collect(int from = 0, int to = WordCount, std::optional<int> start = {})
	{
		graph.emplace(sentence.Dictionary(), nullptr, words, 4 * from, 4 * to - 1);
		graph->LogCoords = new CLogCoordSystem(words, sentence.Dictionary(), graph->BeginPosition, graph->EndPosition);
		return {*graph, start};
	}
};

TEST_F(SentenceCandidates, LoseAllThatTieWithTheLastOneThatFits)
{
	// Ten of the hundred, 0, 10 and so on to 90, share the worst quality, -500. They just fit; an
	// eleventh makes 101 in all, and then all eleven go, which leaves 90.
	for (int i = 0; i < 100; ++i)
		addSentence(i, WordCount, i % 10 == 0 ? -500 : -i);
	EXPECT_EQ(collect().Sentences.size(), 100u);
	addSentence(100, WordCount, -500);
	const CSentenceCandidates candidates = collect();
	EXPECT_EQ(candidates.Sentences.size(), 90u);
	EXPECT_TRUE(std::ranges::is_sorted(candidates.Sentences, {}, &CGenericLexicalArc::Begin));
}

TEST_F(SentenceCandidates, OfOneQualityKeepTheLongest)
{
	for (int end = 1; end <= 150; ++end)
		addSentence(0, end);
	const CSentenceCandidates candidates = collect();
	ASSERT_EQ(candidates.Sentences.size(), 100u);
	EXPECT_EQ(candidates.Sentences.back()->End, 4 * 51 - 1);
}

TEST_F(SentenceCandidates, HaveAtMostAHundredPhrasesInside)
{
	addSentence(0, 120);
	// Crosses the end of the sentence at word 120, so it must not take a place in spite of its
	// quality.
	addPhrase(119, 121, 100);
	for (int i = 0; i < 110; ++i)
		addPhrase(i, i + 2, i < 5 ? 0 : -500);
	const CSentenceCandidates candidates = collect();
	ASSERT_EQ(candidates.InnerBrackets.size(), 100u);
	// Ties are not dropped here: the five at 0 and the first 95 at -500 fill the hundred.
	EXPECT_EQ(candidates.InnerBrackets.back()->Begin, 4 * 99);
}

TEST_F(SentenceCandidates, AreCutToAPieceOfTheText)
{
	addSentence(0, 10); // no word in the piece
	addSentence(2, 30);
	addSentence(4, 40);
	addSentence(10, 15);
	addSentence(15, 25);
	EXPECT_EQ(collect(10, 20).Sentences.size(), 1u) << "a stretch of its own has whole sentences only";

	const CSentenceCandidates candidates = collect(10, 20, 0);
	EXPECT_EQ(candidates.Sentences.size(), 4u);
	std::vector<std::pair<int, int>> clipped;
	for (const CGenericLexicalArc* const arc : candidates.ClipSentences(*graph)) {
		EXPECT_TRUE(arc->IsRare && arc->InternalBegin == arc->Begin && arc->InternalEnd == arc->End);
		clipped.emplace_back(arc->Begin, arc->End);
	}
	// Words 2 to 30 and 4 to 40 both become 40 to 79, and 15 to 25 becomes 60 to 79; 10 to 15
	// needs no cut and is not listed.
	EXPECT_EQ(clipped, (std::vector<std::pair<int, int>>{{40, 79}, {60, 79}})) << "the first two are one";
	EXPECT_EQ(graph->OuterBegin, 8);
	EXPECT_TRUE(graph->IsCutAtEnd);
}

} // namespace
