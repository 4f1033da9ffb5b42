#pragma once

#include "lexical/analysis/LexicalAnalyser.h"

// Steps of the lexical analysis that join what the models see in pieces.

// "(?)" and "()" become one word, "(!)" a space. The pieces go.
void mergePunctuatorsInBrackets(const CLexicalAnalyser& analyser, CLexicalStructure& structure);

// "O'Neil" is an unknown word too.
void mergeNamesWithApostrophes(const CLexicalAnalyser& analyser, CLexicalStructure& structure);

// "Th." is an initial where a name or another initial stands beside it.
void mergeInitialWithDot(const CLexicalAnalyser& analyser, CLexicalStructure& structure);

// Initials in a row are one word too.
void mergeInitials(const CLexicalAnalyser& analyser, CLexicalStructure& structure);
