#pragma once

#include "dictionary/rules/RuleStream.h"

class CConstituent;

// What a rule asks of the node that it is tried on, and of its children. Of the many rules of a language nearly all are
// for other nodes; this tells them apart without reading the rule again.
class CRuleDemands {
public:
	explicit CRuleDemands(const void* ruleBody);

	// Otherwise the rule does nothing to the node.
	bool AreMetBy(const CConstituent& node) const { return areMet(demands, node); }
	// Whether nodes of these classes, which have their ancestors among them, may do so.
	bool MayBeMetBy(const CDynamicBitSet& classes) const;

private:
	struct CDemand;
	using CAlternatives = CArray<CDemand>; // one must be met
	using CDemands = CArray<CAlternatives>;
	struct CDemand {
		TRuleItemKind Kind;
		std::int32_t Operand = 0;
		CDemands OfChild = {};

		bool IsMetBy(const CConstituent& node) const;
	};
	class CReader;

	CDemands demands;

	static bool areMet(const CDemands& demands, const CConstituent& node);
};

// Those of all rules of a language, in their order.
struct CLanguageRuleDemands {
	explicit CLanguageRuleDemands(const CSemanticDictionary& dictionary);

	const CArray<CRuleDemands> OfAnalysis;
	const CArray<CRuleDemands> OfSynthesis;
};
