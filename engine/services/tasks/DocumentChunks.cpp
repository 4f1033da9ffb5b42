/*
 * Turns the splitter's cuts into chunks that cover the text from begin to end, each starting where
 * the one before it stops.
 */
#include "services/tasks/DocumentChunks.h"

#include "base/ObjectRegistry.h"
#include "sembra/TextDocumentSplitter.h"

CArray<CAnalysisChunk> CutIntoChunks(const CPtr<Text::ITextDocument>& document, const Text::ITextPosition& begin,
                                     const Text::ITextPosition& end, int minChunkLength)
{
	const auto splitter = CreateObject<SembraEngine::ITextDocumentSplitter>(u"SembraEngine.TextDocumentSplitter");
	splitter->SetDocument(document);
	CArray<CPtr<Text::ITextPosition>> cuts = splitter->Split(begin, end, minChunkLength);
	// The end closes the last chunk: begin 0, a cut at 40 and end 100 give {0, 40} and {40, 60}.
	cuts.push_back(end.Clone());

	CArray<CAnalysisChunk> chunks;
	int offset = begin.GetOffset();
	for (const CPtr<Text::ITextPosition>& cut : cuts) {
		// Fails for an empty range too.
		Verify(cut->GetOffset() > offset, "a chunk without text");
		chunks.push_back({offset, cut->GetOffset() - offset});
		offset = cut->GetOffset();
	}
	return chunks;
}
