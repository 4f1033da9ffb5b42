#pragma once

#include "dictionary/forms/SurfaceSlot.h"
#include "semantics/structure/SemanticStructure.h"

// Function words, the words of an idiom and what was never said don't count.
inline bool CanBeFreeChild(const CConstituentChild& entry)
{
	if (entry.Child->WasEverSubstitutedAsProform)
		return false;
	if (entry.SurfaceSlotRef == nullptr)
		return true;
	const TSurfaceSlotType type = entry.SurfaceSlotRef->GetSlot().GetType();
	return type != TSurfaceSlotType::Grammar && type != TSurfaceSlotType::Idiomatic;
}
