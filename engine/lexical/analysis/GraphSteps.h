#pragma once

#include "lexical/analysis/LexicalAnalyser.h"

// Steps of the lexical analysis that look at the graph as a whole.

// Keeps the paths with the least text that nobody knows or that had to be corrected.
void filterByShortestPath(CLexicalStructure& structure);

// Where the document says how else a stretch may be written, a separator of that text is another reading.
void addAlternativeTextSegments(const CLexicalAnalyser& analyser, CLexicalStructure& structure);

// Bridges dead ends, so that a path leads to the end of the text.
void makeEndReachable(const CLexicalAnalyser& analyser, CLexicalStructure& structure);

// Deletes what is on no path from the begin to the end.
void FilterUnreachableNodes(CLexicalStructure& structure);

// For the longest number at each position.
void DeletePunctuatorsInsideAllNumbers(const CLexicalAnalyser& analyser, CLexicalStructure& structure);

// The mark of a footnote is neither a number nor an acronym.
void filterNumbersOverReference(CLexicalStructure& structure);
