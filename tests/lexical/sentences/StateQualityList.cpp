/*
 * Adds overlapping state masks to a list and compares the outcome as mask:units pairs, best
 * quality first.
 */
#include "lexical/sentences/StateQualityList.h"

#include <gtest/gtest.h>

static std::string text(const CStateQualityList& list)
{
	std::string text;
	for (const CStateQualityList::CEntry& entry : list)
		text += std::to_string(entry.States) + ":" + std::to_string(entry.Units) + " ";
	return text;
}

// States 1 and 2 are the bits 1 and 2.
TEST(StateQualityList, KeepsTheBestWayToEachState)
{
	CStateQualityList list(1);
	list.Add(1, CQuality());
	list.Add(1, CQuality(-5));
	EXPECT_EQ(text(list), "1:0 ");
	// State 1 is already reached at 0, so mask 3 at -5 leaves only its bit 2.
	list.Add(3, CQuality(-5));
	EXPECT_EQ(text(list), "1:0 2:-5 ");
	list.Add(3, CQuality(5));
	EXPECT_EQ(text(list), "3:5 1:0 2:-5 ");

	CStateQualityList some;
	EXPECT_TRUE(some.CopyIntersection(list, 2));
	// 1:0 shares no bit with 2 and drops out; 3:5 is cut to 2:5.
	EXPECT_EQ(text(some), "2:5 2:-5 ");
	EXPECT_FALSE(some.CopyIntersection(list, 4));
	EXPECT_EQ(some.BestQuality(), ImpossibleQuality);
	some.AddAll(list);
	EXPECT_EQ(text(some), text(list));
}
