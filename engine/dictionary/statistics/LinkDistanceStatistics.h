#pragma once

#include "dictionary/file/MapEntries.h"
#include "dictionary/statistics/StatisticsTables.h"

// A child of a syntactic tree and where it stands. Lengths and distances are counted in words.
struct CLinkPlace {
	static constexpr int UnknownLength = -1;

	std::uint16_t SurfaceSlot;
	TObjectId OrderTemplate = NoObjectId; // that its parent follows
	bool IsParentElliptic = false;
	bool IsRight = false; // of the parent's core
	bool IsChildElliptic = false;
	int ChildLength = UnknownLength;
	int Distance = 0; // between the cores
};

struct CLinkDistanceQuality {
	CQuality Link;
	CQuality Length;
	CQuality Distance;
	bool IsCovered = true; // false: children were never seen so far away, and Distance is very low
};

// How far children stand from their parents.
class CLinkDistanceStatistics {
public:
	static constexpr int Unlimited = 64;

	explicit CLinkDistanceStatistics(const CSemanticDictionary& dictionary);

	CLinkDistanceQuality CalculateQuality(const CLinkPlace& place) const;
	// The largest distance that is covered: 64 if there is no limit.
	int GetMaxDistance(const CLinkPlace& place) const;

private:
	class CTable;
	const CTable* table; // may be missing
};
