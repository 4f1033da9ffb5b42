// Where a graph calls for links, and what they cost. Making and pruning them is not written yet.

#include "syntax/control/GraphControlChecker.h"
#include "syntax/control/SlotRules.h"

void CGraphControlChecker::CheckConstituentControl(CPreciseConstituent& constituent)
{
	for (int index = 0; index < constituent.ChildCount(); ++index) {
		const CSurfaceSlotInstance& slot = *constituent.Children[index].SurfaceSlot;
		if (HasControlRules(slot.GetSlot()) && !CheckSlotControlRules(constituent, slot, index, nullptr, nullptr))
			constituent.IsAlive = false;
	}
	for (const CRequiredFillingEntry& attachment : Attachments.ValuesOf(constituent.OriginalConstituent)) {
		CheckSlotControlRules(constituent, *attachment.ParentSlot, CPreciseConstituent::NoSlot, attachment.Constituent,
		                      nullptr);
	}
}

void CGraphControlChecker::ProposeCommonChildLinks(CPreciseConstituent& parent)
{
	for (int pair = 0; pair + 1 < parent.ChildCount(); ++pair) {
		const CCommonSlotRules rules = CollectCommonSlotRules(parent.Children[pair]);
		const auto mayShare = [&](const CPreciseFillerLink& link) {
			return HasChildToShare(*link.Child, rules, Attachments);
		};
		if (!rules.empty() && (std::ranges::any_of(parent.Children[pair].Fillers(), mayShare) ||
		                       std::ranges::any_of(parent.Children[pair + 1].Fillers(), mayShare)))
			GenerateInternalError("CGraphControlChecker::ProposeCommonChildLinksForPair is not written yet");
	}
}

void CGraphControlChecker::UpdateControllerVariantQualities()
{
	if (!LinksByProform.empty())
		GenerateInternalError("CGraphControlChecker::UpdateLinkByControllerVariants is not written yet");
}

// A slot that a child fills costs nothing.
void CGraphControlChecker::ApplyControlPenalties()
{
	if (!LinksByProform.empty() || !Attachments.empty())
		GenerateInternalError("CGraphControlChecker::ApplyControlPenalties is not written yet for links");
}
