#pragma once

#include "lexical/analysis/LexicalAnalyser.h"

// No model reads the unknown words of Japanese: only the whole text tells where they begin and end.

// Katakana spell names and borrowed words, so each run of them may be one. A middle dot stands between two.
void AddKatakanaWords(const CLexicalAnalyser& analyser, CLexicalStructure& structure);
// What no segment covers becomes one word.
void AddUncoveredWords(const CLexicalAnalyser& analyser, CLexicalStructure& structure);
