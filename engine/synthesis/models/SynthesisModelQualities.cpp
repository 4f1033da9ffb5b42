// What speaks for a model in its present state.

#include "context/EngineContext.h"
#include "context/QualityParameters.h"
#include "dictionary/words/Lexeme.h"
#include "dictionary/words/SemanticClass.h"
#include "syntax/collocations/GrammarValueConstraintChain.h"
#include "syntax/models/QualityCalculator.h"
#include "synthesis/models/SynthesisModel.h"

// Rates a model by its forms and its words, with calculators that the engine context keeps for the
// language of the model's dictionary. The quality of the forms sums the best allowed form of each
// open level, and that of the words is taken from the best compatible lexeme. Agreement with
// children and parent is priced apart, for a grammar value that the caller proposes.
CQualityCalculator& CSynthesisModel::qualityCalculator() const
{
	return GetCurrentEngineContext().GetQualityCalculator(GetDictionary().GetLanguage());
}

CFormsQuality CSynthesisModel::CalculateFormsQuality(TDefaultGrammemes defaults) const
{
	const CQualityCalculator& calculator = qualityCalculator();
	const auto rateForm = [&](const CSyntForm& form) {
		CQuality quality = calculator.ObjectQualities().GetSyntFormQuality(form);
		// A possible proform gains nothing from a good form but still pays for a bad one: 3
		// becomes 0, while -2 stays. The bonus below is added after this cap and can lift the
		// result above zero.
		if (CanBeProform)
			quality = std::min(quality, CQuality());
		if (defaults == TDefaultGrammemes::Preferred && form.HasDefaultGrammeme())
			quality += calculator.Parameters().DefaultGrammemeBonusForSyntform;
		return quality;
	};

	CFormsQuality quality;
	quality.Forms = FixedFormsQuality;
	for (std::size_t level = 0; level < OpenLevels->size(); ++level) {
		// A level with no allowed form adds this value and so spoils the whole sum.
		CQuality best = ImpossibleQuality;
		for (const CSyntForm* const form : GetAllowedForms(level))
			best = std::max(best, rateForm(*form));
		quality.Forms += best;
	}
	// A proform pays the emergency penalty twice.
	if (IsEmergency)
		quality.Forms += calculator.Parameters().EmergencyHypothesisPenalty * (IsProform() ? 2 : 1);

	if (!Lexemes.empty() && !CanBeProform && LexicalClass->IsLexical()) {
		// Stays at failure if no lexeme is compatible. Models outside this condition keep the
		// initial frequency quality.
		quality.LexemeFrequency = FailureQuality;
		for (const CLexeme* const lexeme : Lexemes) {
			if (IsLexemeCompatible(*lexeme))
				quality.LexemeFrequency = std::max(quality.LexemeFrequency, CalculateLexemeFrequencyQuality(*lexeme));
		}
	}
	quality.Total = quality.Forms + quality.LexemeFrequency;
	return quality;
}

CQuality CSynthesisModel::CalculateLexemeFrequencyQuality(const CLexeme& lexeme) const
{
	const CQualityCalculator& calculator = qualityCalculator();
	const CSemanticClass& wanted = PronounClass != nullptr ? *PronounClass : *LexicalClass;
	// The binary search relies on the class keeping its lexeme numbers in ascending order.
	if (std::ranges::binary_search(wanted.GetLexemes(), lexeme.GetNumber()))
		return calculator.CalculateLexemeForSynthesisQuality(wanted, lexeme);

	// A word for something more special does too.
	for (const std::int32_t number : lexeme.GetLexicalVariants()) {
		const CSemanticClass& meaning = *GetDictionary().GetClass(number);
		if (!meaning.HasAncestor(wanted.GetNumber()))
			continue;
		const CQuality quality = calculator.CalculateLexemeForSynthesisQuality(meaning, lexeme);
		// Corrects for how common the narrower class is against the wanted one: a lexeme at -1,
		// with class statistics of -3 and -1, gives -1 - 3 + 1 = -3. The first variant below the
		// wanted class decides, and later ones are not compared.
		return &meaning == &wanted ? quality
		                           : quality + calculator.CalculateClassStatisticsQuality(&meaning) -
		                                 calculator.CalculateClassStatisticsQuality(&wanted);
	}
	return FailureQuality;
}

CQuality CSynthesisModel::CalculateAgreementPenalty(std::span<const CAgreementPair> children,
                                                    const CGrammarValueConstraintChain& parent,
                                                    const CGrammarValueSet& value) const
{
	// Each child that agrees irregularly counts once, and so does the parent: two such children
	// and an irregular parent make three penalties.
	const auto rareCount = std::ranges::count_if(
		children, [&](const CAgreementPair& child) { return !child.CheckRegularAgreement(value); });
	return qualityCalculator().Parameters().RareTreeAgreementPenalty *
	       (static_cast<std::int32_t>(rareCount) + (parent.CheckRegularAgreement(value) ? 0 : 1));
}
