#pragma once

#include "sembra/AnalysisTasks.h"

// A job of a single fragment, which is split at once into as many subtasks as it can give.
class CAnalysisTasksSplitterImpl : public SembraEngine::IAnalysisTasksSplitter {
public:
	CAnalysisTasksSplitterImpl(SembraEngine::IAnalysisEngine& engine, const CPtr<Text::ITextDocument>& document,
	                           const SembraEngine::AnalysisParameters& parameters, const CPtr<Text::ITextRange>& range);

	bool GetTasks(CArray<CPtr<CMemoryBlob>>& tasks) override;
	void AddTaskResult(const CPtr<CMemoryBlob>& result) override { taskManager->AddTaskResult(result); }
	void GetResults(SembraEngine::CAnalysisResults& results) override;

private:
	const CPtr<SembraEngine::IAnalysisTaskManager> taskManager;
	const CPtr<Text::ITextDocument> document;
	SembraEngine::AnalysisParameters parameters;
};
