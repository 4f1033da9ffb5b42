#pragma once

#include "syntax/precise/PreciseConstituent.h"

class CSyntacticStructure;

// The models of a finished tree were chosen node by node. This search settles each of them on its best forms so that
// they fit the tree as a whole. It tries three ways to do so, the best first, until one passes the grammar value
// filter.
class CModelAlternativeSearch {
public:
	// Narrows a model to its best forms that agree with the ancestors and with some children; false if there are none.
	using TFitModel = bool (*)(CPreciseModel& model, const CGrammarValueConstraintChain& parents,
	                           std::span<const CAgreementPair> children);

	CSyntacticStructure& Structure;
	const TFitModel FitModel;
	bool IsPartOfLargerTree = false;

	CModelAlternativeSearch(CSyntacticStructure& structure, TFitModel fitModel)
		: Structure(structure), FitModel(fitModel)
	{
	}

	// Whether a tree that has passed the strict filter has no other forms than its best ones. Then Run changes nothing.
	bool IsSettled() const;
	// False when no way reaches the root, and each model had to be settled on its own.
	bool Run();

private:
	bool isSettled(const CPreciseConstituent& node, const CGrammarValueConstraintChain& chain) const;
	bool RunFilter(TCheckMode mode) const;
	void FitModelsAlone(CPreciseConstituent& node) const;
};
