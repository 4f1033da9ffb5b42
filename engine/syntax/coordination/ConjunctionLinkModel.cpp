#include "syntax/coordination/ConjunctionLinkModel.h"

#include "dictionary/ConjunctionRule.h"
#include "syntax/coordination/ConjunctionPair.h"

bool FilterConjunctsByLinkModels(std::span<CConjunctionLinkModel* const> models, CGrammarValueSet& left,
                                 CGrammarValueSet& right)
{
	CGrammarValueSet allLeft;
	CGrammarValueSet allRight;
	for (const CConjunctionLinkModel* const model : models) {
		CGrammarValueSet narrowedLeft = left;
		CGrammarValueSet narrowedRight = right;
		if (FilterConjunctionPair(model->Rule, narrowedLeft, narrowedRight)) {
			allLeft.Unite(narrowedLeft);
			allRight.Unite(narrowedRight);
		}
	}
	if (allLeft.IsNullOrClear() || allRight.IsNullOrClear())
		return false;
	left = std::move(allLeft);
	right = std::move(allRight);
	return true;
}

void CAgreementRuleCheck::ApplyPenaltyOnce(CConjunctionLinkModel& model, const CGrammarValueSet& left,
                                           const CGrammarValueSet& right, CQuality penalty)
{
	if (model.Quality.Agreement != CQuality() || model.Rule == nullptr)
		return;
	const CAgreementRule* const agreement = model.Rule->GetHeadAgreementRule();
	if (agreement != nullptr && agreement->HasRareVariants() && !agreement->IsSatisfiedByRegularVariants(left, right))
		model.Quality.Agreement = penalty;
}
