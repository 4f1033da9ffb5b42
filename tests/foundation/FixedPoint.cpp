#include "foundation/FixedPoint.h"

TEST(FixedPoint, IsWrittenWithThousandths)
{
	const std::pair<std::int64_t, std::u16string_view> cases[] = {
		{0, u"0.0"},       {1, u"0.001"},      {33, u"0.032"},           {51, u"0.05"},
		{1023, u"0.999"},  {1024, u"1.0"},     {-1536, u"-1.5"},         {2049, u"2.001"},
		{-4454, u"-4.35"}, {45860, u"44.785"}, {-10240000, u"-10000.0"}, {INT32_MIN, u"-2097152.0"},
	};
	for (const auto& [value, text] : cases) {
		EXPECT_EQ(FixedPointToString(static_cast<std::int32_t>(value)), text);
		EXPECT_EQ(FixedPoint64ToString(value), text);
	}
	EXPECT_EQ(FixedPoint64ToString(INT64_MIN), u"-9007199254740992.0");
}

TEST(FixedPoint, IsReadStrictly)
{
	const std::pair<std::u16string_view, std::int32_t> good[] = {
		{u"1", 1024},
		{u" \t-0,5\u00A0", -512},
		{u"2.001", 2049},
		{u".5", 512},
		{u"+3.", 3072},
		{u"0.99999", 1024},
		{u"0.12345678999999", 126},
		{u"2097151", 2097151 * 1024},
		{u"-2097152", INT32_MIN},
	};
	for (const auto& [text, expected] : good) {
		std::int32_t value = 7;
		EXPECT_TRUE(ParseFixedPoint(text, value)) << Utf8Str(text);
		EXPECT_EQ(value, expected) << Utf8Str(text);
	}

	for (const std::u16string_view text : {u"", u" ", u"-", u".", u"- 1", u"--1", u"1e3", u"1.5x", u"1.2.3", u"1 2",
	                                       u"2097152", u"4194304", u"99999999999999999999999", u"2097151.9999"}) {
		std::int32_t value = 7;
		EXPECT_FALSE(ParseFixedPoint(text, value)) << Utf8Str(text);
		EXPECT_EQ(value, 7);
	}
}

TEST(Quality, WeightingTruncatesTowardZero)
{
	EXPECT_EQ(CQuality(-1) * CQuality(512), CQuality(0));
	EXPECT_EQ(CQuality(-1023) * CQuality(1), CQuality(0));
	EXPECT_EQ(CQuality(-1025) * QualityUnit, CQuality(-1025));
	EXPECT_EQ(ImpossibleQuality * CQuality(2048), CQuality(-20480000)) << "the product needs more than 32 bits";
}

TEST(Quality, StaysInsideItsRange)
{
	EXPECT_EQ(CQuality(INT32_MIN) + ImpossibleQuality, CQuality(INT32_MIN));
	EXPECT_EQ(UnsetQuality * 1000, CQuality(INT32_MAX));
	EXPECT_EQ(-CQuality(INT32_MIN), CQuality(INT32_MAX));
	EXPECT_EQ(CQuality::FromReal(-1e300), CQuality(INT32_MIN));
}

TEST(Quality, ComesFromRealNumbersAndCounts)
{
	EXPECT_EQ(CQuality::FromReal(-0.2), CQuality(-205));
	EXPECT_EQ(CQuality::FromReal(0.05), CQuality(51));
	EXPECT_EQ(CQuality::FromReal(1.981), CQuality(2029));
	EXPECT_EQ(CQuality::FromCount(0), CQuality(0));
	EXPECT_EQ(CQuality::FromCount(10), QualityUnit);
}
