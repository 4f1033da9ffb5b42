#pragma once

#include "base/Guid.h"
#include "sembra/AnalysisParameters.h"
#include "sembra/SemanticSentence.h"
#include "sembra/TextDocument.h"
#include "services/tasks/Blobs.h"

// What travels between a task manager and its processors. Readers believe nothing: all of it comes from outside.

// A fragment is analysed whole, or else for its words only, and then comes back as subtasks of some sentences each.
enum TAnalysisTaskKind : std::int32_t {
	ATK_FragmentTask,
	ATK_FragmentSubtasks,
	ATK_Subtask,
	ATK_SubtaskResult,
	ATK_FragmentResult
};

// Stands at the begin of every task and every result.
struct CAnalysisTaskInfo {
	CGuid JobId = {};
	TAnalysisTaskKind Kind = ATK_FragmentTask;
	std::int32_t TaskIndex = 0; // of the fragment
	std::int32_t Start = 0;     // in the document
	std::int32_t Length = 0;
	std::int32_t SplitCount = -1; // how many subtasks a fragment should give; below 2 it is analysed whole

	bool operator==(const CAnalysisTaskInfo&) const = default;

	std::int64_t GetEnd() const { return std::int64_t{Start} + Length; }
	CPtr<Text::ITextRange> GetRangeIn(const Text::ITextDocument& document) const;

	void Serialize(CArchive& archive);
	// The head of another blob about the same piece of text.
	void WriteAs(TAnalysisTaskKind kind, CArchive& archive) const;
	static CAnalysisTaskInfo Read(CArchive& archive);
	static CAnalysisTaskInfo ReadOfJob(CArchive& archive, const CGuid& jobId);
};

struct CTaskResultItem {
	CPtr<SembraEngine::ISemanticSentence> Sentence; // may be missing
	std::int32_t Offset = 0;                        // in the document
	CPtr<SembraEngine::ISemanticSentence> Translation;
};
using CTaskResultItems = CArray<CTaskResultItem>;

void WriteTaskResultItems(CArchive& archive, std::span<const CTaskResultItem> items);
CTaskResultItems ReadTaskResultItems(CArchive& archive);

// What all tasks of a job share.
struct CTaskData {
	CGuid JobId = {};
	SembraEngine::AnalysisParameters Parameters;
	CPtr<Text::ITextDocument> Document;
};

CPtr<CMemoryBlob> WriteTaskDataBlob(CTaskData data);
CTaskData ReadTaskDataBlob(const CPtr<CMemoryBlob>& blob);
