/*
 * Checks FindMaximalCompatibleSets against written-out results and against a search through all
 * subsets. Both tests describe a matrix by its conflicts, and matrixWithout makes every other pair
 * compatible. findSets joins the sets it gets into one text, so the first test also fixes the
 * order in which they come.
 */
#include "semantics/translations/CompatibleSets.h"

#include <gtest/gtest.h>

#include <random>

namespace {

using CConflicts = std::vector<std::pair<int, int>>;

CCompatibilityMatrix matrixWithout(int count, const CConflicts& conflicts)
{
	CCompatibilityMatrix matrix(count);
	for (int a = 0; a < count; ++a) {
		for (int b = a + 1; b < count; ++b) {
			// Pairs are looked up with the lower number first, so a conflict such as {2, 0} or {1,
			// 1} has no effect. The random test may produce such pairs.
			if (std::ranges::count(conflicts, std::pair(a, b)) == 0)
				matrix.SetCompatible(a, b);
		}
	}
	return matrix;
}

std::string findSets(int count, const CConflicts& conflicts)
{
	std::string text;
	for (const CItemSet& set : FindMaximalCompatibleSets(matrixWithout(count, conflicts))) {
		text += text.empty() ? "" : " ";
		for (const int item : set)
			text += std::to_string(item);
	}
	return text;
}

TEST(CompatibleSets, AreAllFoundUpToSevenItemsAndSomeBeyond)
{
	EXPECT_EQ(findSets(3, {}), "012");
	EXPECT_EQ(findSets(3, {{0, 2}}), "01 12");
	EXPECT_EQ(findSets(7, {{0, 1}, {2, 3}}), "12456 02456 03456 13456");
	// With seven items all four sets are expected, with eight one is left out: 134567 is just as
	// compatible as the other three.
	EXPECT_EQ(findSets(8, {{0, 1}, {2, 3}}), "034567 024567 124567");
	EXPECT_EQ(findSets(8, {}), "01234567");
	EXPECT_EQ(findSets(8, {{0, 7}, {1, 7}}), "0123456 234567");
	EXPECT_EQ(FindMaximalCompatibleSets(CCompatibilityMatrix(20)).size(), 16u);
}

TEST(CompatibleSets, OfTheExactSearchAreThoseThatTryingEverySubsetFinds)
{
	std::mt19937 random;
	for (int round = 0; round < 300; ++round) {
		const int count = 1 + round % 7;
		CConflicts conflicts;
		for (unsigned i = random() % 25; i > 0; --i)
			conflicts.emplace_back(random() % count, random() % count);
		const CCompatibilityMatrix matrix = matrixWithout(count, conflicts);

		// Such a set consists of just those items that go with all its other members.
		std::vector<CItemSet> expected;
		for (unsigned bits = 1; bits < 1u << count; ++bits) {
			CItemSet set, fitting;
			for (int item = 0; item < count; ++item) {
				if (bits >> item & 1)
					set.push_back(item);
			}
			// With items 0 to 2 and a conflict of 0 and 2, the set {0} gives {0, 1} here and is
			// rejected, while {0, 1} gives itself.
			for (int item = 0; item < count; ++item) {
				if (std::ranges::all_of(set,
				                        [&](int other) { return other == item || matrix.AreCompatible(item, other); }))
					fitting.push_back(item);
			}
			if (set == fitting)
				expected.push_back(set);
		}
		EXPECT_TRUE(std::ranges::is_permutation(FindMaximalCompatibleSets(matrix), expected)) << "round " << round;
	}
}

} // namespace
