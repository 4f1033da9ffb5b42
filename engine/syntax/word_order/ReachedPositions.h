#pragma once

#include "base/ShortArray.h"
#include "foundation/FixedPoint.h"

// How far the places of an order rule can have got through the children of a side: positions from 0 to the side's end,
// at first none. The two classes have the same operations, so that one walk through a rule serves both.

// Only whether; a reached position has the quality 0.
class CReachedPositions {
public:
	explicit CReachedPositions(int /*end*/) {}

	bool Has(int position) const { return (positions >> position & 1) != 0; }
	CQuality At(int position) const { return Has(position) ? CQuality() : ImpossibleQuality; }

	void Reach(int position, CQuality /*quality*/) { positions |= 1u << position; }
	// Answers whether that added anything.
	bool Unite(const CReachedPositions& other)
	{
		const std::uint32_t added = other.positions & ~positions;
		positions |= added;
		return added != 0;
	}

private:
	std::uint32_t positions = 0;
};

// With the quality of the best way there.
class CReachedQualities {
public:
	explicit CReachedQualities(int end) { qualities.resize(end + 1, ImpossibleQuality); }

	bool Has(int position) const { return qualities[position].IsPossible(); }
	CQuality At(int position) const { return qualities[position]; }

	void Reach(int position, CQuality quality) { qualities[position] = std::max(qualities[position], quality); }
	bool Unite(const CReachedQualities& other)
	{
		bool isRaised = false;
		for (int position = 0; position < qualities.size(); ++position) {
			isRaised |= other.At(position) > At(position);
			Reach(position, other.At(position));
		}
		return isRaised;
	}

private:
	CShortArray<CQuality, 10> qualities;
};

// One position alone, at no cost.
template <class TPositions>
TPositions StartAtPosition(int position, int end)
{
	TPositions reached(end);
	reached.Reach(position, CQuality());
	return reached;
}
