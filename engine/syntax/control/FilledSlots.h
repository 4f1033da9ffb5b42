#pragma once

#include "base/Containers.h"
#include "foundation/FixedPoint.h"

// The surface slots of a constituent that something fills, each once, with the quality of the best that does.
class CFilledSlots {
public:
	// Side by side.
	CShortArray<std::uint16_t, 8> Numbers;
	CShortArray<CQuality, 8> Qualities;

	int Count() const { return static_cast<int>(Numbers.size()); }
	void Clear()
	{
		Numbers.clear();
		Qualities.clear();
	}
	void Add(std::uint16_t slot, CQuality quality)
	{
		const auto index = std::ranges::find(Numbers, slot) - Numbers.begin();
		if (index == Count()) {
			Numbers.push_back(slot);
			Qualities.push_back(ImpossibleQuality);
		}
		Qualities[index] = std::max(Qualities[index], quality);
	}
};
