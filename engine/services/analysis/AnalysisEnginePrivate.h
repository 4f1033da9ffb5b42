#pragma once

#include "sembra/AnalysisEngine.h"

class CAnalysisProgressCallbackWrapper;
class CFragmentLexicalResults;
class CPageContext;

// Gets the words of a text, and what they say of its topics, while these are there.
class ILexicalStageReceiver {
public:
	virtual void WriteFragmentSubtasks(const CFragmentLexicalResults& fragment, CPageContext& page) = 0;

protected:
	~ILexicalStageReceiver() = default;
};

// What tasks need: an analysis for a job, whose results keep no translations, and its two halves, which may run in
// different places. The caller sees by its progress whether the host has stopped them.
class IAnalysisEnginePrivate : public SembraEngine::IAnalysisEngine {
public:
	virtual SembraEngine::CAnalysisResults
	AnalyzeForJob(const Text::ITextDocument& document, const Text::ITextPosition& begin, const Text::ITextPosition& end,
	              const SembraEngine::AnalysisParameters& parameters, CAnalysisProgressCallbackWrapper& progress) = 0;
	virtual void RunLexicalStage(const Text::ITextDocument& document, const Text::ITextPosition& begin,
	                             const Text::ITextPosition& end, const SembraEngine::AnalysisParameters& parameters,
	                             ILexicalStageReceiver& receiver) = 0;
	// Reads the words of some sentences, which begin at an offset of their document, and writes their results.
	virtual void RunSyntacticAndSemanticStages(const SembraEngine::AnalysisParameters& parameters, int textOffset,
	                                           CArchive& words, CArchive& results,
	                                           CAnalysisProgressCallbackWrapper& progress) = 0;
};
