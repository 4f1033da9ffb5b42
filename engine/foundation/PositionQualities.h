#pragma once

#include "base/Containers.h"
#include "foundation/FixedPoint.h"

#include <span>

// For each position of a text, the best quality found so far for something that stands there. Positions beyond the end
// are impossible, and the array grows when one of them is raised.
using CPositionQualities = CArray<CQuality>;

// What is impossible stays so.
void AddToPossibleQualities(CPositionQualities& qualities, CQuality delta);
void RaiseQualityAt(CPositionQualities& qualities, int position, CQuality quality);
// Raises the qualities to the possible ones of the others, each with the delta added.
void MergeShiftedQualities(CPositionQualities& qualities, std::span<const CQuality> others, CQuality delta);

// These two take a mask for each position.
std::uint32_t GetMaskOfPossiblePositions(std::span<const CQuality> qualities, std::span<const std::uint32_t> masks);
void RaiseQualitiesWhereMaskMeets(CPositionQualities& qualities, std::span<const std::uint32_t> masks,
                                  std::uint32_t bits, CQuality quality);
