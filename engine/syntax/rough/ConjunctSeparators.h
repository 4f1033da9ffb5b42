#pragma once

#include "dictionary/rules/ConjunctionRule.h"
#include "syntax/rough/LogCoordSystem.h"

// The punctuators of some logical positions, among which conjunction rules look for their separators.
class CConjunctSeparators {
public:
	// Both ends included.
	CConjunctSeparators(const CLogCoordSystem& coords, int first, int last)
	{
		for (int position = first; position <= last; ++position) {
			written |= coords.GetPosition(position).Punctuators;
			absorbed |= coords.GetPosition(position).BracketAbsorbedPunctuators;
		}
	}

	std::uint32_t SeenBy(const CConjunctionRule& rule) const
	{
		return rule.LooksAtBrackets() ? written | absorbed : written;
	}

private:
	std::uint32_t written = 0;
	std::uint32_t absorbed = 0;
};
