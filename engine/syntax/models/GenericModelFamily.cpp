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
	return {first, std::find_if(first, ClassSlotEntries.end(),
	                            [&](const CClassSlotEntry& entry) { return entry.Slot->GetNumber() != semanticSlot; })};
}

void CGenericModelFamily::MergeClassSlotEntries(const CObjectList<CSemanticSlot>& slots, const CDynamicBitSet& classes)
{
	auto entry = ClassSlotEntries.begin();
	for (const CSemanticSlot* slot : slots) {
		while (entry != ClassSlotEntries.end() && entry->Slot != slot && entry->Slot->GetNumber() <= slot->GetNumber())
			++entry;
		if (entry == ClassSlotEntries.end() || entry->Slot != slot)
			entry = ClassSlotEntries.insert(entry, {slot, {}});
		entry->Classes.Unite(classes);
		++entry;
	}
}
