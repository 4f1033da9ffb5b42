/*
 * Keeps a list of semantic slots, ordered by number, with the classes that have each slot. Lookups
 * start at the position that SemanticSlotIndex holds for a number. A merge replaces the list
 * without touching that index, so positions taken before it may no longer hold.
 */
#include "syntax/models/GenericModelFamily.h"

CGenericModelFamily::CGenericModelFamily(CGenericConstituentsGraph& graph, const CSemanticDictionary& dictionary,
                                         std::span<const CSemanticClass* const> classes)
	: Graph(&graph),
	  Classes(classes.begin(), classes.end()),
	  SemanticSlotIndex(dictionary.SemanticSlots().Count(), NoEntry)
{
}

std::span<const CGenericModelFamily::CClassSlotEntry>
CGenericModelFamily::GetClassSlotEntries(std::uint16_t semanticSlot) const
{
	// A diathesis may leave its semantic slot undefined.
	if (semanticSlot >= SemanticSlotIndex.size() || SemanticSlotIndex[semanticSlot] == NoEntry)
		return {};
	const auto first = ClassSlotEntries.begin() + SemanticSlotIndex[semanticSlot];
	// The entries of a slot number must be adjacent, as the range ends at the first other number.
	return {first, std::find_if(first, ClassSlotEntries.end(),
	                            [&](const CClassSlotEntry& entry) { return entry.Slot->GetNumber() != semanticSlot; })};
}

void CGenericModelFamily::MergeClassSlotEntries(const CObjectList<CSemanticSlot>& slots, const CDynamicBitSet& classes)
{
	CArray<CClassSlotEntry> merged;
	merged.reserve(ClassSlotEntries.size() + slots.Count());
	auto known = ClassSlotEntries.begin();
	for (const CSemanticSlot* slot : slots) {
		// Both lists must ascend by slot number. Merging slots 3 and 5 into 2 and 5 gives 2, 3, 5,
		// with the classes of 5 united.
		while (known != ClassSlotEntries.end() && known->Slot != slot && known->Slot->GetNumber() <= slot->GetNumber())
			merged.push_back(std::move(*known++));
		if (known != ClassSlotEntries.end() && known->Slot == slot)
			merged.emplace_back(std::move(*known++)).Classes.Unite(classes);
		else
			merged.emplace_back(slot, classes);
	}
	std::move(known, ClassSlotEntries.end(), std::back_inserter(merged));
	ClassSlotEntries = std::move(merged);
}
