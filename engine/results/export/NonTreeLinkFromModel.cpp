// Syntax and hosts have types of links under the same name, and the other sources of the sentence see only the host's.

#include "results/export/NonTreeLinkFromModel.h"

#include "dictionary/SemanticDictionary.h"
#include "dictionary/rules/ConjunctionRule.h"
#include "dictionary/rules/EllipsisTemplate.h"
#include "dictionary/rules/ReferentialControlRule.h"
#include "results/sentence/SemanticNonTreeLinkImpl.h"

SembraEngine::TNonTreeLinkType LinkTypeOfModelKind(TNonTreeLinkType kind)
{
	using TExported = SembraEngine::TNonTreeLinkType;
	switch (kind) {
	case TNonTreeLinkType::StructControl:
		return TExported::StructControl;
	case TNonTreeLinkType::StructControlForEllipsis:
		return TExported::StructControlForEllipsis;
	case TNonTreeLinkType::Movement:
		return TExported::Movement;
	case TNonTreeLinkType::Anaphoric:
		return TExported::Anaphoric;
	case TNonTreeLinkType::Elliptic:
		return TExported::Elliptic;
	case TNonTreeLinkType::CommonChild:
		return TExported::CommonChild;
	case TNonTreeLinkType::AnaphoricEntity:
		return TExported::AnaphoricEntity;
	case TNonTreeLinkType::Unknown:
		break;
	}
	// Reached for Unknown and for a number outside the enumeration alike, so this direction
	// doesn't fail.
	return TExported::Unknown;
}

TNonTreeLinkType ModelKindOfLinkType(SembraEngine::TNonTreeLinkType type)
{
	// Searching through the function above keeps the two directions in step: a new case there
	// works here too. This relies on Unknown being the last kind and on the numbers running from 0
	// without gaps. If two kinds shared a type, the lower one would be returned.
	for (int kind = 0; kind <= static_cast<int>(TNonTreeLinkType::Unknown); ++kind) {
		if (LinkTypeOfModelKind(static_cast<TNonTreeLinkType>(kind)) == type)
			return static_cast<TNonTreeLinkType>(kind);
	}
	GenerateInternalError("there are no links of this type");
}

// Sets what follows from the model alone. The ends of the link, its structure numbers and
// IsImproper are left to the caller.
void CSemanticNonTreeLinkBaseImpl::InitFromModel(const CNonTreeLinkModel& model)
{
	Type = LinkTypeOfModelKind(model.GetModelType());
	ReplicatesClass = model.IsClassReplicating();
	IsCoreferential = model.IsCoreferentialLink();
	HaveTheSameGrammarValue = model.ControllerAndProformHaveTheSameGrammarValue();

	const CSemanticDictionary& dictionary = model.GetDictionary();
	const auto idOf = [](const auto& rule) { return GetObjectId(&rule, &rule); };
	// These values remain for a model that is none of the four below. The index changes only for
	// an ellipsis template; the other three are told by their identifier alone.
	ModelRuleTarvikId = -1;
	ModelRuleIndex = 0;
	if (const auto* const control = model.As<CSlotControlModel>()) {
		ModelRuleTarvikId = dictionary.GetSlotControlRuleVariantTarvikId(idOf(control->RuleVariant));
	} else if (const auto* const anaphora = model.As<CAnaphoricModel>()) {
		ModelRuleTarvikId = dictionary.GetReferentialControlRuleVariantTarvikId(idOf(anaphora->RuleVariant));
	} else if (const auto* const commonChild = model.As<CCommonChildModel>()) {
		ModelRuleTarvikId = dictionary.GetConjunctionCommonSlotRuleTarvikId(idOf(commonChild->Rule));
	} else if (const auto* const ellipsis = model.As<CEllipsisControlModel>()) {
		// The call fills in both the identifier and the index, and its result says whether the
		// template was found.
		const bool isKnown = dictionary.GetEllipsisTemplateTarvikIdAndIndex(idOf(ellipsis->ProformItem.GetTemplate()),
		                                                                    ModelRuleTarvikId, ModelRuleIndex);
		Verify(isKnown, "an ellipsis template without an identifier");
	}
}
