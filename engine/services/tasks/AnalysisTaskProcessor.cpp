#include "services/tasks/AnalysisTaskProcessor.h"

#include "services/analysis/FragmentAnalysis.h"
#include "services/tasks/SubtaskBlobs.h"

using namespace SembraEngine;
using namespace Text;

CPtr<CMemoryBlob> CAnalysisTaskProcessor::ProcessTask(const CPtr<CMemoryBlob>& task, IEngineProgressCallback* host)
{
	const CMemoryManagerSwitcher defaultManager;
	CAnalysisProgressCallbackWrapper progress(host, job.Document.Get());
	const CPtr<CMemoryBlob> result = runTask(task, progress);
	return progress.IsCancelled() ? nullptr : result; // the job would take a part for the whole
}

CPtr<CMemoryBlob> CAnalysisTaskProcessor::runTask(const CPtr<CMemoryBlob>& task,
                                                  CAnalysisProgressCallbackWrapper& progress) const
{
	CBlobReader reader(task);
	const CAnalysisTaskInfo info = CAnalysisTaskInfo::ReadOfJob(reader.Archive(), job.JobId);
	const CPtr<ITextRange> range = info.GetRangeIn(*job.Document);
	if (info.Kind == ATK_FragmentTask)
		return info.SplitCount < 2 ? WriteFragmentResult(info, *range, progress) : splitFragment(info, *range);
	return WriteSubtaskResult(*engine, job.Parameters, info, reader.Archive(), progress);
}

CPtr<CMemoryBlob> CAnalysisTaskProcessor::WriteFragmentResult(const CAnalysisTaskInfo& task, const ITextRange& range,
                                                              CAnalysisProgressCallbackWrapper& progress) const
{
	CTaskResultItems items;
	for (AnalysisResultItem& result :
	     engine->AnalyzeForJob(*job.Document, *range.GetBegin(), *range.GetEnd(), job.Parameters, progress)) {
		Verify(static_cast<bool>(result.BeginPosition), "a result without a place in its document");
		items.push_back({std::move(result.Sentence), result.BeginPosition->GetOffset(), std::move(result.Translation)});
	}
	return WriteBlob([&](CArchive& archive) {
		task.WriteAs(ATK_FragmentResult, archive);
		WriteTaskResultItems(archive, items);
	});
}

CPtr<CMemoryBlob> WriteSubtaskResult(IAnalysisEnginePrivate& engine, const AnalysisParameters& parameters,
                                     const CAnalysisTaskInfo& subtask, CArchive& payload,
                                     CAnalysisProgressCallbackWrapper& progress)
{
	Verify(subtask.Kind == ATK_Subtask, "this blob is no task that can be run here");
	return WriteBlob([&](CArchive& archive) {
		subtask.WriteAs(ATK_SubtaskResult, archive);
		engine.RunSyntacticAndSemanticStages(parameters, subtask.Start, payload, archive, progress);
	});
}

// --- Fragments that are split

namespace {

class CSubtaskWriter final : public ILexicalStageReceiver {
public:
	CSubtaskWriter(const CAnalysisTaskInfo& task, CArchive& archive) : task(task), archive(archive) {}

	void WriteFragmentSubtasks(const CFragmentLexicalResults& fragment, CPageContext& page) override
	{
		const CArray<int> borders = FindSentenceBorders(*fragment.LexicalGraph);
		const int targetSize = DivideToNearest(borders.back() - borders.front(), task.SplitCount);
		WriteSubtaskTable(task, fragment, page, SplitSentenceRange(borders, targetSize), archive);
	}

private:
	const CAnalysisTaskInfo& task;
	CArchive& archive;
};

} // namespace

CPtr<CMemoryBlob> CAnalysisTaskProcessor::splitFragment(const CAnalysisTaskInfo& task, const ITextRange& range) const
{
	return WriteBlob([&](CArchive& archive) {
		task.WriteAs(ATK_FragmentSubtasks, archive);
		CSubtaskWriter writer(task, archive);
		engine->RunLexicalStage(*job.Document, *range.GetBegin(), *range.GetEnd(), job.Parameters, writer);
	});
}
