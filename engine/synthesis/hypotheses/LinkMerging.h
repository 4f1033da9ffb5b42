#pragma once

#include "semantics/structure/SemanticStructure.h"

// Two structures began with the links of a third one. Brings what the second has changed since to the first, which
// keeps its own changes. Ends may name nodes of any of the three then: bind them to a tree.
void MergeLinks(CSemanticStructure& target, const CSemanticStructure& changed, const CSemanticStructure& base);
