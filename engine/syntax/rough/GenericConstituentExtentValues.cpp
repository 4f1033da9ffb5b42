// A rough constituent starts with the grammar values of its bare core. Those of forms that need a child become possible
// when it has one, and only where it reaches over that child.

#include "dictionary/grammar_values/AgreementRule.h"
#include "syntax/rough/GenericConstituentsGraph.h"

// Only for such slots has the model withheld values from its bare core.
static bool doesFillerOpenValues(const CGenericModel& model, const CGenericChildSlot& slot)
{
	if (slot.Level == CGenericChildSlot::NoLevel)
		return false;
	const TGrammarCategory category = model.ParadigmLevels[slot.Level].GetCategory();
	return model.Paradigm->GetCategoryTable().GetRun(category).GetKind() == TGrammarCategoryKind::UniversalSyntactic &&
	       model.NeedsOwnFiller(*slot.SlotInstance);
}

static CGrammarValueSet getValueWithFiller(const CGenericConstituent& parent, const CGenericChildSlot& slot,
                                           const CGrammarValueSet& childValue)
{
	CGrammarValueSet value = parent.GrammarValue;
	if (!parent.Model->RestrictParentValueBySlotForms(slot, parent.LexicalClasses, value) ||
	    !slot.SlotInstance->FilterParentGrammarValueByFiller(childValue, value))
		value.Clear();
	return value;
}

bool CGenericConstituent::UpdateGrammarValueSteps(CGrammarValueIntervals& steps, int extent, const CChildSlot& slot,
                                                  const CGrammarValueSet& childValue)
{
	if (!doesFillerOpenValues(*Model, slot))
		return false;

	const CGenericParadigmLevel& level = Model->ParadigmLevels[slot.Level];
	const auto grammemeOf = [&](int form) { return level.Forms[form].Form->GetGrammeme(); };
	const CAgreementRule* const agreement = slot.GetSlot().GetAgreementRule();
	// A form without a grammeme leaves the value of its level to the filler.
	bool needsLevelValue =
		std::ranges::any_of(slot.Forms, [&](int form) { return grammemeOf(form) == UndefinedGrammeme; });
	const CGrammarValueSet opened =
		agreement != nullptr || needsLevelValue ? getValueWithFiller(*this, slot, childValue) : GrammarValue;

	for (const int form : slot.Forms) {
		if (opened.AllowsGrammeme(grammemeOf(form)))
			steps.AddGrammemeFrom(grammemeOf(form), extent);
	}
	if (agreement != nullptr) {
		CArray<const CAgreementRuleVariant*> variants;
		agreement->CollectAgreeingVariants(variants, GrammarValue, childValue);
		for (const CAgreementRuleVariant* const variant : variants) {
			const std::span<const TGrammarCategory> agreed = variant->GetCategories();
			steps.UniteCategoriesFrom(agreed, opened, extent);
			needsLevelValue = needsLevelValue && std::ranges::find(agreed, level.GetCategory()) == agreed.end();
		}
	}
	if (needsLevelValue)
		steps.UniteCategoryFrom(level.GetCategory(), opened, extent);

	UniteModelGrammarValue(steps.GetLastValue());
	return true;
}

void CGenericConstituent::UniteModelGrammarValue(const CGrammarValueSet& value)
{
	if (ModelGrammarValue.Contains(value))
		return;
	ModelGrammarValue.Unite(value);
	GrammarValueStamp = Graph->PassNumber;
	ChildGrammarValue = ModelGrammarValue;
	Model->FilterGrammarValueByParadigm(ChildGrammarValue);
}
