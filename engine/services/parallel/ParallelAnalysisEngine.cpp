/*
 * Runs the analysis of a text together with its translation behind an interface that is created by
 * name. Initialize must come first: it fixes languages, parameters and the settings file, which
 * the later requests reuse. Both analysing calls set the statistics switch and then go through the
 * same private method, which prepares the context, opens the debug log and hands the two stretches
 * over. The data for translation memory are built on top of such a call, by mapping the sentences
 * that it found. The engine's context is shared by all requests, and each public step that works
 * with it marks the engine as busy.
 */
#include "sembra/ParallelAnalysisEngine.h"

#include "base/ObjectRegistry.h"
#include "context/DictionaryFiles.h"
#include "context/PageContext.h"
#include "services/analysis/RequestFrame.h"
#include "services/parallel/ParallelPairAnalysis.h"
#include "services/translation/TMAnalysisDataBuilder.h"

using namespace SembraEngine;

namespace {

class CParallelAnalysisEngine final : public IParallelAnalysisEngine {
public:
	CUnicodeString GetVersion() const override { return u"1.29.657.0"; }
	void Initialize(std::uint16_t sourceLanguage, std::uint16_t targetLanguage, const AnalysisParameters& newParameters,
	                std::u16string_view settingsFile, std::u16string_view sourceUserDictionary,
	                std::u16string_view targetUserDictionary) override;

	void SetOpenLogInViewer(bool isOn) override { frame.IsLogOpenedInViewer = isOn; }
	CArray<CPtr<ITopic>> GetAvailableTopics() const override { return frame.GetAvailableTopics(); }
	void SetSelectedTopics(std::span<const CPtr<ITopic>> topics) override { frame.SelectTopics(topics); }

	CPairResults AnalyzePair(const CTextStretch& source, const CTextStretch& target,
	                         IEngineProgressCallback* progress) override
	{
		const CMemoryManagerSwitcher defaultManager;
		const CEngineBusyScope busy(frame.IsBusy);
		// The switch lives in the context and outlasts a request, so it is set each time;
		// otherwise a call after one with statistics would go on collecting them.
		context.Statistics.IsOn = false;
		return analyzePair(source, target, progress);
	}
	CPairResults AnalyzePairWithStatistics(const CTextStretch& source, const CTextStretch& target,
	                                       CDebugAttributes& statistics, IEngineProgressCallback* progress) override
	{
		const CMemoryManagerSwitcher defaultManager;
		const CEngineBusyScope busy(frame.IsBusy);
		// Emptied before the work starts, so a failed analysis doesn't leave the figures of an
		// earlier one.
		statistics.clear();
		context.Statistics.IsOn = true;
		CPairResults results = analyzePair(source, target, progress);
		// Must follow the analysis, whose figures it gathers, and still lies within the busy
		// scope.
		context.CollectDebugAttributes(statistics);
		return results;
	}

	CPtr<ITMAnalysisData> CreateTMAnalysisData(std::u16string_view source, std::u16string_view target) override;

private:
	CRequestFrame frame;
	CEngineContext& context = frame.Context;
	// Null unless the parameters ask for translation; analyzePair passes it on as a plain pointer
	// and the engine stays its owner.
	std::unique_ptr<CEngineContext> contextOfWayBack; // only for translations
	AnalysisParameters parameters;

	CPairResults analyzePair(const CTextStretch& source, const CTextStretch& target, IEngineProgressCallback* host);
};

// Built when the module is loaded, which makes the class known under this name though nothing else
// mentions it.
const CClassRegistration<CParallelAnalysisEngine> registration(u"IParallelAnalysisEngine");

void CParallelAnalysisEngine::Initialize(std::uint16_t sourceLanguage, std::uint16_t targetLanguage,
                                         const AnalysisParameters& newParameters, std::u16string_view settingsFile,
                                         std::u16string_view sourceUserDictionary,
                                         std::u16string_view targetUserDictionary)
{
	const CMemoryManagerSwitcher defaultManager;
	const CEngineBusyScope busy(frame.IsBusy);
	const CEngineContextScope scope(context);
	context.ResetSettings();
	// Initialize may be called again: without translation the second time, the context from the
	// first must not survive.
	contextOfWayBack.reset();
	// Both dictionaries are held until the method returns, thus also while the languages are being
	// set.
	const CSemanticDictionaryPtr source = GetDictionaryWithUserDictionary(sourceLanguage, sourceUserDictionary);
	const CSemanticDictionaryPtr target = GetDictionaryWithUserDictionary(targetLanguage, targetUserDictionary);
	frame.SetLanguages(sourceLanguage, targetLanguage);
	frame.SettingsFile = settingsFile;
	parameters = newParameters;
	// Changes the engine's own copy, not the caller's parameters. Any mode but the normal one is
	// kept as given.
	if (parameters.AnalysisMode == AM_Normal)
		parameters.AnalysisMode = AM_Parallel;
	context.PageContext().AreTopicsOn = true;
	context.PageContext().IsSecondPassOn = true;
	if (parameters.Translate) {
		auto wayBack = std::make_unique<CEngineContext>();
		const CEngineContextScope wayBackScope(*wayBack);
		// The languages are swapped: for a pair from A to B this context goes from B to A.
		wayBack->SetLanguages(targetLanguage, sourceLanguage);
		// Stored once it is complete, so a failure above leaves none. The move hands over the
		// pointer and the context stays where it is, so the scope over it remains valid to the end
		// of the block.
		contextOfWayBack = std::move(wayBack);
	}
}

auto CParallelAnalysisEngine::analyzePair(const CTextStretch& source, const CTextStretch& target,
                                          IEngineProgressCallback* host) -> CPairResults
{
	// Language 0 means that Initialize hasn't set the languages yet.
	Verify(context.Source().Language != 0, "the engine is not initialised");
	if (contextOfWayBack) {
		// The scope ends with this block, before the main context takes its turn; the settings are
		// thus loaded with the context they belong to as the current one.
		const CEngineContextScope wayBackScope(*contextOfWayBack);
		contextOfWayBack->LoadSettings(frame.SettingsFile);
	}
	const CEngineContextScope scope(context);
	frame.StartRequest(parameters, frame.IsLogOpenedInViewer);
	frame.StartPageWithTranslation();
	// Declared before the log is opened, so the log is closed even if the analysis throws, and
	// while the engine's context is still current.
	const DebugLogCloseScope debugLog(context);
	context.OpenDebugLog();
	return AnalyzeParallelPair(source, target,
	                           {.Parameters = parameters, .Host = host, .ContextOfWayBack = contextOfWayBack.get()});
}

CPtr<Text::ITextDocument> makeDocument(std::u16string_view text)
{
	const auto document = CreateObject<Text::ITextDocument>(u"Sembra.Text.TextDocument");
	document->ReplaceText(*document->GetBegin(), *document->GetEnd(), text);
	return document;
}

// Takes no busy scope itself: AnalyzePair has its own, which ends before the mapping starts.
CPtr<ITMAnalysisData> CParallelAnalysisEngine::CreateTMAnalysisData(std::u16string_view source,
                                                                    std::u16string_view target)
{
	const CMemoryManagerSwitcher defaultManager;
	// The stretches below refer to these documents, so both are kept in variables until the data
	// are built.
	const CPtr<Text::ITextDocument> sourceText = makeDocument(source), targetText = makeDocument(target);
	const CPairResults results = AnalyzePair({*sourceText, *sourceText->GetBegin(), *sourceText->GetEnd()},
	                                         {*targetText, *targetText->GetBegin(), *targetText->GetEnd()}, nullptr);
	const auto sentencesOf = [](const CAnalysisResults& items) {
		CArray<CPtr<const ISemanticSentence>> sentences;
		// One sentence for each item in the same order, so an index means the same in both lists.
		std::ranges::transform(items, std::back_inserter(sentences), &AnalysisResultItem::Sentence);
		return sentences;
	};
	const auto mapper = CreateObject<ISemanticSentenceMapper>(u"Sembra.Engine.SemanticSentenceMapper");
	// The languages are known to be set, since AnalyzePair would have failed otherwise.
	mapper->SetLanguages(context.Source().Language, context.Target().Language);
	mapper->Map(sentencesOf(results.Source), sentencesOf(results.Target));
	const auto data = MakeObject<CTMAnalysisDataImpl>();
	CTMAnalysisDataBuilder(*data).Build(results.Source, results.Target, *mapper);
	return data;
}

} // namespace
