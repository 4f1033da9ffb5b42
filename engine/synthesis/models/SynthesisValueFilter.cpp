/*
 * Fits the general grammar value filter to constituents and synthesis models, and runs it over one
 * subtree. The traits methods hand the filter's requests on to the model, which does the narrowing
 * by itself. FilterGrammarValues picks the links that concern the subtree, builds the filter from
 * them, gives it the settings and starts it.
 */
#include "synthesis/models/SynthesisValueFilter.h"

#include "semantics/analysis/GrammarValueFilterLinks.h"
#include "semantics/analysis/GrammarValueFilterRun.h"
#include "syntax/models/QualityCalculator.h"
#include "synthesis/models/SynthesisModel.h"

// The header declares this instantiation extern, so the members of the filter are generated here
// for its users to link against.
template class CGrammarValueFilter<CConstituent>;

bool CValueFilterTraits<CConstituent>::NarrowToModel(TNode& node, const TModel& model)
{
	// Changes the node and not the model. An empty intersection is not reported, since the answer
	// is true in either case.
	node.GrammarValue = CGrammarValueSet::Intersection(node.GrammarValue, model.GrammarValue);
	return true;
}

void CValueFilterTraits<CConstituent>::AgreeWithGrammarValue(const TNode&, TModel& model, const CGrammarValueSet& value)
{
	// The soft way: a value the model cannot agree with leaves it unchanged, and the filter is not
	// told. IntersectModel is the strict counterpart that can fail.
	model.RestrictGrammarValueSoftly(value);
}

void CValueFilterTraits<CConstituent>::InstallModel(TNode& node, TModel& model) { node.SetModel(&model); }

bool CValueFilterTraits<CConstituent>::IntersectModel(TModel& model, const CGrammarValueSet& value)
{
	return model.RestrictGrammarValue(value);
}

bool CValueFilterTraits<CConstituent>::KeepDescendantRules(TModel& model, CDescendantRules rules)
{
	return model.RestrictToDescendantCheckRules(rules);
}

void CValueFilterTraits<CConstituent>::CollectDescendantRules(const TModel& model,
                                                              CArray<const CSlotCheckDescendantRule*>& rules,
                                                              CDynamicBitSet& uncertain)
{
	model.CollectDescendantCheckRules(rules, uncertain);
}

const CQualityParameters& CValueFilterTraits<CConstituent>::GetQualityParameters(const TNode& root)
{
	return GetCurrentEngineContext().GetQualityCalculator(root.GetDictionary().GetLanguage()).Parameters();
}

bool FilterGrammarValues(const CSemanticStructure& structure, CConstituent& root, const CValueFilterSettings& settings)
{
	CArray<const CSemanticStructureNonTreeLink*> nonTreeLinks;
	CArray<const CSemanticStructureNonTreeLink*> commonChildLinks;
	structure.GetNonTreeLinksOfNode(root, nonTreeLinks);
	structure.GetCommonChildLinksOfNode(root, commonChildLinks);
	CArray<const CSemanticStructureExternalNonTreeLink*> externalLinks;
	// The loop variable has to be a reference, because its address is kept; the structure must
	// therefore outlive the filter. Conjunction links below are copied instead.
	for (const CSemanticStructureExternalNonTreeLink& link : structure.ExternalNonTreeLinks) {
		if (link.IsInsideSubtree(root))
			externalLinks.push_back(&link);
	}
	CArray<CSemanticStructureConjunctionLink> conjunctionLinks;
	std::ranges::copy_if(structure.ConjunctionLinks, std::back_inserter(conjunctionLinks),
	                     [&](const CSemanticStructureConjunctionLink& link) { return link.IsInsideSubtree(root); });

	CSynthesisValueFilter filter(root, nonTreeLinks, commonChildLinks, externalLinks, conjunctionLinks);
	// Settings are a base of the filter, and the cast assigns that part alone. It has to happen
	// before Run.
	static_cast<CValueFilterSettings&>(filter) = settings;
	return filter.Run();
}
