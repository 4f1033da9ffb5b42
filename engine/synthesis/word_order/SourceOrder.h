#pragma once

#include "semantics/structure/SemanticStructure.h"

// The order of the source text, which the target text keeps where nothing speaks against it.

// The mean position of all words of a subtree; none if none of them stood in the text.
inline constexpr int NoSourcePosition = INT_MAX;
int GetAverageSourcePosition(const CConstituent& node);

// Orders the children in a whole subtree as they stood in the source text, on neither side of their parents. Those that
// didn't stand there come last. But a conjunct follows its head, and who shares a child follows who has it.
void SynthesizeInitialOrder(const CSemanticStructure& structure, CConstituent& node);

// Of all children of a node, by their indexes.
void EnforcePrecedencePairs(CArray<int>& order, const CSemanticStructure& structure, const CConstituent& node);
