#pragma once

#include "dictionary/forms/SyntForm.h"

// Looking for a slot among those that a form opens.

// The index of an instance among the form's slots; -1 when the form doesn't open it.
inline int FindSlotPosition(const CSyntForm& form, const CSurfaceSlotInstance& instance)
{
	const CObjectList<CSurfaceSlotInstance>& instances = form.GetSurfaceSlots();
	for (int position = 0; position < instances.Count(); ++position) {
		if (instances[position] == &instance)
			return position;
	}
	return -1;
}

inline bool OpensInstance(const CSyntForm& form, const CSurfaceSlotInstance& instance)
{
	return FindSlotPosition(form, instance) >= 0;
}

// The first instance of a surface slot; may be missing.
inline const CSurfaceSlotInstance* FindInstanceOfSlot(const CSyntForm& form, std::uint16_t slot)
{
	const CObjectList<CSurfaceSlotInstance>& instances = form.GetSurfaceSlots();
	const auto found = std::ranges::find(instances, slot, &CSurfaceSlotInstance::GetSlotNumber);
	return found != instances.end() ? *found : nullptr;
}

inline bool OpensSlot(const CSyntForm& form, std::uint16_t slot) { return FindInstanceOfSlot(form, slot) != nullptr; }

// Whether a filler in one of the slots does for the other: they are the same, or of one class.
inline bool AreAlternativeSlots(const CSurfaceSlot& first, const CSurfaceSlot& second)
{
	return &first == &second ||
	       (first.GetClassIndex() != CSurfaceSlot::NoClass && first.GetClassIndex() == second.GetClassIndex());
}
