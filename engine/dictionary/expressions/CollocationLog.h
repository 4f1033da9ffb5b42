#pragma once

#include "dictionary/file/ObjectLog.h"

// References in the debug log, which the viewer follows; an empty attribute for no object. The attribute needs a name.

// Shown by the name of the collocation, unless a value is given.
void WriteCollocationLink(CXmlLog& log, const CSemanticDictionary& dictionary, TObjectId collocation,
                          std::u16string_view name, std::optional<std::u16string_view> value = {},
                          int previewFlags = XPF_None);
void WriteCollocationItemLink(CXmlLog& log, const CSemanticDictionary& dictionary, TObjectId item,
                              std::u16string_view name);
