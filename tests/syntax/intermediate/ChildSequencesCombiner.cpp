/*
 * Pairs paths on the left of a parent with paths on its right, best sum first, while each side
 * hands over its paths one by one. A round asks for a forecast, adds the paths which that forecast
 * needs and then takes the promised pair. The forecast is told the quality of the next path on
 * each side, so that a waiting path can be weighed against the pairs at hand.
 */
#include "syntax/intermediate/ChildSequencesCombiner.h"

#include "support/Qualities.h"

namespace {

struct CCombinedSide {
	std::vector<CChildPathNode> Paths;
	std::size_t Taken = 0;

	explicit CCombinedSide(std::initializer_list<int> sums)
	{
		for (const int sum : sums)
			Paths.push_back({.Quality = {q(sum), q(-1)}});
	}
	std::optional<CQualityPair> Next() const
	{
		return Taken < Paths.size() ? std::optional(Paths[Taken].Quality) : std::nullopt;
	}
};

} // namespace

TEST(ChildSequencesCombiner, GivesEveryPairOnceBestFirstAndAsksForPathsLate)
{
	const ChildSequencesGeneratorSettings settings;
	CChildSequencesCombiner combiner(settings);
	CCombinedSide left{0, -10, -10, -75};
	CCombinedSide right{0, -30, -35, -200};
	std::set<std::pair<const void*, const void*>> pairs;
	CQuality last = q(-1); // only the worse bound counts
	for (CSequenceForecast next; (next = combiner.Forecast(left.Next(), right.Next())).Kind != TNextSequence::None;) {
		if (combiner.NeedsLeftPath(next.Kind))
			combiner.AddLeftPath(left.Paths.at(left.Taken++));
		if (combiner.NeedsRightPath(next.Kind))
			combiner.AddRightPath(right.Paths.at(right.Taken++));
		const std::optional<CChildPaths> paths = combiner.TakePair(next.Kind, next.Quality);
		ASSERT_TRUE(paths);
		ASSERT_TRUE(pairs.emplace(paths->Left, paths->Right).second);
		EXPECT_EQ(next.Quality, paths->Left->Quality.Sum + paths->Right->Quality.Sum + q(-1));
		EXPECT_LE(next.Quality, std::exchange(last, next.Quality));
		// The fourth right path costs -200, so its best pair is 0 - 200 - 1 = -201, while the
		// worst pair without it is -75 - 35 - 1 = -111. It must not be asked for before the first
		// of its own pairs is due.
		EXPECT_EQ(right.Taken == 4, next.Quality < q(-200));
	}
	EXPECT_EQ(pairs.size(), 16u);
}

TEST(ChildSequencesCombiner, KeepsAPairThatIsWorseThanPromisedAndPromisesLessAfterMisfits)
{
	ChildSequencesGeneratorSettings settings;
	settings.MinAllowedFailedPathCount = 4;
	settings.FailedPathPenalty = q(-51);
	CChildSequencesCombiner combiner(settings);
	const CChildPathNode path = {.Quality = {q(-100), q(0)}};
	combiner.AddLeftPath(path);
	EXPECT_EQ(combiner.Forecast({}, {}).Kind, TNextSequence::None);
	combiner.AddRightPath(path);
	// The pair comes to -200, which is worse than the -199 asked for. It is held back, not lost,
	// and the next forecast offers it at its real quality.
	EXPECT_FALSE(combiner.TakePair(TNextSequence::FirstPaths, q(-199)));

	const CSequenceForecast next = combiner.Forecast({}, {});
	EXPECT_EQ(next.Quality, q(-200));
	const std::optional<CChildPaths> paths = combiner.TakePair(next.Kind, next.Quality);
	ASSERT_TRUE(paths);
	// Four misfits cost nothing. From the fifth on, each adds a penalty to the -200 of the pair:
	// -251, then -302.
	for (const CQuality bound : {UnsetQuality, UnsetQuality, UnsetQuality, UnsetQuality, q(-251), q(-302)}) {
		combiner.NoteIncompatiblePair(*paths);
		EXPECT_EQ(combiner.GetFailureBound(), bound);
	}
	combiner.NoteCompatiblePair();
	EXPECT_EQ(combiner.GetFailureBound(), UnsetQuality);
	combiner.NoteIncompatiblePair(*paths);
	EXPECT_EQ(combiner.GetFailureBound(), UnsetQuality);
}
