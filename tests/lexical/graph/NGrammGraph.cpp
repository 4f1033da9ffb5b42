/*
 * The n-gram graph's search for best paths is checked against a plain walk along every path.
 * Random dictionaries, n-gram statistics and small graphs are generated, and the total quality of
 * each arc must equal what the walk finds. A second test uses a fixed graph without a vocabulary
 * to check how many counted arcs a path through a given arc has beyond the best path.
 */
#include "lexical/graph/NGrammGraph.h"

#include "support/WordDictionary.h"

#include <random>

namespace {

// Goes along every path by itself.
class CAllPaths {
public:
	// The whole walk runs here, so the results can be read once the object exists. The history
	// starts with as many left border tokens as the order of the model.
	CAllPaths(const CNGramVocabulary& vocabulary, std::int32_t joinKey, std::span<const CNGrammArc> arcs, int last)
		: Best(arcs.size(), Never), vocabulary(vocabulary), joinKey(joinKey), arcs(arcs), last(last)
	{
		const CNGramModel& model = *vocabulary.GetModel();
		go(0, std::vector(model.GetOrder(), vocabulary.GetLeftBorderToken()), 0);
	}

	// Marks an arc that lies on no complete path; the sums of real paths must stay above it.
	static constexpr int Never = -1'000'000'000;
	std::vector<int> Best; // by arc
	int BestOfAll = Never;

	// Qualities are relative to the best path, whose arcs get 0. With a best sum of -500, an arc
	// whose best path sums to -620 gets -120.
	CQuality GetQuality(std::size_t arc) const
	{
		return Best[arc] == Never ? ImpossibleQuality : CQuality(Best[arc] - BestOfAll);
	}

private:
	const CNGramVocabulary& vocabulary;
	const std::int32_t joinKey;
	const std::span<const CNGrammArc> arcs;
	const int last;
	std::vector<std::size_t> path;

	// Goes depth first and ends because each arc leads to a higher coordinate. At the last
	// coordinate the sum of the path is offered to all arcs on it. History and quality are passed
	// on per branch, so only the path has to be undone after the call.
	void go(int coord, const std::vector<std::int32_t>& history, int quality)
	{
		if (coord == last) {
			for (const std::size_t arc : path)
				Best[arc] = std::max(Best[arc], quality);
			BestOfAll = std::max(BestOfAll, quality);
		}
		for (std::size_t i = 0; i < arcs.size(); ++i) {
			if (arcs[i].InitialCoord != coord)
				continue;
			std::vector<std::int32_t> next = history;
			int nextQuality = quality + arcs[i].ProperQuality.Units();
			// Shifts the window by one key and rates it with the newest key at its end; n-gram
			// qualities count twice, the arc's own quality once.
			const auto push = [&](std::int32_t key) {
				next.erase(next.begin());
				next.push_back(key);
				const int newest = static_cast<int>(next.size()) - 1;
				nextQuality += 2 * vocabulary.GetModel()->AccumulateNGramQuality(next, newest).Units();
			};
			// The join key goes in before the arc's own key, so that the latter is rated with the
			// join in its history.
			if (arcs[i].IsRightCompositePart)
				push(joinKey);
			if (arcs[i].HasKey)
				push(arcs[i].Key);
			// The right border is itself rated first; what follows starts afresh, as at the
			// beginning of a sentence.
			if (next.back() == vocabulary.GetRightBorderToken())
				next.assign(next.size(), vocabulary.GetLeftBorderToken());
			path.push_back(i);
			go(arcs[i].FinalCoord, next, nextQuality);
			path.pop_back();
		}
	}
};

TEST(NGrammGraph, FindsWhatAllPathsOneByOneShow)
{
	// The fixed seed makes a failure repeatable.
	std::mt19937 random(1);
	const auto below = [&](int end) { return static_cast<int>(random() % end); };
	for (const int order : {1, 2, 3, 4}) {
		CWordDictionary words;
		const int join = words.Description.Punctuators.Add({.Name = u"Join"}).Number;
		auto& ngrams = words.Description.Statistics.NGrams;
		ngrams.Order = order;
		std::vector<std::int32_t> tokens = {ngrams.PunctuatorToken(join)};
		for (const std::u16string_view grammaticalCase : {u"NoCase", u"Common", u"Possessive", u"Nominative"})
			tokens.push_back(ngrams.KeyToken(words.Key(u"Noun", grammaticalCase)));
		for (int i = 0; i < 60; ++i) {
			std::vector<std::int32_t> sentence;
			for (int length = 1 + below(4); length > 0; --length)
				sentence.push_back(tokens[below(below(5) + 1)]);
			ngrams.Count(sentence);
		}
		words.Compile();
		const CNGramVocabulary& vocabulary = *CNGramVocabulary::Find(*words);
		// Added after counting, so arcs can carry these two tokens although no counted sentence
		// holds them.
		tokens.push_back(vocabulary.GetRightBorderToken());
		tokens.push_back(CNGramModel::UnknownToken);

		for (int i = 0; i < 50; ++i) {
			constexpr int coordCount = 7;
			CNGrammGraph graph(&vocabulary, join, words.Qualities().Switches());
			for (int coord = 0; coord < coordCount - 1; ++coord) {
				for (int count = below(4); count > 0; --count) {
					// The arc ends between coord + 1 and 6. For coord 5 the draw is below(1),
					// which is 0, so the final coordinate is 6.
					CNGrammArc arc = {.InitialCoord = coord, .FinalCoord = coord + 1 + below(coordCount - coord - 1)};
					arc.HasKey = below(5) != 0;
					arc.Key = arc.HasKey ? tokens[below(static_cast<int>(tokens.size()))] : arc.Key;
					arc.IsRightCompositePart = arc.HasKey && below(6) == 0;
					arc.ProperQuality = CQuality(-below(3000));
					graph.AddArc(arc);
				}
			}
			// A coordinate may get no arcs at all, so some graphs have no path to the end; both
			// sides must then agree on that too.
			const bool isFound = graph.FindBestPaths(coordCount);
			const CAllPaths expected(vocabulary, tokens[0], graph.Arcs(), coordCount - 1);
			EXPECT_EQ(isFound, expected.BestOfAll != CAllPaths::Never);
			for (std::size_t arc = 0; arc < graph.Arcs().size(); ++arc)
				ASSERT_EQ(graph.Arcs()[arc].TotalQuality, expected.GetQuality(arc)) << order << " " << i << " " << arc;
		}
	}
}

TEST(NGrammGraph, CountsTheArcsThatAPathHasMoreThanTheBest)
{
	CNGrammGraph graph(nullptr, UndefinedPunctuator, {});
	// The best path is 0-2-4 with two counted arcs. The arc 0-1 leads best over 0-1-2-4 with
	// three, hence 1; the worse arc 1-2 is not counted itself, which leaves two and gives 0; 0-4
	// alone has one and gives -1. The path 0-2-3-4 has the same quality as the best, but the one
	// with fewer arcs is the measure.
	const struct {
		int From, To, Quality;
		bool IsCounted;
		int Extra;
	} arcs[] = {
		{0, 1, -10, true, 1}, {0, 2, 0, true, 0}, {0, 4, -5, true, -1}, {1, 2, 0, true, 1},
		{1, 2, -1, false, 0}, {2, 3, 0, true, 1}, {2, 4, 0, true, 0},   {3, 4, 0, true, 1},
	};
	CDynamicBitSet counted;
	for (const auto& arc : arcs) {
		const int number =
			graph.AddArc({.InitialCoord = arc.From, .FinalCoord = arc.To, .ProperQuality = CQuality(arc.Quality)});
		if (arc.IsCounted)
			counted.Add(number);
	}
	ASSERT_TRUE(graph.FindBestPaths(5));
	const CArray<int> extra = graph.CountExtraArcs(counted);
	for (std::size_t i = 0; i < std::size(arcs); ++i)
		EXPECT_EQ(extra[i], arcs[i].Extra) << i;
}

} // namespace
