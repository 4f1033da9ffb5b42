/*
 * Works through the arithmetic of punctuator requests, which hold a quality for each allowed
 * punctuator and sets of which one member must be present. Requests are filled from slot variants,
 * merged as alternatives, combined at a shared boundary, or widened by an absorbing bracket.
 */
#include "syntax/punctuation/PunctuatorsRequest.h"
#include "support/TinyGrammar.h"

#include <gtest/gtest.h>

namespace {

// Qualities are given by punctuator number but required sets as masks, so 3 in the first list and
// 0b1000 in the second mean the same punctuator.
CPunctuatorsRequest requestFor(std::initializer_list<std::pair<int, int>> qualities,
                               std::initializer_list<std::uint32_t> required = {})
{
	CPunctuatorsRequest request;
	for (const auto& [punctuator, quality] : qualities)
		request.AddPunctuators(1u << punctuator, CQuality(quality));
	for (const std::uint32_t set : required)
		request.RequiredSets.push_back(set);
	return request;
}

TEST(PunctuatorsRequest, ASlotRequiresPunctuatorsOnlyWhereAllItsVariantsDo)
{
	using enum CPunctuatorsRequest::TEdge;
	CTinyGrammar grammar;
	grammar.IsDraft = true;
	grammar.SurfaceSlots.Add(
		{.Name = u"Aside",
	     .RightPunctuators = {
			 {.Left = 3, .Right = 1, .Quality = -3},
			 {.Left = 3, .Right = 2, .Quality = -100},
			 {.Left = 4, .Right = 2, .RightStatus = CSlotPunctuators::TStatus::Allowed, .Quality = -20}}});
	const CCompiledDictionary dictionary(grammar);
	std::vector<CSlotPunctuationVariant> variants;
	for (const auto& description :
	     dictionary->SurfaceSlots()[grammar.SurfaceSlots.Slot(u"Aside")]->GetPunctuators(CSurfaceSlot::TSide::Right))
		variants.emplace_back(description);

	CPunctuatorsRequest left, right;
	left.AddSlotVariants(variants, Left);
	right.AddSlotVariants(variants, Right);
	// Each edge gets half of a variant's quality, rounded toward zero: -3 gives -1, -100 gives
	// -50, -20 gives -10. The best half wins, so 2 gets -10. The right edge requires nothing,
	// because the third variant merely allows its punctuator.
	EXPECT_EQ(left, requestFor({{3, -1}, {4, -10}}, {0b11000}));
	EXPECT_EQ(right, requestFor({{1, -1}, {2, -10}}));

	EXPECT_ANY_THROW(left.AddSlotVariants(variants, Left));
	variants[0].RightPunctuator = 32;
	EXPECT_ANY_THROW(right.AddSlotVariants(variants, Right));
}

TEST(PunctuatorsRequest, AlternativesKeepTheBestQualitiesAndTheCommonObligations)
{
	const auto merged = [](CPunctuatorsRequest request, const CPunctuatorsRequest& other) {
		request.MergeAlternative(other, CQuality(50));
		return request;
	};
	const CPunctuatorsRequest first = requestFor({{0, -10}, {2, -200}}, {0b101, 0b100});
	EXPECT_EQ(merged({}, first), first) << "without the offset";
	EXPECT_EQ(merged(first, requestFor({}, {0b1})), first);
	// The offset is added to the other request first, so its 2 goes from -100 to -50 and beats
	// -200. Obligations keep the bits common to both sides, and equal results are kept once.
	EXPECT_EQ(merged(first, requestFor({{0, -100}, {2, -100}, {4, 0}}, {0b10100})),
	          requestFor({{0, -10}, {2, -50}, {4, 50}}, {0b100}));
	EXPECT_EQ(merged(requestFor({{0, 0}}), first), requestFor({{0, 40}, {2, -150}}));
}

TEST(PunctuatorsRequest, ASharedBoundaryIsNoBetterThanEitherAndHasTheObligationsOfBoth)
{
	const CPunctuatorsRequest slot = requestFor({{2, 0}}, {0, 0b100});
	const CPunctuatorsRequest child = requestFor({{2, -2048}, {4, -1024}}, {0b10000, 0b100});
	EXPECT_EQ(CombinePunctuatorsRequests(slot, child), requestFor({{2, -1024}, {4, -1024}}, {0b100, 0b10000}));
	// The two sides are not alike: a void child leaves the slot as it is, but a void slot makes
	// the result void.
	EXPECT_EQ(CombinePunctuatorsRequests(slot, {}), slot);
	EXPECT_TRUE(CombinePunctuatorsRequests({}, child).IsVoid());
}

TEST(PunctuatorsRequest, ABracketStandsForWhatItAbsorbs)
{
	CPunctuatorsRequest request = requestFor({{1, -30}, {2, -20}, {3, 0}}, {0b1010, 0b1000});
	// Of the absorbed punctuators 1 and 2 are allowed, and 31 gets the better quality, -20. In
	// 0b1010 bit 1 gives way to bit 31; 0b1000 holds nothing absorbed and stays.
	request.Absorb(31, 0b1000110);
	EXPECT_EQ(request, requestFor({{1, -30}, {2, -20}, {3, 0}, {31, -20}}, {0x80000008, 0b1000}));

	request = requestFor({{0, 0}}, {0b10});
	request.Absorb(5, 0b10);
	EXPECT_EQ(request, requestFor({{0, 0}}, {0b100000}));
}

TEST(PunctuatorsRequest, AnswersWhatItAllowsAndWhatSatisfiesIt)
{
	CPunctuatorsRequest request = requestFor({}, {0});
	EXPECT_EQ(request.GetBestQuality(), ImpossibleQuality);
	EXPECT_TRUE(request.IsSatisfiedBy(0));

	request = requestFor({{1, -5}}, {0b110, 0, 0b1000});
	request.AddPunctuators(0b1010, CQuality(-7));
	request.AddToQualities(CQuality(100));
	EXPECT_EQ(request.GetAllowedPunctuators(), 0b1010u);
	EXPECT_EQ(request.GetBestQuality(), CQuality(95));
	// Bit 2 is not allowed, yet it meets 0b110: the required sets alone count here, and the empty
	// one demands nothing.
	EXPECT_TRUE(request.IsSatisfiedBy(0b1100));
	EXPECT_FALSE(request.IsSatisfiedBy(0b0110));
}

} // namespace
