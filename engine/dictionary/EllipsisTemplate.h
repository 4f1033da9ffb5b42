#pragma once

#include "dictionary/Reference.h"

// A sequence of words in which some may be left out.
class CEllipsisTemplate : public CDictionaryRecord {
public:
	std::int32_t GetQuality() const { return quality; }

private:
	std::int32_t items;
	std::int32_t unused4;
	std::int32_t quality;
	std::uint16_t level;
	std::uint16_t unused14;
	std::int32_t number;
};
static_assert(sizeof(CEllipsisTemplate) == 20);
