#pragma once

#include "syntax/precise/PreciseConstituent.h"

// Matches the children of a constituent against the order rules of its paradigm. Each checker answers one question.
class COrderChecker {
public:
	// The rough constituent may be missing.
	COrderChecker(const CPreciseModel& model, const CGenericConstituent* rough) : model(model), rough(rough) {}

	// How good the order is. Keeps the rules that allow it; the mask may be the constituent's own.
	CQuality CheckConstituent(const CPreciseConstituent& constituent, TOrderRuleMask& rules);
	// The same with the links outside the tree; tells the children their places and narrows the value to the best
	// rules.
	CQuality AssignPositionGrammemes(CPreciseConstituent& constituent, CNonTreeLinkSpan links, TOrderRuleMask& rules);

private:
	const CPreciseModel& model;
	const CGenericConstituent* rough;
};
