#pragma once

struct CTextAnalysis;

// Finds out which words of a text and its translation belong together, and numbers their constituents. Without readings
// on both sides none gets a number. The current context is that of the text.
void AlignParallelVariables(CTextAnalysis& text, CTextAnalysis& translation);
