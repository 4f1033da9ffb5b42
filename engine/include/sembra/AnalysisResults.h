#pragma once

#include "base/Base.h"
#include "sembra/SemanticSentence.h"
#include "sembra/TextDocument.h"

namespace SembraEngine {

// Analysed sentences in the order of their document. An offset counts the characters before a sentence there.
class IConstAnalysisResultsIterator : public virtual IObject {
public:
	virtual void Reset() = 0;
	virtual bool IsAtEnd() const = 0;
	virtual void GetNext(CPtr<const ISemanticSentence>& sentence, int& offset) = 0; // the sentence may be missing
};

// Keeps its sentences in a temporary file, and makes each one anew when it is asked for. Translations are not kept.
// Created as "SembraEngine.AnalysisResultsIteratorClass", it can load what another one has stored.
class IAnalysisResultsIterator : public IConstAnalysisResultsIterator {
public:
	virtual void GetNextEditable(CPtr<ISemanticSentence>& sentence, int& offset) = 0;
	virtual int GetTotalLength() const = 0; // the words of all sentences
};

struct CChunkSentence {
	CPtr<const ISemanticSentence> Sentence;
	int Offset = 0;
	bool StartsBlock = false; // the reader's own mark; false in what it returns
};

// Hands out the sentences of a long document in chunks of a bounded size. It cuts where a paragraph or a row of a table
// begins and, if it can, where no later sentence refers to an earlier one. Created as
// "SembraEngine.AnalysisResultsChunkReader".
class IAnalysisResultsChunkReader : public virtual IObject {
public:
	// Chunks have between a half and one and a half of either; 2000 and 100 unless set, which must come before reading.
	virtual void SetChunkLimits(int constituents, int sentences) = 0;

	// Each of these begins anew. Without a document any sentence may begin a chunk.
	virtual void StartDocumentReading(const CPtr<Text::ITextDocument>& document) = 0; // sentences are its attributes
	virtual void StartArrayReading(std::span<const CChunkSentence> sentences,
	                               const CPtr<Text::ITextDocument>& document = {}) = 0;
	virtual void StartReading(const CPtr<IConstAnalysisResultsIterator>& iterator,
	                          const CPtr<Text::ITextDocument>& document = {}) = 0;

	virtual bool ReadNextChunk(CArray<CChunkSentence>& chunk) = 0; // false if it is empty: nothing was left
	virtual bool HasMoreChunks() const = 0;
};

} // namespace SembraEngine
