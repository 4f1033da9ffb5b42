#pragma once

#include "syntax/rough/GenericConstituent.h"

// What stands between two rough conjuncts, as the check of a pair and its later re-checks all see it. Sets of
// punctuators have a bit for each.

// The punctuators with which the rule joins conjuncts.
std::uint32_t GetSeparatorsOfRule(const CConjunctionRule& rule);

// Those that it finds at a position before a right conjunct. It may look into ignorable brackets there.
std::uint32_t FindSeparatorsOfRule(const CConjunctionRule& rule, const CGenericConstituent& right, int position);

// Whether a position has no punctuators but these, those that go with them, and those that never need a reason.
bool ArePunctuatorsAccountedFor(const CGenericConstituentsGraph& graph, int position, std::uint32_t accounted);

// Whether the rule joins the two at a position: they meet there, one of its separators stands there, and nothing else
// does but what belongs to them or is tolerated.
bool CanBeJoinedAt(const CGenericConstituent& left, const CGenericConstituent& right, const CConjunctionRule& rule,
                   int position, std::uint32_t tolerated = 0);

// While conjuncts are being tried, nothing is known yet about their places in a chain.
void OpenCoordinationCategories(CGrammarValueSet& value);
