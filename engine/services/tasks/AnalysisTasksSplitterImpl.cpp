#include "services/tasks/AnalysisTasksSplitterImpl.h"

#include "services/tasks/AnalysisParametersArchive.h"
#include "services/tasks/TaskBlobs.h"

using namespace SembraEngine;

static constexpr int MoreThanAnyDocumentHas = 0x3FFF'FFFF;

CAnalysisTasksSplitterImpl::CAnalysisTasksSplitterImpl(IAnalysisEngine& engine,
                                                       const CPtr<Text::ITextDocument>& document,
                                                       const AnalysisParameters& parameters,
                                                       const CPtr<Text::ITextRange>& range)
	: taskManager(
		  engine.CreateTaskManager(document, parameters, MoreThanAnyDocumentHas, MoreThanAnyDocumentHas, range)),
	  document(document),
	  parameters(parameters)
{
	const CPtr<IAnalysisTaskProcessor> processor = engine.CreateTaskProcessor(taskManager->GetTaskData());
	CArray<CPtr<CMemoryBlob>> fragments;
	taskManager->GetTasks(fragments);
	for (const CPtr<CMemoryBlob>& fragment : fragments)
		taskManager->AddTaskResult(processor->ProcessTask(fragment));
}

bool CAnalysisTasksSplitterImpl::GetTasks(CArray<CPtr<CMemoryBlob>>& tasks)
{
	const CMemoryManagerSwitcher defaultManager;
	const bool isUnfinished = taskManager->GetTasks(tasks);
	for (CPtr<CMemoryBlob>& task : tasks) {
		task = WriteBlob([&](CArchive& archive) {
			SerializeAnalysisParameters(archive, parameters);
			WriteBytesOfBlob(archive, *task);
		});
	}
	return isUnfinished;
}

void CAnalysisTasksSplitterImpl::GetResults(CAnalysisResults& results)
{
	const CPtr<IAnalysisResultsIterator> iterator = taskManager->GetResults();
	for (iterator->Reset(); !iterator->IsAtEnd();) {
		AnalysisResultItem result;
		int offset = 0;
		iterator->GetNextEditable(result.Sentence, offset);
		if (offset <= document->GetLength())
			result.BeginPosition = document->GetPosition(offset);
		results.push_back(std::move(result));
	}
}
