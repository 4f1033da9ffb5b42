/*
 * Ties the generic grammar value filter to trees of precise constituents and runs it over one
 * syntactic structure. The traits narrow a node to its model, pull a model towards a value and
 * charge for rare agreement, while FilterGrammarValues gathers the links of the structure, hands
 * them to a filter with its settings and returns what the run answers.
 */
#include "semantics/analysis/PreciseValueFilter.h"

#include "semantics/analysis/GrammarValueFilterLinks.h"
#include "semantics/analysis/GrammarValueFilterRun.h"
#include "syntax/models/QualityCalculator.h"
#include "syntax/trees/SyntacticStructure.h"

template class CGrammarValueFilter<CPreciseConstituent>;

bool CValueFilterTraits<CPreciseConstituent>::NarrowToModel(TNode& node, const TModel& model)
{
	if (!node.LexicalClasses.Intersects(model.LexicalClasses))
		return false;
	node.LexicalClasses.Intersect(model.LexicalClasses);
	// Equal values would intersect to themselves, so the setter is spared.
	if (node.GrammarValue != model.GrammarValue)
		node.SetGrammarValue(CGrammarValueSet::Intersection(node.GrammarValue, model.GrammarValue));
	return true;
}

// A constituent may have fewer classes than its model, and must keep one of them.
void CValueFilterTraits<CPreciseConstituent>::AgreeWithGrammarValue(const TNode& node, TModel& model,
                                                                    const CGrammarValueSet& value)
{
	// For a node with class A and a model with A and B, agreement might leave the model only B. So
	// it is tried on a copy, which is dropped if it shares no class with the node. A model within
	// the node's classes runs no such risk.
	if (model.LexicalClasses.IsSubsetOf(node.LexicalClasses)) {
		model.AgreeWithGrammarValue(value);
		return;
	}
	CPreciseModel agreed = model;
	agreed.AgreeWithGrammarValue(value);
	if (agreed.LexicalClasses.Intersects(node.LexicalClasses))
		model = std::move(agreed);
}

const CQualityParameters& CValueFilterTraits<CPreciseConstituent>::GetQualityParameters(const TNode& root)
{
	return root.GetQualityCalculator().Parameters();
}

void CValueFilterTraits<CPreciseConstituent>::ChargeAgreementPenalties(std::span<TNode* const> nodes,
                                                                       std::span<TNonTreeLink* const> links,
                                                                       std::span<TExternalLink* const> externalLinks,
                                                                       CQuality linkPenalty)
{
	for (TNonTreeLink* const link : links)
		link->ApplyAgreementPenalty(linkPenalty);
	for (TExternalLink* const link : externalLinks)
		link->ApplyAgreementPenalty(linkPenalty);
	for (TNode* const node : nodes)
		node->RecalculateAgreementQualities();
}

bool FilterGrammarValues(const CSyntacticStructure& structure, const CValueFilterSettings& settings)
{
	CPreciseNonTreeLinks links;
	CPreciseNonTreeLinks commonChildLinks;
	CArray<CAdjacentChildrenLink> conjunctionLinks;
	structure.GetNonTreeLinksExceptCommonChild(links);
	structure.GetCommonChildLinks(commonChildLinks);
	structure.Root->CollectLinksBetweenAdjacentChildren(conjunctionLinks);

	CPreciseValueFilter filter(*structure.Root, links, commonChildLinks, structure.ExternalNonTreeLinks,
	                           conjunctionLinks);
	// Assigns only the settings base of the filter; the tree and links given to the constructor
	// stay. It has to come before Run.
	static_cast<CValueFilterSettings&>(filter) = settings;
	return filter.Run();
}
