#pragma once

#include "sembra/AnalysisEngine.h"
#include "services/analysis/SentenceWalk.h"

// What the analysis of a request keeps of a sentence.
struct SentenceResult : SembraEngine::AnalysisResultItem {
	int BeginOffset = 0;                            // in the document
	SembraEngine::CDebugAttributes DebugAttributes; // if the request collects them
};

// The sentences that were found in a piece.
class IAnalysedSentences {
public:
	virtual ~IAnalysedSentences() = default;

	virtual int GetEnd() const = 0; // behind the last one: where the next piece begins if the sentence is too long
	virtual int GetCount() const = 0;
	virtual int GetWordCount(int index) const = 0;
	virtual bool IsCorrectlyAnalysed(int index) const = 0;

	// Runs once, before the export: finds what the sentences mean, if the request needs that, and lets the page learn
	// from them. Answers how many have a meaning now: all or none.
	virtual int Interpret() = 0;

	// Results outlive the heap of the piece.
	virtual SentenceResult Export(int index) = 0;
	virtual CPtr<SembraEngine::ISemanticSentence> Translate(int index) = 0;
};

// What follows the lexical analysis: syntax, meaning, and results for hosts. All of it happens on the heap of the
// piece, in the current engine context, whose page and left context learn from every sentence.
class ISentenceStages {
public:
	virtual ~ISentenceStages() = default;
	// Those that have left the left context: no later sentence can refer to them.
	virtual void ForgetExportedSentences() {}
	// The syntax of a piece. None where nothing is looked for.
	virtual std::unique_ptr<IAnalysedSentences> Analyze(const CSentencePiece& piece,
	                                                    const SembraEngine::AnalysisParameters& parameters) = 0;
};
