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
	// Parents before their children, as far as Build has entered them.
	const CPreciseConstituentMap<CPlace>& Places() const { return places; }

	// A stranger has no ancestors.
	bool IsAncestorOrSelf(const CPreciseConstituent& ancestor, const CPreciseConstituent& constituent) const;
	// Whether two different children of one parent are conjuncts of one coordination.
	bool AreCoordinated(const CPreciseConstituent& first, const CPreciseConstituent& second) const;
	// The positions of a constituent together with its fellow conjuncts.
	struct CSpan {
		int Begin;
		int End;

		bool Contains(CSpan other) const { return Begin <= other.Begin && other.End <= End; }
	};
	CSpan GetCoordinationSpan(const CPreciseConstituent& constituent) const;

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

// The slot whose chosen filler is the child; NoSlot for one that only a link attaches.
int FindSlotOfChild(const CPreciseConstituent& parent, const CPreciseConstituent& child);
