#pragma once

#include "lexical/analysis/LexicalAnalyser.h"

// Steps of the lexical analysis that settle what signs are, before sentences are looked for.

// Signs that are a word, or the mark of an item, are no separators.
void filterPunctuatorsByNormalAlternatives(CLexicalStructure& structure);

// Of the punctuators that a sign may be, those that the spaces around it speak against become rare. Needs a dictionary.
void detectSuspiciousPunctuators(const CLexicalAnalyser& analyser, CLexicalStructure& structure);
