/*
 * Takes both sides through the syntactic analysis in step: each stage is finished for source and
 * target before the next begins, because the steps in between compare the two. Rough graphs give
 * common classes, intermediate and precise graphs give collocations, and the readings kept for
 * each sentence are matched across the sides before the final structures are built. The stages
 * pass their work on through the graph records and the alternatives of each side. Limits come from
 * a profile in the shared engine context, which is selected again for each graph.
 */
#include "services/parallel/ParallelSyntacticAnalyser.h"

#include "services/analysis/FragmentLexicalAnalysis.h"
#include "services/parallel/ParallelHints.h"
#include "services/parallel/ParallelPreciseAnalysis.h"
#include "services/parallel/SemanticGraphMatching.h"
#include "syntax/intermediate/IntermediateConstituentsGraph.h"
#include "syntax/precise/PreciseConstituentsGraphGenerator.h"
#include "syntax/precise/SyntacticPreciseConstituentsGraph.h"
#include "syntax/rough/GenericGraphBuilder.h"
#include "syntax/trees/PreciseSyntacticAnalyser.h"
#include "syntax/trees/SyntacticAnalysisSteps.h"

CParallelAnalysisInput MakeParallelAnalysisInput(const CSemanticDictionary& dictionary, CFragmentLexicalResults& words)
{
	// The generic structure must have been built, as it is dereferenced here. The input owns
	// nothing: it points into the words, which have to outlive it.
	const CGenericLexicalStructure& structure = *words.GenericStructure;
	return {.Dictionary = dictionary,
	        .LexicalStructure = words.LexicalStructure.get(),
	        .GenericLexicalStructure = structure,
	        .Begin = structure.GetBegin(),
	        .End = structure.GetEnd(),
	        .TextMarkup = &words.Markup};
}

CParallelSyntacticAnalyser::CParallelSyntacticAnalyser(const CParallelAnalysisInput& source,
                                                       const CParallelAnalysisInput& target)
	: AllowPreciseEmergency(IsEmergencyEnabledFor(u"PreciseAnalysis")),
	  AllowRoughEmergency(AllowPreciseEmergency && IsEmergencyEnabledFor(u"RoughAnalysis")),
	  Source(source),
	  Target(target),
	  context(GetCurrentEngineContext())
{
}

// The caches belong to the context and would otherwise outlast the analyser.
CParallelSyntacticAnalyser::~CParallelSyntacticAnalyser() { context.ClearCaches(); }

// The order is fixed by what each step reads. MatchSemanticGraphs needs the several readings that
// AnalysePreciseGraphs keeps, and BuildFinalStructures narrows them down, so it can't come
// earlier.
void CParallelSyntacticAnalyser::Analyze()
{
	const CXmlLogNodeScope node(&context.DebugLog, context.DebugLog.IsEnabled(), u"ParallelSyntacticAnalyser");
	const auto forBothSides = [this](auto step) {
		(this->*step)(Source);
		(this->*step)(Target);
	};
	forBothSides(&CParallelSyntacticAnalyser::BuildGenericGraphs);
	CollectCommonGenericClasses(Source, Target);
	forBothSides(&CParallelSyntacticAnalyser::BuildIntermediateGraphs);
	MatchCollocations(Source, Target);
	forBothSides(&CParallelSyntacticAnalyser::AnalysePreciseGraphs);
	MatchSemanticGraphs(Source, Target,
	                    {.QualityThreshold = QualityThreshold, .UseAllMappingVariants = UseAllMappingVariants});
	forBothSides(&CParallelSyntacticAnalyser::BuildFinalStructures);
	// Comes last, because BuildFinalStructures replaces results in the records; collected sooner,
	// the list would hold the earlier readings.
	CollectSideResults(Source);
	CollectSideResults(Target);
}

void CParallelSyntacticAnalyser::CollectSideResults(CParallelAnalysisSide& side)
{
	// Cleared first, so that a second call doesn't double the list. The order is that of the
	// graphs, and within each that of its sentences.
	side.Results.clear();
	for (const CParallelGraphRecord& record : side.Graphs)
		side.Results.insert(side.Results.end(), record.Results.begin(), record.Results.end());
}

// The limits for a text of this length. There is only one pass.
static void selectProfile(const CGenericConstituentsGraph& graph)
{
	// The profile is state of the context, not of the graph. After a stage has gone through all
	// graphs it still fits the last one, so every loop over graphs selects it anew before working
	// on one.
	CEngineContext& context = GetCurrentEngineContext();
	context.Profile.SelectProfile(context.Options, graph.GetPositionCount());
}

// --- Rough graphs

// A word stays, even if it may be read as a blank.
static int skipBlanks(const CGenericLexicalStructure& structure, int position, int end)
{
	while (position < end) {
		const auto& arcs = structure.GetOutgoing(position);
		const auto isBlank = [](const CGenericLexicalArc* arc) { return SpacingSegmentTypes.Contains(arc->Type); };
		const auto isWord = [](const CGenericLexicalArc* arc) { return NormalSegmentTypes.Contains(arc->Type); };
		const auto blank = std::ranges::find_if(arcs, isBlank);
		if (blank == arcs.end() || std::ranges::any_of(arcs, isWord))
			break;
		// With blanks from 3 to 4 and from 4 to 6 and a word at 6, the answer is 6. Of several
		// blanks at one place the first is followed. It may lead beyond the end, so callers have
		// to compare with "less than", not with "equal".
		position = (*blank)->End;
	}
	return position;
}

void CParallelSyntacticAnalyser::BuildGenericGraphs(CParallelAnalysisSide& side) const
{
	const CParallelSideScope scope(side);
	const CGenericLexicalStructure& structure = side.GenericLexicalStructure;
	const auto skipBlanksFrom = [&](int position) { return skipBlanks(structure, position, side.End); };
	// Graphs are cut where all paths through the lexical structure meet, so no word lies across a
	// border. If the paths from 0 meet at 4 and a blank goes from 4 to 5, the first graph covers 0
	// to 4 and the next stretch begins at 5.
	for (int begin = skipBlanksFrom(side.Begin), end; begin < side.End; begin = skipBlanksFrom(end)) {
		end = std::min(side.End, structure.FindNextCommonNode(begin));
		if (HasWordArc(structure, begin, end))
			side.Graphs.emplace_back().GenericGraph = &buildGenericGraph(side, begin, end);
		else
			side.LeftContext.AddEmptySentence(begin);
	}
}

CGenericConstituentsGraph& CParallelSyntacticAnalyser::buildGenericGraph(const CParallelAnalysisSide& side, int begin,
                                                                         int end) const
{
	CGenericGraphBuilder builder(side.Dictionary, side.LexicalStructure, side.GenericLexicalStructure, begin, end);
	builder.GetGraph().KeepEllipsisTemplateUse = ExportGenericConstituents;
	builder.GetGraph().KeepEllipsisDetails = ExportMatchedEllipsis;
	builder.Initialize();
	// Chosen between Initialize and Build, so that Build already works within the limits for this
	// length.
	selectProfile(builder.GetGraph());
	// The builder gives up the graph here, since it has to outlive the builder: the record keeps
	// pointing to it through all later stages.
	CGenericConstituentsGraph& graph = *builder.Build(CGenericGraphBuilder::TPass::Last).release();
	CGenericGraphBuilder::CollectStatistics(graph);
	Verify(graph.OuterBegin >= begin && !graph.IsCutAtEnd, "a sentence goes on beyond the place where all paths meet");
	return graph;
}

// --- Intermediate and precise graphs

void CParallelSyntacticAnalyser::BuildIntermediateGraphs(CParallelAnalysisSide& side) const
{
	const CParallelSideScope scope(side);
	side.Alternatives.clear();
	for (CParallelGraphRecord& record : side.Graphs) {
		selectProfile(*record.GenericGraph);
		CIntermediateConstituentsGraph& graph = *new CIntermediateConstituentsGraph(*record.GenericGraph);
		record.IntermediateGraph = &graph;
		graph.CollectSlotStatistics = ExportIntermediateConstituents;
		// The outcome of the emergency build isn't checked here; BuildPreciseGraph finds out
		// whether there are sentences to work with.
		if (!graph.Build() && AllowRoughEmergency)
			graph.BuildEmergency();
		if (BuildPreciseGraph(record) || !AllowRoughEmergency)
			continue;
		// No sentence has been analysed yet, so there is no telling which one failed, and all of
		// them are rebuilt.
		CArray<int> failed;
		for (const CIntermediateConstituent* const sentence : graph.GetResultConstituents())
			failed.push_back(sentence->Constituent->Id);
		if (RebuildInEmergencyMode(graph, failed))
			BuildPreciseGraph(record);
	}
}

bool CParallelSyntacticAnalyser::BuildPreciseGraph(CParallelGraphRecord& record) const
{
	// This may run twice for one record. Clearing first means that a failure leaves no roots
	// behind, and CParallelPreciseAnalysis then goes straight on to its emergency means.
	record.PreciseRoots.clear();
	const CArray<CIntermediateConstituent*>& sentences = record.IntermediateGraph->GetResultConstituents();
	if (sentences.empty())
		return false;
	CPreciseConstituentsGraphGenerator generator(sentences);
	generator.EmergencyAllowed = AllowPreciseEmergency;
	if (!generator.Prepare())
		return false;
	generator.Generate();
	record.PreciseRoots = generator.Output;
	return !record.PreciseRoots.empty();
}

// --- Results

void CParallelSyntacticAnalyser::AnalysePreciseGraphs(CParallelAnalysisSide& side) const
{
	const CParallelSideScope scope(side);
	for (CParallelGraphRecord& record : side.Graphs) {
		selectProfile(*record.GenericGraph);
		// The object lives for one record, so its cache of readings isn't shared between graphs.
		CParallelPreciseAnalysis(side, record,
		                         {.StructureCount = StructureCount,
		                          .QualityThreshold = QualityThreshold,
		                          .AllowEmergency = AllowPreciseEmergency,
		                          .AllowRoughEmergency = AllowRoughEmergency})
			.Run();
	}
}

void CParallelSyntacticAnalyser::BuildFinalStructures(CParallelAnalysisSide& side) const
{
	const CParallelSideScope scope(side);
	for (CParallelGraphRecord& record : side.Graphs) {
		selectProfile(*record.GenericGraph);
		// The left context is set back to the start of the graph and then gets each sentence in
		// its final form, so a sentence is built after the final structures of those before it.
		side.LeftContext.SetCurrentPosition(record.GenericGraph->BeginPosition);
		for (PreciseAnalysisResult*& result : record.Results) {
			// When nothing comes out, the earlier result stays, and it is this one that goes into
			// the left context.
			if (PreciseAnalysisResult* const final = BuildFinalStructure(side, side.GetAlternatives(*result)))
				result = final;
			side.LeftContext.AddSentence(*result->ConvertedStructure);
		}
	}
}

// The readings that are left of a sentence now that the other side has told what it knows; these become its
// alternatives. None when nothing comes out.
PreciseAnalysisResult* CParallelSyntacticAnalyser::BuildFinalStructure(const CParallelAnalysisSide& side,
                                                                       CPreciseAnalysisResults& alternatives) const
{
	// Several readings may share a structure, and several structures a root, so both are collected
	// without duplicates: three readings of two structures over one root give one root and two
	// structures. The list of alternatives must not be empty, as its first entry is read below.
	CPreciseConstituents roots;
	CArray<CSyntacticStructure*> structures;
	for (const PreciseAnalysisResult* const alternative : alternatives) {
		AddOnce(roots, alternative->SourceStructure->Root);
		AddOnce(structures, alternative->SourceStructure);
	}
	// Best first; equals keep their order, so totals of 3, 5 and 5 become 5, 5 and 3 with the two
	// fives as they were.
	std::ranges::stable_sort(structures, std::greater(),
	                         [](const CSyntacticStructure* structure) { return structure->Quality.Total(); });

	CSyntacticPreciseConstituentsGraph graph(roots, alternatives.front()->GetCheckMode());
	CPreciseSyntacticAnalyser analyser(side.LeftContext, side.Dictionary, graph);
	analyser.NumberOfStructures = StructureCount;
	analyser.QualityWindow = std::min(QualityThreshold, CQuality());
	analyser.EmergencyAllowed = AllowPreciseEmergency;
	analyser.AreResultsRecorded = false;
	// Starts from the structures already found, instead of searching the graph for trees with
	// Analyze.
	analyser.BuildSemanticStructures(structures);
	if (analyser.GetResults().empty())
		return nullptr;
	// Overwrites the list held by the side, and only on success; otherwise the earlier
	// alternatives remain for the export.
	alternatives = analyser.GetResults();
	return alternatives.front();
}
