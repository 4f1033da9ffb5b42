#pragma once

#include "dictionary/forms/SurfaceSlot.h"
#include "semantics/structure/Constituent.h"

// What word order asks of the nodes of a target tree.

// The slot in which a child stands; may be missing.
const CSurfaceSlot* FindSurfaceSlot(const CConstituentChild& entry);
// It stands between the brackets of its parent.
inline bool IsInnerChild(const CConstituentChild& entry)
{
	const CSurfaceSlot* const slot = FindSurfaceSlot(entry);
	return slot != nullptr && slot->IsOfInternalClass();
}

// In a subtree. Brackets are no word.
int CountWords(const CConstituent& node);
bool HasInnerDescendant(const CConstituent& node);
