#pragma once

#include "base/DynamicBitSet.h"
#include "dictionary/forms/SurfaceSlot.h"

// Where the filler of one child slot may stand among the other children of its parent.
struct COrderRankRecord {
	// An interval of ranks, which grow outwards from the core.
	struct CRanks {
		static constexpr std::int16_t None = -32768;

		std::int16_t From = None;
		std::int16_t Rank = None;

		// Whether the slot has a place on this side at all.
		bool Exist() const { return From != None; }
		bool operator==(const CRanks&) const = default;
	};

	CRanks LeftRanks;
	CRanks RightRanks;
	// The order rules that put the slot on a side, …
	std::uint32_t LeftRankVariants = 0;
	std::uint32_t RightRankVariants = 0;
	// … and how much worse the best of them is than the best rule of all.
	CQuality LeftOrderQuality;
	CQuality RightOrderQuality;
	// The child slots, by index, that may stand farther out on the left and on the right.
	CDynamicBitSet PrecedingSlots;
	CDynamicBitSet FollowingSlots;

	bool HasLeftRanks() const { return LeftRanks.Exist(); }
	bool HasRightRanks() const { return RightRanks.Exist(); }
};
