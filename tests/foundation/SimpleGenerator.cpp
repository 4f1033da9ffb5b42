/*
 * Compares the generator with a plain enumeration of all combinations, where a set takes one
 * variant from each element and its quality is the sum of theirs. Random small inputs check
 * content and order, and fixed ones check the limit on variants, extreme qualities and elements
 * without variants.
 */
#include "foundation/SimpleGenerator.h"

#include <numeric>
#include <random>

namespace {

struct CNumberedVariant {
	int Number;
	CQuality Quality;
};

TEST(SimpleGenerator, GivesWhatBruteForceGives)
{
	using TSet = std::pair<CQuality, std::vector<int>>;
	constexpr CQuality Zero(100);
	std::mt19937 random(1);
	for (int round = 0; round < 300; ++round) {
		Zentha::CSimpleGenerator<CNumberedVariant> generator(Zero);
		// With no elements there is still one set, the empty one with the starting quality.
		std::vector<TSet> expected = {{Zero, {}}};
		for (int element = 0; element < round % 6; ++element) {
			CArray<CNumberedVariant>& variants = generator.Variants.emplace_back();
			std::vector<TSet> longer;
			for (int number = static_cast<int>(random() % 4); number >= 0; --number) {
				// In every fifth round the qualities are just 0, 1 or 2, so that many sets tie.
				variants.push_back({number, CQuality(2 - static_cast<int>(random() % (round % 5 == 0 ? 3 : 1000)))});
				for (TSet set : expected) {
					set.first += variants.back().Quality;
					set.second.push_back(number);
					longer.push_back(set);
				}
			}
			expected = longer;
		}

		std::vector<TSet> given;
		CArray<CNumberedVariant> set;
		// The quality has to be read before GetNextSet, which moves on to the following set.
		for (CQuality next = generator.NextSetQuality(); generator.GetNextSet(set); next = generator.NextSetQuality()) {
			ASSERT_TRUE(generator.CanGenerate());
			ASSERT_TRUE(given.empty() || next <= given.back().first);
			given.push_back({next, {}});
			for (const CNumberedVariant& variant : set)
				given.back().second.push_back(variant.Number);
		}
		// Sets of equal quality may come in any order, so both lists are sorted before they are
		// compared.
		std::ranges::sort(given);
		std::ranges::sort(expected);
		ASSERT_EQ(given, expected);
		EXPECT_TRUE(set.empty());
		EXPECT_FALSE(generator.CanGenerate());
		EXPECT_EQ(generator.NextSetQuality(), ImpossibleQuality);
		EXPECT_FALSE(generator.GetNextSet(set));
	}
}

TEST(SimpleGenerator, KeepsTheBestVariantsAndTakesAnyQuality)
{
	const auto qualityOf = [](int units) { return CQuality(units); };
	const auto allSets = [&](CArray<CArray<int>> variants) {
		Zentha::CSimpleGenerator<int, 64, decltype(qualityOf)> generator({}, ImpossibleQuality, qualityOf);
		generator.Variants = std::move(variants);
		std::vector<CArray<int>> sets;
		for (CArray<int> set; generator.GetNextSet(set);)
			sets.push_back(set);
		return sets;
	};
	CArray<int> many(100);
	std::iota(many.begin(), many.end(), 0);
	// The limit is 64, so of the qualities 0 to 99 those from 99 down to 36 remain.
	const auto sets = allSets({many});
	ASSERT_EQ(sets.size(), 64u);
	EXPECT_EQ(sets.front()[0], 99);
	EXPECT_EQ(sets.back()[0], 36);

	constexpr int Low = INT32_MIN;
	// Low + Low does not fit in an int, yet that set must come out, and last.
	EXPECT_EQ(allSets({{Low, 5}, {0, Low}}), (std::vector<CArray<int>>{{5, 0}, {5, Low}, {Low, 0}, {Low, Low}}));
	EXPECT_EQ(allSets({{ImpossibleQuality.Units()}}).size(), 1u);
	// An element without variants is an error, not an empty result.
	EXPECT_THROW(allSets({{1}, {}}), CInternalException);
}

} // namespace
