/*
 * Answers small questions about the control rules of a slot and the conjunctions between slots.
 * The functions keep no state and change nothing they are given, and a missing path, class or
 * conjunction rule is an ordinary case to them.
 */
#include "syntax/control/SlotRules.h"

#include "dictionary/rules/ControlPath.h"
#include "syntax/rough/GenericConstituentsGraph.h"

const CControlPath* FindPathToController(const CSlotControlRuleVariant& variant)
{
	const CControlPath* const path = variant.GetPathToController();
	// A path without initial states counts as missing, so a caller that gets a pointer has a state
	// to start from.
	return path != nullptr && !path->GetInitialStates().IsEmpty() ? path : nullptr;
}

bool HasClassOfProform(const CPreciseConstituent& word, const CSlotControlRuleVariant& variant)
{
	const std::int32_t proformClass = variant.GetProformClassNumber();
	return variant.GetProformType() != CSlotControlRuleVariant::TProformType::Pronoun ||
	       proformClass == UndefinedClass || word.PreciseModel->HasLexicalClassUnder(word.LexicalClasses, proformClass);
}

bool AreChildSlotsJoinedByConjunction(const CPreciseConstituent& parent, int slot, int other)
{
	// A model without a rule stands for no coordination, so one such alternative is enough to make
	// the answer false.
	const auto isHomogeneous = [](const CConjunctionLinkModel* model) {
		return model->Rule != nullptr && model->Rule->IsHomogeneous();
	};
	// A pair goes by its left slot: slots 4 and 2 give pairs 2 and 3. Equal slots give no pair,
	// and so true.
	const auto pairs = std::span(parent.Children).subspan(std::min(slot, other), std::abs(slot - other));
	return std::ranges::all_of(pairs, [&](const CPreciseChildSlot& left) {
		return left.HasConjunctionWithNext() && std::ranges::all_of(left.ConjunctionWithNext, isHomogeneous);
	});
}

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
		for (const CConjunctionCommonSlotRule* const rule : listed)
			AddOnce(rules, rule);
	};
	for (const CConjunctionLinkModel* const model : slot.ConjunctionWithNext) {
		Verify(model != nullptr, "a conjunction without a model");
		if (model->Rule != nullptr) {
			// A rule may be both allowed and required, or listed by several models; AddOnce keeps
			// it single.
			addNew(model->Rule->GetAllowedCommonSlotRules());
			addNew(model->Rule->GetRequiredCommonSlotRules());
		}
	}
	return rules;
}
