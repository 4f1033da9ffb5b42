/*
 * Rates the punctuators at a position by the conjunction rules of a constituent, with one pair of
 * qualities for each group of punctuators there. The public questions choose a rule set and a way
 * to offer its separators, and lookUp does the rating and keeps the last answer. A returned span
 * points into that kept answer, so it must be used before the next question of the same kind.
 */
#include "syntax/intermediate/BorderPunctuationCache.h"

#include "dictionary/SemanticDictionary.h"
#include "dictionary/forms/Punctuator.h"
#include "dictionary/rules/ConjunctionRule.h"
#include "syntax/intermediate/ConstituentFragment.h"
#include "syntax/models/QualityCalculator.h"
#include "syntax/rough/GenericConstituentsGraph.h"

CBorderPunctuationCache& CBorderPunctuationCache::Of(CGenericConstituentsGraph& graph)
{
	if (graph.BorderPunctuationCache == nullptr)
		graph.BorderPunctuationCache = new CBorderPunctuationCache;
	return *graph.BorderPunctuationCache;
}

// offerRule(rule, offer) calls offer(punctuator, quality) for each separator of the rule that is asked for.
template <class TOfferRule>
auto CBorderPunctuationCache::lookUp(CEntry& entry, const CGenericConstituent& conjunct, int position,
                                     const CDynamicBitSet& rules, TOfferRule offerRule) -> CQualities
{
	// The rules are not part of the key. That works because each entry is used with one rule set
	// of the conjunct only.
	if (entry.Conjunct == &conjunct && entry.Position == position)
		return entry.Qualities;

	const CGenericConstituentsGraph& graph = *conjunct.Graph;
	const CLogCoordPosition& gap = graph.LogCoords->GetPosition(position);
	// The key is cleared during the refill and set again at the end, so a half-filled answer can't
	// be taken for a finished one.
	entry.Conjunct = nullptr;
	entry.Qualities.assign(gap.Groups.size(), NoSeparatorQuality);
	for (const int number : rules) {
		const CConjunctionRule& rule = *graph.Dictionary.ConjunctionRules()[number];
		offerRule(rule, [&](std::uint32_t punctuator, CQuality quality) {
			for (int group = 0; group < gap.Groups.size(); ++group) {
				if ((gap.Groups[group] & punctuator) == 0)
					continue;
				const CQuality ofRule = graph.QualityCalculator.CalculateConjunctionRuleQuality(rule);
				// The rule can only lower the bound: one rated above zero counts as zero, one
				// below keeps its penalty.
				RaiseQualityPair(entry.Qualities[group], {quality, std::min(CQuality(), ofRule)});
			}
		});
	}
	entry.Conjunct = &conjunct;
	entry.Position = position;
	return entry.Qualities;
}

auto CBorderPunctuationCache::GetSeparators(const CGenericConstituent& conjunct, int position, CSurfaceSlot::TSide side)
	-> CQualities
{
	const auto offerSeparators = [&](const CConjunctionRule& rule, auto offer) {
		const std::uint32_t rare = conjunct.Graph->LogCoords->GetPosition(position).RarePunctuators;
		const CQuality ifRare = conjunct.Graph->QualityCalculator.Parameters().SuspiciousPunctuatorPenalty;
		for (const CConjunctionPunctuator& separator : rule.GetPunctuators()) {
			const std::uint32_t punctuator = GetPunctuatorSet(separator.GetPunctuator());
			offer(punctuator, CQuality(separator.GetQuality()) + ((punctuator & rare) != 0 ? ifRare : CQuality()));
		}
	};
	// The sides cross, since a conjunct on the left makes this one the right-hand conjunct of the
	// rule.
	return side == CSurfaceSlot::TSide::Left
	           ? lookUp(leftSeparators, conjunct, position, conjunct.RightConjunctRules, offerSeparators)
	           : lookUp(rightSeparators, conjunct, position, conjunct.LeftConjunctRules, offerSeparators);
}

auto CBorderPunctuationCache::GetOuterLeftSeparators(const CGenericConstituent& conjunct, int position) -> CQualities
{
	const auto offerOuterSeparator = [](const CConjunctionRule& rule, auto offer) {
		offer(GetPunctuatorSet(rule.GetOuterLeftSeparator()), CQuality());
	};
	// A constituent that begins a chain is a left-hand conjunct. Its outer separator is offered at
	// neutral quality, without the penalty for rare punctuators.
	return lookUp(outerLeftSeparators, conjunct, position, conjunct.LeftConjunctRules, offerOuterSeparator);
}
