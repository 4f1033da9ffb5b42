#pragma once

#include "semantics/structure/SemanticStructure.h"

// These append the nodes that have their class from a node, or give it theirs, over any number of links that are not
// elliptic; the nearest come first. What the list has already is neither added again nor passed through.
void CollectLinkedProforms(const CSemanticStructure& structure, const CConstituent& node, CArray<CConstituent*>& list);
void CollectLinkedControllers(const CSemanticStructure& structure, const CConstituent& node,
                              CArray<CConstituent*>& list);

// The first link outside of common children that gives a node its class; may be missing.
const CSemanticStructureNonTreeLink* FindClassLink(const CSemanticStructure& structure, const CConstituent& proform);
