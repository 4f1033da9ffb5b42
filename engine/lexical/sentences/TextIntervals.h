#pragma once

#include "lexical/graph/LexicalStructure.h"

struct CTextRange {
	int Begin;
	int End;

	bool operator==(const CTextRange&) const = default;
};

// Cuts a text where no sentence goes on: at the ends of paragraphs, at empty lines, at the lines of a list, between
// links, at bars and bullets, and behind labels such as "1." or "(a)". Blanks around the pieces belong to none.
CArray<CTextRange> ComputeIntervals(const CLexicalStructure& structure);
