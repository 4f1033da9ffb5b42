#pragma once

#include "semantics/structure/SemanticStructure.h"

class CDescendantRulePath;
class CSlotCheckDescendantRule;
class CStateSet;

// Slots and syntactic forms may want something of the constituents below or above the one that has them. This checks
// it in the tree of a hypothesis, where the nodes above the top are not settled yet.
class CSynthesisDescendantsChecker {
public:
	// A requirement for ancestors that had to wait is tested again, without those for descendants.
	enum class TRules : bool { All, ForAncestors };

	CSynthesisDescendantsChecker(const CSemanticStructure& structure, const CConstituent& top, TRules rules)
		: structure(structure), top(top), rules(rules)
	{
	}

	// What the slot asks for in which a constituent stands, if there is one, and what its forms do. Something that is
	// wanted above the top counts as found, and is open.
	bool Check(CConstituent& constituent, const CSurfaceSlotInstance* slot, bool& isOpen) const
	{
		isOpen = false;
		return CheckSlotRule(constituent, slot, isOpen) && CheckFormRules(constituent, isOpen);
	}

	// These leave the flag as it is unless something is open.
	bool CheckSlotRule(const CConstituent& filler, const CSurfaceSlotInstance* slot, bool& isOpen) const;
	// The model keeps the forms that have what they need.
	bool CheckFormRules(CConstituent& constituent, bool& isOpen) const;

private:
	const CSemanticStructure& structure;
	const CConstituent& top;
	const TRules rules;

	bool checkFormRule(const CSlotCheckDescendantRule& rule, const CConstituent& constituent, bool& isOpen) const;
	bool checkDescendants(const CDescendantRulePath& path, const CConstituent& node, const CStateSet& states) const;

	struct CDepth {
		int Node = 0;
		std::size_t Link = 0; // links may lead round in a circle
	};
	bool ExistsDescendant(const CDescendantRulePath& path, const CConstituent& node, const CStateSet& states,
	                      CDepth depth) const;
	bool AllDescendants(const CDescendantRulePath& path, const CConstituent& node, const CStateSet& states) const;
	bool CheckAncestors(const CDescendantRulePath& path, const CConstituent& node, CStateSet states,
	                    bool& isOpen) const;
};
