#pragma once

#include "dictionary/forms/Punctuator.h"
#include "syntax/precise/PreciseConstituent.h"
#include "syntax/rough/ConstituentSide.h"

// Punctuation is checked at the edges of children, mostly alike at both. These views let such a rule be written once,
// with the edge as a template argument, as ConstituentSide.h does for rough constituents.

// Those of the punctuators that stand in the gap, and all that come together with them.
inline std::uint32_t GetWrittenPunctuators(const CLogCoordPosition& gap, std::uint32_t punctuators)
{
	return gap.CloseOverCombinations(punctuators & gap.Punctuators);
}

// The set of the plain border between words.
inline std::uint32_t GetEmptyPunctuatorSet(const CPreciseConstituent& constituent)
{
	return GetPunctuatorSet(constituent.GetDictionary().Header().EmptyPunctuator);
}

// One edge of an overt constituent.
template <TCoreSide Side>
struct CPreciseEdge {
	static constexpr bool IsLeft = Side == TCoreSide::Left;

	const CPreciseConstituent& Whole;

	int Position() const { return OnSide<Side>(Whole.Begin, Whole.End); }
	int CorePosition() const { return OnSide<Side>(Whole.CoreBegin, Whole.CoreEnd); }
	// In the lexical structure; -1 without a word.
	int CoreNode() const
	{
		const CGenericLexicalArc* const arc = Whole.GetCoreArc();
		return arc != nullptr ? OnSide<Side>(arc->Begin, arc->End) : -1;
	}
	// The punctuators that belong to its word.
	std::uint32_t WordPunctuators() const
	{
		return OnSide<Side>(Whole.GenericConstituent->BeginPunctuation, Whole.GenericConstituent->EndPunctuation);
	}
	const CPunctuatorsRequest& Request() const { return OnSide<Side>(Whole.LeftPunctuators, Whole.RightPunctuators); }

	static std::int32_t BracketOf(const CBracketedConstruction& construction)
	{
		return IsLeft ? construction.GetLeftBracket() : construction.GetRightBracket();
	}
	static std::uint32_t AbsorbedBy(const CBracketedConstruction& construction)
	{
		return IsLeft ? construction.GetLeftAbsorbedPunctuators() : construction.GetRightAbsorbedPunctuators();
	}
};

// One edge of the overt child in a slot.
template <TCoreSide Side>
struct CPreciseChildEdge {
	using TConjunctChain = CPreciseConstituent::TConjunctChain;
	static constexpr bool IsLeft = Side == TCoreSide::Left;

	const CPreciseConstituent& Parent;
	int Slot;

	const CSurfaceSlot& SurfaceSlot() const { return Parent.Children[Slot].GetSlot(); }
	int Position() const { return CPreciseEdge<Side>{Parent.GetChild(Slot)}.Position(); }
	const CLogCoordPosition& Gap() const { return Parent.GetLogCoords().GetPosition(Position()); }
	bool IsEdgeOfParent() const { return Position() == CPreciseEdge<Side>{Parent}.Position(); }

	// The next slot on this side, if there is one; the pair that the two form; and its edge that faces this one.
	int NextSlot() const { return Slot + COutwards<Side>::Step; }
	bool HasNextSlot() const { return NextSlot() >= 0 && NextSlot() < Parent.ChildCount(); }
	int Pair() const { return std::min(Slot, NextSlot()); }
	CPreciseChildEdge<OppositeSide(Side)> Facing() const { return {Parent, NextSlot()}; }

	// The left and the right members of CPreciseConstituent.
	CPunctuatorsRequest FillersRequest() const
	{
		return IsLeft ? Parent.MergeFillerLeftPunctuators(Slot) : Parent.MergeFillerRightPunctuators(Slot);
	}
	std::uint32_t FillerPunctuators() const
	{
		return IsLeft ? Parent.GetFillerLeftPunctuators(Slot) : Parent.GetFillerRightPunctuators(Slot);
	}
	std::uint32_t BoundaryPunctuators() const
	{
		return IsLeft ? Parent.GetChildLeftBoundaryPunctuators(Slot) : Parent.GetChildRightBoundaryPunctuators(Slot);
	}
	std::uint32_t ContextPunctuators(TConjunctChain chain) const
	{
		return IsLeft ? Parent.GetSlotLeftContextPunctuators(Slot, chain)
		              : Parent.GetSlotRightContextPunctuators(Slot, chain);
	}
	std::uint32_t CoordinationPunctuators() const
	{
		return IsLeft ? Parent.GetCoordinationLeftPunctuators(Slot) : Parent.GetCoordinationRightPunctuators(Slot);
	}
	std::uint32_t ExplainedPunctuators(CPreciseConstituent::TConjunctionPunctuators conjunctions) const
	{
		return IsLeft ? Parent.GetExplainedLeftPunctuators(Slot, conjunctions)
		              : Parent.GetExplainedRightPunctuators(Slot, conjunctions);
	}
	std::uint32_t SlotVariantPunctuators(TConjunctChain chain) const
	{
		return IsLeft ? Parent.GetSlotVariantLeftPunctuators(Slot, chain)
		              : Parent.GetSlotVariantRightPunctuators(Slot, chain);
	}
	CPreciseConstituent::CBracketArcs BracketArcs() const
	{
		return IsLeft ? Parent.CollectLeftBracketArcs(Position()) : Parent.CollectRightBracketArcs(Position());
	}
};

template <TCoreSide Side>
inline constexpr CPunctuatorsRequest::TEdge RequestEdgeOn =
	Side == TCoreSide::Left ? CPunctuatorsRequest::TEdge::Left : CPunctuatorsRequest::TEdge::Right;
