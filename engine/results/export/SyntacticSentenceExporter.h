#pragma once

#include "results/export/ExportSettings.h"
#include "results/export/RestoredConstituents.h"
#include "results/sentence/SemanticSentenceImpl.h"

struct PreciseAnalysisResult;

// Turns what analysis has found into sentences that a host can keep: the best tree of each, or the graph of its
// alternatives. One exporter serves the sentences of one piece of text, and works on the heap of that piece; what it
// returns refers to nothing there.
class CSyntacticSentenceExporter {
public:
	enum class TNormalization : bool { Off, On };

	CExportSettings Settings; // may change from one sentence to the next

	CSyntacticSentenceExporter(const CSemanticDictionary& dictionary, const CSentenceTextRecord& sentenceRecord);

	// The end of the range is where the next sentence begins in the lexical structure, and may be -1.

	// One tree, under a new GUID. The external context learns its nodes, so a result can be exported only once.
	CPtr<CSemanticSentenceImpl> Export(const PreciseAnalysisResult& result, TNormalization normalization, int rangeEnd);
	// Several structures in one graph. The results come best first and have roots of one rough constituent. The
	// threshold, 0 or less, is how far a structure or a filler may fall behind the best one; 0 admits all fillers.
	// Results that are better than the first are left out.
	CPtr<CSemanticSentenceImpl> ExportAlternatives(std::span<PreciseAnalysisResult* const> results, int maxCount,
	                                               CQuality threshold, int rangeEnd);

	// Where the sentence that was exported last begins in the document.
	int GetSentenceTextBegin() const;

private:
	const CSemanticDictionary& dictionary;
	const CSentenceTextRecord sentenceRecord;
	CRestoredIdTable restoredIds;
	std::optional<int> sentenceTextBegin;
};
