/*
 * Fills a set of pairs of slot address and flag, each inserted twice, and checks membership
 * before, after and once it is cleared.
 */
#include "syntax/rough/SlotInstanceSet.h"

#include <gtest/gtest.h>

TEST(SlotInstanceSet, KeepsSlotsOfWordsAndOfEllipsisApartWhileItGrows)
{
	// Only the addresses matter, four bytes apart; the test never reads a slot through them.
	alignas(4) static const char records[4000] = {};
	const auto slot = [](int i) { return reinterpret_cast<const CSurfaceSlotInstance*>(records + 4 * i); };
	CSlotInstanceSet set;
	EXPECT_FALSE(set.contains({slot(0), false}));
	for (int i = 0; i < 1000; i += 2) {
		set.insert({slot(i), i % 4 == 0});
		set.insert({slot(i), i % 4 == 0});
	}
	for (int i = 0; i < 1000; ++i) {
		EXPECT_EQ(set.contains({slot(i), true}), i % 4 == 0);
		EXPECT_EQ(set.contains({slot(i), false}), i % 4 == 2);
	}

	set.clear();
	EXPECT_FALSE(set.contains({slot(0), true}));
	set.insert({slot(1), false});
	EXPECT_TRUE(set.contains({slot(1), false}));
}
