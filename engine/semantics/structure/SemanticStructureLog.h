#pragma once

#include <optional>
#include <string_view>

class CConstituent;
class CSemanticStructure;
class CXmlLog;

// Trees of meanings in the debug log. Nothing is written while the log is off.

// A subtree, titled with the name of its root unless a title is given. With a structure its nodes lead to their links.
void WriteConstituent(CXmlLog& log, const CConstituent& node, std::optional<std::u16string_view> title = {},
                      const CSemanticStructure* structure = nullptr);
void WriteSemanticStructure(CXmlLog& log, const CSemanticStructure& structure,
                            std::optional<std::u16string_view> title = {});
