#pragma once

#include "dictionary/words/SemanticClass.h"

// Goes through the collocations that a class has and inherits, one class with a list of its own after the other:
//
//     for (bool isFound = iterator.FindClassWithList(start); isFound; isFound = iterator.FindNext())
//         … iterator.GetCollocations() …
class CSemanticClassIterator {
public:
	// The nearest class that has some, from a class upwards; no class has none.
	bool FindClassWithList(const CSemanticClass* start)
	{
		found = start;
		while (found != nullptr && found->GetCollocations().IsEmpty())
			found = inheritedFrom(*found);
		return found != nullptr;
	}
	bool FindNext() { return FindClassWithList(inheritedFrom(*found)); }

	const CSemanticClass& GetClass() const { return *found; }
	const CObjectList<CCollocation>& GetCollocations() const { return found->GetCollocations(); }

private:
	const CSemanticClass* found = nullptr;

	static const CSemanticClass* inheritedFrom(const CSemanticClass& c)
	{
		return c.InheritsCollocations() ? c.GetParent() : nullptr;
	}
};
