// Both ends of requests that carry all they need: the engine that makes them, and the one that answers.

#include "services/analysis/AnalysisEngine.h"
#include "services/tasks/Blobs.h"

#include "services/tasks/AnalysisResultsIteratorImpl.h"
#include "services/tasks/AnalysisSplitterImpl.h"
#include "services/tasks/RequestDictionary.h"
#include "services/tasks/RequestOptions.h"

using namespace SembraEngine;

CPtr<IAnalysisSplitter> CAnalysisEngine::CreateSplitter(const CPtr<Text::ITextDocument>& document,
                                                        const AnalysisParameters& parameters,
                                                        const CPtr<Text::ITextRange>& range)
{
	const CMemoryManagerSwitcher defaultManager;
	Verify(GetLanguage() != 0, "the engine is not initialised");
	return MakeObject<CAnalysisSplitterImpl>(
		CSharedRequest{sourceLanguage, parameters, segmentationRules, document, frame.SelectedTopics},
		CRequestFileNames{frame.SettingsFile, ISenseStore::Instance().GetUserDictionaryPath(sourceLanguage),
	                      frame.UserFrequencyStatistics},
		range);
}

// Gives the engine the topics of a request. At its end, on every way out, the engine has its own again and lets go of
// the request's files. If it could not be initialised for the request, it keeps its own language, too.
class CAnalysisEngine::CRequestScope {
public:
	CRequestScope(CAnalysisEngine& engine, CArray<std::uint16_t> topics)
		: engine(engine),
		  ownTopics(std::exchange(engine.frame.SelectedTopics, std::move(topics))),
		  ownLanguage(std::exchange(engine.sourceLanguage, 0)),
		  ownSegmentationRules(engine.segmentationRules)
	{
	}
	~CRequestScope()
	{
		if (engine.sourceLanguage == 0) {
			engine.sourceLanguage = ownLanguage;
			engine.segmentationRules = ownSegmentationRules;
		}
		engine.context.ResetSettings();
		engine.frame.SettingsFile.clear();
		engine.frame.UserFrequencyStatistics.clear();
		engine.frame.SelectedTopics = std::move(ownTopics);
	}
	CRequestScope(const CRequestScope&) = delete;
	CRequestScope& operator=(const CRequestScope&) = delete;

private:
	CAnalysisEngine& engine;
	CArray<std::uint16_t> ownTopics;
	const std::uint16_t ownLanguage;
	const CPtr<ISegmentationRules> ownSegmentationRules;
};

static CPtr<CMemoryBlob> writeResultsArchive(const CAnalysisResults& results)
{
	const auto iterator = MakeObject<CAnalysisResultsIteratorImpl>();
	for (const AnalysisResultItem& result : results)
		iterator->AppendResult(result);
	iterator->RewindForReading();

	return WriteBlob([&](CArchive& archive) { iterator->Serialize(archive); });
}

CPtr<CMemoryBlob> CAnalysisEngine::AnalyzeToBlob(CPtr<CMemoryBlob> sharedBlob, CPtr<CMemoryBlob> chunkBlob,
                                                 IProgress* host)
{
	const CMemoryManagerSwitcher defaultManager;
	const CEngineBusyScope busy(frame.IsBusy);
	const CEngineContextScope scope(context);
	CReceivedRequest request = ReadAnalysisRequestBlobs(sharedBlob, chunkBlob);
	const std::unique_ptr<CTemporaryFile> settings = WriteRequestOptions(request.OptionText);

	std::optional<CRequestDictionary> dictionary; // outlives the engine's own reference
	const CRequestScope requestScope(*this, std::move(request.SelectedTopics));
	context.ResetSettings(); // the engine may hold the language with another user dictionary
	dictionary.emplace(request.Language, std::move(request.UserDictionary));
	setUp(request.Language, request.SegmentationRules, GetNameIfAny(settings), dictionary->UserDictionaryPath(),
	      GetNameIfAny(request.UserStatistics));
	CAnalysisProgressCallbackWrapper progress(host, request.Document.Get());
	return writeResultsArchive(analyzeWithoutStatistics({*request.Document, *request.Begin, *request.End},
	                                                    request.Parameters, TPurpose::Results, progress));
}
