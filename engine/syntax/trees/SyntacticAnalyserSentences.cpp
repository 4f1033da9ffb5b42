// The precise analysis of one intermediate graph: the ways to cut it into sentences, and the results of these.

#include "syntax/intermediate/IntermediateConstituentsGraph.h"
#include "syntax/trees/PreciseSyntacticAnalyser.h"
#include "syntax/trees/SyntacticAnalyser.h"
#include "syntax/trees/SyntacticAnalysisSteps.h"

// The answer is false when no precise graph can be built or no segmentation comes through. A
// failed build leaves the left context as it was; after a later failure the range has already been
// taken out of it.
bool CSyntacticAnalyser::AnalyzePrecisely(TEmergency emergency)
{
	CEngineContext& context = GetCurrentEngineContext();
	const StageTimerScope timer(context, ST_PreciseAnalysis);
	Verify(Results.empty(), "the range has results already");
	CPreciseConstituentsGraphBuilder builder(*IntermediateGraph);
	builder.AllowEmergencyBuild = emergency == TEmergency::Allowed;
	if (const StageTimerScope graphTimer(context, ST_BuildPreciseConstituentsGraph); !builder.Build())
		return false;

	// Otherwise the sentences about to be analysed would find entries of their own range among
	// what precedes them.
	LeftContext.RemoveRange(IntermediateGraph->GenericGraph.BeginPosition, IntermediateGraph->GenericGraph.EndPosition);
	// The attempts work on this copy and on further copies of it, so a failed one leaves no
	// sentences behind for the next.
	const CAnalysedPrefix start = {{}, LeftContext};
	const auto incomplete =
		emergency == TEmergency::Allowed ? TIncompleteResults::Accepted : TIncompleteResults::Refused;
	// The answer points to an entry of SegmentationMemo, or to start if there are no graphs. It
	// must stay valid while later attempts add entries, because an incomplete result may be held
	// until the last attempt.
	const CAnalysedPrefix* const chosen = ChooseSegmentation(
		builder, incomplete, [&](const auto& graphs) { return analyzeSegmentation(graphs, start, emergency); });
	if (chosen == nullptr)
		return false;
	Results = chosen->Results;
	chosen->LeftContext.CopyEntriesTo(LeftContext);
	return true;
}

// None when one of the sentences fails. Those with which an earlier segmentation began are not analysed again.
auto CSyntacticAnalyser::analyzeSegmentation(std::span<CSyntacticPreciseConstituentsGraph* const> graphs,
                                             const CAnalysedPrefix& start, TEmergency emergency)
	-> const CAnalysedPrefix*
{
	const CAnalysedPrefix* prefix = &start;
	// The key is the whole list of ends so far, so a result is reused only behind the same
	// predecessors, whose left context it was analysed with. After a segmentation with the ends 5
	// and 12, one with 5 and 9 finds {5} in the memo and analyses only the sentence that leads to
	// {5, 9}.
	CSentenceEnds ends;
	for (CSyntacticPreciseConstituentsGraph* const graph : graphs) {
		ends.push_back(std::ranges::max(std::views::transform(
			graph->GetRoots(), [](const CPreciseConstituent* root) { return root->GetCoreArc()->End; })));
		// A new entry begins empty and stays so if its sentence fails. A later segmentation with
		// the same beginning finds it and gives up without another analysis.
		const auto [entry, isNew] = SegmentationMemo.try_emplace(ends);
		std::optional<CAnalysedPrefix>& longer = entry->second;
		if (PreciseAnalysisResult* const best =
		        isNew ? AnalyzeSegment(*graph, prefix->LeftContext, emergency) : nullptr) {
			// The shorter prefix is copied, not extended, since other segmentations may continue
			// from it differently. The next sentence then sees this one in its left context.
			longer.emplace(*prefix);
			longer->Results.push_back(best);
			longer->LeftContext.AddSentence(*best->ConvertedStructure);
		}
		if (!longer)
			return nullptr;
		prefix = &*longer;
	}
	return prefix;
}

// --- One sentence

// The node stays open until the answer goes.
static CXmlLogNodeScope openLogNodeOfSentence(const CSyntacticPreciseConstituentsGraph& graph, int begin, int end)
{
	CXmlLog& log = GetCurrentDebugLog();
	CUnicodeString title;
	if (log.IsEnabled()) {
		title = Format(u"Precise analysis [%0-%1]%2",
		               {UnicodeStr(begin), UnicodeStr(end), graph.IsPermissive() ? u", emergency" : u""});
	}
	return {&log, log.IsEnabled(), u"PreciseAnalysis", title, nullptr, XNF_KeepOrder};
}

// Answers the best result; may be none.
PreciseAnalysisResult* CSyntacticAnalyser::AnalyzeSegment(CSyntacticPreciseConstituentsGraph& graph,
                                                          const CLeftContext& state, TEmergency emergency)
{
	const StageTimerScope timer(GetCurrentEngineContext(), ST_BuildSyntacticStructures);
	// Both positions serve only the log. They come from the first root, so the graph must have at
	// least one.
	const CPreciseConstituent& root = *graph.GetRoots().front();
	const int begin = root.GetLogCoords().GetEnd(root.Begin);
	const int end = root.GetLogCoords().GetBegin(root.End);
	const CXmlLogNodeScope logNode = openLogNodeOfSentence(graph, begin, end);
	if (CXmlLog& log = GetCurrentDebugLog(); log.IsEnabled()) {
		const std::u16string_view text = GenericLexicalStructure.Text;
		// Text positions become offsets by taking off where the text begins. Without the bound of
		// 0, an end that lies before the begin would turn into a huge length and take in all the
		// rest of the text.
		log.AddStringAttribute(u"Text",
		                       text.substr(begin - GenericLexicalStructure.GetBegin(), std::max(0, end - begin)));
	}

	CPreciseSyntacticAnalyser analyser(state, Dictionary, graph);
	analyser.NumberOfStructures = NumberOfStructures;
	analyser.QualityWindow = QualityWindow;
	analyser.EmergencyAllowed = emergency == TEmergency::Allowed;
	analyser.AreResultsRecorded = AreResultsRecorded;
	analyser.Analyze();
	if (analyser.GetResults().empty())
		return nullptr;

	PreciseAnalysisResult* const best = analyser.GetResults().front();
	// The best result is the key and also the first in its own list. TakeBestResults reads the
	// front of what it gets, so the empty case has to leave before this.
	StructureAlternatives[best] = TakeBestResults(analyser.GetResults(), NumberOfStructures, QualityWindow);
	return best;
}

// --- When no segmentation has come through

using CIntermediateSentences = CArray<CIntermediateConstituent*>;

static CQuality rateIntermediateSentence(const CIntermediateConstituent& sentence)
{
	const CGenericConstituent& rough = *sentence.Constituent;
	return rough.CalculateProperQuality() + sentence.GetSpanQuality(rough.CoreBegin, rough.CoreEnd);
}

// Of those over the same positions only the best stays, of equal ones the first. The others leave the graph.
static void keepBestSentenceOfEachSpan(CIntermediateSentences& sentences, CIntermediateConstituentsGraph& graph)
{
	CHashMap<std::uint64_t, CIntermediateConstituent*> bestBySpan;
	const auto bestAt = [&](const CIntermediateConstituent* sentence) -> CIntermediateConstituent*& {
		return bestBySpan[PairKey(sentence->Constituent->CoreBegin, sentence->Constituent->CoreEnd)];
	};
	// All sentences are rated before any is dropped, since the best one of a span may come last.
	for (CIntermediateConstituent* const sentence : sentences) {
		CIntermediateConstituent*& best = bestAt(sentence);
		if (best == nullptr || rateIntermediateSentence(*sentence) > rateIntermediateSentence(*best))
			best = sentence;
	}
	for (CIntermediateConstituent*& sentence : sentences) {
		// A dropped sentence becomes null and is erased after the loop, so the list keeps its
		// length while it is walked.
		if (sentence != bestAt(sentence)) {
			sentence->Rebuild();
			graph.RemoveResult(*std::exchange(sentence, nullptr));
		}
	}
	std::erase(sentences, nullptr);
}

// Sentences to whose ends precise analysis never came are built anew, as chains of pieces. False when none can be.
bool CSyntacticAnalyser::ReduceIntermediateGraph()
{
	Verify(Results.empty(), "the range has results already");
	const CGenericConstituentsGraph& roughGraph = IntermediateGraph->GenericGraph;
	// Failed prefixes must go because the loop below reads every entry that is left, and because a
	// remembered failure would refuse a segmentation without a look at its rebuilt sentences.
	// Prefixes that came through stay for reuse.
	std::erase_if(SegmentationMemo, [](const auto& entry) { return !entry.second; });

	// Holds the start of the range and the core end of the last sentence of each prefix that came
	// through. If these prefixes end at 7 and 12, a sentence that ends at 12 is left alone, and
	// one that ends at 15 counts as failed unless it is a root.
	CDynamicBitSet reached;
	reached.Add(roughGraph.LogCoords->FindPosition(roughGraph.BeginPosition));
	for (const auto& [ends, prefix] : SegmentationMemo)
		reached.Add(prefix->Results.back()->GetRoot().GenericConstituent->CoreEnd);

	// No result that is remembered comes from one of these, since each of those ends a prefix.
	CIntermediateSentences failed;
	std::ranges::copy_if(IntermediateGraph->GetResultConstituents(), std::back_inserter(failed),
	                     [&](const CIntermediateConstituent* sentence) {
							 return !sentence->IsRoot && !reached.Contains(sentence->Constituent->CoreEnd);
						 });
	// Each span is to be rebuilt from one sentence. Of failed sentences over 3-9, 3-9 and 9-14,
	// two remain.
	keepBestSentenceOfEachSpan(failed, *IntermediateGraph);

	CArray<int> ids;
	std::ranges::transform(failed, std::back_inserter(ids),
	                       [](const CIntermediateConstituent* sentence) { return sentence->Constituent->Id; });
	return RebuildInEmergencyMode(*IntermediateGraph, ids);
}
