#pragma once

#include "dictionary/SemanticDictionary.h"
#include "syntax/rough/GenericConstituentsGraph.h"

// A rough constituent keeps most of its data twice, for the left of its core and for the right. These views let a rule
// that holds for both be written once, with the side as a template argument. They speak of "inner" and "outer"
// positions: nearer to the core, and farther out on that side.

using TCoreSide = CSurfaceSlot::TSide;

constexpr TCoreSide OppositeSide(TCoreSide side)
{
	return side == TCoreSide::Left ? TCoreSide::Right : TCoreSide::Left;
}

template <TCoreSide Side, class T>
constexpr T& OnSide(T& left, T& right)
{
	return Side == TCoreSide::Left ? left : right;
}

// Positions from First to Last, both included; none when they are the wrong way round.
struct CPositionStretch {
	int First;
	int Last;

	CPositionStretch Within(CPositionStretch other) const
	{
		return {std::max(First, other.First), std::min(Last, other.Last)};
	}
	template <class TTest>
	bool Any(TTest test) const
	{
		for (int position = First; position <= Last; ++position) {
			if (test(position))
				return true;
		}
		return false;
	}
};

template <TCoreSide Side>
struct COutwards {
	static constexpr int Step = Side == TCoreSide::Left ? -1 : 1;

	static constexpr bool IsAtOrBeyond(int position, int other) { return position * Step >= other * Step; }
	static constexpr int Outer(int a, int b) { return IsAtOrBeyond(a, b) ? a : b; }
	static constexpr int Inner(int a, int b) { return IsAtOrBeyond(a, b) ? b : a; }
	// Negative for a position on the inner side.
	static constexpr int Distance(int from, int position) { return (position - from) * Step; }
	static constexpr CPositionStretch Stretch(int inner, int outer)
	{
		return Side == TCoreSide::Left ? CPositionStretch{outer, inner} : CPositionStretch{inner, outer};
	}
};

// The constituent may be constant.
template <TCoreSide Side, class TConstituent>
struct CConstituentSide {
	TConstituent& Whole;

	int CoreEdge() const { return OnSide<Side>(Whole.CoreBegin, Whole.CoreEnd); }
	int ExtendedEdge() const { return OnSide<Side>(Whole.ExtendedBegin, Whole.ExtendedEnd); }
	auto& FarthestEdge() const { return OnSide<Side>(Whole.MinBegin, Whole.MaxEnd); }
	int Limit() const { return OnSide<Side>(Whole.LeftLimit, Whole.RightLimit); }
	bool CanHave(const CGenericConstituent& child) const
	{
		return Side == TCoreSide::Left ? Whole.CanHaveOnLeft(child) : Whole.CanHaveOnRight(child);
	}

	bool CanHaveEdgeAt(int position) const
	{
		return Side == TCoreSide::Left ? Whole.CanBeginAt(position) : Whole.CanEndAt(position);
	}
	auto& Positions() const { return OnSide<Side>(Whole.BeginPositions, Whole.EndPositions); }
	auto& PunctuationMasks() const { return OnSide<Side>(Whole.BeginPunctuationMasks, Whole.EndPunctuationMasks); }
	auto& Distances() const { return OnSide<Side>(Whole.LeftDistances, Whole.RightDistances); }
	void StampEdges() const { OnSide<Side>(Whole.BeginStamp, Whole.EndStamp) = Whole.Graph->PassNumber; }
	void StampDistances() const
	{
		OnSide<Side>(Whole.LeftDistanceStamp, Whole.RightDistanceStamp) = Whole.Graph->PassNumber;
	}

	// What may belong to it when its edge is at the position, with what brackets around its core bring along.
	std::uint32_t GetEdgePunctuators(int position, CLogCoordSystem::TBrackets brackets) const
	{
		const CLogCoordSystem& coords = *Whole.Graph->LogCoords;
		return Side == TCoreSide::Left ? coords.GetOpeningPunctuators(position, Whole.CoreEnd, brackets)
		                               : coords.GetClosingPunctuators(position, Whole.CoreBegin, brackets);
	}
	// The ignorable brackets around its core that stand at the position.
	std::uint32_t GetEdgeBrackets(int position) const
	{
		const CLogCoordSystem& coords = *Whole.Graph->LogCoords;
		return Side == TCoreSide::Left ? coords.GetOpeningBracketPunctuators(position, Whole.CoreEnd)
		                               : coords.GetClosingBracketPunctuators(position, Whole.CoreBegin);
	}

	// Its grammar values go by how far its edge lies beyond the limit.
	int ExtentAt(int position) const { return COutwards<Side>::Distance(Limit(), position); }
	auto& GrammarValues() const { return OnSide<Side>(Whole.LeftGrammarValues, Whole.RightGrammarValues); }
	auto& ConjunctGrammarValues() const
	{
		return OnSide<Side>(Whole.LeftConjunctGrammarValues, Whole.RightConjunctGrammarValues);
	}

	auto& Neighbours() const { return OnSide<Side>(Whole.LeftNeighbours, Whole.RightNeighbours); }
	auto& FilledSlots() const { return OnSide<Side>(Whole.LeftFilledSlots, Whole.RightFilledSlots); }
	auto& SecondFilledSlots() const { return OnSide<Side>(Whole.SecondLeftFilledSlots, Whole.SecondRightFilledSlots); }

	auto& Conjuncts() const { return OnSide<Side>(Whole.LeftConjuncts, Whole.RightConjuncts); }
	// The rules that join it to those: to a partner on its left it is the right conjunct.
	auto& RulesWithConjuncts() const { return OnSide<Side>(Whole.RightConjunctRules, Whole.LeftConjunctRules); }
	std::uint32_t ConjunctionFlags() const { return OnSide<Side>(Whole.ConjunctionFlags, Whole.ConjunctionFlags2); }
	// What it has when there is no conjunct on this side.
	TGrammeme GetNoConjunctGrammeme() const
	{
		return CGrammarCategory::GetDefaultGrammemeOf(&Whole.Graph->Dictionary.Header(),
		                                              Side == TCoreSide::Left ? &CMainHeader::NoConjunctionCategory
		                                                                      : &CMainHeader::ConjunctionHeadCategory);
	}
};

template <TCoreSide Side, class TConstituent>
CConstituentSide<Side, TConstituent> SideOf(TConstituent& constituent)
{
	return {constituent};
}

// A child slot, for a filler on one side of the core.
template <TCoreSide Side>
struct CChildSlotSide {
	const CGenericChildSlot& Whole;

	const COrderRankRecord::CRanks& Ranks() const { return OnSide<Side>(Whole.LeftRanks, Whole.RightRanks); }
	std::uint32_t RankVariants() const { return OnSide<Side>(Whole.LeftRankVariants, Whole.RightRankVariants); }
	int GetMaxWordDistance(const CGenericConstituent& filler) const
	{
		const auto& bounds = OnSide<Side>(Whole.LeftDistanceBounds, Whole.RightDistanceBounds);
		return filler.HasCore() ? bounds.WithCore : bounds.Coreless;
	}
	// The punctuators at the edge of the filler that faces the core, and at its other edge.
	std::uint32_t InnerPunctuators() const
	{
		return OnSide<Side>(Whole.PunctuationMasks.Left.RightEdge, Whole.PunctuationMasks.Right.LeftEdge);
	}
	std::uint32_t OuterPunctuators() const
	{
		return OnSide<Side>(Whole.PunctuationMasks.Left.LeftEdge, Whole.PunctuationMasks.Right.RightEdge);
	}
};

// Not one that is for a particular word.
inline bool MayHaveConjunctAsFiller(const CGenericChildSlot& slot)
{
	return slot.SlotInstance->GetRequiredClass() == UndefinedClass;
}

// Whether some number is in all three sets.
inline bool HaveCommonMember(std::span<const std::uint32_t> a, std::span<const std::uint32_t> b,
                             std::span<const std::uint32_t> c)
{
	for (std::size_t i = std::min({a.size(), b.size(), c.size()}); i-- > 0;) {
		if ((a[i] & b[i] & c[i]) != 0)
			return true;
	}
	return false;
}
