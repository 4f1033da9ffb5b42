#pragma once

#include "lexical/sentences/SentenceFindingContext.h"

class CTextInterval;

// Divides an interval into sentences by its punctuation, where no dictionary says what a sentence is. Where the end of
// a sentence is not sure, it adds several.
void DivideWithoutDictionary(const CSentenceFindingContext& context, const CTextInterval& interval);
