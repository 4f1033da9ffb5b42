#pragma once

#include "services/analysis/SentenceStages.h"

// What the analysis of a text knows of the request that it belongs to.
struct CAnalysisRequest {
	const SembraEngine::AnalysisParameters& Parameters;
	const bool AreAttributesCollected; // for each sentence
	const bool AreTranslationsKept;    // otherwise none are made, though the analysis is that for a translation
	ISentenceStages& Stages;
	CAnalysisProgressCallbackWrapper& Progress;
};

// Analyses a piece on a heap of its own, and adds its results; if nothing else, then the words. A piece that is too
// much for the heap ends sooner. Answers where it ended, or none if the host does not want to go on. A host may also
// accept that the analysis of a piece fails.
std::optional<int> AnalyzeSentenceInHeap(const CAnalysisRequest& request, const CSentencePiece& piece,
                                         CArray<SentenceResult>& results);

// What a report says of some sentences.
struct CSentenceCounts {
	int Sentences = 0;
	int Incorrect = 0; // not analysed correctly
	int Words = 0;

	void AddTo(SembraEngine::CDebugAttributes& attributes) const;
};

// The words of a stretch, without any analysis; none when there are no words.
std::optional<SentenceResult> BuildLexicalOnlyResult(const CFragmentLexicalResults& fragment, int begin, int end,
                                                     const SembraEngine::AnalysisParameters& parameters);
