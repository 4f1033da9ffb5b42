#pragma once

#include "semantics/rules/RuleInterpreter.h"

class CGrammemeSynthesisRule;
class CAlternativeImplementationRule;
class CConstituent;
class CRuleDemands;

// The rules by which a language says what its grammar can't say by itself: they set grammemes, insert or move nodes and
// change classes. An applier serves one call, and tells what a rule has done to the node besides.
//
// A node in an idiomatic slot is left alone, and so is one that stands for a shared dependent.
class CSynthesisRulesApplier {
public:
	// The rule after which the node had another parent, and the one after which it had another class.
	const CGrammemeSynthesisRule* MovingSynthesisRule = nullptr;
	const CGrammemeSynthesisRule* ReclassingSynthesisRule = nullptr;
	bool HasReshapedNode() const { return MovingSynthesisRule != nullptr || ReclassingSynthesisRule != nullptr; }

	enum class TStage { DuringStructure, AfterStructure };
	// Those of the language, or of the node's class, in their order. The first that moves or reclasses the node ends
	// the list, and its quality is 0 then.
	CQuality ApplyDictionaryRules(CSemanticStructure& structure, CConstituent& node, TStage stage);
	CQuality ApplyClassRules(CSemanticStructure& structure, CConstituent& node);
	// Says in other words what the class says; ImpossibleQuality where the rule doesn't apply.
	CQuality ApplyAlternativeRepresentation(int rule, CSemanticStructure& structure, CConstituent& node);

	// The rules that see the finished tree. The models follow; false when one can't, and then the rest is left undone.
	static bool ApplyGrammemeSynthesisAfterStructure(CSemanticStructure& structure);

private:
	// The demands tell which of the rules may be for a node; without them all are tried.
	template <class TRules>
	CQuality applyRules(const TRules& rules, const CRuleDemands* demands, CSemanticStructure& structure,
	                    CConstituent& node);
};

// Whether the rule applied. It is reported under the name of the rule set.
bool ApplySynthesisRule(CRuleInterpreter& interpreter, const CGrammemeSynthesisRule& rule,
                        CSemanticStructure& structure, CConstituent& node, CQuality& quality);
bool ApplyAlternativeRepresentationRule(CRuleInterpreter& interpreter, const CAlternativeImplementationRule& rule,
                                        CSemanticStructure& structure, CConstituent& node, CQuality& quality);
