#pragma once

#include "dictionary/file/Reference.h"

// Where collocations of a dictionary come from: a list that linguists wrote, or one that a program gathered.
class CCollocationSource : public CDictionaryRecord {
public:
	std::u16string_view GetName() const { return ZeroTerminatedText(ResolveReference<char16_t>(this, name)); }
	bool IsGathered() const { return isGathered != 0; }
	bool IsAutomatic() const { return isGathered != 0 || isDerived != 0; }
	// What its collocations count in analysis and in synthesis.
	std::int32_t GetAnalysisWeight() const { return analysisWeight; }
	std::int32_t GetSynthesisWeight() const { return synthesisWeight; }

private:
	std::int32_t number;
	std::int32_t name;
	std::uint8_t isGathered;
	std::uint8_t isDerived;
	std::uint16_t unused;
	std::int32_t analysisWeight;
	std::int32_t synthesisWeight;
};
static_assert(sizeof(CCollocationSource) == 20);
