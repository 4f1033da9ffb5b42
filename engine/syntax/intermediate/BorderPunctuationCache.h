#pragma once

#include "syntax/rough/GenericConstituent.h"

// What conjunction rules make of the punctuators at the edge of a rough constituent. One child is tried in many slots
// and before many paths in a row, so the last answer of each kind is kept, in the rough graph.
//
// Answers go by the groups of punctuators at the position and hold until the next question of their kind. The Sum of a
// pair is that of the separator, its Bound that of the rule; the Sum is impossible where no rule applies.
class CBorderPunctuationCache : public CManaged {
public:
	using CQualities = std::span<const CQualityPair>;

	static CBorderPunctuationCache& Of(CGenericConstituentsGraph& graph);

	// As what joins it to a conjunct on that side.
	CQualities GetSeparators(const CGenericConstituent& conjunct, int position, CSurfaceSlot::TSide side);
	// As what stands before a chain that begins with it.
	CQualities GetOuterLeftSeparators(const CGenericConstituent& conjunct, int position);

private:
	struct CEntry {
		const CGenericConstituent* Conjunct = nullptr;
		int Position = -1;
		CArray<CQualityPair> Qualities;
	};

	CEntry leftSeparators;
	CEntry rightSeparators;
	CEntry outerLeftSeparators;

	template <class TOfferRule>
	static CQualities lookUp(CEntry& entry, const CGenericConstituent& conjunct, int position,
	                         const CDynamicBitSet& rules, TOfferRule offerRule);
};

inline constexpr CQualityPair NoSeparatorQuality = {ImpossibleQuality, CQuality()};
