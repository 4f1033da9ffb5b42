#include "foundation/MatchingGenerator.h"
#include "foundation/EngineHeap.h"

#include <random>

namespace {

constexpr int Missed = -1;

struct CTestPair {
	int Left = Missed;
	int Right = Missed;
	CQuality Penalty;
};
using CGenerator = Zentha::CMatchingGenerator<CTestPair>;

struct CTestMatching {
	int Total;
	std::vector<std::pair<int, int>> Pairs; // by their left elements, without those that are missed

	auto operator<=>(const CTestMatching&) const = default;
};

void fill(CGenerator& generator, int leftCount, int rightCount, auto penaltyOf)
{
	for (int left = 0; left < leftCount; ++left) {
		generator.MissedLeft(left) = {left, Missed, CQuality(penaltyOf(left, Missed))};
		for (int right = 0; right < rightCount; ++right)
			generator.Pair(left, right) = {left, right, CQuality(penaltyOf(left, right))};
	}
	for (int right = 0; right < rightCount; ++right)
		generator.MissedRight(right) = {Missed, right, CQuality(penaltyOf(Missed, right))};
	generator.Build();
}

// All that a generator gives; it must name every element once, those of the larger side first.
std::vector<CTestMatching> giveAll(CGenerator& generator, int leftCount, int rightCount)
{
	std::vector<CTestMatching> given;
	CArray<CTestPair> matching;
	const auto larger = leftCount > rightCount ? &CTestPair::Left : &CTestPair::Right;
	const int largerCount = std::max(leftCount, rightCount);
	for (CQuality bound = generator.GetNextPenaltyBound();; bound = generator.GetNextPenaltyBound()) {
		const CQuality total = generator.GetNextMatching(matching);
		if (total == UnsetQuality)
			break;
		EXPECT_GE(total, bound);
		CTestMatching& last = given.emplace_back(total.Units());
		std::vector<int> lefts, rights;
		for (int i = 0; i < std::ssize(matching); ++i) {
			const CTestPair& pair = matching[i];
			EXPECT_EQ(pair.*larger, i < largerCount ? i : Missed);
			if (pair.Left != Missed)
				lefts.push_back(pair.Left);
			if (pair.Right != Missed)
				rights.push_back(pair.Right);
			if (pair.Left != Missed && pair.Right != Missed)
				last.Pairs.push_back({pair.Left, pair.Right});
		}
		std::ranges::sort(last.Pairs);
		std::ranges::sort(lefts);
		std::ranges::sort(rights);
		EXPECT_TRUE(std::ranges::equal(lefts, std::views::iota(0, leftCount)));
		EXPECT_TRUE(std::ranges::equal(rights, std::views::iota(0, rightCount)));
	}
	EXPECT_TRUE(matching.empty());
	EXPECT_EQ(generator.GetNextMatching(matching), UnsetQuality);
	return given;
}

void tryAll(int left, int leftCount, int rightCount, auto penaltyOf, CTestMatching matching, std::uint32_t usedRights,
            std::vector<CTestMatching>& all)
{
	if (left == leftCount) {
		for (int right = 0; right < rightCount; ++right)
			matching.Total += (usedRights >> right & 1) != 0 ? 0 : penaltyOf(Missed, right);
		if (matching.Total < UnsetQuality.Units() - 1024)
			all.push_back(matching);
		return;
	}
	for (int right = Missed; right < rightCount; ++right) {
		if (right != Missed && (usedRights >> right & 1) != 0)
			continue;
		CTestMatching longer = matching;
		longer.Total += penaltyOf(left, right);
		if (right != Missed)
			longer.Pairs.push_back({left, right});
		tryAll(left + 1, leftCount, rightCount, penaltyOf, longer,
		       right == Missed ? usedRights : usedRights | 1u << right, all);
	}
}

TEST(MatchingGenerator, GivesWhatBruteForceGives)
{
	std::mt19937 random(1);
	for (int round = 0; round < 600; ++round) {
		const int leftCount = static_cast<int>(random() % 5);
		const int rightCount = static_cast<int>(random() % 5);
		const int range = round % 3 == 0 ? 4 : 3000; // many equal penalties, or few
		int penalties[5][5];
		for (auto& row : penalties) {
			for (int& penalty : row)
				penalty = random() % 8 == 0 ? UnsetQuality.Units() : static_cast<int>(random() % range) - range / 5;
		}
		const auto penaltyOf = [&](int left, int right) {
			const int penalty = penalties[left + 1][right + 1];
			return left == Missed || right == Missed ? std::min(penalty, range) : penalty;
		};

		std::vector<CTestMatching> expected;
		tryAll(0, leftCount, rightCount, penaltyOf, {}, 0, expected);
		std::ranges::sort(expected);

		CGenerator generator(leftCount, rightCount);
		generator.MaxOpenStates = INT64_MAX;
		fill(generator, leftCount, rightCount, penaltyOf);
		std::vector<CTestMatching> given = giveAll(generator, leftCount, rightCount);
		EXPECT_TRUE(std::ranges::is_sorted(given, {}, &CTestMatching::Total));
		std::ranges::sort(given);
		ASSERT_EQ(given, expected) << "round " << round;

		CGenerator hasty(leftCount, rightCount);
		fill(hasty, leftCount, rightCount, penaltyOf);
		CArray<CTestPair> matching;
		ASSERT_EQ(hasty.GetNextMatching(matching).Units(), expected[0].Total);
	}
}

TEST(MatchingGenerator, LooksForNothingAboveTheThreshold)
{
	CArray<CTestPair> matching;
	CGenerator forbidden(1, 1);
	fill(forbidden, 1, 1, [](int, int) { return UnsetQuality.Units() - 1024; });
	EXPECT_EQ(forbidden.GetNextMatching(matching), UnsetQuality);

	// Twice 5 for two missed elements, 12 for the pair.
	CGenerator lowered(1, 1);
	fill(lowered, 1, 1, [](int left, int right) { return left == Missed || right == Missed ? 5 : 12; });
	EXPECT_EQ(lowered.GetNextMatching(matching), CQuality(10));
	EXPECT_EQ(matching.size(), 2u);
	lowered.Threshold = CQuality(12);
	EXPECT_EQ(lowered.GetNextMatching(matching), UnsetQuality);
}

// A text in which every word is the same has more matchings than could ever be listed. The best one joins words at like
// places, and no text is too long for it.
TEST(MatchingGenerator, FindsAGoodMatchingAmongManyAlike)
{
	CSembraHeap heap;
	heap.SetLimits({.MaxBlockSize = 64 << 20});
	const CMemoryManagerSwitcher switcher(&heap);
	for (const int count : {100, 800}) {
		CGenerator generator(count, count);
		fill(generator, count, count, [](int left, int right) {
			return left == Missed || right == Missed ? 1203 : left % 3 == right % 3 ? 0 : 3072;
		});
		CArray<CTestPair> matching;
		for (int i = 0; i < 100; ++i) {
			EXPECT_EQ(generator.GetNextMatching(matching), CQuality()) << i;
			EXPECT_TRUE(i > 0 ||
			            std::ranges::all_of(matching, [](const CTestPair& pair) { return pair.Left == pair.Right; }));
		}
	}
}

} // namespace
