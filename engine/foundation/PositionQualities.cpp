/*
 * Combines qualities position by position, the larger one winning: both functions that raise many
 * positions go through RaiseQualityAt, which alone makes the array longer.
 */
#include "foundation/PositionQualities.h"

void AddToPossibleQualities(CPositionQualities& qualities, CQuality delta)
{
	for (CQuality& quality : qualities) {
		if (quality.IsPossible())
			quality += delta;
	}
}

void RaiseQualityAt(CPositionQualities& qualities, int position, CQuality quality)
{
	// Raising position 4 of an array of 2 makes it 5 long, with 2 and 3 impossible. The position
	// must not be negative.
	if (position >= std::ssize(qualities))
		qualities.resize(position + 1, ImpossibleQuality);
	qualities[position] = std::max(qualities[position], quality);
}

void MergeShiftedQualities(CPositionQualities& qualities, std::span<const CQuality> others, CQuality delta)
{
	// From the end, so that the array grows once at most.
	for (int position = static_cast<int>(others.size()) - 1; position >= 0; --position) {
		if (others[position].IsPossible())
			RaiseQualityAt(qualities, position, others[position] + delta);
	}
}

std::uint32_t GetMaskOfPossiblePositions(std::span<const CQuality> qualities, std::span<const std::uint32_t> masks)
{
	std::uint32_t result = 0;
	// The shorter span sets the end, so positions without a quality or without a mask add no bits.
	for (std::size_t position = 0; position < std::min(qualities.size(), masks.size()); ++position) {
		if (qualities[position].IsPossible())
			result |= masks[position];
	}
	return result;
}

void RaiseQualitiesWhereMaskMeets(CPositionQualities& qualities, std::span<const std::uint32_t> masks,
                                  std::uint32_t bits, CQuality quality)
{
	// Downwards, so that the first match is the highest one and sizes the array for the rest.
	for (int position = static_cast<int>(masks.size()) - 1; position >= 0; --position) {
		if ((masks[position] & bits) != 0)
			RaiseQualityAt(qualities, position, quality);
	}
}
