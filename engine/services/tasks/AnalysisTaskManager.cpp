#include "services/tasks/AnalysisTaskManager.h"

#include "dictionary/file/DictionaryRegistry.h"
#include "services/tasks/DocumentChunks.h"
#include "services/tasks/SubtaskBlobs.h"
#include "services/tasks/SubtaskMerging.h"

using namespace SembraEngine;
using namespace Text;

CAnalysisTaskManager::CAnalysisTaskManager(std::uint16_t language, const CPtr<ITextDocument>& document,
                                           const AnalysisParameters& parameters, int fragmentSize, int subtaskTotal,
                                           const ITextRange* range)
	: language(language), document(document)
{
	Verify(static_cast<bool>(document), "a job needs a document");
	const CPtr<ITextPosition> begin = range != nullptr ? range->GetBegin() : document->GetBegin();
	const CPtr<ITextPosition> end = range != nullptr ? range->GetEnd() : document->GetEnd();
	Verify(document == &begin->GetDocument(), "a range of another document");
	buildTasks(*begin, *end, fragmentSize, subtaskTotal);
	taskData = WriteTaskDataBlob({jobId, parameters, document});
}

void CAnalysisTaskManager::buildTasks(const ITextPosition& begin, const ITextPosition& end, int fragmentSize,
                                      int subtaskTotal)
{
	const CArray<CAnalysisChunk> chunks = CutIntoChunks(document, begin, end, fragmentSize);
	const int count = static_cast<int>(chunks.size());
	const int splitCount = subtaskTotal == NoSubtasks ? NoSubtasks : DivideToNearest(subtaskTotal, count);
	fragments.reserve(count);
	for (int i = 0; i < count; ++i)
		fragments.push_back({.Task = {jobId, ATK_FragmentTask, i, chunks[i].Offset, chunks[i].Length, splitCount}});
}

// --- Handing out

bool CAnalysisTaskManager::GetTasks(CArray<CPtr<CMemoryBlob>>& blobs)
{
	const CMemoryManagerSwitcher defaultManager;
	blobs.clear();
	Verify(state != TState::Broken, "the job has lost results");
	if (state == TState::New) {
		for (CFragment& fragment : fragments)
			blobs.push_back(WriteBlob([&](CArchive& archive) { fragment.Task.Serialize(archive); }));
		state = TState::TasksHandedOut;
		return true;
	}
	if (storedFragments < fragments.size()) {
		const auto open = std::span(fragments).subspan(storedFragments);
		for (const CFragment& fragment : open)
			blobs.insert(blobs.end(), fragment.PendingSubtaskBlobs.begin(), fragment.PendingSubtaskBlobs.end());
		for (CFragment& fragment : open) // only now that nothing can fail
			fragment.PendingSubtaskBlobs.clear();
		return true;
	}
	if (state != TState::Finished) {
		state = TState::Broken;
		results->RewindForReading();
		state = TState::Finished;
	}
	return false;
}

CPtr<ITextRange> CAnalysisTaskManager::GetTaskRange(const CPtr<CMemoryBlob>& task) const
{
	return CAnalysisTaskInfo::ReadOfJob(CBlobReader(task).Archive(), jobId).GetRangeIn(*document);
}

CPtr<IAnalysisResultsIterator> CAnalysisTaskManager::GetResults() const
{
	Verify(state == TState::Finished, "the job is not finished");
	return results;
}

// --- Taking back. Nothing is changed until a blob has passed all checks.

void CAnalysisTaskManager::SetTaskFailed(const CPtr<CMemoryBlob>& task)
{
	const CMemoryManagerSwitcher defaultManager;
	const CAnalysisTaskInfo info = CAnalysisTaskInfo::ReadOfJob(CBlobReader(task).Archive(), jobId);
	if (info.Kind == ATK_FragmentTask)
		recordSentences(info, {});
	else if (info.Kind == ATK_Subtask)
		recordSubtaskSentences(info, {});
	else
		GenerateInternalError("this blob is no task");
	storeCompleteFragments();
}

static CTaskResultItems readSentencesOfPiece(const CAnalysisTaskInfo& piece, CArchive& archive)
{
	CTaskResultItems sentences = ReadTaskResultItems(archive);
	archive.Check(archive.GetBytesLeft() == 0);
	for (CTaskResultItem& item : sentences) {
		archive.Check(item.Offset >= piece.Start && item.Offset <= piece.GetEnd());
		item.Translation = nullptr; // the results of a job keep none
	}
	return sentences;
}

void CAnalysisTaskManager::AddTaskResult(const CPtr<CMemoryBlob>& result)
{
	const CMemoryManagerSwitcher defaultManager;
	CBlobReader reader(result);
	const CAnalysisTaskInfo info = CAnalysisTaskInfo::ReadOfJob(reader.Archive(), jobId);
	if (info.Kind == ATK_FragmentSubtasks)
		recordSubtasks(info, reader.Archive());
	else if (info.Kind == ATK_FragmentResult)
		recordSentences(info, readSentencesOfPiece(info, reader.Archive()));
	else if (info.Kind == ATK_SubtaskResult)
		recordSubtaskSentences(info, readSentencesOfPiece(info, reader.Archive()));
	else
		GenerateInternalError("this blob is no result");
	storeCompleteFragments();
}

CAnalysisTaskManager::CFragment& CAnalysisTaskManager::getFragmentOf(const CAnalysisTaskInfo& info)
{
	Verify(state != TState::Broken, "the job has lost results");
	Verify(info.TaskIndex >= 0 && info.TaskIndex < std::ssize(fragments), "the job has no such task");
	return fragments[info.TaskIndex];
}

CAnalysisTaskManager::CFragment& CAnalysisTaskManager::getFragmentThatReports(const CAnalysisTaskInfo& info)
{
	CFragment& fragment = getFragmentOf(info);
	Verify(info.Start == fragment.Task.Start && info.Length == fragment.Task.Length, "the job has no such task");
	Verify(!fragment.HasReported, "this task has reported before");
	return fragment;
}

void CAnalysisTaskManager::recordSubtasks(const CAnalysisTaskInfo& info, CArchive& table)
{
	CFragment& fragment = getFragmentThatReports(info);
	CFragment split = {.Task = fragment.Task, .HasReported = true};
	const CSemanticDictionaryPtr dictionary = GetSemanticDictionary(language);
	for (CSubtask& subtask : ReadSubtaskTable(fragment.Task, table, dictionary.Get())) {
		split.Pieces.push_back({subtask.Info});
		split.PendingSubtaskBlobs.push_back(std::move(subtask.Blob));
		++split.ExpectedSubtasks;
	}
	fragment = std::move(split);
}

void CAnalysisTaskManager::recordSentences(const CAnalysisTaskInfo& info, CTaskResultItems sentences)
{
	CFragment& fragment = getFragmentThatReports(info);
	fragment.Pieces.push_back({info, std::move(sentences)});
	fragment.HasReported = true;
}

void CAnalysisTaskManager::recordSubtaskSentences(const CAnalysisTaskInfo& info, CTaskResultItems sentences)
{
	CFragment& fragment = getFragmentOf(info);
	const auto piece =
		std::ranges::lower_bound(fragment.Pieces, info.Start, {}, [](const CPiece& one) { return one.Info.Start; });
	Verify(piece != fragment.Pieces.end() && piece->Info.Start == info.Start && piece->Info.Length == info.Length,
	       "the job has no such subtask");
	Verify(!piece->Sentences, "this task has reported before");
	piece->Sentences = std::move(sentences);
	--fragment.ExpectedSubtasks;
}

void CAnalysisTaskManager::storeCompleteFragments()
{
	const TState stateBefore = std::exchange(state, TState::Broken);
	for (; storedFragments < fragments.size() && fragments[storedFragments].IsComplete(); ++storedFragments) {
		CArray<CTaskResultItems> groups;
		for (CPiece& piece : fragments[storedFragments].Pieces)
			groups.push_back(std::exchange(*piece.Sentences, {}));
		for (const CTaskResultItem& item : MergeSubtaskResults(std::move(groups)))
			results->AppendSentence(item.Sentence.Get(), item.Offset);
	}
	state = stateBefore;
}
