/*
 * Takes one constituents graph through one or more rough passes, keeping the graph, its dispatcher
 * and its ellipsis processor between them. The constructor makes the graph and Initialize ties the
 * two workers to it. Each Build then loads the current profile, runs the dispatcher and after it
 * the ellipsis processor, and returns a graph that is recomputed and rated. A start position has
 * effect only if set before Initialize, and after the last pass the builder has no graph left to
 * work on.
 */
#include "syntax/rough/GenericGraphBuilder.h"

#include "context/EngineContext.h"
#include "syntax/rough/GenericTreeLinkClassifier.h"

CGenericGraphBuilder::CGenericGraphBuilder(const CSemanticDictionary& dictionary,
                                           const CLexicalStructure* lexicalStructure,
                                           const CGenericLexicalStructure& genericLexicalStructure, int begin, int end)
	: graph(std::make_unique<CGenericConstituentsGraph>(dictionary, lexicalStructure, genericLexicalStructure, begin,
                                                        end))
{
}

CGenericConstituentsGraph& CGenericGraphBuilder::GetGraph() const
{
	Verify(graph != nullptr, "the builder has handed its graph over");
	return *graph;
}

void CGenericGraphBuilder::SetStartPosition(int position)
{
	Verify(position <= GetGraph().BeginPosition, "a sentence begins behind its piece");
	startPosition = position;
}

void CGenericGraphBuilder::Initialize()
{
	Verify(!dispatcher, "a builder is initialised twice");
	// Both workers are made on the graph before it is initialised, because its initialisation is
	// handed references to them.
	ellipsisProcessor.emplace(GetGraph());
	dispatcher.emplace(*graph);
	graph->Initialize(*dispatcher, *ellipsisProcessor, startPosition);
}

// --- Passes

static void prepareFirstRoughPass(CGenericConstituentsGraph& graph)
{
	graph.Evaluate();
	// Emergency sentence ends are looked for only if the option is on, which by default it isn't,
	// and if no break qualities are there yet.
	if (GetCurrentIntOption(u"RoughAnalysis", u"CalculateSentenceBreakQuality", 0) != 0 &&
	    graph.SentenceBreakQualities.empty())
		graph.FindEmergencySentenceEnds();
}

static void bindTreeLinkClassifier(CGenericConstituentsGraph& graph)
{
	// The classifier is made once and kept for later passes, but initialised in each, since the
	// profile may bring another weight table.
	if (graph.TreeLinkClassifier == nullptr)
		graph.TreeLinkClassifier = new CGenericTreeLinkClassifier;
	graph.TreeLinkClassifier->Initialize(graph, graph.ProhibitAutoGenericTreeLinkClassification
	                                                ? CGenericTreeLinkClassifier::NoMode
	                                                : graph.Settings.WeightTableIndex);
}

std::unique_ptr<CGenericConstituentsGraph> CGenericGraphBuilder::Build(TPass pass)
{
	Verify(graph != nullptr && dispatcher, "a builder works between its initialisation and its last pass");
	if (buildCount == 0) {
		prepareFirstRoughPass(*graph);
	} else {
		graph->PrepareRebuild();
		dispatcher->QueueAllNeighbours();
	}

	const CAnalysisProfileSettings& profile = GetCurrentEngineContext().Profile.GetCurrentSettings();
	// The settings must be in place before the classifier is bound, because it reads its weight
	// table from them.
	graph->Settings = profile.GenericGraph;
	bindTreeLinkClassifier(*graph);
	ellipsisProcessor->Settings = profile.RoughEllipsis;
	dispatcher->Run();
	ellipsisProcessor->ProcessEllipsis();
	++buildCount;

	// Recomputing narrows for good, so the graph with which a further pass goes on must be spared.
	std::unique_ptr<CGenericConstituentsGraph> result = pass == TPass::KeepForNext ? graph->Copy() : std::move(graph);
	// Dispatcher and ellipsis processor belong to the builder and work on its own graph, so the
	// result is cut off from them before it is recomputed and may outlive the builder.
	result->Dispatcher = nullptr;
	result->EllipsisProcessor = nullptr;
	result->Recompute();
	result->Evaluate();
	return result;
}

// --- Counters

static int CountConjunctionHypotheses(const CGenericConstituent& left)
{
	int count = 0;
	CDynamicBitSet rules;
	for (const int id : left.RightConjuncts) {
		// Only right conjuncts are followed, so a pair is counted from its left side. Two living
		// ones with two rules and one rule add three.
		if (const CGenericConstituent& right = left.Graph->GetConstituent(id); right.IsAlive()) {
			left.GetConjunctionRulesWith(right, rules);
			count += rules.Count();
		}
	}
	return count;
}

// Instances of one surface slot make one link.
static int CountGraphLinks(const CGenericConstituent& parent)
{
	int count = 0;
	CDynamicBitSet surfaceSlots;
	for (const int id : parent.Children) {
		if (!parent.Graph->GetConstituent(id).IsAlive())
			continue;
		// The set starts afresh for each child. A child attached through two instances of slot 20
		// and one of slot 31 makes two links.
		surfaceSlots.Clear();
		for (const CGenericChildSlot& slot : parent.Model->ChildSlots) {
			if (parent.IsAttached(id, slot.Index))
				surfaceSlots.Add(slot.GetSlotNumber());
		}
		count += surfaceSlots.Count();
	}
	return count;
}

static int countCharactersOfWords(const CLogCoordSystem& coords)
{
	// A position is a gap between words, so a word runs from the end of one gap to the beginning
	// of the next. Gaps 0–0, 3–4 and 8–8 give 3 + 4 = 7 characters, without the blank.
	int count = 0;
	for (int position = 1; position < coords.GetPositionCount(); ++position)
		count += coords.GetBegin(position) - coords.GetEnd(position - 1);
	return count;
}

void CGenericGraphBuilder::CollectStatistics(const CGenericConstituentsGraph& graph)
{
	CEngineStatistics& statistics = GetCurrentEngineContext().Statistics;
	if (!statistics.IsOn)
		return;
	int coreless = 0;
	int conjunctions = 0;
	int links = 0;
	for (const CGenericConstituent* const constituent : graph.Constituents) {
		if (!constituent->IsAlive())
			continue;
		coreless += !constituent->HasCore();
		conjunctions += CountConjunctionHypotheses(*constituent);
		links += CountGraphLinks(*constituent);
	}
	statistics.GetOrAddNamedCounter(u"GenericCorelessConstituentCount").Add(coreless);
	statistics.GetOrAddNamedCounter(u"GenericConjunctionHypothesisCount").Add(conjunctions);
	statistics.GetOrAddNamedCounter(u"GenericGraphLinksCount").Add(links);
	statistics.GetOrAddNamedCounter(u"SourceSymbolsCount").Add(countCharactersOfWords(*graph.LogCoords));
}
