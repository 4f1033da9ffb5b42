#pragma once

#include "sembra/AnalysisResults.h"

namespace SembraEngine {

// Any engine, in any process, answers the shared blob together with one of the chunks (IAnalysisEngine::AnalyzeToBlob).
struct CRequestBlobs {
	// The document, and all that the engine was set up with: language, options, segmentation rules, topics, the user's
	// dictionary and statistics.
	CPtr<CMemoryBlob> Shared;
	CArray<CPtr<CMemoryBlob>> Chunks;
	CArray<int> ChunkLengths; // in characters
};

// Cuts a stretch of a document into chunks, as ITextDocumentSplitter does, for a host that spreads the work by itself.
// The stretch must not be empty. Made by IAnalysisEngine::CreateSplitter.
class IAnalysisSplitter : public virtual IObject {
public:
	// A host calls one of these two.
	virtual CRequestBlobs CreateRequestBlobs() = 0;
	virtual CArray<CPtr<Text::ITextRange>> SplitToRanges(int minChunkLength = -1) = 0; // -1: the default

	// Takes an answer for each chunk, in their order; a missing one leaves out its sentences. ERR_BAD_ARCHIVE for one
	// that is damaged or has sentences of another place; the host may then try again. Succeeds only once.
	virtual CPtr<IAnalysisResultsIterator> MergeResultBlobs(std::span<const CPtr<CMemoryBlob>> resultBlobs) = 0;
};

} // namespace SembraEngine
