#pragma once

#include "semantics/structure/SemanticStructure.h"

class CQualityCalculator;

// Leaves out what the templates of the language let a sentence leave out: "the boy reads books, and the girl letters".
class CEllipsisSynthesizer {
public:
	// The excluded nodes are left alone.
	CEllipsisSynthesizer(CSemanticStructure& structure, const CConstituentSet& excluded,
	                     const CQualityCalculator& calculator);

	void Synthesize();

private:
	CSemanticStructure& structure;
	const CConstituentSet& excluded;
	const CQualityCalculator& calculator;

	void applyTemplates();
};
