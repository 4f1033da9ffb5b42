/*
 * Marks the place of each counted word below the root once, then turns the marks into running
 * sums, so that a distance is one subtraction.
 */
#include "syntax/links/NonTreeLinkDistanceCalculator.h"

#include "syntax/precise/PreciseConstituent.h"

#include <numeric>

CNonTreeLinkDistanceCalculator::CNonTreeLinkDistanceCalculator(const CPreciseConstituent& root) : begin(root.Begin)
{
	Verify(root.IsOvert(), "a tree has no place in the text");
	wordIndexes.resize(root.End - root.Begin + 1);
	MarkWords(root);
	// The sum leaves out the position itself: with begin 5, the marks 1, 0, 1, 0 become 5, 6, 6,
	// 7. The extra element lets the end be asked for too.
	std::exclusive_scan(wordIndexes.begin(), wordIndexes.end(), wordIndexes.begin(), begin);
}

int CNonTreeLinkDistanceCalculator::offsetOf(int position) const
{
	Verify(position >= begin && position - begin < std::ssize(wordIndexes), "a position lies outside the tree");
	return position - begin;
}

void CNonTreeLinkDistanceCalculator::MarkWords(const CPreciseConstituent& parent)
{
	for (const CPreciseChildSlot& slot : parent.Children) {
		const CPreciseConstituent& child = slot.Child();
		if (slot.GetSlot().GetType() != TSurfaceSlotType::Grammar && !child.IsCoreless() && !child.IsBracketed)
			wordIndexes[offsetOf(child.CoreBegin)] = 1;
		MarkWords(child);
	}
}
