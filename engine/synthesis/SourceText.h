#pragma once

#include "semantics/structure/Constituent.h"

// Whether a word of the source text stands behind the node.
inline bool StoodInText(const CConstituent& node) { return node.TextInfo && !node.TextInfo->Word.Text.empty(); }
