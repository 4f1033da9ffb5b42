#pragma once

#include "lexical_analysis/LexicalAnalyser.h"

// Steps that divide a text into sentences and clean up around their borders.

// Adds the sentences as bracketed phrases. Statistics and log may be none.
void buildSentenceGLD(const CLexicalAnalyser& analyser, CLexicalStructure& structure, const CTextMarkup& markup,
                      CEngineStatistics* statistics, CXmlLog* log);

// A full stop behind an abbreviation may end the sentence, too: "He came at 5 p.m." Then the sentence ends with it, and
// readings that leave it to the abbreviation go. The second function is for one full stop, by its end.
void filterAbbreviationAtSentenceEnd(CLexicalStructure& structure);
void FilterAbbreviationAtSentenceEnd(CLexicalStructure& structure, int position);

// Deletes words that begin in one sentence and end in the next.
void deleteSegmentsCrossingSentenceBounds(CLexicalStructure& structure);
