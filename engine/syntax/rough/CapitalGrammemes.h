#pragma once

#include "syntax/rough/GenericLexicalArc.h"

// How capitals show in grammar values. A word has a capital of its own when its place in the text doesn't explain it.
// Where a narrowing answers false the value may be narrowed in part.

// It is a name, or written in capitals, wherever it stands.
bool HasLemmaWithCapital(const CGenericLexicalArc& arc);
bool AllowsOwnCapital(const CGrammarValueSet& value);
bool RequireOwnCapital(CGrammarValueSet& value);
// For a phrase in brackets that is taken to have one of these kinds of capitals.
bool NarrowByCapitalsInBrackets(const CGenericLexicalArc& arc, CTextCapitalizations kinds, CGrammarValueSet& value);
