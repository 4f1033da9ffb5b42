#pragma once

#include "foundation/FixedPoint.h"

class CEllipsisTemplateItem;
class CGenericConstituentsGraph;

// Says how likely the word of an item is left out at a logical position, by what stands around it.
class CEllipsisNeighboursCalculator {
public:
	explicit CEllipsisNeighboursCalculator(const CGenericConstituentsGraph& graph) : graph(graph) {}

	// By the words that end and begin there.
	CQuality CalculateQuality(int position, const CEllipsisTemplateItem& item) const;
	// By the punctuators that the item expects in the place of its word.
	CQuality GetPunctuationQuality(int position, const CEllipsisTemplateItem& item) const;

private:
	const CGenericConstituentsGraph& graph;
};
