/*
 * Splits the alternatives of a side into graphs of meanings, rates their collocations and turns
 * them all into one fragment for the comparison with the other side. The constructor does the
 * first two, so a graph is already rated when BuildLinearizedStructure matches collocations once
 * more, this time to collect terms for the converter. The graphs point to the structures they came
 * from, which must stay as long as they are used; their own trees go with DeleteTrees.
 */
#include "services/parallel/SemanticGraphs.h"

#include "semantics/alignment/SyntacticToLinearizedStructureConverter.h"
#include "semantics/analysis/SemanticGraphSplitter.h"
#include "syntax/collocations/PreciseCollocationChecker.h"
#include "syntax/precise/PreciseConstituentLog.h"

void CSemanticGraph::MatchCollocations(const CDynamicBitSet& sources,
                                       CPreciseCollocationMatcher::IMatchSink& sink) const
{
	CPreciseCollocationMatcher matcher;
	matcher.FirstFillerOnly = false;
	matcher.IncludeFlaggedCollocations = true;
	matcher.AllowIdioms = false;
	// Must be set before HasCommonChildLinks is asked. The map by originals is filled only for
	// such links, and lives here until the matching is done.
	matcher.NonTreeLinks = Structure->NonTreeLinks;
	CIdentityMap<CPreciseConstituent*> constituentsByOriginal;
	if (matcher.HasCommonChildLinks()) {
		RegisterAllByOriginal(Roots, constituentsByOriginal);
		matcher.ConstituentsByOriginal = &constituentsByOriginal;
	}
	matcher.MatchCollocations(Roots, sources, sink);
}

CSemanticGraphs::CSemanticGraphs(CParallelAnalysisSide& side)
{
	const CParallelSideScope scope(side);
	CHashSet<const CSyntacticStructure*> known; // several results may have the same one
	for (const CParallelGraphRecord& record : side.Graphs) {
		for (const PreciseAnalysisResult* const best : record.Results) {
			for (const PreciseAnalysisResult* const result : side.GetAlternatives(*best)) {
				// A structure is split once, with the result that names it first; the check mode
				// of that one holds for the graph.
				if (known.insert(result->SourceStructure).second)
					SplitSemanticGraphs(*result);
			}
		}
	}
}

void CSemanticGraphs::DeleteTrees()
{
	for (const CSemanticGraph& graph : graphs)
		DeletePreciseConstituentTrees(graph.Roots);
	// The roots point to deleted trees now, so the graphs have to go too.
	graphs.clear();
}

// A meaning that needs an idiom which isn't there stays, as the last choice.
static void rateCollocationsOfGraph(const CSemanticGraph& graph, TCheckMode mode)
{
	CPreciseCollocationChecker checker(graph.Structure->Root->GetQualityCalculator());
	checker.NonTreeLinks = graph.Structure->NonTreeLinks;
	checker.DoCheckIdiomClasses = mode == TCheckMode::Strict;
	checker.DoReorderFillerVariants = false;
	checker.CheckGraph(graph.Roots);

	for (CPreciseConstituent* const failed : checker.FailedConstituents)
		failed->ProperQuality.Add(TProperComponent::NonTreeEstimate, FailureQuality);
	// If nothing has changed or failed, the variants stand as they are. Otherwise all roots share
	// one set, so that a constituent under several of them is prepared once.
	if (!checker.IsChanged && checker.FailedConstituents.empty())
		return;
	CPreciseConstituentSet prepared;
	for (CPreciseConstituent* const root : graph.Roots)
		PrepareFillerVariantsRecursively(*root, prepared, TConjunctRating::BySemanticSlots);
}

void CSemanticGraphs::SplitSemanticGraphs(const PreciseAnalysisResult& result)
{
	CPreciseConstituents roots = SplitSourceTree(result);
	if (!roots.empty())
		rateCollocationsOfGraph(graphs.emplace_back(result.SourceStructure, std::move(roots)), result.GetCheckMode());
}

CPtr<LinearizedSemanticStructure::CFragment> CSemanticGraphs::BuildLinearizedStructure(CQuality qualityOffset) const
{
	CSyntacticToLinearizedStructureConverter converter;
	converter.QualityOffset = qualityOffset;
	for (const CSemanticGraph& graph : graphs) {
		// Terms belong to one graph and must be there before it is converted; the fragment gathers
		// all graphs.
		converter.ClearTerms();
		graph.MatchCollocations(GetCurrentEngineContext().Switches.EnabledCollocationSources,
		                        converter.GetCollocationSink());
		converter.Convert(*graph.Structure, graph.Roots);
	}
	return converter.GetFragment();
}

void CSemanticGraphs::WriteToXml(CXmlLog& log, std::u16string_view title) const
{
	const CXmlLogNodeScope node(&log, log.IsEnabled(), u"SemanticPreciseConstituentsGraphs", title);
	if (!log.IsEnabled())
		return;
	for (const CSemanticGraph& graph : graphs) {
		const CXmlLogNodeScope ofGraph(&log, true, u"SemanticPreciseConstituentsGraph", {}, nullptr, XNF_KeepOrder);
		CHashSet<const CPreciseConstituent*> written;
		for (const CPreciseConstituent* const root : graph.Roots)
			WritePreciseConstituent(log, *root, {}, TPreciseLogMode::AllVariantsWithModels, &written);
	}
}
