// The last steps of synthesis: each settles something of a model that its words, forms and slots have left open, in
// agreement with the parents and the children of its constituent.

#include "context/QualityParameters.h"
#include "dictionary/words/Lexeme.h"
#include "syntax/collocations/GrammarValueConstraintChain.h"
#include "syntax/models/QualityCalculator.h"
#include "synthesis/models/SynthesisModel.h"

namespace {

// The best of some trials, which were made on copies of a model. Of equal ones the first wins.
class CBestTrial {
public:
	CQuality GetQuality() const { return quality; }
	void Offer(CSynthesisModel&& offered, CQuality offeredQuality)
	{
		if (offeredQuality > quality)
			Choose(std::move(offered), offeredQuality);
	}
	void Choose(CSynthesisModel&& chosen, CQuality chosenQuality)
	{
		trial.emplace(std::move(chosen));
		quality = chosenQuality;
	}
	// Answers whether there was one.
	bool GiveTo(CSynthesisModel& model)
	{
		if (trial)
			model.TakeStateFrom(std::move(*trial));
		return trial.has_value();
	}

private:
	std::optional<CSynthesisModel> trial;
	CQuality quality = ImpossibleQuality;
};

} // namespace

// Narrows the model to what suits its relatives, unless they refuse it as a whole.
CSynthesisModel::TAgreement CSynthesisModel::agreeWithRelatives(const CGrammarValueConstraintChain& parent,
                                                                std::span<const CAgreementPair> children)
{
	CGrammarValueSet value = GrammarValue;
	if (!NarrowByRelatives(parent, children, value))
		return TAgreement::Refused;
	const CGrammarValueSet before = GrammarValue;
	if (RestrictGrammarValue(value))
		return TAgreement::Held;
	RestoreEmptyCategories(before);
	return TAgreement::Impossible;
}

// --- Grammatical slots: whether each is filled, and through which instance

bool CSynthesisModel::ChooseGrammaticalSlots(const CGrammarValueConstraintChain& parent,
                                             std::span<const CAgreementPair> children)
{
	if (IsProform())
		return true;
	bool areConstraintsHeld = agreeWithRelatives(parent, children) == TAgreement::Held;
	CArray<std::uint16_t> slots;
	CollectSlotNumbers({TSurfaceSlotType::Grammar}, slots);
	for (const std::uint16_t slot : std::views::reverse(slots)) {
		CArray<const CSurfaceSlotInstance*> instances;
		const bool isMandatory = IsSurfaceSlotMandatory(slot, instances);
		if (instances.empty() || (isMandatory && instances.size() == 1))
			continue;

		CBestTrial best;
		const auto offer = [&](auto restrict, CQuality bonus) {
			CSynthesisModel trial = *this;
			if (!restrict(trial) || !trial.ApplyGrammarValue())
				return;
			CQuality quality = bonus;
			if (areConstraintsHeld) {
				if (trial.agreeWithRelatives(parent, children) != TAgreement::Held)
					return;
				quality += CalculateAgreementPenalty(children, parent, trial.GrammarValue);
			}
			quality += trial.CalculateFormsQuality().Total;
			best.Offer(std::move(trial), quality);
		};
		const auto leaveEmpty = [slot](CSynthesisModel& model) { return model.RestrictToFormsWithoutSlot(slot); };
		if (!isMandatory)
			offer(leaveEmpty, qualityCalculator().Parameters().DefaultGrammemeBonusForSyntform);
		for (const CSurfaceSlotInstance* const instance : instances)
			offer([instance](CSynthesisModel& model) { return model.RestrictToSlotInstance(*instance); }, CQuality());
		if (best.GiveTo(*this))
			continue;

		// Nothing agrees: the slot is settled all the same, and the others have no constraints to meet any more.
		if (isMandatory)
			RestrictToSlotInstance(*instances.front());
		else
			leaveEmpty(*this);
		areConstraintsHeld = false;
	}
	return areConstraintsHeld;
}

// --- The lexeme

bool CSynthesisModel::ChooseBestLexemeGrammarValue(const CGrammarValueConstraintChain& parent,
                                                   std::span<const CAgreementPair> children)
{
	if (Lexemes.size() == 1)
		return true;
	CBestTrial best;
	for (const CLexeme* const lexeme : Lexemes) {
		CGrammarValueSet value = GrammarValue;
		if (!SyntParadigm->SelectGrammemesWithDefaults(lexeme->GetClassifyingGrammemes(), value))
			continue;
		if (lexeme->IsSpecial()) // the text decides
			return true;
		CQuality quality = CalculateLexemeFrequencyQuality(*lexeme);
		const bool isPreferred = lexeme == PreferredLexeme;
		if ((quality <= best.GetQuality() && !isPreferred) || !NarrowByRelatives(parent, children, value))
			continue;
		CSynthesisModel trial = *this;
		if (!trial.RestrictGrammarValue(value))
			continue;
		quality += CalculateAgreementPenalty(children, parent, trial.GrammarValue);
		if (isPreferred) {
			best.Choose(std::move(trial), quality);
			break;
		}
		best.Offer(std::move(trial), quality);
	}
	best.GiveTo(*this);
	return true;
}

// --- The forms

bool CSynthesisModel::ChooseBestForms(const CGrammarValueConstraintChain& parent,
                                      std::span<const CAgreementPair> children, TDefaultGrammemes defaults)
{
	if (IsProform())
		return true;
	if (agreeWithRelatives(parent, children) == TAgreement::Impossible)
		return false;
	for (int level = 0; level < std::ssize(*OpenLevels); ++level) {
		if (ChosenForms[level] == nullptr)
			chooseBestForm(level, parent, children, defaults);
	}
	return true;
}

void CSynthesisModel::chooseBestForm(int level, const CGrammarValueConstraintChain& parent,
                                     std::span<const CAgreementPair> children, TDefaultGrammemes defaults)
{
	CBestTrial best;
	for (const CSyntForm* const form : GetAllowedForms(level)) {
		CSynthesisModel trial = *this;
		if (!trial.SetLevelForm(level, *form) || !trial.ApplyGrammarValue() ||
		    trial.agreeWithRelatives(parent, children) != TAgreement::Held)
			continue;
		CQuality quality = trial.CalculateFormsQuality(defaults).Total +
		                   CalculateAgreementPenalty(children, parent, trial.GrammarValue);
		// Between forms that are otherwise equal their own grammeme decides in any case.
		if (defaults == TDefaultGrammemes::Equal && form->HasDefaultGrammeme())
			quality += qualityCalculator().Parameters().DefaultGrammemeBonusForSyntform;
		best.Offer(std::move(trial), quality);
	}
	best.GiveTo(*this);
}
