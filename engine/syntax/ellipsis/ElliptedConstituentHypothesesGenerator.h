#pragma once

#include "foundation/SimpleGenerator.h"
#include "syntax/ellipsis/EllipsisChecker.h"

// Offers the sets of templates that may account for all that a tree leaves out, best first: each constituent takes one
// of its hypotheses. Where nothing is left out there is one set, the empty one.
class CElliptedConstituentHypothesesGenerator {
public:
	using CTemplates = CArray<const CEllipsisTemplate*>;

	explicit CElliptedConstituentHypothesesGenerator(std::span<const CElliptedConstituentHypothesis> hypotheses);

	// Each template once. The quality has small penalties that the order of the sets ignores. False when none is left.
	bool GetNextTemplateSet(CTemplates& templates, CQuality& quality);

private:
	struct CRatedTemplate {
		const CEllipsisTemplate* Template;
		CQuality Quality; // of the hypothesis and the template together
	};

	Zentha::CSimpleGenerator<CRatedTemplate> generator;

	static CQuality CalculateHypothesisSetQuality(std::span<const CRatedTemplate> set, int templateCount);
};
