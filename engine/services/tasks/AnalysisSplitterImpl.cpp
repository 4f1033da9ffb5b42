#include "services/tasks/AnalysisSplitterImpl.h"

#include "sembra/TextDocumentSplitter.h"
#include "services/tasks/AnalysisResultsIteratorImpl.h"
#include "services/tasks/Blobs.h"

using namespace SembraEngine;

CAnalysisSplitterImpl::CAnalysisSplitterImpl(CSharedRequest newRequest, CRequestFileNames newFiles,
                                             const CPtr<Text::ITextRange>& newRange)
	: request(std::move(newRequest)), files(std::move(newFiles))
{
	const CPtr<Text::ITextDocument>& document = request.Document;
	Verify(static_cast<bool>(document), "there is no document to split");
	range = newRange ? newRange : document->GetRange(*document->GetBegin(), *document->GetEnd());
	Verify(document == &range->GetBegin()->GetDocument(), "a range of another document");
}

void CAnalysisSplitterImpl::SplitIntoChunks(int minChunkLength)
{
	chunks = CutIntoChunks(request.Document, *range->GetBegin(), *range->GetEnd(), minChunkLength);
}

CRequestBlobs CAnalysisSplitterImpl::CreateRequestBlobs()
{
	const CMemoryManagerSwitcher defaultManager;
	SplitIntoChunks(ITextDocumentSplitter::DefaultSize);
	CRequestBlobs blobs;
	blobs.Shared = WriteSharedRequestBlob(request, files);
	for (const CAnalysisChunk& chunk : chunks) {
		blobs.Chunks.push_back(WriteChunkRequestBlob(chunk));
		blobs.ChunkLengths.push_back(chunk.Length);
	}
	return blobs;
}

CArray<CPtr<Text::ITextRange>> CAnalysisSplitterImpl::SplitToRanges(int minChunkLength)
{
	const CMemoryManagerSwitcher defaultManager;
	SplitIntoChunks(minChunkLength);
	const Text::ITextDocument& document = *request.Document;
	CArray<CPtr<Text::ITextRange>> ranges;
	for (const auto& [offset, length] : chunks)
		ranges.push_back(document.GetRange(*document.GetPosition(offset), *document.GetPosition(offset + length)));
	return ranges;
}

static void appendChunkResults(const CAnalysisChunk& chunk, const CPtr<CMemoryBlob>& blob,
                               CAnalysisResultsIteratorImpl& merged)
{
	CBlobReader reader(blob);
	CArchive& archive = reader.Archive();
	const auto results = MakeObject<CAnalysisResultsIteratorImpl>();
	results->Serialize(archive);
	while (!results->IsAtEnd()) {
		CPtr<const ISemanticSentence> sentence;
		int offset = 0;
		results->GetNext(sentence, offset);
		archive.Check(chunk.Contains(offset));
		merged.AppendSentence(sentence.Get(), offset);
	}
}

CPtr<IAnalysisResultsIterator> CAnalysisSplitterImpl::MergeResultBlobs(std::span<const CPtr<CMemoryBlob>> resultBlobs)
{
	const CMemoryManagerSwitcher defaultManager;
	Verify(resultBlobs.size() == chunks.size(), "each chunk has one result");
	Verify(!isMerged, "the results have been merged");
	const auto merged = MakeObject<CAnalysisResultsIteratorImpl>();
	for (std::size_t i = 0; i < chunks.size(); ++i) {
		if (resultBlobs[i])
			appendChunkResults(chunks[i], resultBlobs[i], *merged);
	}
	merged->RewindForReading();
	isMerged = !chunks.empty();
	return merged;
}
