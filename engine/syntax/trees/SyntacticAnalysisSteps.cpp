/*
 * Holds stateless steps that prepare graphs for emergency analysis and select among finished
 * results. The graph steps change the graph they are given, while the selections return new lists
 * of the same result pointers. Both selections read the first result, so their input must not be
 * empty.
 */
#include "syntax/trees/SyntacticAnalysisSteps.h"

#include "context/EngineContext.h"
#include "lexical/graph/SegmentKinds.h"
#include "syntax/intermediate/IntermediateConstituentsGraph.h"
#include "syntax/rough/GenericLexicalStructure.h"

bool IsEmergencyEnabledFor(std::u16string_view section)
{
	// The option switches the emergency mode off, so the default of 0 leaves it on.
	return GetCurrentIntOption(section, u"DisableEmergencyProcessing", 0) == 0;
}

bool HasWordArc(const CGenericLexicalStructure& structure, int begin, int end)
{
	for (int position = begin; position < end; ++position) {
		for (const CGenericLexicalArc* const arc : structure.GetOutgoing(position)) {
			// The arc must lie wholly inside: between 3 and 5, a word from 4 to 6 does not count.
			if (arc->End <= end && NormalSegmentTypes.Contains(arc->Type))
				return true;
		}
	}
	return false;
}

bool RebuildInEmergencyMode(CIntermediateConstituentsGraph& graph, std::span<const int> sentences)
{
	bool isAnyRebuilt = false;
	// The operator does not short-circuit, so the remaining sentences are rebuilt even after one
	// has succeeded.
	for (const int id : sentences)
		isAnyRebuilt |= graph.RebuildConstituentInEmergencyMode(id);
	return isAnyRebuilt;
}

void AddGapsBesideWords(CGenericConstituentsGraph& graph)
{
	// The spans are gathered first, so that no gap is added while the constituents are walked.
	// Several words over one span lead to a single gap.
	std::set<std::pair<int, int>> cores;
	for (const CGenericConstituent* const word : graph.Constituents) {
		if (word->IsAlive() && word->HasCore() && !word->IsBracketed())
			cores.emplace(word->CoreBegin, word->CoreEnd);
	}
	for (const auto& [begin, end] : cores)
		graph.AddEmergencyGap(begin, end);
	// What was worked out before the gaps came in no longer fits the graph.
	graph.ComputeCapitalizationClasses(CGenericConstituentsGraph::TEnclosure::ByDescendants);
	graph.ControlCheckState.ClearCaches();
}

CPreciseAnalysisResults TakeBestResults(std::span<PreciseAnalysisResult* const> results, int count, CQuality window)
{
	CPreciseAnalysisResults taken = {results.front()};
	// With a best quality of 10 and a window of -2, the limit is 8. Results of 10, 9 and 7 give
	// the first two, and the loop stops at 7, which is right only for input sorted best first.
	const CQuality worst = results.front()->GetFinalQuality() + window;
	for (PreciseAnalysisResult* const next : results | std::views::drop(1)) {
		if (std::ssize(taken) >= count || next->GetFinalQuality() < worst)
			break;
		taken.push_back(next);
	}
	return taken;
}

CPreciseAnalysisResults CollectTreesWithSameRoot(std::span<PreciseAnalysisResult* const> results)
{
	const CGenericConstituent* const sentence = results.front()->GetRoot().GenericConstituent;
	CPreciseAnalysisResults trees;
	std::ranges::copy_if(results, std::back_inserter(trees), [&](const PreciseAnalysisResult* result) {
		return result->GetRoot().GenericConstituent == sentence;
	});
	return trees;
}
