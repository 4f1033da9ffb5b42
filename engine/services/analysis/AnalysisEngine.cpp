#include "services/analysis/AnalysisEngine.h"

#include "base/Guid.h"
#include "base/ObjectRegistry.h"
#include "context/DictionaryFiles.h"
#include "context/PageContext.h"
#include "context/TranslationDebugAttribute.h"
#include "lexical/models/TopicImpl.h"
#include "semantics/analysis/LeftContext.h"
#include "services/analysis/FragmentAnalysis.h"
#include "services/lexical/TextDocumentSplitter.h"

using namespace SembraEngine;
using namespace Text;

static const CClassRegistration<CAnalysisEngine> registration(u"AnalysisEngine");

// --- Setting up

CUnicodeString CAnalysisEngine::GetDictionariesFolder() const { return ::GetDictionariesFolder(); }
void CAnalysisEngine::SetDictionariesFolder(std::u16string_view folder) { ::SetDictionariesFolder(folder); }

void CAnalysisEngine::Initialize(std::uint16_t language, const CPtr<ISegmentationRules>& newSegmentationRules,
                                 std::u16string_view newSettingsFile, std::u16string_view userDictionary,
                                 std::u16string_view newUserFrequencyStatistics)
{
	const CMemoryManagerSwitcher defaultManager;
	const CEngineContextScope scope(context);
	sourceLanguage = 0;
	context.ResetSettings();
	Verify(language != 0, "an engine has a source language");
	const CSemanticDictionaryPtr dictionary = GetDictionaryWithUserDictionary(language, userDictionary);
	segmentationRules = newSegmentationRules;
	settingsFile = newSettingsFile;
	userFrequencyStatistics = newUserFrequencyStatistics;
	setLanguages(language, language);
	context.PageContext().AreTopicsOn = true;
	context.PageContext().IsSecondPassOn = true;
	sourceLanguage = language;
}

// All of it or nothing.
void CAnalysisEngine::setLanguages(std::uint16_t source, std::uint16_t target)
{
	try {
		context.SetLanguages(source, target);
		if (!userFrequencyStatistics.empty())
			context.SetUserFrequencyStatistics(source, userFrequencyStatistics);
	} catch (...) {
		context.ResetLanguages();
		throw;
	}
}

CArray<CPtr<ITopic>> CAnalysisEngine::GetAvailableTopics() const
{
	const auto dictionaryOf = [](const CEngineLanguageSlot& slot) {
		return slot.Dictionary ? &slot.Dictionary.Get() : nullptr;
	};
	return CollectAvailableTopics(dictionaryOf(context.Source()), dictionaryOf(context.Target()));
}

void CAnalysisEngine::SetSelectedTopics(std::span<const CPtr<ITopic>> topics)
{
	CArray<std::uint16_t> selected;
	for (const CPtr<ITopic>& topic : topics) {
		Verify(static_cast<bool>(topic), "one of the selected topics is missing");
		selected.push_back(topic->GetId());
	}
	selectedTopics = std::move(selected);
}

// --- Requests

static CAnalysisResults toItems(CArray<SentenceResult>& results)
{
	CAnalysisResults items;
	items.reserve(results.size());
	for (SentenceResult& result : results)
		items.push_back(std::move(result));
	return items;
}

static CPtr<ITranslationDebugAttribute> createActId()
{
	return CTranslationDebugAttribute::InitStringAttribute(u"OneAnalysisActGUID", CreateGuidText());
}

CAnalysisResults CAnalysisEngine::Analyze(const ITextDocument& document, const ITextPosition& begin,
                                          const ITextPosition& end, const AnalysisParameters& parameters,
                                          IProgress* progress)
{
	const CMemoryManagerSwitcher defaultManager;
	context.Statistics.IsOn = false;
	CArray<SentenceResult> results = AnalyzeTextRange({document, begin, end}, parameters, TAttributes::None, progress);
	return toItems(results);
}

CAnalysisResults CAnalysisEngine::AnalyzeWithDebugAttributes(const ITextDocument& document, const ITextPosition& begin,
                                                             const ITextPosition& end,
                                                             const AnalysisParameters& parameters,
                                                             CArray<CDebugAttributes>& attributes, IProgress* progress)
{
	const CMemoryManagerSwitcher defaultManager;
	context.Statistics.IsOn = true;
	CArray<SentenceResult> results =
		AnalyzeTextRange({document, begin, end}, parameters, TAttributes::OfEachSentence, progress);
	const CPtr<ITranslationDebugAttribute> actId = createActId();
	attributes.clear();
	for (SentenceResult& result : results) {
		result.DebugAttributes.push_back(actId);
		attributes.push_back(std::move(result.DebugAttributes));
	}
	return toItems(results);
}

static bool isCorrectlyAnalysed(const ISemanticSentence& sentence)
{
	for (int i = 0; i < sentence.GetStructuresCount(); ++i) {
		if (!sentence.IsStructureCorrectlyAnalysed(i))
			return false;
	}
	return true;
}

CAnalysisResults CAnalysisEngine::AnalyzeWithStatistics(const ITextDocument& document, const ITextPosition& begin,
                                                        const ITextPosition& end, const AnalysisParameters& parameters,
                                                        CDebugAttributes& statistics, IProgress* progress)
{
	const CMemoryManagerSwitcher defaultManager;
	context.Statistics.IsOn = true;
	CArray<SentenceResult> results = AnalyzeTextRange({document, begin, end}, parameters, TAttributes::None, progress);
	CSentenceCounts counts = {.Sentences = static_cast<int>(results.size())};
	for (const SentenceResult& result : results) {
		counts.Incorrect += !isCorrectlyAnalysed(*result.Sentence);
		counts.Words += result.Sentence->GetLogCoordsCount() - 1; // they are the gaps around the words
	}

	context.CollectDebugAttributes(statistics);
	counts.AddTo(statistics);
	statistics.push_back(createActId());
	return toItems(results);
}

// --- The way through a text

CArray<SentenceResult> CAnalysisEngine::AnalyzeTextRange(const CTextRange& range, const AnalysisParameters& parameters,
                                                         TAttributes attributes, IProgress* host)
{
	Verify(GetLanguage() != 0, "the engine is not initialised");
	const auto& [document, begin, end] = range;
	Verify(&begin.GetDocument() == &document && &end.GetDocument() == &document, "places in another document");
	CArray<SentenceResult> results;
	const int length = begin.GetDistanceTo(end);
	if (length <= 0)
		return results;

	const CEngineContextScope scope(context);
	startRequest(parameters, isLogOpenedInViewer);
	const DebugLogCloseScope debugLog(context);
	context.OpenDebugLog();

	CAnalysisProgressCallbackWrapper progress(host, &document);
	const CAnalysisRequest request = {.Parameters = parameters,
	                                  .AreAttributesCollected = attributes == TAttributes::OfEachSentence,
	                                  .Stages = stages,
	                                  .Progress = progress};
	CArray<CPtr<ITextPosition>> borders = CTextDocumentCutter().FindCuts(begin, end);
	borders.insert(borders.begin(), begin.Clone());
	borders.push_back(end.Clone());
	for (std::size_t i = 1; i < borders.size(); ++i) {
		const ITextPosition& fragmentBegin = *borders[i - 1];
		const ITextPosition& fragmentEnd = *borders[i];
		const CProgressShare share = {.Begin = static_cast<double>(begin.GetDistanceTo(fragmentBegin)) / length,
		                              .End = static_cast<double>(begin.GetDistanceTo(fragmentEnd)) / length};
		startPage(i == 1);
		CArray<SentenceResult> fragmentResults;
		{
			const CFragmentLexicalAnalysis words(fragmentBegin, fragmentEnd, GetLanguage(), progress, parameters,
			                                     segmentationRules);
			AnalyzeFragment(request, words.Results(), share, fragmentResults);
		}
		for (SentenceResult& result : fragmentResults) {
			if (result.BeginOffset <= document.GetLength())
				result.BeginPosition = document.GetPosition(result.BeginOffset);
			results.push_back(std::move(result));
		}
		forgetSentences();
		if (progress.IsCancelled() || !progress.ReportProgressFraction(share.End))
			break;
	}
	return results;
}

void CAnalysisEngine::startRequest(const AnalysisParameters& parameters, bool showLogInViewer)
{
	setTargetLanguage(parameters);
	forgetSentences(); // a request that failed leaves some
	context.AreParadigmLevelsKept = parameters.KeepAllLexicalVariants;
	context.Profile.SetRequestedMode(parameters.AnalysisMode);
	context.LoadSettings(settingsFile, showLogInViewer);
}

void CAnalysisEngine::setTargetLanguage(const AnalysisParameters& parameters)
{
	if (context.Source().Language == 0) // a request blob has let go of them, or memory ran out while they changed
		setLanguages(sourceLanguage, sourceLanguage);
	const std::uint16_t target = parameters.TargetLanguage != 0 ? parameters.TargetLanguage : sourceLanguage;
	if (!parameters.Translate || target == context.Target().Language)
		return;
	const CSemanticDictionaryPtr keptLoaded = context.Source().Dictionary;
	try {
		setLanguages(sourceLanguage, target);
	} catch (...) {
		setLanguages(sourceLanguage, sourceLanguage); // the engine still has its topics
		throw;
	}
}

// Each fragment is a page of its own, which knows what the text was about so far.
void CAnalysisEngine::startPage(bool isFirst)
{
	CPageContext& page = context.PageContext();
	if (isFirst)
		page.Initialize(context.Options, context.Source().Dictionary.Get(), nullptr, selectedTopics);
	else
		page.CopyWeightsFrom(page);
	page.IsCollecting = true;
}

// A pronoun finds its noun in the left context, so nobody asks where the sentences that have left it were exported.
void CAnalysisEngine::forgetSentences()
{
	context.LeftContext().ClearEntries();
	stages.ForgetExportedSentences();
}
