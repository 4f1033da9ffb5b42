#pragma once

#include "syntax/links/NonTreeLink.h"

// A place that a rule of slot control wants a controller for: a child slot, or else a supplied filler itself.
struct CControlledPosition {
	CPreciseConstituent* Constituent;
	int Slot; // NoSlot for a supplied filler

	bool operator==(const CControlledPosition&) const = default;

	bool IsChildSlot() const { return Slot != CPreciseConstituent::NoSlot; }
	bool IsChildSlotInText() const { return IsChildSlot() && Constituent->IsOvert(); }
};

struct CControlledPositionHash {
	std::size_t operator()(const CControlledPosition& position) const
	{
		return 33 * std::hash<const void*>()(position.Constituent) + position.Slot;
	}
};

// A link outside the tree on a whole precise graph. It stands for the links of many trees, so it has all the variants
// of its controller, and of the constituent that holds it; Controller and ControllerParent are the first of them.
class CGraphNonTreeLink final : public CPreciseNonTreeLink {
public:
	using CEnds = CShortArray<CPreciseConstituent*, 8>;

	CEnds Controllers;
	CEnds Holders;
	CShortArray<CControlledPosition, 8> ControlledPositions;

	CGraphNonTreeLink* Clone() const override { return new CGraphNonTreeLink(*this); }

	// Its positions can't do without it, or without another link of its type.
	bool IsRequiredSlotControl() const { return IsRequired && Model->As<CSlotControlModel>() != nullptr; }
	bool AttachesSubstitutedProform() const { return AttachesProform() && !Proform->IsOvert(); }
	bool PassesThrough(const CControlledPosition& position) const
	{
		return std::ranges::find(ControlledPositions, position) != ControlledPositions.end();
	}
	bool HasUsableEnds() const
	{
		return Proform->IsUsable() && std::ranges::any_of(Controllers, &CPreciseConstituent::IsUsable);
	}
	// How well the slot of the proform would take a controller with these classes.
	CQuality CalculateOwnQuality(const CGenericModel& model, const CDynamicBitSet& classes) const
	{
		return CalculateSlotFillingQuality({model, classes, TSentencePosition::NoText});
	}
};

using CGraphNonTreeLinks = CArray<CGraphNonTreeLink*>;
