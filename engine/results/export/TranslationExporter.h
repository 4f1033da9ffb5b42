#pragma once

#include "results/sentence/SemanticSentenceImpl.h"

struct CSynthesizedSentence;
struct PreciseAnalysisResult;

// Translates a sentence by itself, without the sentences before it, into one that a host can keep: its text and words,
// and the tree that they were made from. None where there is no way to say it.
CPtr<CSemanticSentenceImpl> ExportTranslation(const PreciseAnalysisResult& result);
// The same for a sentence that has its translation, and a structure for it.
CPtr<CSemanticSentenceImpl> ExportSynthesizedSentence(const CSynthesizedSentence& translation);
