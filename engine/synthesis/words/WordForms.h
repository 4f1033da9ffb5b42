#pragma once

#include "modules/morphology/Morphology.h"

// Usual forms before secondary ones, then frequent ones, single words, and at last the alphabet.
bool IsBetterWordForm(const Morphology::CWordAnalysisPtr& a, const Morphology::CWordAnalysisPtr& b);
