#pragma once

#include "semantics/alignment/LinearizedSemanticStructure.h"
#include "services/parallel/ParallelAnalysisSide.h"
#include "syntax/collocations/PreciseCollocationMatcher.h"

// A reading of a sentence as a graph of meanings.
struct CSemanticGraph {
	const CSyntacticStructure* Structure; // what it was made from
	CPreciseConstituents Roots;

	// All trees count, and moved words in the places that they come from.
	void MatchCollocations(const CDynamicBitSet& sources, CPreciseCollocationMatcher::IMatchSink& sink) const;
};

// The graphs of a side: of all alternatives that make sense.
class CSemanticGraphs {
public:
	explicit CSemanticGraphs(CParallelAnalysisSide& side);
	// Gives back their memory early.
	void DeleteTrees();

	bool empty() const { return graphs.empty(); }
	auto begin() const { return graphs.begin(); }
	auto end() const { return graphs.end(); }

	// One fragment of all of them, without trees that are further behind the best one than the offset says.
	CPtr<LinearizedSemanticStructure::CFragment> BuildLinearizedStructure(CQuality qualityOffset) const;

	void WriteToXml(CXmlLog& log, std::u16string_view title) const;

private:
	CArray<CSemanticGraph> graphs;

	void SplitSemanticGraphs(const PreciseAnalysisResult& result);
};
