// What an analysis engine does for jobs of tasks.

#include "services/analysis/AnalysisEngine.h"

#include "context/PageContext.h"
#include "services/analysis/FragmentAnalysis.h"
#include "services/tasks/AnalysisParametersArchive.h"
#include "services/tasks/AnalysisTaskManager.h"
#include "services/tasks/AnalysisTaskProcessor.h"
#include "services/tasks/AnalysisTasksSplitterImpl.h"
#include "services/tasks/SubtaskBlobs.h"

using namespace SembraEngine;
using namespace Text;

// This splitter gets the engine itself, while the task manager below is given only the number of
// its language.
CPtr<IAnalysisTasksSplitter> CAnalysisEngine::CreateTasksSplitter(const CPtr<ITextDocument>& document,
                                                                  const AnalysisParameters& parameters,
                                                                  const CPtr<ITextRange>& range)
{
	const CMemoryManagerSwitcher defaultManager;
	return MakeObject<CAnalysisTasksSplitterImpl>(*this, document, parameters, range);
}

CPtr<IAnalysisTaskManager> CAnalysisEngine::CreateTaskManager(const CPtr<ITextDocument>& document,
                                                              const AnalysisParameters& parameters, int fragmentSize,
                                                              int subtaskTotal, const CPtr<ITextRange>& range)
{
	const CMemoryManagerSwitcher defaultManager;
	Verify(GetLanguage() != 0, "the engine is not initialised");
	return MakeObject<CAnalysisTaskManager>(sourceLanguage, document, parameters, fragmentSize, subtaskTotal,
	                                        range.Get());
}

CPtr<IAnalysisTaskProcessor> CAnalysisEngine::CreateTaskProcessor(const CPtr<CMemoryBlob>& taskData)
{
	const CMemoryManagerSwitcher defaultManager;
	return MakeObject<CAnalysisTaskProcessor>(this, taskData);
}

// The blob is both request and answer. Its archive holds the parameters, then the description of
// the subtask, then the data that WriteSubtaskResult goes on to read, so the order of these steps
// is fixed. The answer is assigned last: if a step throws, the caller still has the request.
void CAnalysisEngine::ProcessRequestBlob(CPtr<CMemoryBlob>& blob)
{
	const CMemoryManagerSwitcher defaultManager;
	CBlobReader request(blob);
	AnalysisParameters parameters;
	SerializeAnalysisParameters(request.Archive(), parameters);
	const CAnalysisTaskInfo subtask = CAnalysisTaskInfo::Read(request.Archive());
	CAnalysisProgressCallbackWrapper noHost;
	blob = WriteSubtaskResult(*this, parameters, subtask, request.Archive(), noHost);
}

// --- The two halves of an analysis

void CAnalysisEngine::PrepareStagedRequest(const AnalysisParameters& parameters, bool showLogInViewer)
{
	// Both halves begin here. Statistics are switched off before startRequest, so the request
	// already starts without them.
	Verify(GetLanguage() != 0, "the engine is not initialised");
	context.Statistics.IsOn = false;
	startRequest(parameters, showLogInViewer);
}

// The first half finds the words of a range and hands them to the receiver. It goes no further
// with the sentences.
void CAnalysisEngine::RunLexicalStage(const ITextDocument& document, const ITextPosition& begin,
                                      const ITextPosition& end, const AnalysisParameters& parameters,
                                      ILexicalStageReceiver& receiver)
{
	const CMemoryManagerSwitcher defaultManager;
	const CEngineBusyScope busy(frame.IsBusy);
	const CEngineContextScope scope(context);
	PrepareStagedRequest(parameters, frame.IsLogOpenedInViewer);
	// Made before the log is opened, so that the log is closed on every way out, also when the
	// analysis throws.
	const DebugLogCloseScope debugLog(context);
	context.OpenDebugLog();

	frame.StartPage(nullptr);
	CAnalysisProgressCallbackWrapper progress(nullptr, &document);
	const CFragmentLexicalAnalysis words(begin, end, GetLanguage(), progress, parameters, segmentationRules);
	// The page goes to the receiver along with the words, so they have to be shown to it first.
	ShowWordsToPage(words.Results());
	receiver.WriteFragmentSubtasks(words.Results(), context.PageContext());
}

// The second half takes the words of one subtask from an archive instead of a document, analyses
// the sentences and writes them to results.
void CAnalysisEngine::RunSyntacticAndSemanticStages(const AnalysisParameters& parameters, int textOffset,
                                                    CArchive& words, CArchive& results,
                                                    CAnalysisProgressCallbackWrapper& progress)
{
	const CMemoryManagerSwitcher defaultManager;
	const CEngineBusyScope busy(frame.IsBusy);
	const CEngineContextScope scope(context);
	PrepareStagedRequest(parameters, false); // before the page is read: a change of languages would clear it

	CPageContext& page = context.PageContext();
	page.IsCollecting = false; // some sentences are no page, and get no second look
	// The callback fills both the fragment and the page of this engine from the archive, which
	// must happen before AnalyzeSentences uses them.
	const CFragmentLexicalAnalysis subtask(
		progress, [&](CFragmentLexicalResults& fragment) { ReadSubtaskPayload(words, textOffset, fragment, page); });
	CArray<SentenceResult> sentences;
	AnalyzeSentences({.Parameters = parameters,
	                  .AreAttributesCollected = false,
	                  .AreTranslationsKept = false,
	                  .Stages = stages,
	                  .Progress = progress},
	                 subtask.Results(), sentences);
	// The results are in a local array by now, so they can still be moved into the items below.
	forgetSentences();

	CTaskResultItems items;
	items.reserve(sentences.size());
	for (SentenceResult& result : sentences)
		items.push_back({std::move(result.Sentence), result.BeginOffset, std::move(result.Translation)});
	WriteTaskResultItems(results, items);
}
