#pragma once

#include "sembra/AnalysisSplitter.h"
#include "services/tasks/RequestBlobs.h"

class CAnalysisSplitterImpl : public SembraEngine::IAnalysisSplitter {
public:
	// No range: the whole document.
	CAnalysisSplitterImpl(CSharedRequest request, CRequestFileNames files, const CPtr<Text::ITextRange>& range);

	SembraEngine::CRequestBlobs CreateRequestBlobs() override;
	CArray<CPtr<Text::ITextRange>> SplitToRanges(int minChunkLength) override;
	CPtr<SembraEngine::IAnalysisResultsIterator>
	MergeResultBlobs(std::span<const CPtr<CMemoryBlob>> resultBlobs) override;

private:
	const CSharedRequest request;
	const CRequestFileNames files;
	CPtr<Text::ITextRange> range;
	CArray<CAnalysisChunk> chunks;
	bool isMerged = false;

	void SplitIntoChunks(int minChunkLength);
};
