#pragma once

#include "base/Containers.h"

class CConstituent;
class CConstituentHypothesis;

// Dependents that conjuncts share: where the one that is spelt out stands, and which repetitions go.
class CCommonChildHandler {
public:
	explicit CCommonChildHandler(CConstituentHypothesis& hypothesis);

	// Those that the meaning knows are put where all their heads reach them.
	void ArrangeSourceCommonChildren();
	// Equal ones at the inner edges of two conjuncts are merged. Answers those that are not to be spelt out.
	void ReduceSharedDependents(CArray<CConstituent*>& unrealized);

private:
	CConstituentHypothesis& hypothesis;

	bool hasConjuncts() const;
	void arrangeCommonChildren();
	void reduceRepetitions(CArray<CConstituent*>& unrealized);
};
