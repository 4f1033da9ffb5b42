/*
 * Tells how constituents stand to each other, by climbing recorded places and by reading the child
 * slots of a shared parent. The climb puts up with a constituent that has no place, while the
 * questions about coordination verify that there is one. A slot's conjunction flag speaks of its
 * right neighbour, so a coordination is a run of flagged slots and the one after it.
 */
#include "syntax/links/NonTreeLinkTreeIndex.h"

int FindSlotOfChild(const CPreciseConstituent& parent, const CPreciseConstituent& child)
{
	for (int slot = 0; slot < parent.ChildCount(); ++slot) {
		if (&parent.GetChild(slot) == &child)
			return slot;
	}
	return CPreciseConstituent::NoSlot;
}

bool CNonTreeLinkTreeIndex::IsAncestorOrSelf(const CPreciseConstituent& ancestor,
                                             const CPreciseConstituent& constituent) const
{
	const CPreciseConstituent* above = &constituent;
	// A constituent without a place ends the climb, so it counts only as its own ancestor.
	while (above != nullptr && above != &ancestor) {
		const CPlace* const place = FindPlace(*above);
		above = place != nullptr ? place->Parent : nullptr;
	}
	return above != nullptr;
}

bool CNonTreeLinkTreeIndex::AreCoordinated(const CPreciseConstituent& first, const CPreciseConstituent& second) const
{
	if (&first == &second)
		return false;
	const CPreciseConstituent* const parent = GetParent(first);
	if (parent == nullptr || parent != GetParent(second))
		return false;
	// The braces matter: minmax of a list returns values, where two plain arguments would leave
	// references to dead temporaries. Slots 4 and 1 give left 1 and right 4, and the flags of 1, 2
	// and 3 are asked.
	const auto [left, right] = std::minmax({FindSlotOfChild(*parent, first), FindSlotOfChild(*parent, second)});
	return left != CPreciseConstituent::NoSlot &&
	       std::ranges::all_of(std::span(parent->Children).subspan(left, right - left),
	                           &CPreciseChildSlot::HasConjunctionWithNext);
}

CNonTreeLinkTreeIndex::CSpan CNonTreeLinkTreeIndex::GetCoordinationSpan(const CPreciseConstituent& constituent) const
{
	const CPreciseConstituent* const parent = GetParent(constituent);
	int first = parent != nullptr ? FindSlotOfChild(*parent, constituent) : CPreciseConstituent::NoSlot;
	if (first == CPreciseConstituent::NoSlot)
		return {constituent.Begin, constituent.End};
	int last = first;
	while (first > 0 && parent->Children[first - 1].HasConjunctionWithNext())
		--first;
	while (parent->Children[last].HasConjunctionWithNext())
		++last;
	return {parent->GetChild(first).Begin, parent->GetChild(last).End};
}
