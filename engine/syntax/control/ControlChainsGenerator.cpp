#include "syntax/control/ControlChainsGenerator.h"

bool CControlChainsGenerator::BuildVariants(const CPreciseConstituent&, std::span<CPreciseConstituent* const>,
                                            std::span<const CControlChain> chains)
{
	Verify(chains.empty(), "CControlChainsGenerator::BuildVariants is not written yet");
	return true;
}

bool CControlChainsGenerator::RestrictToTree(const CControlChainsGenerator&, std::span<const CControlChain> chains,
                                             const CPreciseConstituent&)
{
	Verify(chains.empty(), "CControlChainsGenerator::RestrictToTree is not written yet");
	return true;
}

bool CControlChainsGenerator::GetNextChainSet(CArray<const CSemanticClass*>& classes)
{
	CArray<CLexicalVariantWithQuality> set;
	const bool isFound = GetNextSet(set);
	classes.clear();
	for (const CLexicalVariantWithQuality& variant : set)
		classes.push_back(variant.Class);
	return isFound;
}
