#pragma once

#include "foundation/HeapGrowth.h"
#include "syntax/precise/PreciseConstituentsGraphBuilder.h"
#include "syntax/trees/PreciseAnalysisResult.h"

class CGenericConstituentsGraph;
class CGenericLexicalStructure;
class CIntermediateConstituentsGraph;

// What the syntactic analysis of a text shares with that of a text beside its translation.

// Whether a sentence that gets no tree may be covered by unrelated pieces, so far as one section of the options says.
bool IsEmergencyEnabledFor(std::u16string_view section);

// Without a word between the positions there is nothing to analyse.
bool HasWordArc(const CGenericLexicalStructure& structure, int begin, int end);

// Replaces the sentences of some rough constituents by chains of pieces. False when none can be.
bool RebuildInEmergencyMode(CIntermediateConstituentsGraph& graph, std::span<const int> sentences);

// What a chain may have in the place of a word.
void AddGapsBesideWords(CGenericConstituentsGraph& graph);
// The last resort for a stretch that no chain of pieces covers. Only the best chains are kept, and all of them may have a
// piece that the precise checks refuse. analyzePiecesUpTo(length) tries chains of short pieces, and answers whether any
// has come through.
template <class TAnalyze>
bool AnalyzeShorterPieces(CGenericConstituentsGraph& graph, TAnalyze analyzePiecesUpTo)
{
	// Short pieces seldom fail, and single words have no children to be refused for.
	if (analyzePiecesUpTo(6) || analyzePiecesUpTo(1))
		return true;
	// But a word may itself be impossible in all its readings.
	AddGapsBesideWords(graph);
	return analyzePiecesUpTo(1);
}

// The first results, best first: at most so many, and none that is further behind the best one than the window, which
// is 0 or less.
CPreciseAnalysisResults TakeBestResults(std::span<PreciseAnalysisResult* const> results, int count, CQuality window);
// Those that read the same rough sentence as the first one.
CPreciseAnalysisResults CollectTreesWithSameRoot(std::span<PreciseAnalysisResult* const> results);

// Tries the ways to cut a stretch into sentences, best first, until all sentences of one are complete. If none is, the
// first one that was analysed at all will do, unless incomplete results are refused.
//
// analyze(graphs) answers something like a pointer to a record with Results, or none when one of the sentences fails.
enum class TIncompleteResults : bool { Refused, Accepted };
template <class TAnalyze>
auto ChooseSegmentation(CPreciseConstituentsGraphBuilder& builder, TIncompleteResults incomplete, TAnalyze analyze)
{
	using CGraphs = CPreciseConstituentsGraphBuilder::CGraphs;
	using TAnalysed = std::invoke_result_t<TAnalyze, const CGraphs&>;
	constexpr int maxSegmentations = 10;
	constexpr std::size_t maxMemory = 300 << 20;

	const CHeapGrowth heapGrowth;
	TAnalysed chosen = {};
	CGraphs graphs;
	for (int attempt = 0; attempt < maxSegmentations && builder.HasNextPath(); ++attempt) {
		TAnalysed analysed = builder.GetNextGraphs(graphs) ? analyze(std::as_const(graphs)) : TAnalysed();
		if (!analysed)
			continue;
		if (builder.IsEmergencyUsed() ||
		    std::ranges::none_of(analysed->Results, &PreciseAnalysisResult::IsIncomplete))
			return analysed;
		if (incomplete == TIncompleteResults::Accepted && !chosen)
			chosen = std::move(analysed);
		if (heapGrowth.Exceeds(maxMemory))
			break;
	}
	return chosen;
}
