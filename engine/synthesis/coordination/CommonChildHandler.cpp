#include "synthesis/coordination/CommonChildHandler.h"

#include "synthesis/hypotheses/ConstituentHypothesis.h"

CCommonChildHandler::CCommonChildHandler(CConstituentHypothesis& hypothesis) : hypothesis(hypothesis) {}

bool CCommonChildHandler::hasConjuncts() const
{
	return !hypothesis.Structure->ConjunctionLinks.empty() || !hypothesis.Structure->CommonChildLinks.empty();
}

void CCommonChildHandler::ArrangeSourceCommonChildren()
{
	if (hasConjuncts())
		arrangeCommonChildren();
}

void CCommonChildHandler::ReduceSharedDependents(CArray<CConstituent*>& unrealized)
{
	unrealized.clear();
	if (hasConjuncts())
		reduceRepetitions(unrealized);
}
