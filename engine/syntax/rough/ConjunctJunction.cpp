/*
 * Tests whether a conjunction rule can join two constituents at a logical position. The rule's
 * separators are gathered as a bit set and intersected with what stands there; the joining test
 * then asks whether one separator, together with the punctuators of both constituents, explains
 * the whole position. Opening the coordination categories is a separate step on a grammar value.
 */
#include "syntax/rough/ConjunctJunction.h"

#include "dictionary/SemanticDictionary.h"
#include "dictionary/forms/Punctuator.h"
#include "dictionary/rules/ConjunctionRule.h"
#include "syntax/rough/GenericConstituentsGraph.h"

std::uint32_t GetSeparatorsOfRule(const CConjunctionRule& rule)
{
	std::uint32_t separators = 0;
	for (const CConjunctionPunctuator& separator : rule.GetPunctuators())
		separators |= GetPunctuatorSet(separator.GetPunctuator());
	return separators;
}

std::uint32_t FindSeparatorsOfRule(const CConjunctionRule& rule, const CGenericConstituent& right, int position)
{
	const CLogCoordSystem& coords = *right.Graph->LogCoords;
	const std::uint32_t present =
		rule.LooksAtBrackets()
			? coords.GetPunctuatorMask(position, position, right.CoreEnd, CLogCoordSystem::TBrackets::Ignorable)
			: coords.GetPosition(position).Punctuators;
	// Zero when none of the rule's separators is found here, which rules out a join.
	return present & GetSeparatorsOfRule(rule);
}

bool ArePunctuatorsAccountedFor(const CGenericConstituentsGraph& graph, int position, std::uint32_t accounted)
{
	const std::uint32_t wordBorder = GetPunctuatorSet(graph.Dictionary.Header().EmptyPunctuator);
	return graph.LogCoords->GetPosition(position).IsAccountedFor(accounted | wordBorder);
}

bool CanBeJoinedAt(const CGenericConstituent& left, const CGenericConstituent& right, const CConjunctionRule& rule,
                   int position, std::uint32_t tolerated)
{
	// The punctuation masks below are read only once both edges are possible at this position.
	if (!left.CanEndAt(position) || !right.CanBeginAt(position) || FindSeparatorsOfRule(rule, right, position) == 0)
		return false;
	const std::uint32_t accounted =
		left.EndPunctuationMasks[position] | right.BeginPunctuationMasks[position] | tolerated;
	// One separator at a time: a rule that takes a comma or a dash doesn't take both.
	return std::ranges::any_of(rule.GetPunctuators(), [&](const CConjunctionPunctuator& separator) {
		// With 1 and 3 as the rule's separators and both present, each try still needs the other
		// to be accounted for elsewhere, for instance by a constituent's mask or the tolerated
		// set.
		return ArePunctuatorsAccountedFor(*right.Graph, position,
		                                  accounted | GetPunctuatorSet(separator.GetPunctuator()));
	});
}

void OpenCoordinationCategories(CGrammarValueSet& value)
{
	// The header comes from the value's own category table, so no graph is needed. Any earlier
	// narrowing of these four categories is lost.
	const CMainHeader& header = CMainHeader::Of(&value.GetCategoryTable());
	for (const TGrammarCategory category : {header.ConjunctionHeadCategory, header.NoConjunctionCategory,
	                                        header.DoubleConjunctionCategory, header.CoordinationCategory})
		value.SetCategoryFull(category);
}
