#pragma once

#include "services/tasks/SentenceRanges.h"
#include "services/tasks/TaskBlobs.h"

class CFragmentLexicalResults;
class CPageContext;
class CSemanticDictionary;

// A subtask carries the words and the markup of its sentences, and the topics of their page. The result of a fragment
// that is split holds all its subtasks, behind a table of their places.

struct CSubtask {
	CAnalysisTaskInfo Info;
	CPtr<CMemoryBlob> Blob;
};

// Follow the descriptor of the fragment. Subtasks come in the order of the text. The reader takes only those that can
// be run with the dictionary.
void WriteSubtaskTable(const CAnalysisTaskInfo& task, const CFragmentLexicalResults& fragment, CPageContext& page,
                       std::span<const CSubtaskRange> ranges, CArchive& archive);
CArray<CSubtask> ReadSubtaskTable(const CAnalysisTaskInfo& task, CArchive& archive,
                                  const CSemanticDictionary& dictionary);

// What follows the descriptor of a subtask, for the source language of the current engine context.
void ReadSubtaskPayload(CArchive& archive, int textOffset, CFragmentLexicalResults& fragment, CPageContext& page);
