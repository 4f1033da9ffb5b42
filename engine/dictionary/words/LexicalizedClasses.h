#pragma once

#include "base/ShortArray.h"
#include "dictionary/words/SemanticClass.h"

using CReachedClasses = CShortArray<const CSemanticClass*, 8>;

// Appends the classes with words that may express a class: through its parent, its representatives and its terms. Those
// that are visited already are left out, with all that lies behind them.
void CollectLexicalizedClasses(const CSemanticClass& semanticClass, CReachedClasses& lexicalized,
                               CReachedClasses& visited);
