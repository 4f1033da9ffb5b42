#pragma once

#include "sembra/ParallelAnalysisEngine.h"

class CEngineContext;

// What an engine has set up for the analysis of a pair.
struct CPairRequest {
	const SembraEngine::AnalysisParameters& Parameters;
	SembraEngine::IEngineProgressCallback* const Host; // may be none
	// The languages of the current context the other way round, for translations of the target; otherwise none.
	CEngineContext* const ContextOfWayBack;
};

// Analyses a text together with its translation, on one heap. The texts are in the two languages of the current engine
// context, whose page learns from both. Without results if the host stops it.
SembraEngine::IParallelAnalysisEngine::CPairResults AnalyzeParallelPair(const SembraEngine::CTextStretch& source,
                                                                        const SembraEngine::CTextStretch& target,
                                                                        const CPairRequest& request);
