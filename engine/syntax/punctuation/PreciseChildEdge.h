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

enum class TConjunctionPunctuators : bool { Ignored, Counted };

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

	// ==== Defined in PunctuatorSets.cpp

	// What the fillers of the slot want, all together; and which punctuators any of them allows.
	CPunctuatorsRequest FillersRequest() const;
	std::uint32_t FillerPunctuators() const;

	// What may count as standing beside the child; and beside the chain of fillers that it belongs to.
	std::uint32_t BoundaryPunctuators() const;
	std::uint32_t ContextPunctuators(TConjunctChain chain) const;
	// Those that a coordination asks for outside of its last conjunct on this side.
	std::uint32_t CoordinationPunctuators() const;
	// Those that something else than the slot explains.
	std::uint32_t ExplainedPunctuators(TConjunctionPunctuators conjunctions) const;
	// Those that only the slot, or its filler, can explain.
	std::uint32_t UnexplainedPunctuators() const;
	// Those that a fitting variant of the slot names.
	std::uint32_t SlotVariantPunctuators(TConjunctChain chain) const;
};

template <TCoreSide Side>
inline constexpr CPunctuatorsRequest::TEdge RequestEdgeOn =
	Side == TCoreSide::Left ? CPunctuatorsRequest::TEdge::Left : CPunctuatorsRequest::TEdge::Right;
