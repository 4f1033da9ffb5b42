#pragma once

#include "services/parallel/LinearizedSentences.h"

// Adds the words that only serve grammar, such as articles, to the sentences of both sides. Each hangs on the word that
// it belongs to, in those of its classes that its pair needs. Words without a partner get none.
void AlignGrammaticals(std::span<const LinearizedSemanticStructure::CWordPairRecord> records,
                       CLinearizedSentences& source, CLinearizedSentences& target);
