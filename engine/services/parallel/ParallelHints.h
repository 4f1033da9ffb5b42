#pragma once

#include "services/parallel/SemanticGraphs.h"

// What the two sides of a parallel analysis tell each other through the hints of the engine context, where the quality
// calculator reads them: classes that both contain, and what the fixed expressions of one side are called on the other.
// Hints stay until the next ones come, or the pair's analyser goes.

// After the rough graphs are built: the classes that both sides may contain.
void CollectCommonGenericClasses(const CParallelAnalysisSide& source, const CParallelAnalysisSide& target);

// After the precise graphs are built: their common classes, and what the words and fixed expressions of each side
// become on the other. Both graphs are rated anew.
void MatchCollocations(CParallelAnalysisSide& source, CParallelAnalysisSide& target);

// After readings are found: the same for the graphs of meanings of one side. The other one also learns which links it
// may expect.
void TransferSemanticGraphCollocations(const CSemanticDictionary& dictionary, const CSemanticGraphs& graphs,
                                       const CSemanticDictionary& other);
