#pragma once

#include "sembra/SemanticSentence.h"

// A structure of a sentence for a person to read. Each word has a line, indented below its head, with the slot that it
// fills, its role and its meaning; "+" joins a conjunct to the word before it. The links outside the tree follow.
std::string DescribeTree(const SembraEngine::ISemanticSentence& sentence, int structure = 0);

// Fills up with blanks; the standard library would count bytes.
std::string Column(std::u16string_view text, std::size_t width);
