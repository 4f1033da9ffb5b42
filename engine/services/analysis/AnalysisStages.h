#pragma once

#include "results/export/ExternalContext.h"
#include "services/analysis/SentenceStages.h"

// The stages of a real engine: syntactic analysis, semantic analysis, and the export that the request asks for.
class CAnalysisStages : public ISentenceStages {
public:
	void ForgetExportedSentences() override;
	std::unique_ptr<IAnalysedSentences> Analyze(const CSentencePiece& piece,
	                                            const SembraEngine::AnalysisParameters& parameters) override;

private:
	CExternalContext exportCache;
};
