#pragma once

#include "sembra/AnalysisEngine.h"

// A structure of a sentence for a person to read. Each word has a line, indented below its head, with the slot that it
// fills, its role and its meaning; "+" joins a conjunct to the word before it. The links outside the tree follow;
// where they lead into an earlier sentence, its word is looked up among the results for the whole text.
std::string DescribeTree(const SembraEngine::ISemanticSentence& sentence, int structure = 0,
                         std::span<const SembraEngine::AnalysisResultItem> wholeText = {});

// The same for a semantic tree that is not empty. Each node has a line with its role and its class, the word that it
// comes from, its semantemes and the fixed expressions that begin at it.
std::string DescribeMeaning(const SembraEngine::ISemanticSentence& sentence,
                            std::span<const SembraEngine::AnalysisResultItem> wholeText = {});

// Fills up with blanks; the standard library would count bytes.
std::string Column(std::u16string_view text, std::size_t width);
