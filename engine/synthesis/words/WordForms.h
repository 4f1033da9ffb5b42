#pragma once

#include "modules/morphology/Morphology.h"

// Usual forms before secondary ones, then frequent ones, single words, and at last the alphabet.
bool IsBetterWordForm(const Morphology::CWordAnalysisPtr& a, const Morphology::CWordAnalysisPtr& b);

// The text of the first usual form that agrees with the value, or else of a secondary one. False when there is none.
bool ChooseWordForm(std::span<const Morphology::CParadigmPtr> paradigms, const Morphology::CGrammarValue& wanted,
                    Morphology::TWordCaseType caseType, CUnicodeString& text);
// For words that lack the wanted form: the one of the same part of speech that has most of it in common.
Morphology::CWordAnalysisPtr FindClosestForm(std::span<const Morphology::CParadigmPtr> paradigms,
                                             const Morphology::CGrammarValue& wanted);
