/*
 * Checks how lists of qualities by position are raised, added to and merged, and how bit masks
 * select positions in them.
 */
#include "foundation/PositionQualities.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

TEST(PositionQualities, ImpossibleEntriesChangeOnlyByRaising)
{
	const CQuality none = ImpossibleQuality;
	CPositionQualities qualities;
	// Raising past the end fills the gap with impossible entries, and position 2 stays impossible
	// because the offered value is lower still.
	RaiseQualityAt(qualities, 1, none + CQuality(1));
	RaiseQualityAt(qualities, 2, none - CQuality(1));
	AddToPossibleQualities(qualities, CQuality(4));
	EXPECT_THAT(qualities, ElementsAre(none, none + CQuality(5), none));

	// The impossible end of the others adds no length.
	qualities = {CQuality(1), CQuality(20)};
	// Position 1 keeps 20 against 7 + 3 = 10, and position 2 is new and gets 10.
	MergeShiftedQualities(qualities, CPositionQualities{none, CQuality(7), CQuality(7), none}, CQuality(3));
	EXPECT_THAT(qualities, ElementsAre(CQuality(1), CQuality(20), CQuality(10)));
}

TEST(PositionQualities, MasksOfPositions)
{
	const std::vector<std::uint32_t> masks = {0b0001, 0b0010, 0b0101, 0b1000};
	CPositionQualities qualities;
	RaiseQualitiesWhereMaskMeets(qualities, masks, 0, CQuality(5));
	EXPECT_TRUE(qualities.empty());
	// The bit meets masks 0 and 2, so position 1 between them is filled as impossible.
	RaiseQualitiesWhereMaskMeets(qualities, masks, 0b0001, CQuality(5));
	EXPECT_THAT(qualities, ElementsAre(CQuality(5), ImpossibleQuality, CQuality(5)));
	EXPECT_EQ(GetMaskOfPossiblePositions(qualities, masks), 0b0101u);
	// Positions beyond the given masks are left out, here position 2.
	EXPECT_EQ(GetMaskOfPossiblePositions(qualities, std::span(masks).first(2)), 0b0001u);
}
