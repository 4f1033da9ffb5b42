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
