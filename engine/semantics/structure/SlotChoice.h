#pragma once

#include "foundation/FixedPoint.h"
#include "semantics/structure/Constituent.h"

// How well a node fills a semantic slot. In "a glass of milk" the milk may do so in place of the glass.
CQuality RateFillerOrItsCore(const CSemanticClass& owner, const CSemanticSlot& slot, const CConstituent& filler);

// The first of the best among some slots; undefined if the child fits none that the owner opens.
template <class TSlots>
std::uint16_t ChooseSemanticSlot(const CSemanticClass& owner, const TSlots& slots, const CConstituent& child)
{
	std::uint16_t best = UndefinedSemanticSlot;
	CQuality bestQuality = FailureQuality;
	for (const int number : slots) {
		const CSemanticSlot* const slot = FindSemanticSlot(owner, static_cast<std::uint16_t>(number));
		const CQuality quality = slot != nullptr ? RateFillerOrItsCore(owner, *slot, child) : FailureQuality;
		if (quality > bestQuality) {
			best = static_cast<std::uint16_t>(number);
			bestQuality = quality;
		}
	}
	return best;
}
