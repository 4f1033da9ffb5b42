// Which surface slots a generic model opens, and which it may fill.

#include "syntax/models/GenericModel.h"

#include "syntax/models/QualityCalculator.h"
#include "syntax/rough/GenericConstituentsGraph.h"

// Keeps the slots that are active in the graph and, of those of the grammar type, only the ones
// whose filler class the model has.
static void restrictToSlotsOfWords(const CGenericModel& model, CDynamicBitSet& candidates)
{
	candidates.Intersect(model.GetGraph().ActiveSlots);
	const CObjectList<CSurfaceSlot>& slots = model.GetDictionary().SurfaceSlots();
	for (const int number : candidates) {
		const CSurfaceSlot& slot = *slots[number];
		if (slot.GetType() == TSurfaceSlotType::Grammar && !model.HasClassId(slot.GetFillerClass()))
			candidates.Remove(number);
	}
}

void CGenericModel::CollectCandidateSlots()
{
	// Starts afresh from the model's current value, unlike the restriction below, which can only
	// take slots away.
	CandidateSlots = GetQualityCalculator().FillableSlots().Find(GrammarValue);
	restrictToSlotsOfWords(*this, CandidateSlots);
}

void CGenericModel::RestrictCandidateSlots()
{
	// A slot that was removed earlier can't return here, even if the value would now allow it.
	CandidateSlots.Intersect(GetQualityCalculator().FillableSlots().Find(GrammarValue));
	restrictToSlotsOfWords(*this, CandidateSlots);
}

void CGenericModel::CollectFormSlots()
{
	FormSlots.Clear();
	for (const CParadigmLevel& level : ParadigmLevels) {
		for (const CSyntFormVariant& form : level.Forms) {
			for (const CSurfaceSlotInstance* instance : form.Form->GetSurfaceSlots()) {
				// Whether an instance is unfillable depends on the word being omitted or not, so
				// that is part of the key. Another instance with the same slot number may still
				// add the slot.
				if (!FormSlots.Contains(instance->GetSlotNumber()) &&
				    !GetGraph().UnfillableSlots.contains({instance, HasEllipsisItems()}))
					FormSlots.Add(instance->GetSlotNumber());
			}
		}
	}
}

void CGenericModel::RestrictFormSlots(const CDynamicBitSet& childSlots)
{
	// Slots that rules fill stay without needing a child slot; the others stay only if one of the
	// given child slots has their number.
	CDynamicBitSet kept = GetGraph().RuleSlots;
	for (const int index : childSlots)
		kept.Add(ChildSlots[index].GetSlotNumber());
	FormSlots.Intersect(kept);
}

CGenericChildSlot& CGenericModel::AddChildSlot(const CSurfaceSlotInstance& instance)
{
	const std::span<const int> sameSlot = GetChildSlotsBySlot(instance.GetSlotNumber());
	// The new index goes behind those with the same slot number, which keeps the list sorted for
	// the binary search. With slot numbers 3, 5, 5 another 5 goes to place 3, and a 4 to place 1.
	const std::ptrdiff_t place = sameSlot.data() + sameSlot.size() - childSlotsBySlot.data();
	CChildSlot& added = ChildSlots.emplace_back(instance, ChildSlotCount());
	childSlotsBySlot.insert(childSlotsBySlot.begin() + place, added.Index);
	return added;
}

std::span<const int> CGenericModel::GetChildSlotsBySlot(std::uint16_t surfaceSlot) const
{
	// Relies on childSlotsBySlot being ordered by slot number; a slot without child slots gives an
	// empty span.
	return std::ranges::equal_range(childSlotsBySlot, surfaceSlot, {},
	                                [&](int index) { return ChildSlots[index].GetSlotNumber(); });
}

int CGenericModel::FindChildSlotFrom(int first, const CSurfaceSlotInstance& instance) const
{
	// Compares addresses, not slot numbers. To go on to the next match, call again with the last
	// result plus 1.
	for (int i = first; i < ChildSlotCount(); ++i) {
		if (ChildSlots[i].SlotInstance == &instance)
			return i;
	}
	return -1;
}
