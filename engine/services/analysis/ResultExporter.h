#pragma once

#include "results/export/SyntacticSentenceExporter.h"
#include "services/analysis/SentenceStages.h"
#include "syntax/trees/PreciseAnalysisResult.h"

// Whether a request wants the alternatives of each sentence.
bool IncludesSyntacticGraph(SembraEngine::TAnalysisResultKind kind);

// Where one of these sentences ends, given the end of the last one; -1 if that is not known.
int FindEndOfSentence(const CPreciseAnalysisResults& sentences, int index, int lastEnd);

// Turns the results of a text into what a request wants of them, on the heap where they lie. All that it is given must
// stay as long as it does.
class CResultExporter {
public:
	// Without an external context, links into earlier sentences are left out.
	CResultExporter(const CSemanticDictionary& dictionary, const CFragmentLexicalResults& fragment,
	                const SembraEngine::AnalysisParameters& parameters, CExternalContext* externalContext);

	// The meaning has been through semantic analysis, and may be missing where only a graph is wanted. The
	// alternatives, best first, are only for a graph.
	SentenceResult Export(const PreciseAnalysisResult* meaning, std::span<PreciseAnalysisResult* const> alternatives,
	                      int endOfSentence);

private:
	const CSemanticDictionary& dictionary;
	const CSentenceTextRecord text;
	const SembraEngine::AnalysisParameters& parameters;
	CExternalContext* const externalContext;
	std::optional<CSyntacticSentenceExporter> trees;

	CExportSettings getSettings() const;
	SentenceResult exportMeaning(const PreciseAnalysisResult& meaning, int endOfSentence) const;
	CPtr<CSemanticSentenceImpl> exportBestTree(const PreciseAnalysisResult& meaning, int endOfSentence);
	CPtr<CSemanticSentenceImpl> exportGraph(std::span<PreciseAnalysisResult* const> alternatives, int endOfSentence);
};
