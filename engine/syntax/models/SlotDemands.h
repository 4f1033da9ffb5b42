#pragma once

#include "dictionary/forms/RequiredFillingRule.h"
#include "dictionary/forms/SyntForm.h"
#include "dictionary/grammar_values/AgreementRule.h"

// What forms and slots demand of fillers, as several steps of a generic model ask it.

// What a form needs filled: each slot without a class, and one of every run of slots of the same class. Answers whether
// each such group has a slot that passes a test. The slots behind the first that does are not tested.
template <class TTest>
bool EverySlotGroupHas(const CSyntForm& form, TTest test)
{
	std::uint16_t groupClass = CSurfaceSlot::NoClass;
	bool groupPasses = true;
	for (const CSurfaceSlotInstance* instance : form.GetSurfaceSlots()) {
		const std::uint16_t slotClass = instance->GetSlot().GetClassIndex();
		if (slotClass == CSurfaceSlot::NoClass || slotClass != groupClass) {
			if (!groupPasses)
				return false;
			groupClass = slotClass;
			groupPasses = false;
		}
		groupPasses = groupPasses || test(*instance);
	}
	return groupPasses;
}

// None also where the slot's rule asks for nothing.
inline const CAgreementRule* FindSlotAgreement(const CSurfaceSlot& slot)
{
	const CAgreementRule* rule = slot.GetAgreementRule();
	return rule != nullptr && !rule->IsEmpty() ? rule : nullptr;
}

// Whether a rule supplies the filler for such a parent where the text has none.
inline bool HasRequiredFiller(const CSurfaceSlot& slot, const CGrammarValueSet& parent)
{
	const CRequiredFillingRule* rule = slot.GetRequiredFillingRule();
	return rule != nullptr && rule->HasMatchingVariant(parent);
}
