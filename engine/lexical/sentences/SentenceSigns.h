#pragma once

#include "lexical/graph/LexicalStructure.h"

// What the lexical segments of a text tell about where sentences begin and end.

// Compounds: between its first part and the rest, nothing can begin or end.
bool IsCompositeSplitPoint(const CLexicalStructure& structure, int position);
bool StartsCompositeTail(const CLexicalStructure& structure, int position);

// False for a word without lexemes.
bool AllLexemesCarry(const CLexicalSegment& segment, TGrammeme grammeme);
bool AnyLexemeCarries(const CLexicalSegment& segment, TGrammeme grammeme);

// Is the word written with a capital, or without letters? Some words that begin small have one inside: "iPhone".
bool IsCapitalized(const CLexicalSegment& word);
// What the words of the stretch fulfil: a small first word leaves only TC_Normal. Words that are always written with
// capitals count for both.
CTextCapitalizations ComputeCapitalizationSet(const CLexicalStructure& structure, int from, int to);
// Leaves what a construction may take that wants at least these capitals; false, and no change, when nothing is enough.
bool RestrictCapitalization(CTextCapitalizations& fulfilled, SembraEngine::TTextCapitalization wanted);

// Takes the longest word each time, unless a punctuator is listed before it.
struct CWordCount {
	int Words = 0;
	bool IsFirstCapitalized = false;
};
CWordCount CountWordsOnGreedyPath(const CLexicalStructure& structure, int from, int to);

// Does what stands here go on with what was before: a comma, a closing bracket?
bool IsContinuation(const CLexicalStructure& structure, int position);
// A grammatical word with a capital that it wouldn't have elsewhere, and a small word behind it.
bool IsNewSentenceStart(const CLexicalStructure& structure, int position);
