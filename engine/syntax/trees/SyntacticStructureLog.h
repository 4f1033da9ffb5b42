#pragma once

#include "syntax/trees/SyntacticStructure.h"

// Syntactic structures in the debug log. Nothing is written while the log is off.

// What the node links to as the thing that the structure was built from.
enum class TStructureOrigin { Tree, LinkSet };

// The tree, the links outside it, where its quality comes from, and the children that go against the markup.
void WriteSyntacticStructure(CXmlLog& log, const CSyntacticStructure& structure,
                             std::optional<std::u16string_view> title = {},
                             TStructureOrigin origin = TStructureOrigin::Tree);
void WriteStructureQuality(CXmlLog& log, const CSyntacticStructure& structure);
