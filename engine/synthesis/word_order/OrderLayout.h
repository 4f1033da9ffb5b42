#pragma once

#include "synthesis/word_order/OrderPositions.h"
#include "synthesis/word_order/OrderTask.h"

// Where an order rule lets the children of a word stand.
//
// What a rule leaves open is laid out one after the other: {Subject, Object} becomes the positions of "subject object",
// behind them those of "object subject", and skips that lead past one or the other. So a child may have many places.
class COrderLayout {
public:
	// The positions that are equally good for a child.
	struct CPlace {
		COrderPlacement Placement;
		CDynamicBitSet Positions; // none for a child that stays without a place
	};
	using CPlaces = std::span<const CPlace>;

	COrderPositions Positions;

	COrderLayout() = default;
	COrderLayout(const COrderLayout&) = delete;
	COrderLayout& operator=(const COrderLayout&) = delete;

	// False when the rule can't order these children: an obligatory place stays empty.
	bool LayOut(const COrderTask& task, const CCommunicativeForm& rule);

	// Of a child of the task, best first.
	CPlaces GetPlaces(int child) const { return placesOfChildren[child]; }

private:
	class CBuilder;

	int headPosition = 0;
	CArray<COrderPlacement> placements; // a child has one for each position
	CArray<CPlace> places;
	CShortArray<CPlaces, 8> placesOfChildren;

	void ratePlacements(const COrderTask& task, const CCommunicativeForm& rule);
	void groupPlacements();
};
