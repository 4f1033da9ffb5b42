#include "synthesis/coordination/ConjunctionSynthesizer.h"

#include "synthesis/hypotheses/ConstituentHypothesis.h"

CConjunctionSynthesizer::CConjunctionSynthesizer(CConstituentHypothesis& hypothesis) : hypothesis(hypothesis) {}

bool CConjunctionSynthesizer::hasConjuncts() const { return !hypothesis.Structure->ConjunctionLinks.empty(); }

bool CConjunctionSynthesizer::SynthesizeChildChains() { return !hasConjuncts() || realizeChildChains(); }

bool CConjunctionSynthesizer::DescendOneChain(bool& isChainFound)
{
	isChainFound = false;
	return hasConjuncts() && descendChain(isChainFound);
}
