#include "syntax/control/SlotRules.h"

#include "syntax/rough/GenericConstituentsGraph.h"

const CGrammarValueSet& FindVariantGrammarValue(const CGenericModel& model, const CSlotControlRuleVariant& variant)
{
	const CGenericConstituentsGraph& graph = model.GetGraph();
	const std::int32_t proformClass = variant.GetProformClassNumber();
	return proformClass == UndefinedClass ? graph.AllModelsGrammarValue
	                                      : graph.GetGrammarValueByClassChain(proformClass);
}

CCommonSlotRules CollectCommonSlotRules(const CPreciseChildSlot& slot)
{
	CCommonSlotRules rules;
	const auto addNew = [&rules](const CObjectList<CConjunctionCommonSlotRule>& listed) {
		for (const CConjunctionCommonSlotRule* const rule : listed) {
			if (std::ranges::find(rules, rule) == rules.end())
				rules.push_back(rule);
		}
	};
	for (const CConjunctionLinkModel* const model : slot.ConjunctionWithNext) {
		Verify(model != nullptr, "a conjunction without a model");
		if (model->Rule != nullptr) {
			addNew(model->Rule->GetAllowedCommonSlotRules());
			addNew(model->Rule->GetRequiredCommonSlotRules());
		}
	}
	return rules;
}

bool HasChildToShare(const CPreciseConstituent& conjunct, const CCommonSlotRules& rules,
                     const CIdentityMap<CRequiredFillingEntry>& supplied)
{
	const auto isNamed = [&rules](const CSurfaceSlotInstance* slot) {
		return std::ranges::any_of(rules, [&](const auto* rule) { return rule->HasKey(slot->GetSlotNumber()); });
	};
	return std::ranges::any_of(conjunct.Children, isNamed, &CPreciseChildSlot::SurfaceSlot) ||
	       std::ranges::any_of(supplied.ValuesOf(conjunct.OriginalConstituent), isNamed,
	                           &CRequiredFillingEntry::ParentSlot);
}
