/*
 * Lays out an 8-byte dictionary record: a readable quality, then two 16-bit fields without
 * accessors here.
 */
#pragma once

#include "dictionary/Reference.h"

// Which dependents several conjuncts may share.
class CConjunctionCommonSlotRule : public CDictionaryRecord {
public:
	std::int32_t GetQuality() const { return quality; }

private:
	std::int32_t quality;
	std::uint16_t surfaceSlots;
	std::uint16_t flags;
};
static_assert(sizeof(CConjunctionCommonSlotRule) == 8);
