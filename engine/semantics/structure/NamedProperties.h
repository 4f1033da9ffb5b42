#pragma once

// The named properties that the engine itself gives to nodes; rules may ask for them like for their own.

// It was not in the text, but made by a rule or for a collocation.
inline constexpr const char16_t* SubstitutedByRuleOrCollocationProperty = u"SubstitutedByRuleOrCollocation";

// It stands for the root item of a collocation, or for an item below that.
inline constexpr const char16_t* CollocationRootProperty = u"CollocationRoot";
inline constexpr const char16_t* CollocationChildProperty = u"CollocationChild";
