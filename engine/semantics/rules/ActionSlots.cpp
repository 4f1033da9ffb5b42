// Actions on the slots in which a node hangs under its parent.

#include "semantics/rules/ActionExecutor.h"

#include "dictionary/words/SemanticClass.h"
#include "dictionary/words/SemanticSlot.h"
#include "semantics/structure/LinkEditing.h"
#include "syntax/models/QualityCalculator.h"

namespace {

// In "a glass of milk" the milk may fill the slot in place of the glass.
CQuality rateFillerOrItsCore(const CQualityCalculator& calculator, const CSemanticClass& owner,
                             const CSemanticSlot& slot, const CConstituent& filler)
{
	if (filler.Class == nullptr)
		return FailureQuality;
	CQuality best = calculator.CalculateSemanticSlotFillingQuality(owner, &slot, *filler.Class, TWeakFillers::Accepted);
	if (filler.Class->GetLexicalCoreSlot() == nullptr)
		return best;
	for (int i = 0; i < filler.ChildCount(); ++i) {
		const CSemanticSlot* const childSlot = filler.GetChildSemanticSlot(i);
		if (childSlot != nullptr && childSlot->IsTransit())
			best = std::max(best, rateFillerOrItsCore(calculator, owner, slot, filler.GetChild(i)));
	}
	return best;
}

// The first of the best; undefined if the child fits none that the owner opens.
std::uint16_t chooseSemanticSlot(const CQualityCalculator& calculator, const CSemanticClass& owner,
                                 const CSemanticSlotClassInfo& slotClass, const CConstituent& child)
{
	std::uint16_t best = UndefinedSemanticSlot;
	CQuality bestQuality = FailureQuality;
	for (int i = 0; i < slotClass.GetSlotCount(); ++i) {
		const CSemanticSlot* const slot = FindSemanticSlot(owner, slotClass.GetFirstSlot() + i);
		const CQuality quality =
			slot != nullptr ? rateFillerOrItsCore(calculator, owner, *slot, child) : FailureQuality;
		if (quality > bestQuality) {
			best = slot->GetNumber();
			bestQuality = quality;
		}
	}
	return best;
}

} // namespace

CConstituent& CActionExecutor::parentForSlot(const CConstituent& node) const
{
	if (node.Parent == nullptr)
		state.Fail({.Code = TRuleFailure::NoSlotLeft, .Constituent = &node});
	return *node.Parent;
}

// The node becomes the last child.
void CActionExecutor::changeSlots(CConstituent& node, std::uint16_t semanticSlot, std::uint16_t surfaceSlot)
{
	CConstituent& parent = parentForSlot(node);
	CConstituentChild slots = node.GetEntryInParent();
	slots.SemanticSlot = semanticSlot;
	slots.SurfaceSlot = surfaceSlot;
	rememberWithParent(node);
	LinkEditing::TakeFromParent(node);
	appendChild(parent, node, slots);
}

void CActionExecutor::setChildSemanticSlot(CConstituent& node, std::uint16_t slot)
{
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
	const CQualityCalculator& calculator =
		GetCurrentEngineContext().GetQualityCalculator(state.RuleDictionary.GetLanguage());
	const std::uint16_t slot = slotClass != nullptr && parent.Class != nullptr
	                               ? chooseSemanticSlot(calculator, *parent.Class, *slotClass, node)
	                               : UndefinedSemanticSlot;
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
