#pragma once

#include "sembra/AnalysisTasks.h"
#include "services/analysis/AnalysisEnginePrivate.h"
#include "services/tasks/TaskBlobs.h"

class CAnalysisTaskProcessor : public SembraEngine::IAnalysisTaskProcessor {
public:
	CAnalysisTaskProcessor(CPtr<IAnalysisEnginePrivate> engine, const CPtr<CMemoryBlob>& taskData)
		: engine(std::move(engine)), job(ReadTaskDataBlob(taskData))
	{
	}

	CPtr<CMemoryBlob> ProcessTask(const CPtr<CMemoryBlob>& task,
	                              SembraEngine::IEngineProgressCallback* progress) override;

private:
	const CPtr<IAnalysisEnginePrivate> engine;
	const CTaskData job;

	CPtr<CMemoryBlob> runTask(const CPtr<CMemoryBlob>& task, CAnalysisProgressCallbackWrapper& progress) const;
	CPtr<CMemoryBlob> WriteFragmentResult(const CAnalysisTaskInfo& task, const Text::ITextRange& range,
	                                      CAnalysisProgressCallbackWrapper& progress) const;
	CPtr<CMemoryBlob> splitFragment(const CAnalysisTaskInfo& task, const Text::ITextRange& range) const;
};

// Runs a subtask, whose descriptor has been read from the archive.
CPtr<CMemoryBlob> WriteSubtaskResult(IAnalysisEnginePrivate& engine, const SembraEngine::AnalysisParameters& parameters,
                                     const CAnalysisTaskInfo& subtask, CArchive& payload,
                                     CAnalysisProgressCallbackWrapper& progress);
