#pragma once

#include "results/sentence/SemanticSentenceImpl.h"

class CSemanticDictionary;
struct PreciseAnalysisResult;

// Translates a sentence by itself, without the sentences before it, and exports what the translation consists of. None
// where there is no way to say it.
CPtr<CSemanticSentenceImpl> ExportTranslation(const PreciseAnalysisResult& result);
