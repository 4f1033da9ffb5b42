/*
 * Turns skips into reachability. SetEnd builds a row of bits for each position, so GetReachable
 * only has to unite rows; GetOrigins walks from right to left and needs the order that SetEnd
 * gives the skips.
 */
#include "synthesis/word_order/OrderPositions.h"

void COrderPositions::SetEnd(int lastPosition)
{
	end = lastPosition;
	wordsInRow = end / 32 + 1;
	rows.assign(static_cast<std::size_t>(end + 1) * wordsInRow, 0);
	for (int position = 0; position <= end; ++position)
		rows[position * wordsInRow + position / 32] |= 1u << position % 32;

	// From right to left, the row of a skip's end is complete when it is needed.
	std::ranges::sort(skips, std::greater(), &CSkip::From);
	for (const CSkip& skip : skips) {
		for (int word = 0; word < wordsInRow; ++word)
			rows[skip.From * wordsInRow + word] |= rows[skip.To * wordsInRow + word];
	}
}

CDynamicBitSet COrderPositions::GetOrigins(const CDynamicBitSet& positions, const CDynamicBitSet& taken) const
{
	CDynamicBitSet origins = positions;
	const CSkip* skip = skips.begin();
	for (int position = end; position >= 0; --position) {
		bool isOrigin = taken.Contains(position) && origins.Contains(position + 1);
		// The skips are sorted by falling From, so one pass serves all positions, and each To is
		// already decided.
		for (; skip != skips.end() && skip->From == position; ++skip)
			isOrigin |= origins.Contains(skip->To);
		if (isOrigin)
			origins.Add(position);
	}
	return origins;
}
