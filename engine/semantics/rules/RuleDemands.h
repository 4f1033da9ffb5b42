#pragma once

#include "dictionary/rules/RuleStream.h"

class CConstituent;

// What a rule asks of the very node that it is tried on. Of the many rules of a language nearly all are for other
// nodes; this tells them apart without reading the rule again.
class CRuleDemands {
public:
	explicit CRuleDemands(const void* ruleBody);

	// Otherwise the rule does nothing to the node.
	bool AreMetBy(const CConstituent& node) const;

private:
	struct CDemand {
		TRuleItemKind Kind;
		std::int32_t Operand;

		bool IsMetBy(const CConstituent& node) const;
	};
	using CAlternatives = CArray<CDemand>;
	class CReader;

	CArray<CAlternatives> demands; // one of each must be met
};

// Those of all rules of a language, in their order.
struct CLanguageRuleDemands {
	explicit CLanguageRuleDemands(const CSemanticDictionary& dictionary);

	const CArray<CRuleDemands> OfAnalysis;
	const CArray<CRuleDemands> OfSynthesis;
};
