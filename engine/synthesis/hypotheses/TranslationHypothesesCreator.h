#pragma once

#include "synthesis/hypotheses/ConstituentHypothesis.h"

// Makes hypotheses in which translations of whole expressions are applied: all that go together, and, where there are
// few, all but one or two.
class CTranslationHypothesesCreator {
public:
	explicit CTranslationHypothesesCreator(const CConstituentHypothesis& base) : base(base) {}

	// Replaces the list. It stays empty when the sentence has no such translations for the node.
	void CreateHypotheses(CConstituentHypotheses& hypotheses) const;

	// Which members of a group are tried together: the whole first.
	using CSubset = CArray<int>;
	static CArray<CSubset> BuildTranslationSubsets(int count);

private:
	using CGroup = CArray<CTranslation*>;

	const CConstituentHypothesis& base;

	// Missing if none of the translations can be applied.
	CConstituentHypothesis* createHypothesisForSubset(const CGroup& group, const CSubset& subset) const;
	CHypothesisTrial createDistributedHypothesis(CGroup& translations, CConstituentIdMap& nodes) const;
};
