#include "synthesis/collocations/CollocationSynthesizer.h"

#include "synthesis/models/SynthesisModel.h"

CCollocationSynthesizer::CCollocationSynthesizer(CSemanticStructure& structure, const CConstituent& scope,
                                                 CConstituent& constituent, std::span<CTranslation* const> translations)
	: hypothesis(nullptr), structure(structure), scope(scope), constituent(constituent), translations(translations)
{
	Verify(scope.IsAncestorOrSelfOf(constituent), "expressions reach out of their scope");
}

CCollocationSynthesizer::CCollocationSynthesizer(CConstituentHypothesis& hypothesis)
	: hypothesis(&hypothesis),
	  structure(*hypothesis.Structure),
	  scope(*hypothesis.Constituent),
	  constituent(*hypothesis.Constituent),
	  translations(hypothesis.Translations)
{
}

CSynthesisModel* CCollocationSynthesizer::RestrictModel(const CSynthesisModel& model)
{
	return translations.empty() ? new CSynthesisModel(model) : applyToModel(model);
}

CQuality CCollocationSynthesizer::CalculateQuality() { return translations.empty() ? CQuality() : applyTranslations(); }
