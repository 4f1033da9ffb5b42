#pragma once

#include "dictionary/grammar_values/GrammarValueSet.h"
#include "dictionary/words/SemanticSlot.h"

// How a filler is held against what a diathesis asks of it.

// Whether the class itself is below a listed one and has the semantemes. An empty list asks for nothing.
bool HasRestrictedMeaning(const CSemanticSlotFilling& meanings, const CSemanticClass& filler);
// The form of a word that is only a shell, with what classifies the class inside it.
CGrammarValueSet GetValueWithCoreClass(CGrammarValueSet value, const CSemanticClass& coreClass);
