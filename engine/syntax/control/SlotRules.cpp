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
