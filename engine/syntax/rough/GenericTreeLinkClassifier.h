#pragma once

#include "base/Memory.h"
#include "foundation/FixedPoint.h"

class CGenericConstituent;
class CGenericConstituentsGraph;
class CLinkClassifierWeights;
class CSurfaceSlotInstance;

// Scores the candidate links of a rough graph with the weights that its dictionary has for one pass of the analysis, so
// that hopeless ones are dropped before anything is built on them.
class CGenericTreeLinkClassifier : public CManaged {
public:
	static constexpr int NoMode = -1;

	// Either may be missing.
	const CLinkClassifierWeights* Weights = nullptr;
	const CLinkClassifierWeights* SecondWeights = nullptr; // where the parent or the child has no core
	CQuality MinAttachmentQuality;                         // what decides without weights

	// For each pass, once the graph has its settings.
	void Initialize(const CGenericConstituentsGraph& graph, int mode);

	// The part of the score that needs no qualities of the link.
	static CQuality Classify(const CLinkClassifierWeights& weights, const CGenericConstituent& parent,
	                         const CGenericConstituent& child, const CSurfaceSlotInstance& slot);
};
