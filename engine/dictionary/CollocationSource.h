#pragma once

#include "dictionary/Reference.h"

// Where collocations of a dictionary come from: a list that linguists wrote, or one that a program gathered.
class CCollocationSource : public CDictionaryRecord {
public:
	std::u16string_view GetName() const { return ZeroTerminatedText(ResolveReference<char16_t>(this, name)); }
	bool IsAutomatic() const { return isGathered != 0 || isDerived != 0; }

private:
	std::int32_t number;
	std::int32_t name;
	std::uint8_t isGathered;
	std::uint8_t isDerived;
	std::uint16_t unused;
};
static_assert(sizeof(CCollocationSource) == 12);
