#pragma once

#include "dictionary/grammar_values/GrammarValueSet.h"

// "He sings and dances": the subject is a child of both conjuncts. The grammar value that it has in one of them, as a
// proform, and that of the real child, its controller, must go together.
bool CheckCommonChildGrammarValuePair(const CGrammarValueSet& proform, const CGrammarValueSet& controller);
// These narrow sets to the values that do. Where the answer is false they may be narrowed in part.
bool RestrictCommonChildProformGrammarValue(CGrammarValueSet& proform, const CGrammarValueSet& controller);
bool RestrictCommonChildControllerGrammarValue(const CGrammarValueSet& proform, CGrammarValueSet& controller);
bool RestrictCommonChildGrammarValuePair(CGrammarValueSet& proform, CGrammarValueSet& controller);

// Whether a word is shared, and whether it is overt, differs from one of its places to the other: gives a value what
// another one says about that.
void CopyCategoriesOfPlace(CGrammarValueSet& value, const CGrammarValueSet& place);
