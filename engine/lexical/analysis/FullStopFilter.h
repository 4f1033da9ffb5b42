#pragma once

#include "lexical/analysis/LexicalAnalyser.h"

// Deletes the full stops that belong to an abbreviation, so that no sentence ends with them.
void filterFullStops(const CLexicalAnalyser& analyser, CLexicalStructure& structure);
