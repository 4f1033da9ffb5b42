/*
 * Rates the links of a syntactic tree from counted statistics, the kind of slot and the fit of
 * meanings. CalculateSlotLinkQuality joins these for one link; the tree link and pair frequency
 * methods look up a record, weigh the counted value by the calculator's switches and return zero
 * where nothing is counted. Three of the lookups keep their results in the caches of the current
 * engine context. Conjunctions and the distance of referential control are rated by formulas of
 * their own at the end.
 */
#include "syntax/models/QualityCalculator.h"

#include "context/EngineContext.h"
#include "dictionary/forms/SyntParadigm.h"
#include "dictionary/rules/ConjunctionRule.h"
#include "syntax/models/QualityCaches.h"
#include "syntax/models/RelativeQuality.h"

#include <cmath>

namespace {

constexpr CQuality HalfWeight = CQuality::FromReal(0.5);

// Links inside of idioms are not counted.
bool areTreeLinksCounted(const CQualityCalculator& calculator, std::uint16_t surfaceSlot)
{
	// The slot is looked up last, and its number is not checked here. UndefinedSurfaceSlot must
	// therefore be turned away by the caller, as CalculateTreeLinkStatisticsDifference does.
	return calculator.Switches().TreeLinks && !calculator.Statistics().TreeLinks.IsEmpty() &&
	       calculator.Dictionary().SurfaceSlots()[surfaceSlot]->GetType() != TSurfaceSlotType::Idiomatic;
}

// None also where links are not counted.
const CSlotRecord* findCountedTreeLink(const CQualityCalculator& calculator, std::uint16_t surfaceSlot,
                                       std::uint16_t parentParadigm, std::uint16_t childParadigm)
{
	return areTreeLinksCounted(calculator, surfaceSlot)
	           ? calculator.Statistics().TreeLinks.FindSlotRecord(surfaceSlot, parentParadigm, childParadigm)
	           : nullptr;
}

bool areClassPairsCounted(const CQualityCalculator& calculator, const CSemanticClass& first,
                          const CSemanticClass& second)
{
	return calculator.Switches().TreeLinks && first.IsNormal() && !first.IsControlled() && second.IsNormal() &&
	       !second.IsControlled();
}

// The calculation runs only on a miss. A result of zero is stored like any other, since absence
// shows as a null pointer and not as a value.
template <class TKey, class TCalculate>
CQuality rememberQuality(CLRUHashCache<TKey, CQuality>& cache, const TKey& key, TCalculate calculate)
{
	const CQuality* known = cache.Find(key);
	return known != nullptr ? *known : cache.Insert(key, calculate());
}

// The best of the semantic slots that a lexical slot may express.
CQuality rateMeaningOfSlotLink(const CQualityCalculator& calculator, const ISlotOwner& parent,
                               const CSurfaceSlotInstance& slot, const CGrammarValueSet* childValue,
                               const CVariantSet& child, CSlotLinkTerms terms)
{
	const CVariantSet owner = parent.GetVariants();
	CArray<const CSemanticSlot*> restrictions;
	parent.CollectFillerRestrictions(slot, restrictions);
	CArray<CRestrictionPair> diatheses;
	// Stays at failure when there are no restrictions or the child fits none of them, and
	// CalculateSlotLinkQuality then gives up the whole link.
	CQuality best = FailureQuality;
	for (const CSemanticSlot* restriction : restrictions) {
		CQuality quality = calculator.CalculateSemanticSlotFillingQualityOverVariants(owner, restriction, child,
		                                                                              TWeakFillers::Accepted);
		// Leaving here keeps the terms below from being added to a failed quality.
		if (quality.IsFailed())
			continue;
		const std::uint16_t semanticSlot = restriction->GetNumber();
		if (terms.Contains(TSlotLinkTerm::DiathesisRestrictions)) {
			// The array is shared by the passes of the loop, so it is emptied first, and no
			// restriction of the previous semantic slot can count for this one.
			diatheses.clear();
			parent.CollectDiathesisRestrictions(slot, semanticSlot, diatheses);
			const TUnfilledCore core =
				restriction->GetInfo().IsRestrictedByLexicalCore() ? TUnfilledCore::Possible : TUnfilledCore::Excluded;
			quality += calculator.CalculateDiathesisRestrictionsQuality(diatheses, child, childValue, core);
		}
		if (terms.Contains(TSlotLinkTerm::PairStatistics)) {
			quality +=
				RateOverVariantPairs(owner, child, [&](const CSemanticClass& first, const CSemanticClass& second) {
					return calculator.CalculatePairFrequencyQuality(semanticSlot, first, second) * HalfWeight;
				});
		}
		best = std::max(best, quality);
	}
	return best;
}

} // namespace

CQuality CQualityCalculator::GetSlotKindQuality(std::uint16_t surfaceSlot) const
{
	Verify(surfaceSlot < Dictionary().SurfaceSlots().Count(), "there is no such surface slot");
	const CSurfaceSlot& slot = *Dictionary().SurfaceSlots()[surfaceSlot];
	switch (slot.GetType()) {
	case TSurfaceSlotType::Grammar:
		return parameters.GrammaticalSlotQuality;
	case TSurfaceSlotType::Idiomatic:
		return parameters.IdiomaticSlotQuality;
	case TSurfaceSlotType::MovementResult:
		return parameters.TargetSlotQuality;
	default:
		return slot.IsReduplication() ? parameters.ReduplicationSlotQuality : parameters.LexicalSlotQuality;
	}
}

CQuality CQualityCalculator::CalculateSlotStatisticsQuality(const CSlotLink& link) const
{
	// Spares the walk over variant pairs, in which GetTreeLinkStatistic would return zero each
	// time.
	if (!areTreeLinksCounted(*this, link.SurfaceSlot))
		return CQuality();
	return RateOverVariantPairs(
		link.Parent, link.Child, [&](const CSemanticClass& parent, const CSemanticClass& child) {
			return GetTreeLinkStatistic(link.SurfaceSlot, link.ParentParadigm, link.ChildParadigm, &parent, &child);
		});
}

// Builds the quality in two stages: the meaning of the link, rated for lexical slots alone, then
// the slot's own terms if SlotTerms is asked for. Other kinds of slot skip the first stage and
// start from zero, so without SlotTerms they get zero.
CQuality CQualityCalculator::CalculateSlotLinkQuality(const ISlotOwner& parent, const CSurfaceSlotInstance& slot,
                                                      const CGrammarValueSet* childValue, std::uint16_t childParadigm,
                                                      const CVariantSet& child, CSlotLinkTerms terms) const
{
	using enum TSlotLinkTerm;
	Verify(!terms.ContainsAll({PairStatistics, SlotTerms}), "two statistics of the same classes would count twice");
	CQuality quality;
	if (slot.GetSlot().GetType() == TSurfaceSlotType::Lexical) {
		quality = rateMeaningOfSlotLink(*this, parent, slot, childValue, child, terms);
		if (quality.IsFailed())
			return FailureQuality;
	}
	if (!terms.Contains(SlotTerms))
		return quality;

	const std::uint16_t number = slot.GetSlotNumber();
	const COrderTemplateSet orders = parent.GetOrderTemplates();
	quality += GetSlotKindQuality(number);
	quality += CalculateSlotStatisticsQuality(
		{number, orders.Paradigm.GetNumber(), parent.GetVariants(), childParadigm, child});
	// This term works the other way round: it is counted unless NoSlotCombinations is set. The
	// child is rated as one on the right whose fillers are marked NotFilled.
	if (!terms.Contains(NoSlotCombinations)) {
		quality += CalculateSlotCombinationsQuality(
			parent.GetOrderedWord(), orders, CSurfaceSlot::TSide::Right,
			{.SurfaceSlot = number, .Paradigm = childParadigm, .FillerCount = CSlotChild::NotFilled});
	}
	return quality;
}

CQuality CQualityCalculator::GetTreeLinkStatistic(std::uint16_t surfaceSlot, std::uint16_t parentParadigm,
                                                  std::uint16_t childParadigm, const CSemanticClass* parent,
                                                  const CSemanticClass* child) const
{
	// Settled before the cache is asked, so the zero given for a missing class or an uncounted
	// link is never stored.
	if (parent == nullptr || child == nullptr || !areTreeLinksCounted(*this, surfaceSlot))
		return CQuality();
	const CQualityCaches::CTreeLinkKey key = {parent, child, surfaceSlot, parentParadigm, childParadigm};
	return rememberQuality(GetCurrentEngineContext().Caches().TreeLinks, key, [&] {
		const CSlotRecord* link = statistics.TreeLinks.FindSlotRecord(surfaceSlot, parentParadigm, childParadigm);
		if (link == nullptr)
			return CQuality();
		return Switches().Weigh(CQuality(link->BaseQuality) +
		                        link->Classes.GetClassPairValueWithSingles(parent, child));
	});
}

CQuality CQualityCalculator::GetTreeLinkBaseStatistic(std::uint16_t surfaceSlot, std::uint16_t parentParadigm,
                                                      std::uint16_t childParadigm) const
{
	const CSlotRecord* link = findCountedTreeLink(*this, surfaceSlot, parentParadigm, childParadigm);
	return link != nullptr ? Switches().Weigh(CQuality(link->BaseQuality)) : CQuality();
}

// Half of what the classes add to the bare link between the two paradigms. With 0.8 for the link
// with its classes and 0.5 for the base, the result is 0.15.
CQuality CQualityCalculator::CalculateTreeLinkStatisticsDifference(std::uint16_t surfaceSlot,
                                                                   std::uint16_t parentParadigm,
                                                                   const CSemanticClass* parent,
                                                                   std::uint16_t childParadigm,
                                                                   const CSemanticClass* child) const
{
	if (surfaceSlot == UndefinedSurfaceSlot)
		return CQuality();
	return (GetTreeLinkStatistic(surfaceSlot, parentParadigm, childParadigm, parent, child) -
	        GetTreeLinkBaseStatistic(surfaceSlot, parentParadigm, childParadigm)) *
	       HalfWeight;
}

// Looks at one side only: the value of the parent's class in the record, without the base quality,
// at half weight. GetTreeLinkChildClassStatistic treats the child alike, so the two together weigh
// as much as one full value.
CQuality CQualityCalculator::GetTreeLinkParentClassStatistic(std::uint16_t surfaceSlot, std::uint16_t parentParadigm,
                                                             std::uint16_t childParadigm,
                                                             const CSemanticClass& parent) const
{
	const CSlotRecord* link = findCountedTreeLink(*this, surfaceSlot, parentParadigm, childParadigm);
	return link != nullptr ? Switches().Weigh(link->Classes.GetFirstClassValue(&parent)) * HalfWeight : CQuality();
}

CQuality CQualityCalculator::GetTreeLinkChildClassStatistic(std::uint16_t surfaceSlot, std::uint16_t parentParadigm,
                                                            std::uint16_t childParadigm,
                                                            const CSemanticClass& child) const
{
	const CSlotRecord* link = findCountedTreeLink(*this, surfaceSlot, parentParadigm, childParadigm);
	return link != nullptr ? Switches().Weigh(link->Classes.GetSecondClassValue(&child)) * HalfWeight : CQuality();
}

CQuality CQualityCalculator::CalculatePairFrequencyQuality(std::uint16_t semanticSlot, const CSemanticClass& first,
                                                           const CSemanticClass& second) const
{
	if (!areClassPairsCounted(*this, first, second))
		return CQuality();
	return rememberQuality(GetCurrentEngineContext().Caches().ClassPairs, {&first, &second, semanticSlot}, [&] {
		return Switches().Weigh(statistics.Frequencies.GetSlotPairQuality(semanticSlot, &first, &second));
	});
}

CQuality CQualityCalculator::CalculatePairFrequencyQuality(std::uint16_t semanticSlot, const CSemanticClass& first,
                                                           const CSemanticClass& second,
                                                           CFrequencyStatistics::TSide wanted) const
{
	if (!areClassPairsCounted(*this, first, second))
		return CQuality();
	// The side is part of the key; without it the results for the two sides would be taken for
	// each other.
	const CQualityCaches::CSidedClassPairKey key = {{&first, &second, semanticSlot},
	                                                wanted == CFrequencyStatistics::TSide::Second};
	return rememberQuality(GetCurrentEngineContext().Caches().SidedClassPairs, key, [&] {
		return Switches().Weigh(
			statistics.Frequencies.GetSlotPairQualityOneSided(semanticSlot, &first, &second, wanted));
	});
}

// Tries each pairing of a left and a right variant and keeps the one with the highest total. A
// conjunct gets its value alone, its share of the common value and the gap between its variant and
// the best one on its side: if the best has 0.9, a variant with 0.6 is charged 0.3. With no
// variants on one side the default result is returned.
CConjunctedClassesQuality CQualityCalculator::CalculateConjunctedClassesQuality(int kind, const CVariantSet& first,
                                                                                const CVariantSet& second) const
{
	const CClassPairTable& table = statistics.ConjunctedClasses.GetClasses(kind);
	const CLexicalVariantList firsts = first.Collect(), seconds = second.Collect();
	const CQuality bestFirst = GetBestVariantQuality(firsts), bestSecond = GetBestVariantQuality(seconds);
	CConjunctedClassesQuality best;
	CQuality bestTotal = ImpossibleQuality;
	for (const CLexicalVariant& right : seconds) {
		const CQuality rightAlone = Switches().Weigh(table.GetSecondClassValue(right.Class));
		for (const CLexicalVariant& left : firsts) {
			const CQuality leftAlone = Switches().Weigh(table.GetFirstClassValue(left.Class));
			const CQuality together = Switches().Weigh(table.GetClassPairValue(left.Class, right.Class));
			const CQuality rightShare = together * HalfWeight;
			// The left share is the remainder, not a second halving, so the two shares add up to
			// the common value however the multiplication rounds. Of 0.4, each conjunct gets 0.2.
			const CConjunctedClassesQuality pair = {{leftAlone + together - rightShare, left.Quality - bestFirst},
			                                        {rightAlone + rightShare, right.Quality - bestSecond}};
			// The strict comparison keeps the earliest of equal pairs, with the right variants in
			// the outer loop.
			if (const CQuality total = pair.First.Total() + pair.Second.Total(); total > bestTotal) {
				bestTotal = total;
				best = pair;
			}
		}
	}
	return best;
}

// A rule that is not homogeneous loses 0.1, so a quality of 0.5 then counts as 0.4.
CQuality CQualityCalculator::GetConjunctionRuleOwnQuality(const CConjunctionRule& rule) const
{
	constexpr CQuality UnlikeConjunctsPenalty = CQuality::FromReal(-0.1);
	return CQuality(rule.GetQuality()) + (rule.IsHomogeneous() ? CQuality() : UnlikeConjunctsPenalty);
}

CQuality CQualityCalculator::CalculateConjunctionRuleQuality(const CConjunctionRule& rule) const
{
	return GetConjunctionRuleOwnQuality(rule) + Switches().Weigh(statistics.Conjunctions.GetRuleQuality(rule));
}

// Falls by 0.03 a word at first and then more slowly. Each sentence counts as five more words, and
// isSubstituted matters only once there is a sentence between. With 8 words, one sentence and no
// substitution the start is 0.7 and the distance 13, damped to 10 + ln 4, about 11.39, which gives
// about 0.36 times the parameter. Four words and no sentence give 0.88.
CQuality CQualityCalculator::CalculateReferentialControlDistanceQuality(bool isSubstituted, int words,
                                                                        int sentences) const
{
	constexpr double WordsOfSentenceBorder = 5, WordsThatCountFully = 10, LossByWord = 0.03;
	Verify(words >= 0, "a controller is at a negative distance");
	const double start = sentences <= 0 ? 1.0 : isSubstituted ? 0.3 : 0.7;
	double distance = words + WordsOfSentenceBorder * sentences;
	// Adding 1 makes the logarithm zero at the limit, so the curve has no jump there.
	if (distance > WordsThatCountFully)
		distance = WordsThatCountFully + std::log(distance - WordsThatCountFully + 1);
	// The factor may fall below zero: with substitution, a distance damped to 11.39 gives 0.3 -
	// 0.34 = -0.04.
	return CQuality::FromReal(start - LossByWord * distance) * parameters.ReferentialControlDistanceQuality;
}
