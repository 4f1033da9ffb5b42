#pragma once

#include "foundation/PositionGraph.h"

// How many arcs one passes between two positions, always taking the longest that counts and stepping over what has
// none.
template <class TArc, class TCounts>
int CountLongestArcs(const CGLD<TArc>& graph, int from, int to, TCounts counts)
{
	int count = 0;
	for (int position = from; position < to;) {
		int longest = position;
		for (const TArc* arc : graph.GetOutgoing(position)) {
			if (counts(*arc) && arc->End <= to)
				longest = std::max(longest, arc->End);
		}
		count += longest > position;
		position = std::max(longest, position + 1);
	}
	return count;
}
