#pragma once

#include "syntax/intermediate/IntermediateConstituent.h"
#include "syntax/rough/ConjunctPossibility.h"

// Views of one side of intermediate constituents and fragments, as ConstituentSide.h has them for rough ones.

// One edge of a fragment, which may be constant. For a child on that side of the core it is the outer edge.
template <TCoreSide Side, class TFragment>
struct CFragmentEdge {
	TFragment& Whole;

	int Position() const { return OnSide<Side>(Whole.Begin, Whole.End); }
	auto& IsOpen() const { return OnSide<Side>(Whole.LeftOpen, Whole.RightOpen); }
	auto& NeedsConjunctInSameSlot() const { return OnSide<Side>(Whole.LeftControlFailed, Whole.RightControlFailed); }
	auto& HasNoConjunction() const { return OnSide<Side>(Whole.NoLeftConjunction, Whole.NoRightConjunction); }
	auto& IsNotFinal() const { return OnSide<Side>(Whole.LeftNotFinal, Whole.RightNotFinal); }
	// Whether the parent may begin, or end, with it.
	bool CanBeOutermost() const { return !IsOpen() && !IsNotFinal(); }
	auto& PunctuationQualities() const
	{
		return OnSide<Side>(Whole.BeginPunctuationQualities, Whole.EndPunctuationQualities);
	}
};

template <TCoreSide Side, class TFragment>
CFragmentEdge<Side, TFragment> EdgeOf(TFragment& fragment)
{
	return {fragment};
}

// The paths on one side of the core of an intermediate constituent, which may be constant.
template <TCoreSide Side, class TConstituent>
struct CIntermediateSide {
	TConstituent& Whole;

	// The fragments whose outer edge is at the position, best first.
	const CIntermediateConstituent::CArcs& FragmentsAt(int position) const
	{
		return Side == TCoreSide::Left ? Whole.GetOutgoing(position) : Whole.GetIncoming(position);
	}
	bool MayHaveEdgeAt(int position) const
	{
		return Side == TCoreSide::Left ? Whole.MayBeginAt(position) : Whole.MayEndAt(position);
	}
	bool HasContinuation(int position, const CGenericChildSlot& link) const
	{
		return Side == TCoreSide::Left ? Whole.HasLeftContinuation(position, link)
		                               : Whole.HasRightContinuation(position, link);
	}

	auto& EdgeDistances() const { return OnSide<Side>(Whole.BeginDistances, Whole.EndDistances); }
	auto& Distances() const { return OnSide<Side>(Whole.LeftDistances, Whole.RightDistances); }
	auto& GrammarValues() const { return OnSide<Side>(Whole.BeginGrammarValues, Whole.EndGrammarValues); }
	auto& ModelGrammarValues() const
	{
		return OnSide<Side>(Whole.BeginModelGrammarValues, Whole.EndModelGrammarValues);
	}
	auto& TemplateStates() const { return OnSide<Side>(Whole.LeftTemplateStates, Whole.RightTemplateStates); }
	auto& ContinuationPunctuationAt(int position) const
	{
		return Side == TCoreSide::Left ? Whole.ContinuationPunctuation.Left(position)
		                               : Whole.ContinuationPunctuation.Right(position);
	}
};

template <TCoreSide Side, class TConstituent>
CIntermediateSide<Side, TConstituent> PathsOf(TConstituent& constituent)
{
	return {constituent};
}

// Whether a conjunct may stand at that edge of the fragment, by all that is known without looking for one.
template <TCoreSide Side>
bool MayHaveConjunctAtEdge(const CConstituentFragment& fragment)
{
	const auto edge = EdgeOf<Side>(fragment);
	return !edge.HasNoConjunction() && MayHaveConjunctAsFiller(*fragment.Link) &&
	       fragment.Child->PositionFlags[edge.Position()] != 0 &&
	       CanHaveConjunctAt<Side>(&fragment.GetRoughParent(), fragment.GetRoughChild(), edge.Position());
}
