#pragma once

#include "sembra/AnalysisEngine.h"
#include "sembra/AnalysisResults.h"

// The analysis of a document as a job of tasks that a host runs wherever it likes. All that travels are blobs: plain
// bytes, for engines with the same language, dictionary and settings. IAnalysisEngine makes the objects below; each
// serves one thread at a time.
namespace SembraEngine {

// Hands out the tasks of one job and takes their results back, in any order. It analyses nothing itself. A blob that it
// refuses changes nothing: its task may be run again, or be reported as failed.
class IAnalysisTaskManager : public virtual IObject {
public:
	// For IAnalysisEngine::CreateTaskManager.
	static constexpr int DefaultFragmentSize = -1;
	static constexpr int NoSubtasks = -1;

	// The document and the parameters, from which each worker makes its processor.
	virtual CPtr<CMemoryBlob> GetTaskData() const = 0;
	// Replaces the list by the tasks that have not been handed out yet; results may bring new ones. False once the job
	// is finished. True with an empty list means: wait for a result.
	virtual bool GetTasks(CArray<CPtr<CMemoryBlob>>& tasks) = 0;
	// Each task gets one of these two, once. The job goes on without the sentences of a failed one.
	virtual void SetTaskFailed(const CPtr<CMemoryBlob>& task) = 0;
	virtual void AddTaskResult(const CPtr<CMemoryBlob>& result) = 0;
	// Of the finished job, in the order of the document.
	virtual CPtr<IAnalysisResultsIterator> GetResults() const = 0;
	virtual CPtr<Text::ITextRange> GetTaskRange(const CPtr<CMemoryBlob>& task) const = 0;
};

// Runs tasks of one job with the engine that made it.
class IAnalysisTaskProcessor : public virtual IObject {
public:
	// Answers the result, and none if the host stops the task, which may then be run again. The host hears of positions
	// in the processor's own copy of the document.
	virtual CPtr<CMemoryBlob> ProcessTask(const CPtr<CMemoryBlob>& task,
	                                      IEngineProgressCallback* progress = nullptr) = 0;
};

// A job with a task for nearly each sentence, whose words were analysed when the job was made. Its tasks need no task
// data: IAnalysisEngine::ProcessRequestBlob runs them.
class IAnalysisTasksSplitter : public virtual IObject {
public:
	// As those of a task manager.
	virtual bool GetTasks(CArray<CPtr<CMemoryBlob>>& tasks) = 0;
	virtual void AddTaskResult(const CPtr<CMemoryBlob>& result) = 0;
	// Adds the sentences of the finished job to the list. They have no translations.
	virtual void GetResults(CAnalysisResults& results) = 0;
};

} // namespace SembraEngine
