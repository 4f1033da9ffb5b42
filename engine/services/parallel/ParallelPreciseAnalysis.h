#pragma once

#include "services/parallel/ParallelAnalysisSide.h"

class CPreciseConstituentsGraphBuilder;
class CSyntacticPreciseConstituentsGraph;

// The precise analysis of one rough graph of a side. It cuts the graph into sentences, and keeps several readings of
// each: the other side still has a say. Graph and results go into the record, the readings into the side.
class CParallelPreciseAnalysis {
public:
	struct CSettings {
		int StructureCount;
		CQuality QualityThreshold;
		bool AllowEmergency;
		bool AllowRoughEmergency;
	};

	CParallelPreciseAnalysis(CParallelAnalysisSide& side, CParallelGraphRecord& record, const CSettings& settings);

	void Run();

private:
	struct CAnalysedSentences {
		CPreciseAnalysisResults Results;
	};

	CParallelAnalysisSide& side;
	CParallelGraphRecord& record;
	const int MaxAlternatives;
	const CQuality QualityWindow;
	const bool AllowEmergency;
	const bool AllowRoughEmergency;

	CHashMap<std::uint64_t, CPreciseAnalysisResults> AnalysisCache; // of each sentence, by its logical positions

	bool analyseRoots();
	bool AnalyseSegmentations(CPreciseConstituentsGraphBuilder& builder);
	PreciseAnalysisResult* AnalyseGraph(CSyntacticPreciseConstituentsGraph& graph);
	bool RetryWithEmergency();
	bool analyseIntermediateGraph();
	bool analysePiecesUpTo(int longestPiece);
};
