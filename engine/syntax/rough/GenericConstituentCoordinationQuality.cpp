// How likely two rough constituents are conjuncts under a rule.

#include "dictionary/forms/Punctuator.h"
#include "dictionary/rules/ConjunctionRule.h"
#include "syntax/models/QualityCalculator.h"
#include "syntax/rough/ConjunctSeparators.h"
#include "syntax/rough/GenericConstituentsGraph.h"

// Rates two rough constituents as conjuncts under a conjunction rule by three components: the
// quality of the rule itself, the distance between the cores, and the best separator that the rule
// accepts between them. The constituent asked is the right conjunct, the argument the left one.
// The right one caches the result under the Id of the left one and the number of the rule, so a
// pair once rated keeps its quality even if an extent changes afterwards.
CQuality GetConjunctionRuleBaseQuality(const CConjunctionRule& rule)
{
	constexpr CQuality unlikeConjunctsPenalty = CQuality::FromReal(-0.1);
	return CQuality(rule.GetQuality()) + (rule.IsHomogeneous() ? CQuality() : unlikeConjunctsPenalty);
}

CQuality CalculateConjunctDistanceQuality(const CGenericConstituent& left, const CGenericConstituent& right,
                                          const CConjunctionRule& rule)
{
	const CLogCoordSystem& coords = *right.Graph->LogCoords;
	// Counted in ordinals from core to core: a left core that ends at ordinal 4 and a right one
	// that begins at 7 give 3. Equal ordinals give 0 and still pass the check.
	const int distance = coords.GetPosition(right.CoreBegin).Ordinal - coords.GetPosition(left.CoreEnd).Ordinal;
	Verify(distance >= 0, "a left conjunct ends behind the begin of the right one");
	const CQualityCalculator& calculator = right.Graph->QualityCalculator;
	return calculator.Switches().Weigh(calculator.Statistics().Conjunctions.GetDistanceQuality(
		rule, {.Left = !left.HasCore(), .Right = !right.HasCore()}, distance));
}

static CQuality rateBestSeparatorOfConjuncts(const CGenericConstituent& left, const CGenericConstituent& right,
                                             const CConjunctionRule& rule)
{
	// Unlike the distance, separators are sought between the extended edges, so what lies within
	// either extent is not taken for one.
	const std::uint32_t between =
		CConjunctSeparators(*right.Graph->LogCoords, left.ExtendedEnd, right.ExtendedBegin).SeenBy(rule);
	// Stays impossible if no punctuator of the rule is seen there; of several, the best counts.
	CQuality best = ImpossibleQuality;
	for (const CConjunctionPunctuator& separator : rule.GetPunctuators()) {
		if ((between & GetPunctuatorSet(separator.GetPunctuator())) != 0)
			best = std::max(best, CQuality(separator.GetQuality()));
	}
	return best;
}

CGenericLinkQuality CGenericConstituent::CalculateCoordinationQuality(const CGenericConstituent& left,
                                                                      const CConjunctionRule& rule) const
{
	const std::uint64_t key = PairKey(left.Id, rule.GetNumber());
	if (const auto cached = CoordinationQualityCache.find(key); cached != CoordinationQualityCache.end())
		return cached->second;

	CGenericLinkQuality quality;
	quality.Add(&CGenericLinkQuality::SyntFormQuality, GetConjunctionRuleBaseQuality(rule));
	quality.Add(&CGenericLinkQuality::LinkDistanceQuality, CalculateConjunctDistanceQuality(left, *this, rule));
	quality.Add(&CGenericLinkQuality::PunctuationQuality, rateBestSeparatorOfConjuncts(left, *this, rule));
	CoordinationQualityCache.emplace(key, quality);
	return quality;
}
