#pragma once

#include "services/parallel/ParallelAnalysisSide.h"

class CEngineContext;
class CFragmentLexicalResults;

// All of a text whose words are known.
CParallelAnalysisInput MakeParallelAnalysisInput(const CSemanticDictionary& dictionary, CFragmentLexicalResults& words);

// Leads a text and its translation through syntax, step by step and side by side:
//     CParallelSyntacticAnalyser analyser(source, target);
//     analyser.Analyze();
//     for (const PreciseAnalysisResult* result : analyser.Source.Results) ...
//
// Each side runs the steps of CSyntacticAnalyser. Between them it learns from the other side: first which words and
// fixed expressions that has, and at last, when both have readings to compare, which words belong together and how they
// are linked. That is kept where the quality calculator looks, so that a side prefers readings that agree with the other.
//
// Graphs and results belong to the current heap. The analyser itself must be destroyed before that is dropped; with it
// go the hints, which would mislead whatever is analysed next.
class CParallelSyntacticAnalyser {
public:
	// ---- What the caller wants

	int StructureCount = 1;    // for each sentence
	CQuality QualityThreshold; // how far behind the best one they may be; 0 or less
	// Whether a word learns from all classes that its partner may have, not only from the preferred one.
	bool UseAllMappingVariants = false;
	// By the options: whether a sentence that gets no tree is covered by unrelated pieces.
	const bool AllowPreciseEmergency;
	const bool AllowRoughEmergency;
	// Whether the graphs keep what results need to show them.
	bool ExportGenericConstituents = false;
	bool ExportIntermediateConstituents = false;
	bool ExportMatchedEllipsis = false;

	// ---- The two texts, with their results

	CParallelAnalysisSide Source;
	CParallelAnalysisSide Target;

	// With the options of the current engine context, whose languages are those of the two sides.
	CParallelSyntacticAnalyser(const CParallelAnalysisInput& source, const CParallelAnalysisInput& target);
	~CParallelSyntacticAnalyser();
	CParallelSyntacticAnalyser(const CParallelSyntacticAnalyser&) = delete;
	CParallelSyntacticAnalyser& operator=(const CParallelSyntacticAnalyser&) = delete;

	// Runs once.
	void Analyze();

private:
	CEngineContext& context;

	void BuildGenericGraphs(CParallelAnalysisSide& side) const;
	CGenericConstituentsGraph& buildGenericGraph(const CParallelAnalysisSide& side, int begin, int end) const;
	void BuildIntermediateGraphs(CParallelAnalysisSide& side) const;
	bool BuildPreciseGraph(CParallelGraphRecord& record) const;
	void AnalysePreciseGraphs(CParallelAnalysisSide& side) const;
	void BuildFinalStructures(CParallelAnalysisSide& side) const;
	PreciseAnalysisResult* BuildFinalStructure(const CParallelAnalysisSide& side,
	                                           CPreciseAnalysisResults& alternatives) const;
	static void CollectSideResults(CParallelAnalysisSide& side);
};
