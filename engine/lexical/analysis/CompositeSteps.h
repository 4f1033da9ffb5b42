#pragma once

#include "lexical/analysis/LexicalAnalyser.h"

// Steps of the lexical analysis for what is written in pieces.

// Deletes the pieces of longer punctuators, and parts of compounds that stand in none.
void filterCompositeParts(const CLexicalAnalyser& analyser, CLexicalStructure& structure);

// In "(re)build" the prefix stands for "rebuild". Only in a full analysis with a dictionary.
void addPrefixInBracketsVariants(const CLexicalAnalyser& analyser, CLexicalStructure& structure);
