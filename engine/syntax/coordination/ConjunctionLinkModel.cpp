#include "syntax/coordination/ConjunctionLinkModel.h"

#include "dictionary/ConjunctionRule.h"

void CAgreementRuleCheck::ApplyPenaltyOnce(CConjunctionLinkModel& model, const CGrammarValueSet& left,
                                           const CGrammarValueSet& right, CQuality penalty)
{
	if (model.Quality.Agreement != CQuality() || model.Rule == nullptr)
		return;
	const CAgreementRule* const agreement = model.Rule->GetHeadAgreementRule();
	if (agreement != nullptr && agreement->HasRareVariants() && !agreement->IsSatisfiedByRegularVariants(left, right))
		model.Quality.Agreement = penalty;
}
