/*
 * Scores conjunction rules and the distance between their conjuncts from two tables found at
 * construction. A rule's statistics index picks its entry in the first table and its rows of
 * distance qualities in the second. Distances past the end of a row are scored along a straight
 * line.
 */
#include "dictionary/statistics/ConjunctionStatistics.h"

#include "dictionary/rules/ConjunctionRule.h"

namespace {

// What holds where nothing was counted.
constexpr int UsualConjunctReach = 30;
constexpr CQuality FarthestConjunctQuality = -2 * QualityUnit;

} // namespace

CConjunctionStatistics::CConjunctionStatistics(const CSemanticDictionary& dictionary)
	: rules(GetStatisticsTable<CCountedArray<std::int32_t>>(dictionary, TStatisticsTable::ConjunctionRules)),
	  distances(GetStatisticsTable<CReferenceArray>(dictionary, TStatisticsTable::ConjunctDistances))
{
}

CQuality CConjunctionStatistics::GetRuleQuality(const CConjunctionRule& rule) const
{
	return rule.GetStatisticsIndex() < rules.Count() ? CQuality(rules[rule.GetStatisticsIndex()]) : CQuality();
}

std::span<const std::int32_t> CConjunctionStatistics::getDistances(const CConjunctionRule& rule,
                                                                   CCorelessConjuncts coreless) const
{
	// Each rule has four rows in a run: index 5 with only the right conjunct coreless gives 4 * 5
	// + 1 = 21.
	const int row = CCorelessConjuncts::Combinations * rule.GetStatisticsIndex() + coreless.Index();
	return ElementsOf(distances.Find<CCountedArray<std::int32_t>>(row, &distances));
}

CQuality CConjunctionStatistics::GetDistanceQuality(const CConjunctionRule& rule, CCorelessConjuncts coreless,
                                                    int distance) const
{
	const std::int64_t words = std::max(distance, 0);
	const std::span<const std::int32_t> counted = getDistances(rule, coreless);
	if (words < std::ssize(counted))
		return CQuality(counted[words]);

	// The line runs from 0 at distance 0 through the last counted point, and capping that point at
	// 0 keeps it from rising. With nothing counted, distance 15 gives -2 * 15 / 30 = -1 unit.
	const std::int64_t lastQuality = counted.empty() ? FarthestConjunctQuality.Units() : std::min(counted.back(), 0);
	// A row with a single value would otherwise lead to a division by zero.
	const std::int64_t lastDistance =
		counted.empty() ? UsualConjunctReach : std::max<std::int64_t>(std::ssize(counted) - 1, 1);
	return std::max(CQuality::FromUnits(lastQuality * words / lastDistance), FarthestConjunctQuality);
}

int CConjunctionStatistics::GetDistanceLimit(const CConjunctionRule& rule, CCorelessConjuncts coreless) const
{
	const auto counted = static_cast<int>(getDistances(rule, coreless).size());
	// 30 counted distances give 30 + 4 = 34 and 5 give 5 + 1 = 6, so at least one uncounted
	// distance stays below the limit.
	return counted == 0 ? UsualConjunctReach : counted + std::max(1, 4 * counted / UsualConjunctReach);
}
