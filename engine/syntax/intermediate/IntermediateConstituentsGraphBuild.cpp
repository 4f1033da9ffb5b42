// The two stages of a build, one after the other, in normal mode and in emergency mode.

#include "context/EngineContext.h"
#include "syntax/intermediate/IntermediateConstituentsGraph.h"
#include "syntax/intermediate/MiniArcCollector.h"

namespace {

bool runMiniStage(CIntermediateConstituentsGraph& graph)
{
	const StageTimerScope timer(GetCurrentEngineContext(), ST_BuildIntermediateConstituentsMiniGraph);
	if (CMiniArcCollectorPool pool(graph.Settings); !graph.BuildRootMiniGraph(pool)) {
		// Empty root ids record the failure: BuildEmergencyMiniGraph reads them when it is asked
		// again.
		graph.RootGenericIds.Clear();
		return false;
	}
	graph.ComputeQualityMargins();
	return true;
}

// Once for all requests.
bool BuildEmergencyMiniGraph(CIntermediateConstituentsGraph& graph)
{
	// The flag is set before the stage runs, so the stage already sees emergency mode. Later calls
	// only report how that run ended.
	if (std::exchange(graph.IsEmergencyMode, true))
		return !graph.RootGenericIds.IsEmpty();
	return runMiniStage(graph);
}

// The sentences come by their begins.
void keepSentencesOnPaths(CArray<CIntermediateConstituent*>& sentences, int first, int last)
{
	// The forward pass finds what can be reached from first, the backward pass what leads on to
	// last; a sentence must satisfy both. From 0 to 10 with sentences 0-6, 0-4, 4-10 and 6-9, all
	// are reached, but 6-9 ends short of 10 and so 0-6 leads nowhere. What stays is 0-4 and 4-10.
	CDynamicBitSet reached;
	reached.Add(first);
	for (const CIntermediateConstituent* const sentence : sentences) {
		if (reached.Contains(sentence->Constituent->CoreBegin))
			reached.Add(sentence->Constituent->CoreEnd);
	}
	CDynamicBitSet useful;
	useful.Add(last);
	for (CIntermediateConstituent*& sentence : std::views::reverse(sentences)) {
		if (reached.Contains(sentence->Constituent->CoreBegin) && useful.Contains(sentence->Constituent->CoreEnd))
			useful.Add(sentence->Constituent->CoreBegin);
		else
			sentence = nullptr;
	}
	std::erase(sentences, nullptr);
}

void CollectResults(CIntermediateConstituentsGraph& graph)
{
	if (graph.EmergencyEnd == CIntermediateConstituentsGraph::NoEmergencyEnd)
		return;
	CArray<CIntermediateConstituent*>& results = graph.ResultConstituents;
	for (const int id : graph.BuiltGenericIds)
		results.push_back(graph.ConstituentsByGenericId[id]);
	// The forward pass needs the order by begins. The id settles ties, so that equal spans come in
	// a fixed order.
	std::ranges::sort(results, {}, [](const CIntermediateConstituent* sentence) {
		const CGenericConstituent& rough = *sentence->Constituent;
		return std::tuple(rough.CoreBegin, -rough.CoreEnd, rough.Id);
	});
	keepSentencesOnPaths(results, graph.RootMiniConstituent->CoreBegin, graph.EmergencyEnd);
}

bool runFinalStage(CIntermediateConstituentsGraph& graph, CIntermediateConstituentsGraph::TMode mode)
{
	const StageTimerScope timer(GetCurrentEngineContext(), ST_BuildIntermediateConstituentsFinalGraph);
	// CollectResults appends, so older results would mix with the new ones; BuildEmergency clears
	// them first.
	Verify(graph.ResultConstituents.empty(), "there are results before the final stage");
	if (graph.BuildTopLevel(mode))
		CollectResults(graph);
	// Sentences may have been built without any path over the stretch. Their marks go too, or a
	// later rebuild would take them for results.
	if (graph.ResultConstituents.empty())
		graph.BuiltGenericIds.Clear();
	return !graph.ResultConstituents.empty();
}

bool rebuildSentenceAsChain(CIntermediateConstituentsGraph& graph, const CGenericConstituent& sentence)
{
	// Root ids name the uncut sentence, so a truncated copy with id 12 and source 7 is looked up
	// as 7.
	const int id = sentence.SourceId != CGenericConstituent::NoConstituent ? sentence.SourceId : sentence.Id;
	// The mini graph must be requested first, because that call fills the root ids tested next.
	if (!BuildEmergencyMiniGraph(graph) || !graph.RootGenericIds.Contains(id))
		return false;
	const StageTimerScope timer(GetCurrentEngineContext(), ST_BuildIntermediateConstituentsFinalGraph);
	return graph.BuildRoot(*graph.MiniConstituentsByGenericId[id]) != nullptr;
}

} // namespace

bool CIntermediateConstituentsGraph::Build()
{
	if (ForceEmergencyMode || EmergencyEnd == NoEmergencyEnd)
		return false;
	Verify(RootMiniConstituent == nullptr && !IsEmergencyMode, "the graph has been built before");
	return runMiniStage(*this) && runFinalStage(*this, TMode::Normal);
}

bool CIntermediateConstituentsGraph::BuildEmergency()
{
	ResultConstituents.clear();
	BuiltGenericIds.Clear();
	return BuildEmergencyMiniGraph(*this) && runFinalStage(*this, TMode::Emergency);
}

bool CIntermediateConstituentsGraph::RebuildConstituentInEmergencyMode(int genericId)
{
	if (!BuiltGenericIds.Contains(genericId))
		return false;
	CIntermediateConstituent& sentence = *ConstituentsByGenericId[genericId];
	if (sentence.IsRoot)
		return false;
	sentence.Rebuild();
	if (rebuildSentenceAsChain(*this, *sentence.Constituent))
		return true;
	// Neither the list of results nor the built ids may go on offering a sentence that has no
	// usable form left.
	RemoveResult(sentence);
	return false;
}
