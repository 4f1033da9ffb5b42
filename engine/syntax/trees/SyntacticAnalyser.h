#pragma once

#include "semantics/analysis/LeftContext.h"
#include "syntax/trees/PreciseAnalysisResult.h"

class CGenericConstituentsGraph;
class CGenericGraphBuilder;
class CGenericLexicalStructure;
class CIntermediateConstituentsGraph;
class CLexicalStructure;
class CSyntacticPreciseConstituentsGraph;

// Leads a range of a text through all of syntax:
//     CSyntacticAnalyser analyser(dictionary, leftContext, lexicalStructure, genericLexicalStructure, begin, end);
//     analyser.Analyze();
//     for (const PreciseAnalysisResult* result : analyser.Results) ...
//
// Each pass builds a rough and an intermediate graph under wider limits than the one before. Precise analysis then
// tries the ways to cut the range into sentences, best first, until each sentence has a complete result. The last pass
// makes do with less: with incomplete results, and in the end with chains of unrelated pieces.
//
// Graphs and results belong to the current heap. The analyser itself must be destroyed before that is dropped.
class CSyntacticAnalyser {
public:
	static constexpr int NoContext = -1;

	// ---- The range, in nodes of the lexical structure

	const int RangeBegin;
	int RangeEnd; // afterwards: of what has been analysed
	// For a piece of a longer sentence: where that begins.
	int ContextBegin = NoContext;
	// Whether such a piece ends at the limit of words.
	bool CutAtWordLimit = false;
	// Whether it was too much for its heap. Then the limit lies where a quarter of its words end.
	bool HasFilledHeap = false;

	// ---- What the caller wants

	int NumberOfStructures = 1; // for each sentence
	CQuality QualityWindow;     // how far behind the best one they may be; 0 or less
	// Whether the graphs keep what results need to show them.
	bool KeepGenericConstituents = false;
	bool KeepIntermediateConstituents = false;
	bool KeepMatchedEllipsisTemplates = false;
	// Whether the page context is told what the words of each result might mean.
	bool AreResultsRecorded = true;

	// The best one of each sentence, in the order of the text; empty when the range has no analysis.
	CPreciseAnalysisResults Results;

	// With the options of the current engine context. The left context receives the sentences that are found.
	CSyntacticAnalyser(const CSemanticDictionary& dictionary, CLeftContext& leftContext,
	                   const CLexicalStructure* lexicalStructure,
	                   const CGenericLexicalStructure& genericLexicalStructure, int begin, int end);
	CSyntacticAnalyser(const CSyntacticAnalyser&) = delete;
	CSyntacticAnalyser& operator=(const CSyntacticAnalyser&) = delete;

	// Runs once.
	void Analyze();
	// One of the results, and behind it the others that were kept for its sentence.
	const CPreciseAnalysisResults& GetStructureAlternatives(const PreciseAnalysisResult& result) const;

	// Where the range has as many words as are analysed at once; its end if it has fewer.
	int FindWordLimitEnd() const;

private:
	// The first sentences of the range with their best results, and the left context behind them.
	struct CAnalysedPrefix {
		CPreciseAnalysisResults Results;
		CLeftContext LeftContext;
	};
	using CSentenceEnds = CArray<int>; // the furthest that each may have in the text
	enum class TEmergency : bool { Refused, Allowed };

	const CSemanticDictionary& Dictionary;
	CLeftContext& LeftContext;
	const CLexicalStructure* const LexicalStructure;
	const CGenericLexicalStructure& GenericLexicalStructure;

	// Options.
	const int MaxSentenceWordsCount;
	const bool PreciseEmergencyEnabled;
	const bool RoughEmergencyEnabled;

	int RoughPassCount = 0;
	int EmergencyPassCount = 0;

	// Of the current pass. A prefix whose last sentence has failed is there as none.
	CIntermediateConstituentsGraph* IntermediateGraph = nullptr;
	CSortedMap<CSentenceEnds, std::optional<CAnalysedPrefix>> SegmentationMemo;
	CHashMap<const PreciseAnalysisResult*, CPreciseAnalysisResults> StructureAlternatives;

	void runPasses(CGenericGraphBuilder& builder, int firstPass);
	bool RunPass(CGenericGraphBuilder& builder, bool isLast);
	bool buildIntermediateGraph(CGenericGraphBuilder& builder, bool isLast);
	void startIntermediateGraph(CGenericConstituentsGraph& graph);
	bool analyzeAsChains(bool isGraphBuilt);
	int findAnalysedEnd() const;
	void reportPasses() const;

	// ---- SyntacticAnalyserSentences.cpp

	bool AnalyzePrecisely(TEmergency emergency);
	const CAnalysedPrefix* analyzeSegmentation(std::span<CSyntacticPreciseConstituentsGraph* const> graphs,
	                                           const CAnalysedPrefix& start, TEmergency emergency);
	PreciseAnalysisResult* AnalyzeSegment(CSyntacticPreciseConstituentsGraph& graph, const CLeftContext& state,
	                                      TEmergency emergency);
	bool ReduceIntermediateGraph();
};
