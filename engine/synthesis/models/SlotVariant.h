#pragma once

#include "base/DynamicBitSet.h"
#include "dictionary/forms/SyntForm.h"

// What speaks for a child in a slot of its parent, and against it.
struct CSlotLinkQuality {
	CQuality Total; // the sum of all the others
	CQuality Restriction;
	CQuality SlotStatistics;
	CQuality SlotParadigm;
	CQuality SizeStatistics; // also the penalty for a slot that the whole subtree doesn't bear
	CQuality Emergency;
	CQuality PreferredSlot; // also the boost of the debug options
	CQuality Relation;
	CQuality ModelPair;
	CQuality RareAgreement;

	// Changes a part and the total.
	void Add(CQuality CSlotLinkQuality::*part, CQuality quality)
	{
		this->*part += quality;
		Total += quality;
	}
};

// One way in which the forms of a model express a semantic slot.
struct CSlotVariant {
	static constexpr int NoLevel = -1;

	std::uint16_t SemanticSlot = UndefinedSemanticSlot; // undefined: any that the surface slot can express
	const CSurfaceSlotInstance* Instance = nullptr;
	// What the diathesis asks of the filler; either may be missing.
	const CSemanticSlotFilling* SemanticRestriction = nullptr;
	const CGrammarValueExpression* GrammarRestriction = nullptr;
	CSlotLinkQuality Quality;
	CQuality FormQuality; // of the best form
	int Level = NoLevel;  // the open level of the model whose forms these are
	CDynamicBitSet Forms; // numbered within the level

	std::uint16_t GetSurfaceSlot() const
	{
		return Instance == nullptr ? UndefinedSurfaceSlot : Instance->GetSlotNumber();
	}
};

class CSlotVariantArray : public CArray<CSlotVariant> {
public:
	// Of variants with the same instance and restrictions one stays: it has the forms of both, and the better quality.
	void AddOrMerge(CSlotVariant variant);
};
