/*
 * Runs analysis requests over ranges of a text document. Each analysing call marks the engine as
 * busy, switches statistics on or off and names its purpose, and all of them meet in
 * AnalyzeTextRange. That method cuts the range into fragments, analyses the words of each, passes
 * them on to the sentence stages and joins the results in text order. The context is shared by all
 * requests, so each one first sets its target language and starts the frame anew, and at the end
 * forgets its sentences. Initialize has to succeed before any of this.
 */
#include "services/analysis/AnalysisEngine.h"

#include "base/Guid.h"
#include "base/ObjectRegistry.h"
#include "context/DictionaryFiles.h"
#include "context/PageContext.h"
#include "context/TranslationDebugAttribute.h"
#include "semantics/analysis/LeftContext.h"
#include "services/analysis/FragmentAnalysis.h"
#include "services/lexical/TextDocumentSplitter.h"

using namespace SembraEngine;
using namespace Text;

// Constructed during static initialisation, which enters the class in the registry under this
// name.
static const CClassRegistration<CAnalysisEngine> registration(u"AnalysisEngine");

// --- Setting up

CUnicodeString CAnalysisEngine::GetDictionariesFolder() const { return ::GetDictionariesFolder(); }
// The leading :: reaches the global function; without it the method would call itself. The engine
// keeps no folder of its own.
void CAnalysisEngine::SetDictionariesFolder(std::u16string_view folder) { ::SetDictionariesFolder(folder); }

void CAnalysisEngine::Initialize(std::uint16_t language, const CPtr<ISegmentationRules>& newSegmentationRules,
                                 std::u16string_view newSettingsFile, std::u16string_view userDictionary,
                                 std::u16string_view newUserFrequencyStatistics)
{
	const CEngineBusyScope busy(frame.IsBusy);
	setUp(language, newSegmentationRules, newSettingsFile, userDictionary, newUserFrequencyStatistics);
}

void CAnalysisEngine::setUp(std::uint16_t language, const CPtr<ISegmentationRules>& newSegmentationRules,
                            std::u16string_view newSettingsFile, std::u16string_view userDictionary,
                            std::u16string_view newUserFrequencyStatistics)
{
	const CMemoryManagerSwitcher defaultManager;
	const CEngineContextScope scope(context);
	// Cleared first and assigned last, so if any step between them throws, the engine counts as
	// uninitialised and AnalyzeTextRange refuses to work.
	sourceLanguage = 0;
	context.ResetSettings();
	Verify(language != 0, "an engine has a source language");
	// The pointer is held but not read again: it keeps the dictionary, together with the user's,
	// loaded while the frame takes up the language.
	const CSemanticDictionaryPtr dictionary = GetDictionaryWithUserDictionary(language, userDictionary);
	segmentationRules = newSegmentationRules;
	frame.SettingsFile = newSettingsFile;
	frame.UserFrequencyStatistics = newUserFrequencyStatistics;
	// The source stands in as the target too, so no second dictionary is loaded until a request
	// asks for another language.
	frame.SetLanguages(language, language);
	context.LoadOptions(newSettingsFile); // each request reads them anew, but what is wrong with them is said here
	CSembraHeap().ReadLimits(context.Options);
	context.PageContext().AreTopicsOn = true;
	context.PageContext().IsSecondPassOn = true;
	sourceLanguage = language;
}

// --- Requests

static CAnalysisResults toItems(CArray<SentenceResult>& results)
{
	// Moves each result out and leaves the array with emptied elements, so callers take attributes
	// and counts from it beforehand.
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

CAnalysisResults CAnalysisEngine::analyzeWithoutStatistics(const CTextRange& range,
                                                           const AnalysisParameters& parameters, TPurpose purpose,
                                                           CAnalysisProgressCallbackWrapper& progress)
{
	const CMemoryManagerSwitcher defaultManager;
	// The switch stays in the context between requests, so it must be turned off here in case the
	// last request collected statistics.
	context.Statistics.IsOn = false;
	CArray<SentenceResult> results = AnalyzeTextRange(range, parameters, purpose, progress);
	return toItems(results);
}

CAnalysisResults CAnalysisEngine::Analyze(const ITextDocument& document, const ITextPosition& begin,
                                          const ITextPosition& end, const AnalysisParameters& parameters,
                                          IProgress* host)
{
	const CEngineBusyScope busy(frame.IsBusy);
	CAnalysisProgressCallbackWrapper progress(host, &document);
	return analyzeWithoutStatistics({document, begin, end}, parameters, TPurpose::Results, progress);
}

CAnalysisResults CAnalysisEngine::AnalyzeForJob(const ITextDocument& document, const ITextPosition& begin,
                                                const ITextPosition& end, const AnalysisParameters& parameters,
                                                CAnalysisProgressCallbackWrapper& progress)
{
	const CEngineBusyScope busy(frame.IsBusy);
	// The caller's progress wrapper is used as it is, and the purpose tells the stages not to keep
	// translations.
	return analyzeWithoutStatistics({document, begin, end}, parameters, TPurpose::JobResults, progress);
}

CAnalysisResults CAnalysisEngine::AnalyzeWithDebugAttributes(const ITextDocument& document, const ITextPosition& begin,
                                                             const ITextPosition& end,
                                                             const AnalysisParameters& parameters,
                                                             CArray<CDebugAttributes>& attributes, IProgress* host)
{
	const CMemoryManagerSwitcher defaultManager;
	const CEngineBusyScope busy(frame.IsBusy);
	CAnalysisProgressCallbackWrapper progress(host, &document);
	context.Statistics.IsOn = true;
	CArray<SentenceResult> results =
		AnalyzeTextRange({document, begin, end}, parameters, TPurpose::ResultsWithAttributes, progress);
	// Created once for the request, so every sentence carries the same identifier and can be
	// traced back to this call.
	const CPtr<ITranslationDebugAttribute> actId = createActId();
	attributes.clear();
	// Attributes are taken out before toItems moves the results away; the lists stand in the same
	// order as the sentences returned.
	for (SentenceResult& result : results) {
		result.DebugAttributes.push_back(actId);
		attributes.push_back(std::move(result.DebugAttributes));
	}
	return toItems(results);
}

// One badly analysed structure is enough to make the sentence incorrect, while a sentence without
// structures counts as correct.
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
                                                        CDebugAttributes& statistics, IProgress* host)
{
	const CMemoryManagerSwitcher defaultManager;
	const CEngineBusyScope busy(frame.IsBusy);
	CAnalysisProgressCallbackWrapper progress(host, &document);
	context.Statistics.IsOn = true;
	CArray<SentenceResult> results = AnalyzeTextRange({document, begin, end}, parameters, TPurpose::Results, progress);
	CSentenceCounts counts = {.Sentences = static_cast<int>(results.size())};
	for (const SentenceResult& result : results) {
		counts.Incorrect += !isCorrectlyAnalysed(*result.Sentence);
		// A sentence with 6 coordinates has 5 words.
		counts.Words += result.Sentence->GetLogCoordsCount() - 1; // they are the gaps around the words
	}

	context.CollectDebugAttributes(statistics);
	counts.AddTo(statistics);
	statistics.push_back(createActId());
	return toItems(results);
}

// --- The way through a text

CArray<SentenceResult> CAnalysisEngine::AnalyzeTextRange(const CTextRange& range, const AnalysisParameters& parameters,
                                                         TPurpose purpose, CAnalysisProgressCallbackWrapper& progress)
{
	Verify(GetLanguage() != 0, "the engine is not initialised");
	const auto& [document, begin, end] = range;
	// Addresses are compared, so positions in another document object are refused even if its text
	// is equal.
	Verify(&begin.GetDocument() == &document && &end.GetDocument() == &document, "places in another document");
	CArray<SentenceResult> results;
	const int length = begin.GetDistanceTo(end);
	// An empty or reversed range gives no sentences and leaves the state of the engine untouched,
	// since no request has been started yet. It also keeps the length from being 0 where the
	// shares divide by it.
	if (length <= 0)
		return results;

	const CEngineContextScope scope(context);
	startRequest(parameters, frame.IsLogOpenedInViewer);
	// Set up before the log is opened, so that the log is closed on every way out, including an
	// exception.
	const DebugLogCloseScope debugLog(context);
	context.OpenDebugLog();

	const CAnalysisRequest request = {.Parameters = parameters,
	                                  .AreAttributesCollected = purpose == TPurpose::ResultsWithAttributes,
	                                  .AreTranslationsKept = purpose != TPurpose::JobResults,
	                                  .Stages = stages,
	                                  .Progress = progress};
	const CFragmentLexicalStructureBuilder wordBuilder(GetLanguage(), progress, parameters, segmentationRules);
	// The cuts lie inside the range, so its two ends are added around them. For a range from 0 to
	// 1000 with cuts at 400 and 900, the borders are 0, 400, 900 and 1000, which makes three
	// fragments.
	CArray<CPtr<ITextPosition>> borders = CTextDocumentCutter().FindCuts(begin, end);
	borders.insert(borders.begin(), begin.Clone());
	borders.push_back(end.Clone());
	for (std::size_t i = 1; i < borders.size(); ++i) {
		const ITextPosition& fragmentBegin = *borders[i - 1];
		const ITextPosition& fragmentEnd = *borders[i];
		// In that example the second fragment covers the progress from 0.4 to 0.9.
		const CProgressShare share = {.Begin = static_cast<double>(begin.GetDistanceTo(fragmentBegin)) / length,
		                              .End = static_cast<double>(begin.GetDistanceTo(fragmentEnd)) / length};
		// Each fragment is a page of its own.
		frame.StartPage(i == 1 ? nullptr : &context.PageContext());
		CArray<SentenceResult> fragmentResults;
		{
			// The words live until the stages have read them and are freed at the end of this
			// block, before the next fragment; the results are declared outside to outlast them.
			const CFragmentLexicalAnalysis words(wordBuilder, fragmentBegin, fragmentEnd, progress);
			AnalyzeFragment(request, words.Results(), share, fragmentResults);
		}
		for (SentenceResult& result : fragmentResults) {
			// An offset equal to the length is still a place, the end of the text. Beyond it the
			// position stays unset, but the sentence is kept.
			if (result.BeginOffset <= document.GetLength())
				result.BeginPosition = document.GetPosition(result.BeginOffset);
			results.push_back(std::move(result));
		}
		// The next fragment may refer to the last sentences of this one.
		context.LeftContext().ForgetSentencesBefore(fragmentEnd.GetOffset());
		stages.ForgetExportedSentences();
		// Stops between fragments when the host cancels or declines to go on. The sentences found
		// so far are still returned.
		if (progress.IsCancelled() || !progress.ReportProgressFraction(share.End))
			break;
	}
	forgetSentences();
	return results;
}

void CAnalysisEngine::startRequest(const AnalysisParameters& parameters, bool showLogInViewer)
{
	setTargetLanguage(parameters);
	frame.StartRequest(parameters, showLogInViewer);
	stages.ForgetExportedSentences(); // a request that failed leaves some
}

void CAnalysisEngine::setTargetLanguage(const AnalysisParameters& parameters)
{
	if (context.Source().Language == 0) // a request blob has let go of them, or memory ran out while they changed
		frame.SetLanguages(sourceLanguage, sourceLanguage);
	// A target of 0 stands for the source language. A request that does not translate leaves the
	// current target as it is, which saves reloading dictionaries.
	const std::uint16_t target = parameters.TargetLanguage != 0 ? parameters.TargetLanguage : sourceLanguage;
	if (!parameters.Translate || target == context.Target().Language)
		return;
	// Changing the languages releases the dictionaries before any is loaded, so this reference
	// keeps the source one in memory meanwhile.
	const CSemanticDictionaryPtr keptLoaded = context.Source().Dictionary;
	try {
		frame.SetLanguages(sourceLanguage, target);
	} catch (...) {
		// The engine falls back to its source language alone and stays usable, while the caller
		// still gets the error.
		frame.SetLanguages(sourceLanguage, sourceLanguage); // the engine still has its topics
		throw;
	}
}

void CAnalysisEngine::forgetSentences()
{
	context.LeftContext().ClearEntries();
	stages.ForgetExportedSentences();
}
