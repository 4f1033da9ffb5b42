#pragma once

#include "semantics/analysis/SemanticGraphSplitter.h"

// The class of an open chain is chosen tree by tree, for all members at once. So the graph must not yield trees that
// differ in nothing else: all fragments of each member are merged into its best one, which gets all their classes, and
// the links at both of its ends forget their semantic slots.
//
// The splitter has split the tree and pruned its cache.
void MergeChainFragments(const CSemanticGraphSplitter& splitter, const CPreciseConstituent& tree,
                         std::span<const CControlChain> chains);
