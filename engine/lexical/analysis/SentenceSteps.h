#pragma once

#include "lexical/graph/LexicalStructure.h"

// Steps that clean up where a text was divided into sentences.

// A full stop behind an abbreviation may end the sentence, too: "He came at 5 p.m." Then the sentence ends with it, and
// readings that leave it to the abbreviation go. The position is the end of a full stop.
void FilterAbbreviationAtSentenceEnd(CLexicalStructure& structure, int position);

// Deletes words that begin in one sentence and end in the next.
void deleteSegmentsCrossingSentenceBounds(CLexicalStructure& structure);
