#include "synthesis/ellipsis/EllipsisSynthesizer.h"

CEllipsisSynthesizer::CEllipsisSynthesizer(CSemanticStructure& structure, const CConstituentSet& excluded,
                                           const CQualityCalculator& calculator)
	: structure(structure), excluded(excluded), calculator(calculator)
{
}

// Only conjuncts repeat each other.
void CEllipsisSynthesizer::Synthesize()
{
	if (!structure.ConjunctionLinks.empty())
		applyTemplates();
}
