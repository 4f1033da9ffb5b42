/*
 * Answers questions about a syntactic form from its slot instances and diatheses, which the
 * getters resolve from the record at each call, so nothing is cached or changed in the form.
 */
#include "dictionary/forms/SyntForm.h"

#include "dictionary/grammar_values/GrammarCategories.h"

bool CSyntForm::HasDefaultGrammeme() const
{
	return category != UndefinedGrammarCategory &&
	       grammeme == CGrammarCategory::Get(this, category).GetDefaultGrammeme();
}

bool CSyntForm::IsEmpty() const
{
	// The required expression, quality and genre don't count: a form that has just these is still
	// empty.
	return GetSurfaceSlots().IsEmpty() && GetDiatheses().empty() && GetCheckDescendantRule() == nullptr;
}

int CSyntForm::CountSlotsOfClass(std::uint16_t slotClass) const
{
	return static_cast<int>(std::ranges::count_if(GetSurfaceSlots(), [&](const CSurfaceSlotInstance* instance) {
		return instance->GetSlot().GetClassIndex() == slotClass;
	}));
}

CSurfaceSlotTypes CSyntForm::GetSlotTypeMask() const
{
	CSurfaceSlotTypes types;
	for (const CSurfaceSlotInstance* instance : GetSurfaceSlots())
		types.Add(instance->GetSlot().GetType());
	return types;
}

void CSyntForm::CollectSemanticSlots(CDynamicBitSet& slots) const
{
	for (const CDiathesisRelation& relation : GetDiatheses()) {
		// The undefined value is no slot number and must not become a member of the set.
		if (relation.GetSemanticSlot() != UndefinedSemanticSlot)
			slots.Add(relation.GetSemanticSlot());
	}
	for (const CSurfaceSlotInstance* instance : GetSurfaceSlots()) {
		for (const std::uint16_t slot : instance->GetSlot().GetSemanticSlots())
			slots.Add(slot);
	}
}
