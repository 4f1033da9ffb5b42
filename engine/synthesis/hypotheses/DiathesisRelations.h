#pragma once

#include "semantics/structure/Constituent.h"

class CCollocationItem;
struct CSlotVariant;

// Where the words that a constituent often goes with stand. Collocations of two words say so.
class CDiathesisRelations {
public:
	explicit CDiathesisRelations(const CConstituent& parent);

	// Of the children on both sides.
	struct CNeighbours {
		bool IsConjunctOfPrevious;
		bool IsConjunctOfNext;
	};
	// Of the best relation that puts a child of this class and these values there; never negative.
	CQuality GetBestQuality(const CSlotVariant& slot, const CConstituent& child, const CSemanticClass& childClass,
	                        const CGrammarValueSet& childValue, CNeighbours neighbours) const;

private:
	using CItems = CArray<const CCollocationItem*>;

	CHashMap<std::uint16_t, CItems> bySurfaceSlot;
	CHashMap<std::uint16_t, CItems> bySemanticSlot; // those that name no surface slot

	void add(const CCollocationItem& item);
};
