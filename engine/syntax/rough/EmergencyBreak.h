#pragma once

#include "syntax/models/QualityCalculator.h"
#include "syntax/rough/GenericConstituentsGraph.h"

// How good a logical position is as the border between two pieces that emergency analysis leaves unrelated.
inline CQuality GetEmergencyBreakQuality(CGenericConstituentsGraph& graph, int position)
{
	if (graph.SentenceBreakQualities.empty())
		graph.FindEmergencySentenceEnds();
	const CLogCoordPosition& gap = graph.LogCoords->GetPosition(position);
	const CQualityCalculator& calculator = graph.QualityCalculator;
	return graph.SentenceBreakQualities[position] +
	       calculator.CalculateAttachmentMaskQuality(gap.Punctuators, gap.IgnorablePunctuators) +
	       (gap.IsExplicitBoundary ? CQuality() : calculator.Parameters().EmergencySlotPenalty);
}
