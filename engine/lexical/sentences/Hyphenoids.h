#pragma once

#include "lexical/sentences/TextIntervals.h"

// Words that are joined by hyphens, such as "cat-and-dog", may be one word to the syntax: every such chain gets a
// segment of the dictionary's class for them, if it has one.
void FindHyphenoids(CLexicalStructure& structure, const CSemanticDictionary& dictionary, CTextRange interval);
