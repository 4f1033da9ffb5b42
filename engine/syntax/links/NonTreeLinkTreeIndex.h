#pragma once

#include "syntax/precise/PreciseConstituent.h"

// Where each constituent of one tree hangs; also those that links and rules of required filling attach to it.
class CNonTreeLinkTreeIndex {
public:
	// Both are missing for the root.
	struct CPlace {
		CPreciseConstituent* Parent = nullptr;
		const CSurfaceSlotInstance* Slot = nullptr;
	};

	// Enters the best tree, over what was known of its constituents.
	void Build(CPreciseConstituent& root)
	{
		SetPlace(root, {});
		enterChildren(root);
	}
	void SetPlace(const CPreciseConstituent& constituent, CPlace place) { places[&constituent] = place; }

	// None for a stranger; the others take that for an internal error.
	const CPlace* FindPlace(const CPreciseConstituent& constituent) const { return places.Find(&constituent); }
	const CPlace& GetPlace(const CPreciseConstituent& constituent) const
	{
		const CPlace* const place = FindPlace(constituent);
		Verify(place != nullptr, "a constituent is not in the tree");
		return *place;
	}
	CPreciseConstituent* GetParent(const CPreciseConstituent& constituent) const
	{
		return GetPlace(constituent).Parent;
	}
	const CSurfaceSlotInstance* GetSlot(const CPreciseConstituent& constituent) const
	{
		return GetPlace(constituent).Slot;
	}

private:
	CPreciseConstituentMap<CPlace> places;

	void enterChildren(CPreciseConstituent& parent)
	{
		for (const CPreciseChildSlot& slot : parent.Children) {
			SetPlace(slot.Child(), {&parent, slot.SurfaceSlot});
			enterChildren(slot.Child());
		}
	}
};
