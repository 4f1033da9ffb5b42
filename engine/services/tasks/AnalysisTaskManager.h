#pragma once

#include "sembra/AnalysisTasks.h"
#include "services/tasks/AnalysisResultsIteratorImpl.h"
#include "services/tasks/TaskBlobs.h"

// Sentences go to the file of the results as soon as all before them are there. So each is stored once, and only those
// that have overtaken others wait in memory.
class CAnalysisTaskManager : public SembraEngine::IAnalysisTaskManager {
public:
	// Without a range, for the whole document. The language is that of its text.
	CAnalysisTaskManager(std::uint16_t language, const CPtr<Text::ITextDocument>& document,
	                     const SembraEngine::AnalysisParameters& parameters, int fragmentSize, int subtaskTotal,
	                     const Text::ITextRange* range);

	CPtr<CMemoryBlob> GetTaskData() const override { return taskData; }
	bool GetTasks(CArray<CPtr<CMemoryBlob>>& blobs) override;
	void SetTaskFailed(const CPtr<CMemoryBlob>& task) override;
	void AddTaskResult(const CPtr<CMemoryBlob>& result) override;
	CPtr<SembraEngine::IAnalysisResultsIterator> GetResults() const override;
	CPtr<Text::ITextRange> GetTaskRange(const CPtr<CMemoryBlob>& task) const override;

private:
	enum class TState {
		New,
		TasksHandedOut,
		Finished,
		Broken // sentences were accepted, and could not be kept
	};
	// A subtask, or a fragment that is analysed whole.
	struct CPiece {
		CAnalysisTaskInfo Info;
		std::optional<CTaskResultItems> Sentences = {}; // once it has reported
	};
	struct CFragment {
		CAnalysisTaskInfo Task;
		bool HasReported = false;                           // with its sentences or its subtasks
		CArray<CPiece> Pieces = {};                         // by their starts
		CArray<CPtr<CMemoryBlob>> PendingSubtaskBlobs = {}; // not handed out yet
		int ExpectedSubtasks = 0;                           // that have not reported yet

		bool IsComplete() const { return HasReported && ExpectedSubtasks == 0; }
	};

	const CGuid jobId = CreateGuid();
	TState state = TState::New;
	const std::uint16_t language;
	const CPtr<Text::ITextDocument> document;
	CPtr<CMemoryBlob> taskData;
	CArray<CFragment> fragments;
	std::size_t storedFragments = 0; // so many are among the results
	const CPtr<SembraEngine::CAnalysisResultsIteratorImpl> results =
		MakeObject<SembraEngine::CAnalysisResultsIteratorImpl>();

	void buildTasks(const Text::ITextPosition& begin, const Text::ITextPosition& end, int fragmentSize,
	                int subtaskTotal);
	CFragment& getFragmentOf(const CAnalysisTaskInfo& info);
	CFragment& getFragmentThatReports(const CAnalysisTaskInfo& info);
	void recordSubtasks(const CAnalysisTaskInfo& info, CArchive& table);
	void recordSentences(const CAnalysisTaskInfo& info, CTaskResultItems sentences);
	void recordSubtaskSentences(const CAnalysisTaskInfo& info, CTaskResultItems sentences);
	void storeCompleteFragments();
};
