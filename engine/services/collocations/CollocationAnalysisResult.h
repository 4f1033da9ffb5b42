#pragma once

#include "sembra/CollocationResults.h"
#include "services/collocations/TextAnalysis.h"

// Turns analysed texts into what a host keeps: it refers neither to the analyses nor to the heap of the call. The text
// is in the source language of the first context, its translations in that of the second one.
CPtr<SembraEngine::ICollocationAnalysisResult>
BuildAnalysisResult(const CTextAnalysis& text, CEngineContext& context,
                    std::span<const std::unique_ptr<CTextAnalysis>> translations, CEngineContext& translationContext);
