#include "syntax/trees/SyntacticAnalyser.h"

#include "lexical/graph/SegmentKinds.h"
#include "syntax/intermediate/IntermediateConstituentsGraph.h"
#include "syntax/rough/GenericGraphBuilder.h"
#include "syntax/trees/SyntacticAnalysisSteps.h"

CSyntacticAnalyser::CSyntacticAnalyser(const CSemanticDictionary& dictionary, CLeftContext& leftContext,
                                       const CLexicalStructure* lexicalStructure,
                                       const CGenericLexicalStructure& genericLexicalStructure, int begin, int end)
	: RangeBegin(begin),
	  RangeEnd(end),
	  Dictionary(dictionary),
	  LeftContext(leftContext),
	  LexicalStructure(lexicalStructure),
	  GenericLexicalStructure(genericLexicalStructure),
	  MaxSentenceWordsCount(std::max(1, GetCurrentIntOption(u"Analysis", u"MaxSentenceWordsCount", 100))),
	  PreciseEmergencyEnabled(IsEmergencyEnabledFor(u"PreciseAnalysis")),
	  RoughEmergencyEnabled(PreciseEmergencyEnabled && IsEmergencyEnabledFor(u"RoughAnalysis"))
{
}

const CPreciseAnalysisResults& CSyntacticAnalyser::GetStructureAlternatives(const PreciseAnalysisResult& result) const
{
	const auto found = StructureAlternatives.find(&result);
	Verify(found != StructureAlternatives.end(), "this is not the best result of any sentence");
	return found->second;
}

// --- The range

// Of all ways to read the text the one with the most words counts. The parts of a compound are one word.
int CSyntacticAnalyser::FindWordLimitEnd() const
{
	CArray<int> wordsBefore(RangeEnd - RangeBegin);
	int count = 0;
	for (int position = RangeBegin; position < RangeEnd; ++position) {
		count = std::max(count, wordsBefore[position - RangeBegin]);
		wordsBefore[position - RangeBegin] = count;
		for (const CGenericLexicalArc* const arc : GenericLexicalStructure.GetOutgoing(position)) {
			if (arc->End < RangeEnd && NormalSegmentTypes.Contains(arc->Type)) {
				int& behind = wordsBefore[arc->End - RangeBegin];
				behind = std::max(behind, arc->LeftCompositePart ? count : count + 1);
			}
		}
	}
	const int limit = HasFilledHeap ? std::max(1, std::min(MaxSentenceWordsCount, count) / 4) : MaxSentenceWordsCount;
	return RangeBegin + static_cast<int>(std::ranges::lower_bound(wordsBefore, limit) - wordsBefore.begin());
}

void CSyntacticAnalyser::Analyze()
{
	Verify(ContextBegin <= RangeBegin, "a sentence begins behind its piece");
	if (!HasWordArc(GenericLexicalStructure, RangeBegin, RangeEnd))
		return;
	const int end = ContextBegin != NoContext && CutAtWordLimit ? FindWordLimitEnd() : RangeEnd;
	if (end < RangeEnd && !RoughEmergencyEnabled)
		return;

	CEngineContext& context = GetCurrentEngineContext();
	CGenericGraphBuilder builder(Dictionary, LexicalStructure, GenericLexicalStructure, RangeBegin, end);
	if (ContextBegin != NoContext)
		builder.SetStartPosition(ContextBegin);
	CGenericConstituentsGraph& graph = builder.GetGraph();
	graph.KeepEllipsisTemplateUse = KeepGenericConstituents;
	graph.KeepEllipsisDetails = KeepMatchedEllipsisTemplates;
	{
		const StageTimerScope timer(context, ST_InitializeGenericGraphBuilder);
		builder.Initialize();
	}

	// Only an emergency can cover a piece of a sentence, so earlier passes would be in vain.
	const bool isClipped = graph.OuterBegin < graph.BeginPosition || graph.IsCutAtEnd;
	if (isClipped && !RoughEmergencyEnabled)
		return;
	context.Profile.SelectProfile(context.Options, graph.GetPositionCount());
	runPasses(builder, isClipped ? context.Profile.NumberOfPasses() - 1 : 0);

	if (IntermediateGraph != nullptr) {
		CGenericGraphBuilder::CollectStatistics(IntermediateGraph->GenericGraph);
		if (end < RangeEnd)
			RangeEnd = findAnalysedEnd();
	}
	reportPasses();
}

// For a range that was cut at the limit of words. If nothing was found, all of it has failed.
int CSyntacticAnalyser::findAnalysedEnd() const
{
	const CGenericConstituentsGraph& graph = IntermediateGraph->GenericGraph;
	if (!graph.IsCutAtEnd)
		return Results.empty() ? RangeEnd : graph.EndPosition;
	if (IntermediateGraph->EmergencyEnd == CIntermediateConstituentsGraph::NoEmergencyEnd) {
		Verify(IntermediateGraph->GetResultConstituents().empty(), "there are sentences, but nobody knows their end");
		return RangeEnd;
	}
	int end = graph.LogCoords->GetBegin(IntermediateGraph->EmergencyEnd);
	for (const CIntermediateConstituent* const sentence : IntermediateGraph->GetResultConstituents()) {
		if (sentence->Constituent->HasCore())
			end = std::max(end, sentence->Constituent->GetFirstArc().End);
	}
	return end;
}

// --- Passes

void CSyntacticAnalyser::runPasses(CGenericGraphBuilder& builder, int firstPass)
{
	CEngineProfile& profile = GetCurrentEngineContext().Profile;
	for (int pass = firstPass; pass < profile.NumberOfPasses(); ++pass) {
		profile.SetPass(pass);
		const bool isDone = RunPass(builder, pass == profile.NumberOfPasses() - 1);
		IntermediateGraph->WriteStatistics();
		if (isDone)
			return;
	}
}

bool CSyntacticAnalyser::RunPass(CGenericGraphBuilder& builder, bool isLast)
{
	const StageTimerScope timer(GetCurrentEngineContext(),
	                            ++RoughPassCount == 1 ? ST_AnalysisFirstPass : ST_AnalysisSecondPass);
	Results.clear();
	StructureAlternatives.clear();
	SegmentationMemo.clear();

	const bool isBuilt = buildIntermediateGraph(builder, isLast);
	const bool isEmergency = isLast && PreciseEmergencyEnabled;
	if (isBuilt && AnalyzePrecisely(isEmergency ? TEmergency::Allowed : TEmergency::Refused))
		return true;
	return isEmergency && RoughEmergencyEnabled && analyzeAsChains(isBuilt);
}

bool CSyntacticAnalyser::buildIntermediateGraph(CGenericGraphBuilder& builder, bool isLast)
{
	using enum CGenericGraphBuilder::TPass;
	CEngineContext& context = GetCurrentEngineContext();
	const StageTimerScope roughTimer(context, ST_RoughAnalysis);
	std::optional<StageTimerScope> stepTimer(std::in_place, context, ST_BuildGenericConstituentsGraph);
	CGenericConstituentsGraph& graph = *builder.Build(isLast ? Last : KeepForNext).release();

	stepTimer.emplace(context, ST_BuildIntermediateConstituentsGraph);
	startIntermediateGraph(graph);
	return IntermediateGraph->Build();
}

void CSyntacticAnalyser::startIntermediateGraph(CGenericConstituentsGraph& graph)
{
	IntermediateGraph = new CIntermediateConstituentsGraph(graph);
	// The limit of words is no good place to end: the graph may choose an earlier one.
	if (graph.IsCutAtEnd && graph.EndPosition < RangeEnd)
		IntermediateGraph->EmergencyEnd = CIntermediateConstituentsGraph::NoEmergencyEnd;
	IntermediateGraph->CollectSlotStatistics = KeepIntermediateConstituents;
}

bool CSyntacticAnalyser::analyzeAsChains(bool isGraphBuilt)
{
	CEngineContext& context = GetCurrentEngineContext();
	++EmergencyPassCount;
	const StageTimerScope timer(context, ST_EmergencyAnalysis);
	const auto buildChains = [&](bool isReduction) {
		const StageTimerScope roughTimer(context, ST_RoughAnalysis);
		const StageTimerScope graphTimer(context, ST_BuildIntermediateConstituentsGraph);
		return isReduction ? ReduceIntermediateGraph() : IntermediateGraph->BuildEmergency();
	};
	if (buildChains(isGraphBuilt) && AnalyzePrecisely(TEmergency::Allowed))
		return true;

	const auto analyzePiecesUpTo = [&](int longestPiece) {
		IntermediateGraph->WriteStatistics();
		startIntermediateGraph(IntermediateGraph->GenericGraph);
		std::int32_t& limit = IntermediateGraph->Settings.MaxEmergencyArcLength;
		limit = std::min(limit, longestPiece);
		SegmentationMemo.clear();
		return buildChains(false) && AnalyzePrecisely(TEmergency::Allowed);
	};
	return AnalyzeShorterPieces(IntermediateGraph->GenericGraph, analyzePiecesUpTo);
}

void CSyntacticAnalyser::reportPasses() const
{
	CEngineStatistics& statistics = GetCurrentEngineContext().Statistics;
	if (statistics.IsOn && RoughPassCount > 0)
		statistics.GetOrAddNamedCounter(u"RoughAnalysisIterations").Add(RoughPassCount);
	if (statistics.IsOn && EmergencyPassCount > 0)
		statistics.GetOrAddNamedCounter(u"EmergencyAnalysisIterations").Add(EmergencyPassCount);
}
