/*
 * Analyses two texts as a pair and turns the outcome of each into result items. Once the arguments
 * are checked, both texts get their words on one analysis heap, and a single syntactic analyser
 * works on the two together. Its results are then given meanings, unless just a syntactic graph is
 * wanted, and are exported sentence by sentence, with a translation if asked for. Syntactic
 * results and meanings are matched by index, so their order must not change between these steps. A
 * cancelled pair leaves before the export, with empty results.
 */
#include "services/parallel/ParallelPairAnalysis.h"

#include "context/PageContext.h"
#include "results/export/ExternalContext.h"
#include "results/export/TranslationExporter.h"
#include "semantics/analysis/SemanticAnalyser.h"
#include "services/analysis/AnalysisHeap.h"
#include "services/analysis/ResultExporter.h"
#include "services/analysis/SentenceAnalysis.h"
#include "services/parallel/ParallelSyntacticAnalyser.h"
#include "services/translation/TranslationStatistics.h"

using namespace SembraEngine;

namespace {

// A pair is short, so the ends of sentences and brackets are not looked for any further.
constexpr int MaxSentenceGraphLength = 150;

// Documents are compared by address, so places in an equal copy of the text are refused too.
void checkPositions(const CTextStretch& text)
{
	Verify(&text.Begin.GetDocument() == &text.Document && &text.End.GetDocument() == &text.Document,
	       "places in another document");
}

// One of the two texts, on the heap of the pair.
class CPairSide {
public:
	CPairSide(const CTextStretch& text, const CEngineLanguageSlot& language, const AnalysisParameters& parameters)
		: Text(text), Dictionary(language.Dictionary.Get()), Words(GetCurrentEngineContext())
	{
		// The host hears of the pair, not of its halves.
		const CAnalysisProgressCallbackWrapper nobody;
		CFragmentLexicalStructureBuilder builder(language.Language, nobody, parameters);
		// Has to be set before Build, which does the analysis.
		builder.Analyser().SentenceGraphLimit = MaxSentenceGraphLength;
		builder.Build(Words, text.Begin, text.End);
	}

	// Just a reference, so the caller's stretch has to outlive this object.
	const CTextStretch& Text;
	const CSemanticDictionary& Dictionary;
	// The parallel analyser gets pointers into these results through GetInput, so they must not be
	// rebuilt or moved while it exists.
	CFragmentLexicalResults Words;
	CPreciseAnalysisResults Meanings; // one for each syntactic result, or none at all

	CParallelAnalysisInput GetInput() { return MakeParallelAnalysisInput(Dictionary, Words); }
};

class CPairAnalysis {
public:
	CPairAnalysis(const CTextStretch& sourceText, const CTextStretch& targetText, const CPairRequest& request,
	              const CAnalysisProgressCallbackWrapper& progress)
		: request(request),
		  parameters(request.Parameters),
		  progress(progress),
		  source(sourceText, context.Source(), parameters),
		  target(targetText, context.Target(), parameters),
		  analyser(source.GetInput(), target.GetInput())
	{
		// By now both sides have their words, but the analyser hasn't run yet. The structure of
		// the source is dereferenced and so must exist; that of the target is handed over as a
		// pointer.
		context.PageContext().ProcessLexicalStructure(*source.Words.LexicalStructure,
		                                              target.Words.LexicalStructure.get());
		analyser.ExportGenericConstituents = parameters.ExportGenericConstituents;
		analyser.ExportIntermediateConstituents = parameters.ExportIntermediateConstituents;
		analyser.ExportMatchedEllipsis = parameters.ExportMatchedEllipsisTemplates;
		// For other kinds of results the analyser keeps its own count and threshold, whatever the
		// parameters say.
		if (IncludesSyntacticGraph(parameters.ResultKind)) {
			analyser.StructureCount = parameters.MaxStructuresCount;
			analyser.QualityThreshold = CQuality::FromReal(parameters.StructureQualityThreshold);
		}
		analyser.UseAllMappingVariants = parameters.ResultKind == TAnalysisResultKind::SyntacticGraph;
	}

	void Run(IParallelAnalysisEngine::CPairResults& results)
	{
		notify(TEngineStage::Analysis);
		analyser.Analyze();
		// Both sides are interpreted before either is exported. Each call also gets the dictionary
		// of the opposite side, which is used when translating.
		interpret(source, analyser.Source, target.Dictionary);
		interpret(target, analyser.Target, source.Dictionary);
		if (progress.IsCancelled())
			return;
		// Translation has no loop of its own: it happens inside the two exports below, so the host
		// is told before them.
		if (parameters.Translate)
			notify(TEngineStage::Translation);
		ExportPairSide(source, analyser.Source, results.Source);
		ExportPairSide(target, analyser.Target, results.Target);
		if (context.Statistics.IsOn)
			report(results);
	}

private:
	const CPairRequest& request;
	const AnalysisParameters& parameters;
	const CAnalysisProgressCallbackWrapper& progress;
	// Members are initialised in the order of their declaration, and this order matters: the sides
	// take their languages from the context, and the analyser takes its input from the finished
	// sides. They are destroyed the other way round, so the analyser goes before the words it
	// points to.
	CEngineContext& context = GetCurrentEngineContext();
	CPairSide source;
	CPairSide target;
	CParallelSyntacticAnalyser analyser;

	void notify(TEngineStage stage) const
	{
		progress.NotifyPair({source.Text.Begin, source.Text.End}, {target.Text.Begin, target.Text.End}, stage);
	}

	void interpret(CPairSide& side, CParallelAnalysisSide& analysed, const CSemanticDictionary& other)
	{
		// Meanings then stay empty, which the export reads as no meaning for each sentence.
		if (parameters.ResultKind == TAnalysisResultKind::SyntacticGraph || progress.IsCancelled())
			return;
		const CParallelSideScope scope(analysed);
		side.Meanings = RunSemanticAnalysis(analysed.Results, analysed.LeftContext,
		                                    parameters.Translate ? other : side.Dictionary);
	}

	void ExportPairSide(const CPairSide& side, CParallelAnalysisSide& analysed, CAnalysisResults& items) const;
	CPtr<ISemanticSentence> translate(const CPairSide& side, const PreciseAnalysisResult& meaning) const;
	void report(const IParallelAnalysisEngine::CPairResults& results);
};

// Items are handed back after the heap of the pair is gone, so the list grows and the item is
// filled under the default memory manager.
void addItem(const SentenceResult& result, const Text::ITextDocument& document, CAnalysisResults& items)
{
	const CMemoryManagerSwitcher defaultManager;
	AnalysisResultItem& item = items.emplace_back(result);
	// The end itself still counts as a place: in a document of length 20, offset 20 gets a
	// position, while with 21 BeginPosition stays as the item was built.
	if (result.BeginOffset <= document.GetLength())
		item.BeginPosition = document.GetPosition(result.BeginOffset);
}

void CPairAnalysis::ExportPairSide(const CPairSide& side, CParallelAnalysisSide& analysed,
                                   CAnalysisResults& items) const
{
	const CParallelSideScope scope(analysed);
	// One context serves all sentences of the side, so it has to live as long as the loop.
	CExternalContext earlierSentences;
	CResultExporter exporter(side.Dictionary, side.Words, parameters, &earlierSentences);
	for (int i = 0; i < std::ssize(analysed.Results); ++i) {
		const PreciseAnalysisResult* const meaning = side.Meanings.empty() ? nullptr : side.Meanings[i];
		SentenceResult result = exporter.Export(meaning, analysed.GetAlternatives(*analysed.Results[i]),
		                                        FindEndOfSentence(analysed.Results, i, analysed.End));
		// That there is a meaning to dereference rests on two conditions elsewhere:
		// AnalyzeParallelPair refuses to translate a syntactic graph, and Run returns before the
		// export when the pair is cancelled.
		if (parameters.Translate)
			result.Translation = translate(side, *meaning);
		addItem(result, side.Text.Document, items);
	}
	// Without any sentence, for instance when the text has no words to build a graph from, the
	// side may still get one item made from its lexical results.
	if (!items.empty())
		return;
	if (const auto words = BuildLexicalOnlyResult(side.Words, analysed.Begin, analysed.End, parameters))
		addItem(*words, side.Text.Document, items);
}

// The side is recognised by its address, so the member itself must be passed and not a copy. The
// source is translated in the current context; for the target the context of the opposite
// direction is made current first, and it must not be null then.
CPtr<ISemanticSentence> CPairAnalysis::translate(const CPairSide& side, const PreciseAnalysisResult& meaning) const
{
	if (&side == &source)
		return ExportTranslation(meaning);
	const CEngineContextScope wayBack(*request.ContextOfWayBack);
	const CallDepthScope call(*request.ContextOfWayBack);
	return ExportTranslation(meaning);
}

// --- The report

bool isFaulty(const ISemanticSentence* sentence)
{
	if (sentence == nullptr || sentence->IsEmergencyAnalysed())
		return true;
	// One correct structure is enough: with three structures of which just the last is correct the
	// sentence passes, while with none at all it is faulty.
	for (int i = 0; i < sentence->GetStructuresCount(); ++i) {
		if (sentence->IsStructureCorrectlyAnalysed(i))
			return false;
	}
	return true;
}

bool HasAnalysisFailure(const CAnalysisResults& items)
{
	return std::ranges::any_of(items, [](const AnalysisResultItem& item) { return isFaulty(item.Sentence.Get()); });
}

bool HasTranslationFailure(const CAnalysisResults& items)
{
	return std::ranges::any_of(items, [](const AnalysisResultItem& item) { return isFaulty(item.Translation.Get()); });
}

// Looks at graphs rather than items, because a graph without results adds nothing to the exported
// list and the tests on items would miss it.
bool hasSentenceWithoutTree(const CParallelAnalysisSide& side)
{
	return std::ranges::any_of(side.Graphs, [](const CParallelGraphRecord& record) { return record.Results.empty(); });
}

void CPairAnalysis::report(const IParallelAnalysisEngine::CPairResults& results)
{
	const CMemoryManagerSwitcher defaultManager;
	// Fingerprints are counted for the source alone, from its meanings if there are any, otherwise
	// from the syntactic results.
	std::ranges::for_each(source.Meanings.empty() ? analyser.Source.Results : source.Meanings,
	                      [](const PreciseAnalysisResult* result) { CountStructureFingerprints(*result); });
	if (hasSentenceWithoutTree(analyser.Source) || hasSentenceWithoutTree(analyser.Target) ||
	    HasAnalysisFailure(results.Source) || HasAnalysisFailure(results.Target))
		context.Statistics.AddDebugAttribute(u"AnalysisError");
	// Asked only when translating: otherwise no translation is set here, and a missing one counts
	// as faulty.
	if (parameters.Translate && (HasTranslationFailure(results.Source) || HasTranslationFailure(results.Target)))
		context.Statistics.AddDebugAttribute(u"SynthesisError");
}

} // namespace

IParallelAnalysisEngine::CPairResults AnalyzeParallelPair(const CTextStretch& source, const CTextStretch& target,
                                                          const CPairRequest& request)
{
	checkPositions(source);
	checkPositions(target);
	const AnalysisParameters& parameters = request.Parameters;
	Verify(!parameters.Translate || parameters.ResultKind != TAnalysisResultKind::SyntacticGraph,
	       "a syntactic graph can't be translated");
	Verify(!parameters.Translate || parameters.TargetLanguage == 0,
	       "a text is translated into the language of the other one");

	// Declared before the heap scope, so it is still there when that scope closes.
	IParallelAnalysisEngine::CPairResults results;
	CAnalysisProgressCallbackWrapper progress(request.Host);
	const CAnalysisHeapScope heap(progress);
	// A temporary, destroyed at the end of this statement: its analyser clears the caches of the
	// context while the heap still exists.
	CPairAnalysis(source, target, request, progress).Run(results);
	return results;
}
