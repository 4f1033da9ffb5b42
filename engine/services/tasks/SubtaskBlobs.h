#pragma once

#include "services/tasks/SentenceRanges.h"
#include "services/tasks/TaskBlobs.h"

class CFragmentLexicalResults;
class CPageContext;

// A subtask carries the words of its sentences, the markup of their fragment, and the topics of its page. The result of
// a fragment that is split holds all its subtasks, behind a table of their places.

struct CSubtask {
	CAnalysisTaskInfo Info;
	CPtr<CMemoryBlob> Blob;
};

// Follow the descriptor of the fragment. Subtasks come in the order of the text.
void WriteSubtaskTable(const CAnalysisTaskInfo& task, const CFragmentLexicalResults& fragment, CPageContext& page,
                       std::span<const CSubtaskRange> ranges, CArchive& archive);
CArray<CSubtask> ReadSubtaskTable(const CAnalysisTaskInfo& task, CArchive& archive);

// What follows the descriptor of a subtask, for the source language of the current engine context.
void ReadSubtaskPayload(CArchive& archive, int textOffset, CFragmentLexicalResults& fragment, CPageContext& page);
