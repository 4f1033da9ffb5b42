#pragma once

#include "dictionary/statistics/StatisticsTables.h"

class CConjunctionRule;

// Which of two conjuncts have no core in the text.
struct CCorelessConjuncts {
	static constexpr int Combinations = 4;

	bool Left = false;
	bool Right = false;

	int Index() const { return 2 * Left + Right; }
};

// How common conjunction rules are, and how far apart their conjuncts stand. Rules with one statistics index were
// counted together. Distances are in words, between the cores.
class CConjunctionStatistics {
public:
	explicit CConjunctionStatistics(const CSemanticDictionary& dictionary);

	CQuality GetRuleQuality(const CConjunctionRule& rule) const;

	// Beyond what was counted it falls evenly, but not below -2.
	CQuality GetDistanceQuality(const CConjunctionRule& rule, CCorelessConjuncts coreless, int distance) const;
	// Conjuncts at this distance or farther apart are not worth trying.
	int GetDistanceLimit(const CConjunctionRule& rule, CCorelessConjuncts coreless) const;

private:
	const CCountedArray<std::int32_t>& rules;
	const CReferenceArray& distances;

	std::span<const std::int32_t> getDistances(const CConjunctionRule& rule, CCorelessConjuncts coreless) const;
};
