#pragma once

#include "lexical/graph/LexicalStructure.h"

// What can be said about the grammar of a word before its reading is chosen: the values that it and the like readings
// of the same text allow, in the categories that they restrict; then what their lexemes have besides.
CArray<TGrammeme> CollectGrammemes(const CSemanticDictionary& dictionary, const CLexicalStructure& structure,
                                   const CLexicalSegment& segment);
