#pragma once

#include "foundation/ProfileSettings.h"

// Counts the failures of a search in a row. A few are normal; with each further one the search promises less, so that
// others get their turn.
class CFailedPathCounter {
public:
	explicit CFailedPathCounter(const ChildSequencesGeneratorSettings& settings) : settings(settings) {}

	// What may still be promised after something of this quality has failed; UnsetQuality for anything.
	CQuality AddFailure(CQuality quality)
	{
		const int excess = ++failedCount - settings.MinAllowedFailedPathCount;
		return excess > 0 ? quality + excess * settings.FailedPathPenalty : UnsetQuality;
	}
	void Reset() { failedCount = 0; }

private:
	const ChildSequencesGeneratorSettings& settings;
	int failedCount = 0;
};
