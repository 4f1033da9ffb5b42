#pragma once

#include "syntax/rough/GenericConstituent.h"

// Whether a child is coordinated with another child of the same parent. A partner that stands between the two must also
// be the parent's neighbour.

inline bool HasChildAmong(const CGenericConstituent& parent, const CDynamicBitSet& ids,
                          const CDynamicBitSet& neighbours)
{
	return std::ranges::any_of(ids, [&](int id) { return parent.Children.Contains(id) && neighbours.Contains(id); });
}

inline bool HasLeftConjunctAsChild(const CGenericConstituent& parent, const CGenericConstituent& child)
{
	if (parent.CanHaveOnLeft(child))
		return parent.Children.Intersects(child.LeftConjuncts);
	return parent.CanHaveOnRight(child) && HasChildAmong(parent, child.LeftConjuncts, parent.RightNeighbours);
}

inline bool HasRightConjunctAsChild(const CGenericConstituent& parent, const CGenericConstituent& child)
{
	if (parent.CanHaveOnRight(child))
		return parent.Children.Intersects(child.RightConjuncts);
	return parent.CanHaveOnLeft(child) && HasChildAmong(parent, child.RightConjuncts, parent.LeftNeighbours);
}
