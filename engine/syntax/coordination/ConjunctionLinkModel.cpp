/*
 * Narrows conjuncts by their possible links, charges links for rare agreement and writes them to
 * the debug log. Filtering works on the grammar values and leaves the models alone, while the
 * penalty changes only the model's quality. The penalty is stored in the model, and that is also
 * how a second charge is avoided. The writers change neither.
 */
#include "syntax/coordination/ConjunctionLinkModel.h"

#include "dictionary/file/ObjectLog.h"
#include "dictionary/rules/ConjunctionRule.h"
#include "syntax/coordination/ConjunctionPair.h"

bool FilterConjunctsByLinkModels(std::span<CConjunctionLinkModel* const> models, CGrammarValueSet& left,
                                 CGrammarValueSet& right)
{
	CGrammarValueSet allLeft;
	CGrammarValueSet allRight;
	for (const CConjunctionLinkModel* const model : models) {
		// Each model starts from the full values, so the order of the models doesn't affect the
		// result.
		CGrammarValueSet narrowedLeft = left;
		CGrammarValueSet narrowedRight = right;
		if (FilterConjunctionPair(model->Rule, narrowedLeft, narrowedRight)) {
			// The two sides are united apart from each other. If one model allows A with A and
			// another B with B, both sides end as A or B, and the pair A with B must still be
			// ruled out when one model is chosen.
			allLeft.Unite(narrowedLeft);
			allRight.Unite(narrowedRight);
		}
	}
	// Tested before the arguments are written, which keeps them whole on failure.
	if (allLeft.IsNullOrClear() || allRight.IsNullOrClear())
		return false;
	left = std::move(allLeft);
	right = std::move(allRight);
	return true;
}

void CAgreementRuleCheck::ApplyPenaltyOnce(CConjunctionLinkModel& model, const CGrammarValueSet& left,
                                           const CGrammarValueSet& right, CQuality penalty)
{
	// An agreement quality other than zero marks the link as already charged.
	if (model.Quality.Agreement != CQuality() || model.Rule == nullptr)
		return;
	const CAgreementRule* const agreement = model.Rule->GetHeadAgreementRule();
	if (agreement != nullptr && agreement->HasRareVariants() && !agreement->IsSatisfiedByRegularVariants(left, right))
		model.Quality.Agreement = penalty;
}

static void WriteConjunctionRuleLink(CXmlLog& log, const CConjunctionRule& rule)
{
	WriteDictionaryObjectToXML(log, CSemanticDictionary::Of(&rule), TDictionaryObjectType::ConjunctionRule,
	                           GetObjectId(&rule, &rule), u"Rule");
}

void WriteConjunctionLinkModel(CXmlLog& log, const CConjunctionLinkModel& model)
{
	// Leaves early so that no numbers are turned into strings for a log that is off.
	if (!log.IsEnabled())
		return;
	log.OpenGenericNode(u"ConjunctionLinkModel", &model);
	if (model.Rule != nullptr)
		WriteConjunctionRuleLink(log, *model.Rule);
	log.AddIntAttribute(u"LeftBracketPos", model.LeftBracketPos);
	log.AddStringAttribute(u"TotalQuality", FixedPointToString(model.Quality.Total()), XPF_IsPreview);
	log.AddStringAttribute(u"  Rule", FixedPointToString(model.Quality.Rule));
	log.AddStringAttribute(u"  Punctuation", FixedPointToString(model.Quality.Punctuation));
	log.AddStringAttribute(u"  Distance", FixedPointToString(model.Quality.Distance));
	log.AddStringAttribute(u"  Agreement", FixedPointToString(model.Quality.Agreement));
	log.CloseNode();
}

void WriteBetweenChildrenRecord(CXmlLog& log, std::span<CConjunctionLinkModel* const> models)
{
	WriteObjectNodes(log, u"Conjunction with next", models,
	                 [&](const CConjunctionLinkModel* model) { WriteConjunctionLinkModel(log, *model); });
}

void WriteConjunctionLinkModelAgreement(CXmlLog& log, const CConjunctionLinkModel& model, const CGrammarValueSet& head,
                                        const CGrammarValueSet& conjunct, std::optional<std::u16string_view> title)
{
	if (!log.IsEnabled())
		return;
	log.OpenGenericNode(title.value_or(u"ConjunctionLinkModel"), &model);
	if (model.Rule != nullptr) {
		WriteConjunctionRuleLink(log, *model.Rule);
		// Needs a rule, as the agreement is taken from it; without one the node stays empty.
		WriteAgreementRuleMatch(log, model.Rule->GetHeadAgreementRule(), head, conjunct);
	}
	log.CloseNode();
}
