#pragma once

#include "dictionary/forms/SyntForm.h"
#include "dictionary/grammar_values/GrammarValueExpression.h"

// How the forms of a word express semantic slots in synthesis. The slots of a form go by their place in its list.

inline bool ExpressesBySlot(const CDiathesisRelation& diathesis, int instance)
{
	const std::uint32_t instances = diathesis.GetSurfaceSlots();
	return HasNumber({&instances, 1}, instance);
}

// Whether a word with some value may use the diathesis for a semantic slot.
inline bool IsDiathesisFor(const CDiathesisRelation& diathesis, std::uint16_t semanticSlot,
                           const CGrammarValueSet& value)
{
	return diathesis.GetSemanticSlot() == semanticSlot && diathesis.IsFor(CDiathesisRelation::TStage::Synthesis) &&
	       CGrammarValueExpression::IsSatisfied(diathesis.GetParentExpression(), value);
}

// Whether one slot of a form can express a semantic slot there, by itself or by a diathesis.
inline bool CanExpress(const CSyntForm& form, int instance, std::uint16_t semanticSlot, const CGrammarValueSet& value)
{
	const CSemanticSlotInfo& info = CSemanticSlotInfo::Get(&form, semanticSlot);
	return info.GetSurfaceSlots().Contains(form.GetSurfaceSlots()[instance]->GetSlotNumber()) ||
	       std::ranges::any_of(form.GetDiatheses(), [&](const CDiathesisRelation& diathesis) {
			   return ExpressesBySlot(diathesis, instance) && IsDiathesisFor(diathesis, semanticSlot, value);
		   });
}
