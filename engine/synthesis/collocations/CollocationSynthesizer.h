#pragma once

#include "synthesis/collocations/CollocationVariant.h"
#include "synthesis/hypotheses/ConstituentHypothesis.h"

// Turns nodes into the words of the expressions that translate them. An object serves one call.
//
// A translation is first matched with the tree: which words take over which items of the target, and which ones go
// (CCollocationVariantMatcher, CRealizationTreeBuilder). Then the tree is rebuilt (CCollocationRealizer) and its words
// are linked as the items say (CItemLinker).
class CCollocationSynthesizer {
public:
	// The scope is the node or stands above it. The list loses the translations that can't be applied.
	CCollocationSynthesizer(CSemanticStructure& structure, const CConstituent& scope, CConstituent& constituent,
	                        CArray<CTranslation*>& translations);
	explicit CCollocationSynthesizer(CConstituentHypothesis& hypothesis);

	// Applies the translations of the hypothesis, and answers the model of its node, narrowed to what they ask for. May
	// be missing.
	std::unique_ptr<CSynthesisModel> RestrictModel(const CSynthesisModel& model);
	// Applies the translations. FailureQuality where that can't be; the tree is as it was then.
	CQuality CalculateQuality();

private:
	CConstituentHypothesis* const hypothesis; // missing for a node without one
	CSemanticStructure& structure;
	const CConstituent& scope;
	CConstituent& constituent;
	CArray<CTranslation*>& translations;

	CConstituentIdMap nodes;
	CArray<std::unique_ptr<CCollocationVariant>> variants; // for each translation; missing where it can't be applied

	void evaluateVariants();
	bool areVariantsAcceptable() const;
	bool applyVariants();
	std::unique_ptr<CSynthesisModel> narrowModelByTranslations(const CSynthesisModel& model);
};
