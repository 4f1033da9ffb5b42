// Actions on the slots in which a node hangs under its parent.

#include "semantics/rules/ActionExecutor.h"

#include "dictionary/words/SemanticClass.h"
#include "dictionary/words/SemanticSlot.h"
#include "semantics/structure/LinkEditing.h"
#include "semantics/structure/SlotChoice.h"

CConstituent& CActionExecutor::parentForSlot(const CConstituent& node) const
{
	// Fail must not come back here, as the next line dereferences the parent. requireParent makes
	// the same test but reports NoParent.
	if (node.Parent == nullptr)
		state.Fail({.Code = TRuleFailure::NoSlotLeft, .Constituent = &node});
	return *node.Parent;
}

// The node becomes the last child.
void CActionExecutor::changeSlots(CConstituent& node, std::uint16_t semanticSlot, std::uint16_t surfaceSlot)
{
	CConstituent& parent = parentForSlot(node);
	// A copy, not a reference: TakeFromParent takes the entry away, and its invariant and source
	// surface slot must still reach the new entry.
	CConstituentChild slots = node.GetEntryInParent();
	slots.SemanticSlot = semanticSlot;
	slots.SurfaceSlot = surfaceSlot;
	// Has to come before the node is taken out, since the parent is found through the node.
	rememberWithParent(node);
	LinkEditing::TakeFromParent(node);
	appendChild(parent, node, slots);
}

void CActionExecutor::setChildSemanticSlot(CConstituent& node, std::uint16_t slot)
{
	// An equal slot leaves the surface slot and the place among the children as they are, and
	// defers no check.
	if (entryOf(node).SemanticSlot == slot)
		return;
	if (slot == UndefinedSemanticSlot)
		state.Fail({.Code = TRuleFailure::NoSlotLeft, .Constituent = &node});
	changeSlots(node, slot, UndefinedSurfaceSlot);
	defer(TRequirement::ParentAllowsSlot, node);
}

void CActionExecutor::setSlotFromSlotClass(CConstituent& node, const CSemanticSlotClassInfo* slotClass)
{
	const CConstituent& parent = parentForSlot(node);
	std::uint16_t slot = UndefinedSemanticSlot;
	if (slotClass != nullptr && parent.Class != nullptr) {
		// The range is half open: a first slot of 40 and a count of 3 offer 40, 41 and 42.
		const int first = slotClass->GetFirstSlot();
		slot = ChooseSemanticSlot(*parent.Class, std::views::iota(first, first + slotClass->GetSlotCount()), node);
	}
	// Still undefined if there is no slot class, if the parent has no class, or if none of the
	// offered slots was chosen.
	if (slot == UndefinedSemanticSlot)
		state.Fail({.Code = TRuleFailure::SlotNotAllowed, .Constituent = &parent, .Class = parent.Class});
	setChildSemanticSlot(node, slot);
}

void CActionExecutor::setSlotFromSlotClassOfVariable(CConstituent& node)
{
	const std::uint16_t slot = snapshotOf(readFirstNode()).SemanticSlot;
	setSlotFromSlotClass(node, slot != UndefinedSemanticSlot ? state.RuleDictionary.SemanticSlots()[slot]->GetClass()
	                                                         : nullptr);
}

void CActionExecutor::setSurfaceSlotInvariant(CConstituent& node)
{
	const std::int32_t invariant = stream.ReadWord();
	rememberWithParent(node);
	node.GetEntryInParent().SurfaceSlotInvariant = invariant;
}
