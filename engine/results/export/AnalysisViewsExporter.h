#pragma once

class CPreciseConstituent;
class CSentenceOfWords;
struct CExportSettings;

// Copies what the steps before the tree thought of a sentence into it, as far as the settings ask for that. The root is
// that of any of its trees, and its graphs were told to keep these things.
void ExportAnalysisViews(const CExportSettings& settings, const CPreciseConstituent& root,
                         const CSentenceOfWords& words);
