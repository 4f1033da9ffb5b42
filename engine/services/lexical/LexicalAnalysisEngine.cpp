/*
 * Runs the lexical analysis of a range of a document and hands out the result as graphs.
 * Initialize checks the settings, loads what the language needs and creates the analyser; without
 * one, an analysis is refused. Later changes of settings go to the existing analyser, and only a
 * switch of the engine context builds a new one. An analysis has a heap of its own, gathers
 * markup, makes one structure, and turns it into one graph or into one for each stretch between
 * common nodes. The analyser uses the dictionary, the convertor and the context, so it must go
 * before they are replaced.
 */
#include "services/lexical/LexicalAnalysisEngine.h"

#include "base/HeapManager.h"
#include "base/ObjectRegistry.h"
#include "base/Path.h"
#include "context/DictionaryFiles.h"
#include "lexical/graph/LexicalGLDImpl.h"
#include "lexical/graph/TextDocumentMarkupImporter.h"
#include "lexical/markup/DebugMarkupParser.h"
#include "lexical/models/TopicImpl.h"
#include "services/lexical/TemporaryLog.h"
#include "syntax/models/QualityCalculator.h"

using namespace SembraEngine;
using namespace Text;

static const CClassRegistration<CLexicalAnalysisEngine> registration(u"Sembra.ILexicalAnalysisEngine");

// --- Setting up

void CLexicalAnalysisEngine::Initialize(std::uint16_t newLanguage, const CLexicalAnalysisSettings& newSettings,
                                        const CPtr<IObject>& newHostObject, std::u16string_view settingsFile,
                                        std::u16string_view userDictionary)
{
	// The settings are checked before anything is changed, so a refused call leaves the engine as
	// it was. Settings without a dictionary can't be combined with an engine context or extended
	// semantic segments.
	Verify(newSettings.ModelsUseDictionary || newSettings.DictionaryFree, "words need a dictionary or must do without");
	Verify(!newSettings.DictionaryFree || (!newSettings.UseEngineContext && !newSettings.ExtendedSemanticSegments),
	       "settings that need a dictionary, and none to be used");
	// What is loaded here serves later calls too, so it must not be made in a heap that ends
	// sooner.
	const CMemoryManagerSwitcher defaultManager;
	const CEngineBusyScope busy(isBusy);
	analyser.reset(); // uses what is replaced now
	language = newLanguage;
	settings = newSettings;
	hostObject = newHostObject;
	try {
		// A file name is taken relative to the directory of the binaries. An empty one gives an
		// empty path.
		options.Load(settingsFile.empty() ? CUnicodeString() : MergePath(GetBinariesDir(), settingsFile));
		loadLanguage(userDictionary);
		CreateAnalyser(settings.UseEngineContext);
	} catch (...) {
		// A failed setup leaves no language set. What was loaded by then stays, and the next setup
		// compares it with its own language.
		language = 0;
		throw;
	}
}

// What fits the language already is kept.
void CLexicalAnalysisEngine::loadLanguage(std::u16string_view userDictionary)
{
	if (morphology && morphology->GetLanguage() != language) {
		// The convertor is built from both the morphology and the dictionary, so it goes when
		// either is dropped, and before it.
		convertor.reset();
		morphology = nullptr;
	}
	// A change to settings without a dictionary drops the dictionary even if the language is the
	// same. The morphology is kept in that case.
	if (dictionary && (settings.DictionaryFree || dictionary->GetLanguage() != language)) {
		convertor.reset();
		context.reset();
		dictionary.Release();
	}
	if (!morphology)
		morphology = GetMorphologyLanguage(language);
	if (settings.DictionaryFree)
		return;
	if (!dictionary)
		dictionary = GetDictionaryWithUserDictionary(language, userDictionary);
	if (settings.SegmentationOnly) {
		convertor.reset();
	} else if (convertor == nullptr) {
		convertor = std::make_unique<CGrammarValueConvertor>();
		convertor->Build(&dictionary.Get(), morphology);
	}
}

void CLexicalAnalysisEngine::CreateAnalyser(bool useContext)
{
	const CMemoryManagerSwitcher defaultManager;
	// The old analyser may point to quality parameters inside the old context, so it goes first.
	analyser.reset();
	context = useContext ? std::make_unique<CEngineContext>() : nullptr;
	const CEngineContextScope scope(context.get());
	if (context != nullptr) {
		context->SetLanguages(language, language);
		context->LoadSettings(options.GetPath());
	}

	using enum TLexicalAnalysisMode;
	// Segmentation alone outweighs full analysis if both are set. With neither, the mode is the
	// reduced one.
	const TLexicalAnalysisMode mode = settings.SegmentationOnly ? SegmentationOnly
	                                  : settings.FullAnalysis   ? Full
	                                                            : Reduced;
	// The analyser stays in a local variable while it is set up, so an exception in these steps
	// leaves the member empty. It is moved before applySettings, which works on the member.
	auto created =
		std::make_unique<CLexicalAnalyser>(morphology, dictionary ? &dictionary.Get() : nullptr, convertor.get(), mode,
	                                       !settings.ModelsUseDictionary, !settings.MorphologyFlag);
	created->SetDebugInfoIni(&options);
	created->HostObject = hostObject;
	created->SentenceChainArgument = false;
	// Evaluation needs the quality parameters of a context. Without one it is not switched on
	// here.
	if (context != nullptr) {
		created->Evaluate = created->EvaluateLexicalClasses = true;
		created->QualityParameters = &context->GetQualityCalculator(language).LexicalBase();
	}
	analyser = std::move(created);
	applySettings(settings);
}

void CLexicalAnalysisEngine::applySettings(const CLexicalAnalysisSettings& newSettings)
{
	analyser->SetDictionaryFreeMode(!newSettings.ModelsUseDictionary);
	analyser->SetMorphologyFlag(!newSettings.MorphologyFlag);
	analyser->SetSpellingCorrectionsDisabled(!newSettings.SpellingCorrection);
	// Detailed segments need the details of models too when there is no dictionary.
	analyser->SetModelDetails(newSettings.ModelDetails || (newSettings.DictionaryFree && newSettings.DetailedSegments));
	analyser->SetFindProperNames(newSettings.FindProperNames);
	analyser->FindSentences = newSettings.FindSentences;
	analyser->UseDictionaryConstructions = !newSettings.NoDictionaryConstructions;
	analyser->KeepSingleSentenceChain = newSettings.KeepSingleSentenceChain;
	// Without a context this stays off, whatever the setting says.
	analyser->EvaluateOmittedCommas = context != nullptr && newSettings.SecondEvaluationPass;
}

void CLexicalAnalysisEngine::change(bool CLexicalAnalysisSettings::*setting, bool isOn)
{
	// The change is made in a copy and stored only after the analyser has taken it, so an
	// exception leaves the settings as they were. Without an analyser the value is just stored.
	CLexicalAnalysisSettings changed = settings;
	changed.*setting = isOn;
	if (analyser != nullptr) {
		const CEngineContextScope scope(context.get());
		applySettings(changed);
	}
	settings = changed;
}

void CLexicalAnalysisEngine::SetUseEngineContext(bool isOn)
{
	const CEngineBusyScope busy(isBusy);
	// The value is stored in either case. The context and the analyser are rebuilt only if it
	// differs from the old one and there is an analyser to replace.
	if (std::exchange(settings.UseEngineContext, isOn) != isOn && analyser != nullptr)
		CreateAnalyser(isOn);
}

CArray<CPtr<ITopic>> CLexicalAnalysisEngine::GetAvailableTopics() const
{
	return CollectAvailableTopics(dictionary ? &dictionary.Get() : nullptr, nullptr);
}

void CLexicalAnalysisEngine::SetSelectedTopics(std::span<const CPtr<ITopic>> topics)
{
	Verify(analyser != nullptr, "the engine is not initialised");
	CArray<std::uint16_t> selected;
	for (const CPtr<ITopic>& topic : topics)
		selected.push_back(topic->GetId());
	// The choice is kept in the analyser, so it lasts only until another one is created.
	analyser->SelectedTopics = std::move(selected);
}

// --- Debug logs

void CLexicalAnalysisEngine::showResults(const CLexicalStructure& structure,
                                         std::span<const CPtr<CLexicalGLDImpl>> graphs,
                                         std::u16string_view nameFormat) const
{
	CTemporaryLog result;
	const CSemanticDictionary* const used = dictionary ? &dictionary.Get() : nullptr;
	if (context != nullptr) {
		CDictionaryVersionList versions;
		context->CollectDictionaryVersions(versions);
		result.Log.AddStringAttribute(u"SemanticDictionaryVersions", versions.ToString());
	}
	structure.WriteToXmlLog(result.Log, used);
	// The index replaces the placeholder of the format: Result#%0 gives Result#0, Result#1 and so
	// on, while a plain Result stays as it is.
	for (std::size_t i = 0; i < graphs.size(); ++i)
		graphs[i]->WriteToXmlNode(result.Log, Format(nameFormat, {UnicodeStr(i)}), {used, morphology.Get()});
	result.Show();
}

// --- Analysis

std::unique_ptr<CLexicalStructure> CLexicalAnalysisEngine::analyzeRange(const ITextDocument& document,
                                                                        const ITextPosition& begin,
                                                                        const ITextPosition& end,
                                                                        IProgress* progress) const
{
	Verify(analyser != nullptr, "the engine is not initialised");
	// An analysis without a dictionary is exempt, since loadLanguage makes no convertor for it.
	Verify(settings.DictionaryFree || (context != nullptr && convertor != nullptr),
	       "an analysis with a dictionary needs an engine context and the grammar of words");
	Verify(&begin.GetDocument() == &document && &end.GetDocument() == &document, "places in another document");
	if (progress != nullptr) {
		// The host gets copies of the positions and may keep them, so they are not made in the
		// heap of this analysis.
		const CMemoryManagerSwitcher defaultManager;
		progress->OnSentence(begin.Clone(), end.Clone(), TEngineStage::PageStart);
	}

	CEngineTextWithFormatting text(begin, end);
	CTextMarkup markup;
	// The markup of the document is imported while the text still has its debug markup. Extraction
	// comes second because it takes characters out of the text.
	CTextDocumentMarkupImporter(begin, end, *document.GetBegin())
		.Import(markup, text.Text, dictionary ? &dictionary.Get() : nullptr);
	if (settings.AllowDebugMarkup && IsDebugMarkupText(text.Text))
		ExtractDebugMarkup(dictionary.Get(), text, begin.GetOffset(), markup);

	// The log is made only if the options ask for it. It must outlive the call of the analyser,
	// which gets a pointer to it.
	std::optional<CTemporaryLog> log;
	if (options.GetNumber(u"LexicalAnalysis", u"DebugLexicalAnalysis", false))
		log.emplace();
	auto structure = analyser->Analyze(std::move(text), markup, begin.GetOffset(), nullptr, log ? &log->Log : nullptr);
	if (log)
		log->Show();
	return structure;
}

CPtr<CLexicalGLDImpl> CLexicalAnalysisEngine::buildGraph(const CLexicalStructure& structure, int begin, int end) const
{
	// The morphology is passed on only where there is no dictionary.
	return CLexicalGLDImpl::BuildFromLexicalStructure({.Structure = structure,
	                                                   .Dictionary = dictionary ? &dictionary.Get() : nullptr,
	                                                   .ExportGrammemes = settings.DetailedSegments,
	                                                   .UseDictionaryIds = settings.ExtendedSemanticSegments,
	                                                   .MorphologyLanguage = dictionary ? nullptr : morphology.Get()},
	                                                  begin, end, segmentTypes);
}

CLexicalAnalysisEngine::CResult CLexicalAnalysisEngine::Analyze(const ITextDocument& document,
                                                                const ITextPosition& begin, const ITextPosition& end,
                                                                IProgress* progress)
{
	const CEngineBusyScope busy(isBusy);
	const CEngineContextScope scope(context.get());
	// The heap is declared before the structure, so it is still there when the structure is
	// destroyed.
	CHeapManager heap;
	const CMemoryManagerSwitcher analysisHeap(&heap);
	const auto structure = analyzeRange(document, begin, end, progress);
	const CPtr<CLexicalGLDImpl> graph = buildGraph(*structure, structure->GetBegin(), structure->GetEnd());
	if (isLogOpenedInViewer)
		showResults(*structure, {&graph, 1}, u"Result");
	// This must come last, after the graph and the log have read the structure. The nodes and arcs
	// then go with the heap instead of being released by the structure.
	structure->LeaveNodesAndArcsToHeap();
	return graph;
}

// Where nothing but a blank can be read.
static const CLexicalSegment* findOnlyBlank(const CLexicalStructure& structure, int position)
{
	const auto& segments = structure.GetOutgoing(position);
	// If a second segment begins here, even beside a blank, the place has another reading and is
	// not skipped.
	return segments.size() == 1 && SpacingSegmentKinds.Contains(segments[0]->Kind) ? segments[0] : nullptr;
}

CArray<CLexicalAnalysisEngine::CResult> CLexicalAnalysisEngine::AnalyzeToResults(const ITextDocument& document,
                                                                                 const ITextPosition& begin,
                                                                                 const ITextPosition& end,
                                                                                 IProgress* progress)
{
	const CEngineBusyScope busy(isBusy);
	const CEngineContextScope scope(context.get());
	CHeapManager heap;
	const CMemoryManagerSwitcher analysisHeap(&heap);
	const auto structure = analyzeRange(document, begin, end, progress);
	CArray<CPtr<CLexicalGLDImpl>> graphs;
	// With common nodes at 0, 5, 6 and 11, and only a blank from 5 to 6, the graphs cover 0 to 5
	// and 6 to 11. Each round has to move the position forward, or the loop would not end.
	for (int position = structure->GetBegin(); position < structure->GetEnd();) {
		if (const CLexicalSegment* blank = findOnlyBlank(*structure, position)) {
			position = blank->End;
			continue;
		}
		const int next = structure->FindNextCommonNode(position);
		graphs.push_back(buildGraph(*structure, position, next));
		position = next;
	}
	if (isLogOpenedInViewer)
		showResults(*structure, graphs, u"Result#%0");
	structure->LeaveNodesAndArcsToHeap();
	// The returned array outlives the heap of the analysis, so it is made in default memory.
	const CMemoryManagerSwitcher defaultManager;
	return {graphs.begin(), graphs.end()};
}
