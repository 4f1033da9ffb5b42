/*
 * Checks full sets of sizes around multiples of 32: their count, last member, subset relation and
 * iteration.
 */
#include "base/DynamicBitSet.h"

namespace {

TEST(DynamicBitSetMembers, AreWalkedAcrossTheBordersOfWords)
{
	for (const int count : {0, 1, 31, 32, 33, 160}) {
		CDynamicBitSet set = CDynamicBitSet::Full(count);
		EXPECT_EQ(set.Count(), count);
		EXPECT_EQ(set.FindLast(), count - 1);
		EXPECT_TRUE(set.IsSubsetOf(CDynamicBitSet::Full(count + 1)));
		EXPECT_FALSE(CDynamicBitSet::Full(count + 1).IsSubsetOf(set));

		int expected = 0;
		// Removing the member just visited must not disturb the walk, which still meets every
		// number in order.
		for (const int member : set) {
			EXPECT_EQ(member, expected++);
			set.Remove(member);
		}
		EXPECT_EQ(expected, count);
		EXPECT_EQ(set.FindLast(), -1);
	}
}

} // namespace
