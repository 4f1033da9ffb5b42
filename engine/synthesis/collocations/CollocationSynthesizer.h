#pragma once

#include "semantics/translations/TranslationCoverage.h"
#include "synthesis/hypotheses/ConstituentHypothesis.h"

// Turns nodes into the words of the expressions that translate them. An object serves one call.
class CCollocationSynthesizer {
public:
	// The scope is the node or stands above it.
	CCollocationSynthesizer(CSemanticStructure& structure, const CConstituent& scope, CConstituent& constituent,
	                        std::span<CTranslation* const> translations);
	explicit CCollocationSynthesizer(CConstituentHypothesis& hypothesis);

	// The model of the node, narrowed to what the translations of the hypothesis ask for; may be missing.
	CSynthesisModel* RestrictModel(const CSynthesisModel& model);
	// Applies the translations. FailureQuality where one can't be; the tree is as it was then.
	CQuality CalculateQuality();
	// What a translation would cover, and the node that stands for the whole.
	CConstituent* FindCoveredConstituents(CArray<CTranslationCoverage>& coverage);
	// The links between the words of a translation that has been applied.
	bool ApplyItemLinks(const CTranslation& translation);

private:
	CConstituentHypothesis* const hypothesis; // missing for a node without one
	CSemanticStructure& structure;
	const CConstituent& scope;
	CConstituent& constituent;
	const std::span<CTranslation* const> translations;

	CSynthesisModel* applyToModel(const CSynthesisModel& model);
	CQuality applyTranslations();
};
