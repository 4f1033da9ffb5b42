#pragma once

#include "syntax/coordination/ConjunctionLinkModel.h"

#include <optional>

class CXmlLog;

// Ways to coordinate in the debug log: the rule with its qualities, and how two conjuncts agree by it.
void WriteConjunctionLinkModel(CXmlLog& log, const CConjunctionLinkModel& model);
void WriteConjunctionLinkModelAgreement(CXmlLog& log, const CConjunctionLinkModel& model, const CGrammarValueSet& head,
                                        const CGrammarValueSet& conjunct,
                                        std::optional<std::u16string_view> title = {});
