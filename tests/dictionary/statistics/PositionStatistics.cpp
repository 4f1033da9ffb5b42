/*
 * Checks two readers of position statistics against small dictionaries with hand-picked numbers:
 * one rates what may be left out between two tokens, the other how far from its parent a child
 * stands. A test fills the statistics of a description first, then compiles it into a
 * CCompiledDictionary and questions a reader built on the compiled result. Tables of cases hold
 * the questions, with a text that names the failing one. The last test leaves the statistics empty
 * and expects neutral answers.
 */
#include "dictionary/statistics/EllipsisNeighboursStatistics.h"
#include "dictionary/statistics/LinkDistanceStatistics.h"
#include "support/CompiledDictionary.h"
#include "support/Qualities.h"

#include <gtest/gtest.h>

namespace {

using namespace DictionaryWriter;

TEST(EllipsisNeighbours, SayWhatMayBeLeftOut)
{
	// Tokens 0 and 1 are their own representatives; 2 and 3 have them.
	constexpr std::uint32_t None = 0, Comma = 1, Dash = 2, Colon = 4, Uncounted = 8;
	constexpr int Be = 100, Have = 200, Unseen = 300;
	CDictionary description(1033);
	CEllipsisNeighbours& neighbours = description.Statistics.EllipsisNeighbours;
	neighbours.Default = q(-5000);
	neighbours.Representatives = {0, 1, 0, 1};
	// Only bits in this mask count. Uncounted lies outside it, so a question with that bit alone
	// is answered like None, with 2 for Be.
	neighbours.Punctuators = Comma | Dash | Colon;
	constexpr int Any = CEllipsisNeighbours::AnyPunctuator;
	// A place is a left token, a right token and its punctuators by bit number, so 0 is Comma and
	// 1 is Dash. The quality beside a punctuator is for lexemes missing from its own list: between
	// 0 and 1 Dash gives Be 5, while Comma, which lists nothing, gives 3.
	neighbours.Places = {{0, 1, {{Any, q(1), {{Be, q(2)}}}, {0, q(3)}, {1, q(4), {{Be, q(5)}, {Have, q(6)}}}}},
	                     {2, 3, {{Any, q(11)}, {1, q(14), {{Be, q(15)}}}}},
	                     {2, 0, {{1, q(21)}}}};
	const CCompiledDictionary dictionary(description);
	const auto& table = GetStatisticsTable<CEllipsisNeighboursTable>(*dictionary, TStatisticsTable::EllipsisNeighbours);

	struct CCase {
		const char* Text;
		int Left, Right;
		std::uint32_t Punctuators;
		int Lexeme;
		std::int32_t Expected;
	};
	// Of several punctuators the best one wins: Comma | Dash gives Have max(3, 6) = 6. One without
	// any entry spoils the whole answer, so Comma | Colon falls to the default although Comma has
	// 3. A lexeme that no list of the place names gets the default too.
	for (const CCase& c : {
			 CCase{"no punctuator", 0, 1, None, Be, 2},
			 CCase{"a punctuator that tells nothing", 0, 1, Uncounted, Be, 2},
			 CCase{"a lexeme that is listed elsewhere", 0, 1, None, Have, 1},
			 CCase{"a lexeme that is listed nowhere", 0, 1, None, Unseen, -5000},
			 CCase{"the best of two punctuators", 0, 1, Comma | Dash, Have, 6},
			 CCase{"listed for one punctuator, not for the other", 0, 1, Comma | Dash, Be, 5},
			 CCase{"a punctuator that was never seen here", 0, 1, Comma | Colon, Be, -5000},
			 CCase{"neighbours with statistics of their own", 2, 3, Dash, Be, 15},
			 CCase{"the representatives help out", 2, 3, Comma | Dash, Be, 15},
			 CCase{"the representatives stand in", 0, 3, Dash, Be, 5},
			 CCase{"the representatives know nothing", 3, 0, None, Be, -5000},
			 CCase{"a neighbour without a token", -1, 1, None, Be, -5000},
		 }) {
		// What a pair lacks is looked up for its representatives. For 2 and 3 Dash has 15 of its
		// own and Comma takes 3 from 0 and 1, so 15 wins. For 3 and 0 the representatives are 1
		// and 0, a place that does not exist, hence the default.
		EXPECT_EQ(CEllipsisNeighboursStatistics(table, c.Left, c.Right).CalculateQuality(c.Punctuators, c.Lexeme),
		          q(c.Expected))
			<< c.Text;
	}
	// Four representatives make 0 to 3 the valid tokens. -1 may stand for a missing neighbour, but
	// 4 is an error.
	EXPECT_THROW(CEllipsisNeighboursStatistics(table, 0, 4), CInternalException);
}

class CLinkDistanceTest : public testing::Test {
protected:
	CDictionary description{1033};
	CLinkDistances& distances = description.Statistics.LinkDistances;

	static std::string Text(const CLinkDistanceQuality& quality)
	{
		// One string lets a case compare link, length and distance at once. The distance quality
		// is left out when the distance is not covered.
		return std::to_string(quality.Link.Units()) + " " + std::to_string(quality.Length.Units()) + " " +
		       (quality.IsCovered ? std::to_string(quality.Distance.Units()) : "uncovered");
	}
};

TEST_F(CLinkDistanceTest, RateWhereAChildStands)
{
	// Where no distances were counted, the quality falls evenly with the bucket: distance 3 gives
	// -1000 * 3 / 5 = -600. If the link has distances for this or the other side,
	// LastBucketOfKnown divides instead, and distance 1 gives -1000 / 2 = -500. Large distances
	// share buckets: 5 lies in bucket 4 and gives -800.
	distances.FarthestQuality = q(-1000);
	distances.LastBucket = 5;
	distances.LinkQuality = q(-1);
	distances.LengthQuality = q(-2);
	distances.LastBucketOfKnown = 2;
	distances.LengthQualityOfKnown = q(-3);
	constexpr TObjectId Template = 1 << 20, Other = Template + 1;
	// The index in Lengths is the length of the child, the index in the inner list its distance.
	// The last length also serves longer children: length 4 gets -50 and -7 from length 3. Length
	// 70 keeps the -7, but its length quality sinks to -100.
	distances.Links = {
		{7,
	     Template,
	     {{.Quality = q(10),
	       .Lengths = {{q(-100), {q(0), q(-10), q(-20)}}, {q(-30), {q(-5)}}, {q(-40), {}}, {q(-50), {q(0), q(-7)}}}},
	      {.IsRight = true, .Quality = q(20)},
	      {.IsParentElliptic = true, .Quality = q(30), .Lengths = {{q(-60), {}}}},
	      {.IsChildElliptic = true, .Quality = q(40)}}},
	};
	const CCompiledDictionary dictionary(description);
	const CLinkDistanceStatistics statistics(*dictionary);

	constexpr int Unknown = CLinkPlace::UnknownLength;
	struct CCase {
		const char* Text;
		CLinkPlace Place;
		const char* Expected;
		int MaxDistance;
	};
	// For an unknown length the best sum of length and distance counts. At distance 0 length 1
	// wins with -30 - 5 = -35. At distance 1 it is not covered, and length 3 wins with -50 - 7 =
	// -57 against -110 for length 0. If no length covers the distance, the best length quality,
	// -30, remains.
	for (const CCase& c : {
			 CCase{"an unknown link",
	               {.SurfaceSlot = 7, .OrderTemplate = Other, .ChildLength = 1, .Distance = 3},
	               "-1 -2 -600",
	               7},
			 CCase{"too far for any",
	               {.SurfaceSlot = 8, .OrderTemplate = Template, .ChildLength = 1, .Distance = 8},
	               "-1 -2 uncovered",
	               7},
			 CCase{"counted",
	               {.SurfaceSlot = 7, .OrderTemplate = Template, .ChildLength = 0, .Distance = 1},
	               "10 -100 -10",
	               2},
			 CCase{"farther than counted",
	               {.SurfaceSlot = 7, .OrderTemplate = Template, .ChildLength = 1, .Distance = 1},
	               "10 -30 uncovered",
	               0},
			 CCase{"a length without distances",
	               {.SurfaceSlot = 7, .OrderTemplate = Template, .ChildLength = 2, .Distance = 1},
	               "10 -40 -500",
	               64},
			 CCase{"longer than counted",
	               {.SurfaceSlot = 7, .OrderTemplate = Template, .ChildLength = 4, .Distance = 1},
	               "10 -50 -7",
	               1},
			 CCase{"much longer than counted",
	               {.SurfaceSlot = 7, .OrderTemplate = Template, .ChildLength = 70, .Distance = 1},
	               "10 -100 -7",
	               1},
			 CCase{"the best length",
	               {.SurfaceSlot = 7, .OrderTemplate = Template, .ChildLength = Unknown, .Distance = 0},
	               "10 -30 -5",
	               2},
			 CCase{"the best length that is covered",
	               {.SurfaceSlot = 7, .OrderTemplate = Template, .ChildLength = Unknown, .Distance = 1},
	               "10 -50 -7",
	               2},
			 CCase{"the best length that is not",
	               {.SurfaceSlot = 7, .OrderTemplate = Template, .ChildLength = Unknown, .Distance = 3},
	               "10 -30 uncovered",
	               2},
			 CCase{"only the other side is known",
	               {.SurfaceSlot = 7, .OrderTemplate = Template, .IsRight = true, .ChildLength = 1, .Distance = 1},
	               "20 -3 -500",
	               2},
			 CCase{"only lengths are known",
	               {.SurfaceSlot = 7,
	               .OrderTemplate = Template,
	               .IsParentElliptic = true,
	               .ChildLength = 0,
	               .Distance = 2},
	               "30 -60 -400",
	               7},
			 CCase{"a kind of link without data",
	               {.SurfaceSlot = 7,
	               .OrderTemplate = Template,
	               .IsChildElliptic = true,
	               .ChildLength = Unknown,
	               .Distance = 5},
	               "40 -2 -800",
	               7},
		 }) {
		EXPECT_EQ(Text(statistics.CalculateQuality(c.Place)), c.Expected) << c.Text;
		// The limit follows from the same data: three counted distances end at 2, a single one at
		// 0, and five buckets reach to 7.
		EXPECT_EQ(statistics.GetMaxDistance(c.Place), c.MaxDistance) << c.Text;
	}
	// -2 is neither a length nor the mark for an unknown one.
	EXPECT_THROW(statistics.CalculateQuality({.SurfaceSlot = 7, .OrderTemplate = Template, .ChildLength = -2}),
	             CInternalException);
}

TEST_F(CLinkDistanceTest, AreNeutralWithoutStatistics)
{
	const CCompiledDictionary dictionary(description);
	const CLinkDistanceStatistics statistics(*dictionary);
	// With all statistics at zero even distance 100 is covered, although the limit below is 64.
	EXPECT_EQ(Text(statistics.CalculateQuality({.SurfaceSlot = 7, .OrderTemplate = 1, .Distance = 100})), "0 0 0");
	EXPECT_EQ(statistics.GetMaxDistance({7, 1}), 64);
	const auto& table = GetStatisticsTable<CEllipsisNeighboursTable>(*dictionary, TStatisticsTable::EllipsisNeighbours);
	EXPECT_EQ(CEllipsisNeighboursStatistics(table, 3, 4).CalculateQuality(0, 1), q(0));
}

} // namespace
