#pragma once

#include "foundation/HeapGrowth.h"
#include "foundation/ProfileSettings.h"
#include "syntax/trees/ResultRanking.h"

class CLeftContext;
class CNodeStore;
class CNonTreeLinksGenerator;
class CSemanticGraphGenerator;
class CSemanticPreciseConstituentsGraph;
class CSyntacticPreciseConstituentsGraph;

// Finds the best readings of one sentence in its precise graph.
//
// Three searches run inside each other, each best first: over the trees of the graph, over the sets of links outside a
// tree, and over the classes and semantic slots that such a structure leaves open. Each stops when its estimates can't
// beat what has been found, or at the limits of the profile. Where nothing comes out, the trees that were refused are
// tried again with tolerant checks.
class CPreciseSyntacticAnalyser {
public:
	// ---- What the caller wants

	int NumberOfStructures = 1;
	CQuality QualityWindow; // how far behind the best one they may be; 0 or less
	bool EmergencyAllowed = true;
	// Whether the page context is told what the words of each result might mean.
	bool AreResultsRecorded = true;

	// With the profile and the options of the current engine context.
	CPreciseSyntacticAnalyser(const CLeftContext& leftContext, const CSemanticDictionary& dictionary,
	                          CSyntacticPreciseConstituentsGraph& graph);

	// Only one of these runs, once. The second is for structures that were built elsewhere.
	void Analyze();
	void BuildSemanticStructures(std::span<CSyntacticStructure* const> structures);

	// Best first. They belong to the heap of the sentence.
	const CPreciseAnalysisResults& GetResults() const { return ranking.Results(); }

private:
	const PreciseSyntacticSettings settings;
	const CLeftContext& LeftContextState;
	const CQualityCalculator& QualityCalculator;
	CSyntacticPreciseConstituentsGraph& Graph;
	bool IsEmergencyGraph;

	// ---- Options

	int MaxSyntacticIterations;
	int MaxNonTreeLinkSetIterations;
	const int BestSyntacticStructure; // the index of the result that is put first
	const int NumberOfSyntacticStructures;
	const bool UseSemanticCollocationsQuality;

	// ---- What has been found

	CResultRanking ranking;
	CPreciseConstituents Trees;
	// Trees that were met before any result: under strict checks, and under tolerant ones.
	CPreciseConstituents EmergencyCandidates;
	CPreciseConstituents EmergencyModeCandidates;
	CHeapGrowth heapGrowth;

	// The best qualities are those of results without the bonuses that no estimate foresees.
	struct CTreeProgress {
		CQuality QualityWithoutLinks;
		CQuality CostOfCommonChildren; // which estimates count, and results don't
		int LinkSets = 0;
		int SuccessfulLinkSets = 0;
		bool HasFurtherLinkSets = true; // worth a try after this one
		CQuality BestQuality = ImpossibleQuality;
		CQuality BestSemanticQuality = ImpossibleQuality; // with those of statistics
	} ofTree;
	// The normal search is one phase, the emergency another.
	struct CPhaseProgress {
		int Trees = 0;
		int LinkSets = 0;
		CQuality BestQuality = ImpossibleQuality;
		CQuality HighestSurplus; // of a structure over its estimate
	} ofPhase;
	struct CTotals {
		int Trees = 0;
		int SuccessfulTrees = 0; // that could have links
		int ProductiveTrees = 0; // that led to a semantic structure
		int LinkSets = 0;
		int SuccessfulLinkSets = 0;
		int MaxLinkSetsOfTree = 0;
		int SyntacticStructures = 0;
		int SemanticIterations = 0;
		int SemanticStructures = 0;
		std::optional<int> FirstSuccessfulSyntacticIteration;
	} totals;

	int getNeededCount() const { return std::max(NumberOfSyntacticStructures, NumberOfStructures); }
	TCheckMode getMode() const { return IsEmergencyGraph ? TCheckMode::Tolerant : TCheckMode::Strict; }
	bool hasUsedTooMuchMemory() const;
	void start();
	void startPhase();
	// Whether a result that can't become the best one need not be made.
	bool isOnlyBestResultWanted() const;
	bool IsEstimateTooLow(CQuality estimate) const;

	// ---- Trees: PreciseSyntacticAnalyser.cpp

	void AnalyzeTrees();
	bool hasTriedEnoughTrees(int iteration, int emptyLoops) const;
	void BuildEmergencyTrees();
	void PrepareEmergencyTrees(CPreciseConstituents& trees) const;

	// ---- Sets of links: PreciseSyntacticAnalyserLinkSets.cpp

	bool AnalyzeLinkSets(CPreciseConstituent& tree);
	void lowerDemandsOnLinks(CNonTreeLinksGenerator& links, int iteration) const;
	CQuality estimateResult(CQuality ofLinkSet) const;
	bool isWorthTrying(CQuality ofLinkSet) const;
	bool mayBeatOtherTrees(CQuality estimate) const;
	void compareWithEstimate(std::span<CSyntacticStructure* const> structures, CQuality estimate);
	void countUntriedTree();
	bool isTimeToForceLinkSet(int iteration) const;
	bool tryLinkSet(CNonTreeLinksGenerator& links, const CNonTreeLinkSetResult& linkSet, CNodeStore& nodesOfTree);
	bool hasTriedEnoughLinkSets(int iteration, int emptyLoops) const;
	void BuildStructure(CNonTreeLinksGenerator& links, const CNonTreeLinkSetResult& linkSet, CNodeStore& nodesOfTree);

	// ---- Meanings: PreciseSyntacticAnalyserMeanings.cpp

	void analyzeMeanings(std::span<CSyntacticStructure* const> structures);
	void GenerateSemanticStructures(CSemanticGraphGenerator& generator);
	bool isWorthFinishing(const CPreciseConstituent& tree, const CSyntacticStructure& source) const;
	bool isOutOfReach(const CPreciseConstituent& tree, const CSyntacticStructure& source) const;
	bool countIfOutOfReach(const CPreciseConstituent& tree, const CSyntacticStructure& source);
	int getSemanticStructureLimit() const;
	PreciseAnalysisResult* MakeResult(const CSemanticPreciseConstituentsGraph& graph, CSyntacticStructure& structure);

	// ---- Reports: PreciseSyntacticAnalyserReports.cpp

	void logResults() const;
	void reportResults() const;
	void reportBestResult() const;
	void reportTotals() const;
};
