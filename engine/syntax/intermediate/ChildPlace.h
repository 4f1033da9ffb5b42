#pragma once

#include "syntax/intermediate/ConstituentFragment.h"
#include "syntax/rough/ConjunctPossibility.h"

// What the rough graph says about a child over certain positions, before it is attached.

inline CConjunctSides GetPossibleConjuncts(const CGenericConstituent& parent, const CGenericConstituent& child,
                                           int begin, int end)
{
	return {CanHaveConjunctAt<TCoreSide::Left>(&parent, child, begin),
	        CanHaveConjunctAt<TCoreSide::Right>(&parent, child, end)};
}

// Whether the core's edge on that side is at the position, and no child has to stand beyond it. A child has that edge
// too where it ends with the brackets that it stands in, or meets a core of no width.
template <TCoreSide Side>
bool MayEndWithCoreAt(const CGenericConstituent& parent, int position)
{
	return position == SideOf<Side>(parent).CoreEdge() && position == SideOf<Side>(parent).ExtendedEdge();
}

// Whether a filler of the slot can have no siblings but its conjuncts.
inline bool GoesWithNoOtherChild(const CGenericChildSlot& slot)
{
	return !slot.GetSlot().AllowsMultipleFilling() && slot.CompatibleSlots.Count() == 1;
}

// Whether the parent needs another child on that side of one whose edge is at the position: to reach its core, the
// bracket there, or as far as it must reach at least.
template <TCoreSide Side>
bool NeedsChildBeyond(const CGenericConstituent& parent, int position)
{
	using TOutwards = COutwards<Side>;
	const auto near = SideOf<Side>(parent);
	const auto far = SideOf<OppositeSide(Side)>(parent);
	const int goal = !TOutwards::IsAtOrBeyond(near.CoreEdge(), position) ? near.ExtendedEdge()
	                 : !TOutwards::IsAtOrBeyond(far.CoreEdge(), position)
	                     ? near.CoreEdge()
	                     : TOutwards::Inner(far.CoreEdge(), far.Limit());
	return !TOutwards::IsAtOrBeyond(position, goal);
}
