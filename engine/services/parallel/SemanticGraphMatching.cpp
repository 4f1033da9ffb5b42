/*
 * Builds the graphs of meanings for both sides, lays them beside each other and leaves the outcome
 * where each side will look for it. The graphs serve only alignGraphs and are deleted before the
 * alternatives are rated anew, which works on the sides alone. If either side has no graphs, this
 * ends before a parallel context is changed.
 */
#include "services/parallel/SemanticGraphMatching.h"

#include "semantics/alignment/ParallelAnalysisContextBuilder.h"
#include "services/parallel/ParallelHints.h"
#include "syntax/models/QualityCalculator.h"
#include "syntax/rough/GenericConstituentsGraph.h"

using namespace LinearizedSemanticStructure;

static void setParallelContext(const CParallelAnalysisSide& side, const CParallelAnalysisContext* context)
{
	for (const CParallelGraphRecord& record : side.Graphs)
		record.GenericGraph->ParallelContext = context;
}

static void alignGraphs(const CParallelAnalysisSide& source, const CSemanticGraphs& ofSource,
                        const CParallelAnalysisSide& target, const CSemanticGraphs& ofTarget,
                        const CSemanticGraphMatchingSettings& settings, bool isLogged)
{
	// The threshold is 0 or less, and two units more are allowed here: a threshold of one unit
	// below 0 lets trees in that are up to three units behind.
	const CQuality qualityOffset = settings.QualityThreshold - 2 * QualityUnit;
	const CPtr<CFragment> sourceFragment = ofSource.BuildLinearizedStructure(qualityOffset);
	const CPtr<CFragment> targetFragment = ofTarget.BuildLinearizedStructure(qualityOffset);
	if (isLogged) {
		CXmlLog& log = GetCurrentDebugLog();
		ofSource.WriteToXml(log, u"SourceSemanticGraphs");
		ofTarget.WriteToXml(log, u"TargetSemanticGraphs");
		WriteFragmentToXml(log, *sourceFragment, u"SourceFragment");
		WriteFragmentToXml(log, *targetFragment, u"TargetFragment");
	}

	// Takes the parameters from the first graph of the source, so there must be one;
	// MatchSemanticGraphs has seen to that.
	CLinearizedSemanticStructureMapper mapper(ofSource.begin()->Structure->Root->GetQualityCalculator().Parameters());
	mapper.Map(sourceFragment, targetFragment);
	CParallelAnalysisContextBuilder builder;
	using enum CParallelAnalysisContextBuilder::TUsedVariants;
	builder.Build(mapper, settings.UseAllMappingVariants ? AllNearBest : Preferred);

	GetCurrentEngineContext().ClearCaches(2 * QualityUnit);
	setParallelContext(source, builder.SourceContext);
	setParallelContext(target, builder.TargetContext);
	// Goes both ways, as each call carries the collocations of one side to the dictionary of the
	// other.
	TransferSemanticGraphCollocations(source.Dictionary, ofSource, target.Dictionary);
	TransferSemanticGraphCollocations(target.Dictionary, ofTarget, source.Dictionary);
}

void MatchSemanticGraphs(CParallelAnalysisSide& source, CParallelAnalysisSide& target,
                         const CSemanticGraphMatchingSettings& settings)
{
	if (source.Graphs.empty() || target.Graphs.empty())
		return;
	CXmlLog& log = GetCurrentDebugLog();
	const bool isLogged =
		log.IsEnabled() && GetCurrentIntOption(u"ParallelAnalysis", u"DebugSemanticStructureMapping", 0) != 0;
	const CXmlLogNodeScope node(&log, isLogged, u"MatchSemanticGraphs", u"MatchSemanticGraphs");

	CSemanticGraphs ofSource(source);
	CSemanticGraphs ofTarget(target);
	if (ofSource.empty() || ofTarget.empty())
		return;
	alignGraphs(source, ofSource, target, ofTarget, settings, isLogged);
	ofSource.DeleteTrees();
	ofTarget.DeleteTrees();
	RescoreAlternatives(source);
	RescoreAlternatives(target);
}
