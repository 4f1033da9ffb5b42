/*
 * Pins the numbers of the enumerators, because the sets are bit masks in which bit n stands for
 * the value n: 0b1111 << 16 holds the kinds 16 to 19.
 */
#include "lexical/graph/SegmentKinds.h"

TEST(SegmentKinds, SetsAndNamesFollowTheNumbers)
{
	EXPECT_EQ(WordLikeSegmentKinds.Bits(), 0b10'1100'0001'1110u);
	EXPECT_EQ(SpacingAndPunctuatorSegmentKinds.Bits(), 0b1111u << 16);
	EXPECT_EQ(NormalSegmentTypes.Bits(), 0b1'1111u);
	EXPECT_EQ(PunctuatorSegmentTypes.Bits(), 0b111'0010'0000u);
	EXPECT_EQ(AllSegmentTypesMask.Bits(), 2047u);

	for (int value = 0; value < 32; ++value) {
		const auto kind = static_cast<TLexicalSegmentKind>(value);
		// A number without a name is no kind, so it is skipped.
		if (!GetSegmentKindName(kind).empty()) {
			EXPECT_EQ(IsSeparatorKind(kind), SpacingAndPunctuatorSegmentKinds.Contains(kind)) << value;
			EXPECT_EQ(IsOverlayKind(kind), value > 20) << value;
		}
	}
	EXPECT_EQ(GetSegmentKindName(TLexicalSegmentKind::FormatedText), u"FormatedText");
}
