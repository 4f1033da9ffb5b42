#include "syntax/links/RequiredFillingRules.h"

void FillRequiredSlots(CRequiredFillingMap&, CPreciseConstituent& constituent)
{
	CPreciseConstituent::CInstanceList required;
	constituent.PreciseModel->GetSlotsWithRequiredFilling(required);
	for (const CSurfaceSlotInstance* const slot : required) {
		const auto leavesRoom = [&](const CPreciseChildSlot& filled) {
			return filled.SurfaceSlot->CanCoexistWith(*slot);
		};
		if (std::ranges::all_of(constituent.Children, leavesRoom))
			GenerateInternalError("supplying fillers by rules of required filling is not written yet");
	}
}

void FillRequiredSlotsInSubtree(CRequiredFillingMap& fillers, CPreciseConstituent& root)
{
	FillRequiredSlots(fillers, root);
	for (const CPreciseChildSlot& slot : root.Children)
		FillRequiredSlotsInSubtree(fillers, slot.Child());
}
