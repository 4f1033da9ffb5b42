#pragma once

#include "dictionary/rules/RuleStream.h"

class CConstituent;
struct CConstituentChild;

// Conditions that look at one node alone. They are most of a rule, and need neither a call nor memory.
class CAttributeChecker {
public:
	// Only rules of translation have a target.
	CAttributeChecker(CRuleStream& stream, const CSemanticDictionary* targetDictionary)
		: stream(stream), targetDictionary(targetDictionary)
	{
	}

	// The open item has this kind. No answer for a kind that needs more than the node.
	std::optional<bool> CheckAttribute(TRuleItemKind kind, const CConstituent& node);

	static bool AllowsGrammeme(const CConstituent& node, TGrammeme grammeme);
	static bool HasSemanteme(const CConstituent& node, TSemanteme semanteme);
	// Without slots for a node that hangs nowhere.
	static const CConstituentChild& EntryOf(const CConstituent& node);

protected:
	CRuleStream& stream;

	static bool isOfClass(const CConstituent& node, std::int32_t classNumber);
	static bool hasCategory(const CConstituent& node, TGrammarCategory category);
	// None unless the node fills such a slot.
	std::optional<int> semanticSlotClassOf(const CConstituent& node) const;
	std::optional<int> surfaceSlotClassOf(const CConstituent& node) const;

private:
	const CSemanticDictionary* const targetDictionary;

	bool checkFunction(const CConstituent& node);
	bool classHasSemanteme(const CConstituent& node, TSemanteme semanteme) const;
};
