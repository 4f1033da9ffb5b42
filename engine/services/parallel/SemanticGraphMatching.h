#pragma once

#include "services/parallel/ParallelAnalysisSide.h"

struct CSemanticGraphMatchingSettings {
	CQuality QualityThreshold;          // widens or narrows the window in which readings are compared
	bool UseAllMappingVariants = false; // not only the preferred classes of a pair of words
};

// Lays the meanings of all alternatives of the two sides beside each other, word by word, and tells each side what the
// other has settled: through the parallel contexts of its rough graphs and the hints of the engine context. Then the
// alternatives are rated anew. Nothing happens when a side has no alternatives.
void MatchSemanticGraphs(CParallelAnalysisSide& source, CParallelAnalysisSide& target,
                         const CSemanticGraphMatchingSettings& settings);
