#include "foundation/GraphGenerator.h"

#include <gtest/gtest.h>
#include <random>
#include <set>

namespace {

class GraphGenerator : public testing::Test {
protected:
	struct CArc : CManaged {
		int Begin, End, Number;
		CQuality Quality;
	};
	using CNumbers = std::vector<int>;

	CGLD<CArc> graph{0};
	int arcCount = 0;

	void add(int begin, int end, int quality)
	{
		graph.ExtendRange(begin, end);
		graph.AddArc(new CArc{{}, begin, end, arcCount++, CQuality(quality)});
	}
	int countPaths(int from) const
	{
		int count = from == graph.GetEnd();
		for (const CArc* const arc : graph.GetOutgoing(from))
			count += countPaths(arc->End);
		return count;
	}
	// A dead end is an empty one.
	std::vector<CNumbers> drawAll()
	{
		std::vector<CNumbers> paths;
		CGraphGenerator<CArc> generator(graph);
		CQuality last = UnsetQuality;
		for (CGraphGenerator<CArc>::CPath path; generator.HasNextPath();) {
			CNumbers& numbers = paths.emplace_back();
			if (!generator.GetNextPath(path))
				continue;
			CQuality sum;
			int position = 0;
			for (const CArc* const arc : path) {
				EXPECT_EQ(std::exchange(position, arc->End), arc->Begin);
				numbers.push_back(arc->Number);
				sum += arc->Quality;
			}
			EXPECT_EQ(position, graph.GetEnd());
			EXPECT_LE(sum.Units(), std::exchange(last, sum).Units());
		}
		return paths;
	}
};

TEST_F(GraphGenerator, GivesEveryPathOnceAndNeverABetterOneLater)
{
	std::mt19937 random(1);
	for (int begin = 0; begin < 8; ++begin) {
		for (int end = begin + 1; end <= std::min(begin + 4, 8); ++end)
			add(begin, end, -static_cast<int>(random() % 20));
	}
	const std::vector<CNumbers> paths = drawAll();
	EXPECT_EQ(std::ssize(paths), countPaths(0));
	EXPECT_EQ(std::set(paths.begin(), paths.end()).size(), paths.size());
}

TEST_F(GraphGenerator, DeadEndsComeLastAndEqualPathsInTheirOrder)
{
	add(0, 1, 100);
	add(0, 2, -1);
	add(0, 2, -1);
	add(2, 3, -1);
	add(2, 3, -1);
	EXPECT_EQ(drawAll(), (std::vector<CNumbers>{{1, 3}, {2, 3}, {1, 4}, {2, 4}, {}}));
}

TEST_F(GraphGenerator, EndsWhenNothingBeginsAtTheStart)
{
	add(1, 2, 0);
	EXPECT_EQ(drawAll(), std::vector<CNumbers>(1));
}

TEST_F(GraphGenerator, DropsBranchingsBeyondItsLimit)
{
	const int length = 13;
	for (int begin = 0; begin < length; ++begin) {
		add(begin, begin + 1, 0);
		add(begin, begin + 1, -1 - begin);
	}
	add(length, length + 1, 0);
	add(length, length + 1, -100000);
	const std::vector<CNumbers> paths = drawAll();
	EXPECT_LE(std::ranges::count(paths, arcCount - 1, [](const CNumbers& path) { return path.back(); }), 1000);
	EXPECT_GT(paths.size(), 1000u);
}

} // namespace
