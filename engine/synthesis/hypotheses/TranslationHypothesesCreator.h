#pragma once

#include "synthesis/hypotheses/ConstituentHypothesis.h"

// Makes hypotheses in which translations of whole expressions are applied.
class CTranslationHypothesesCreator {
public:
	explicit CTranslationHypothesesCreator(const CConstituentHypothesis& base) : base(base) {}

	// Replaces the list. It stays empty when the sentence has no such translations for the node.
	void CreateHypotheses(CConstituentHypotheses& hypotheses) const;

private:
	using CGroup = CArray<CTranslation*>;

	const CConstituentHypothesis& base;

	void createForGroup(const CGroup& group, CConstituentHypotheses& hypotheses) const;
};
