#pragma once

#include "syntax/precise/PreciseConstituent.h"

// What the evaluations of all fillers of one slot have in common. It lives for one pass over them.
class CSlotFillingContext {
public:
	// Direct: nothing is remembered, and the function words that conjuncts share are not looked for.
	enum class TStatistics : bool { Cached, Direct };

	const CPreciseConstituent& Parent;
	const TStatistics Statistics;
	CArray<const CSemanticSlot*> SemanticSlots; // that the slot may express

	CSlotFillingContext(const CPreciseConstituent& parent, TStatistics statistics)
		: Parent(parent), Statistics(statistics)
	{
	}

	// How well the function words below a child go with the slot that it fills.
	CQuality CalculateChildFillingQuality(int slot, const CPreciseConstituent& child);
};
