#pragma once

#include "syntax/trees/PreciseAnalysisResult.h"

class CPreciseConstituentsGraph;

// What the current page context is told about results, so that it can choose between the meanings of their words when
// it has seen the whole page. Nothing happens while it isn't collecting.

// Records all that the words may mean in the graph from which a result was drawn. The record may be missing.
CSentenceAnalysisStatistics* AddPageRecord(const PreciseAnalysisResult& result, const CPreciseConstituentsGraph& graph);

// These results stand: the page learns what they chose, and which earlier sentences they refer to.
void RegisterResultsOnPage(std::span<PreciseAnalysisResult* const> results);
