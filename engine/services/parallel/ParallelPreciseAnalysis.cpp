/*
 * Finds readings for the sentences of one graph record by up to three means, each tried when the
 * one before fails: the precise roots already built, the intermediate graph rebuilt in emergency
 * mode, and emergency graphs of shorter pieces. All of them end in AnalyseSegmentations and share
 * a cache keyed by the span of a sentence, so what one attempt has read the next needn't read
 * again. At the end the readings of the chosen sentences move from the cache to the side.
 * RescoreAlternatives later works on what was kept there.
 */
#include "services/parallel/ParallelPreciseAnalysis.h"

#include "syntax/intermediate/IntermediateConstituentsGraph.h"
#include "syntax/trees/PreciseSyntacticAnalyser.h"
#include "syntax/trees/SyntacticAnalysisSteps.h"

// How far behind the best reading the other side may still prefer one.
static constexpr CQuality WindowForOtherSide = CQuality::FromReal(-2);
static constexpr int UsualMaxAlternatives = 10;

static std::uint64_t getSpanKey(const CPreciseConstituent& root) { return PairKey(root.Begin, root.End); }

// The number of readings grows with the graph up to the usual limit, but is never below the number
// of structures asked for. With one structure asked for, 4 positions give 5 readings and 30
// positions give 10; with 20 asked for, it is 20 in both cases.
CParallelPreciseAnalysis::CParallelPreciseAnalysis(CParallelAnalysisSide& side, CParallelGraphRecord& record,
                                                   const CSettings& settings)
	: side(side),
	  record(record),
	  MaxAlternatives(std::max(std::min(record.GenericGraph->GetPositionCount() + 1, UsualMaxAlternatives),
                               settings.StructureCount)),
	  QualityWindow(settings.QualityThreshold + WindowForOtherSide),
	  AllowEmergency(settings.AllowEmergency),
	  AllowRoughEmergency(settings.AllowRoughEmergency)
{
}

void CParallelPreciseAnalysis::Run()
{
	const bool isAnalysed = analyseRoots() || (AllowEmergency && RetryWithEmergency());
	if (!isAnalysed && AllowRoughEmergency)
		AnalyzeShorterPieces(*record.GenericGraph, [this](int longest) { return analysePiecesUpTo(longest); });
	// The cache knows a sentence by its span, the side by the generic constituent of its root. The
	// readings are moved out, so the cache is used up afterwards.
	for (const PreciseAnalysisResult* const result : record.Results) {
		const CPreciseConstituent& root = result->GetRoot();
		const auto alternatives = AnalysisCache.find(getSpanKey(root));
		Verify(alternatives != AnalysisCache.end(), "a sentence lies over other positions than its graph");
		side.Alternatives[root.GenericConstituent] = std::move(alternatives->second);
	}
}

bool CParallelPreciseAnalysis::analyseRoots()
{
	if (record.PreciseRoots.empty())
		return false;
	CPreciseConstituentsGraphBuilder builder(*record.IntermediateGraph);
	builder.BuildSegmentGraph(record.PreciseRoots);
	return AnalyseSegmentations(builder);
}

bool CParallelPreciseAnalysis::AnalyseSegmentations(CPreciseConstituentsGraphBuilder& builder)
{
	// Several attempts may come here for the same graph, so each starts without what the left
	// context holds for these positions.
	side.LeftContext.RemoveRange(record.GenericGraph->BeginPosition, record.GenericGraph->EndPosition);
	const auto analyse = [this](const auto& graphs) -> std::optional<CAnalysedSentences> {
		CAnalysedSentences sentences;
		for (CSyntacticPreciseConstituentsGraph* const graph : graphs) {
			PreciseAnalysisResult* const best = AnalyseGraph(*graph);
			// One sentence without a reading rejects the whole segmentation. Readings of its
			// earlier sentences stay in the cache for the next one.
			if (best == nullptr)
				return {};
			sentences.Results.push_back(best);
		}
		return sentences;
	};
	std::optional<CAnalysedSentences> chosen = ChooseSegmentation(builder, TIncompleteResults::Accepted, analyse);
	// Set only on success, so a failed attempt leaves the record's results alone.
	if (chosen)
		record.Results = std::move(chosen->Results);
	return chosen.has_value();
}

// Answers the best result; may be none.
PreciseAnalysisResult* CParallelPreciseAnalysis::AnalyseGraph(CSyntacticPreciseConstituentsGraph& graph)
{
	// The first root gives the key for the whole graph, so there must be at least one.
	const std::uint64_t span = getSpanKey(*graph.GetRoots().front());
	if (const auto known = AnalysisCache.find(span); known != AnalysisCache.end())
		return known->second.front();

	CPreciseSyntacticAnalyser analyser(side.LeftContext, side.Dictionary, graph);
	analyser.NumberOfStructures = MaxAlternatives;
	// The analyser's window is capped at a default quality, while TakeBestResults below gets the
	// uncapped one.
	analyser.QualityWindow = std::min(QualityWindow, CQuality());
	analyser.EmergencyAllowed = AllowEmergency;
	analyser.AreResultsRecorded = false;
	analyser.Analyze();
	// A failure isn't cached. RetryWithEmergency relies on this: a missing span tells it that the
	// sentence has no reading.
	if (analyser.GetResults().empty())
		return nullptr;
	const CPreciseAnalysisResults ofSentence = CollectTreesWithSameRoot(analyser.GetResults());
	return (AnalysisCache[span] = TakeBestResults(ofSentence, MaxAlternatives, QualityWindow)).front();
}

// Covers the sentences to whose analysis it never came, or that failed, with chains of pieces.
bool CParallelPreciseAnalysis::RetryWithEmergency()
{
	CArray<int> failed;
	for (const CPreciseConstituent* const root : record.PreciseRoots) {
		// Roots that aren't overt are left out, and so are sentences that already have readings.
		if (!AnalysisCache.contains(getSpanKey(*root)) && root->IsOvert())
			failed.push_back(root->GenericConstituent->Id);
	}
	return RebuildInEmergencyMode(*record.IntermediateGraph, failed) && analyseIntermediateGraph();
}

bool CParallelPreciseAnalysis::analyseIntermediateGraph()
{
	CPreciseConstituentsGraphBuilder builder(*record.IntermediateGraph);
	builder.AllowEmergencyBuild = AllowEmergency;
	return builder.Build() && AnalyseSegmentations(builder);
}

bool CParallelPreciseAnalysis::analysePiecesUpTo(int longestPiece)
{
	// The new graph takes the place of the old one in the record, so the setting for statistics
	// has to be carried over.
	auto& graph = *new CIntermediateConstituentsGraph(*record.GenericGraph);
	graph.CollectSlotStatistics = record.IntermediateGraph->CollectSlotStatistics;
	// The limit can only shrink: from 8, a longest piece of 5 makes it 5, but one of 12 leaves it
	// at 8.
	graph.Settings.MaxEmergencyArcLength = std::min(graph.Settings.MaxEmergencyArcLength, longestPiece);
	record.IntermediateGraph = &graph;
	return graph.BuildEmergency() && analyseIntermediateGraph();
}

void RescoreAlternatives(CParallelAnalysisSide& side)
{
	const CParallelSideScope scope(side);
	// Shared by all sentences of the side, not made anew for each.
	CPreciseConstituentSet rated; // readings share their trees
	for (const auto& [sentence, alternatives] : side.Alternatives) {
		for (const PreciseAnalysisResult* const alternative : alternatives) {
			CSyntacticStructure& structure = *alternative->SourceStructure;
			RecalculateParallelAnalysisQualities(*structure.Root, rated);
			// The structure keeps its own copy of the tree's quality, so this has to follow the
			// new rating of the root.
			structure.Quality.Set(TStructureComponent::ConstituentTreeQuality, structure.Root->BestSubtreeQuality);
		}
	}
}
