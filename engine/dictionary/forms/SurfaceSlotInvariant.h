#pragma once

#include "dictionary/file/Reference.h"
#include "foundation/FixedPoint.h"
#include "foundation/XmlLog.h"

// What surface slots of different languages and words have in common, such as all kinds of subject.
class CSurfaceSlotInvariant : public CDictionaryRecord {
public:
	CQuality GetWeight() const { return CQuality(weight); }
	// The invariants that may take its place, best first; some may be -1.
	std::span<const std::int32_t> GetPreferredSubstitutes() const
	{
		return ResolveList<std::int32_t>(this, preferredSubstitutes);
	}

private:
	std::int32_t unused;
	std::int32_t weight;
	std::int32_t preferredSubstitutes;
};
static_assert(sizeof(CSurfaceSlotInvariant) == 12);

void WriteSurfaceSlotInvariant(CXmlLog& log, const CSurfaceSlotInvariant* invariant);
