#pragma once

#include "base/Containers.h"

#include <algorithm>

// The named properties that the engine itself gives to nodes; rules may ask for them like for their own.

// It was not in the text, but made by a rule or for a collocation.
inline constexpr const char16_t* SubstitutedByRuleOrCollocationProperty = u"SubstitutedByRuleOrCollocation";

// It stands for the root item of a collocation, or for an item below that.
inline constexpr const char16_t* CollocationRootProperty = u"CollocationRoot";
inline constexpr const char16_t* CollocationChildProperty = u"CollocationChild";
// A collocation has given it its class.
inline constexpr const char16_t* ClassChangedByCollocationProperty = u"ClassChangedByCollocation";

// Unless the list has it.
inline void AddNamedProperty(CArray<const char16_t*>& properties, const char16_t* added)
{
	const auto isAdded = [&](std::u16string_view property) { return property == added; };
	if (std::ranges::none_of(properties, isAdded))
		properties.push_back(added);
}
