// Copies of generic models, for a cloned constituent or for a copy of the whole graph.

#include "syntax/models/GenericModel.h"
#include "syntax/word_order/OrderRankCalculator.h"

#include <memory>

// Copies a model together with its family and ties both to the given graph. Links to other models
// are dropped, and cached results are left to be calculated again.
CGenericModelFamily* CGenericModelFamily::CopyToGraph(CGenericConstituentsGraph& graph) const
{
	auto* const copy = new CGenericModelFamily(*this);
	copy->Graph = &graph;
	copy->DerivedModels.clear();
	return copy;
}

CGenericModel* CGenericModel::CopyToGraph(CGenericConstituentsGraph& graph) const
{
	// Both copies have owners until the end, so nothing leaks if a later step throws.
	std::unique_ptr<CGenericModelFamily> family(Family->CopyToGraph(graph));
	std::unique_ptr<CGenericModel> copy(new CGenericModel(*this));
	copy->Family = family.get();
	copy->Companion = nullptr;
	copy->PreciseModels = nullptr;

	copy->LexemeQualities.clear();
	copy->MaxLexemeQuality = ImpossibleQuality;
	for (CArray<CLexicalVariantQuality>& cache : copy->classQualityCaches)
		cache.clear();
	copy->conditionCache.clear();
	copy->slotConditionCache.clear();
	copy->formTextCache.clear();

	// Built for the copy, as a shared calculator would still serve the old model.
	if (OrderRanks != nullptr)
		copy->OrderRanks = new COrderRankCalculator(*OrderRanks, *copy);
	family.release();
	return copy.release();
}
