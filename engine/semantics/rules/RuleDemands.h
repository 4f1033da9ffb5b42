#pragma once

#include "base/DynamicBitSet.h"
#include "base/OrderedMap.h"

class CConstituent;
class CSemanticClass;
class CSemanticDictionary;

// Finds the rules that may be for a node. Of the hundreds of a language nearly all ask for a class, a slot or a child;
// the few that are left tell by their conditions, when they are applied.
class CRuleDemands {
public:
	// The rules have the numbers of their bodies, some of which may be missing.
	explicit CRuleDemands(std::span<const void* const> ruleBodies);

	// By what the node is, and where. Holds until it, its place or its children change.
	CDynamicBitSet FindRulesFor(const CConstituent& node) const;
	// Many of those want the node to have a certain grammeme or semanteme.
	bool HasValuesFor(int rule, const CConstituent& node) const;

private:
	// What a node has, in the order of how much it tells.
	enum class TTrait { Class, ClassOfChild, SurfaceSlot, SemanticSlot, Child };
	static constexpr int TraitCount = 5;
	struct CDemand {
		TTrait Trait;
		int Number;
	};
	static constexpr std::uint16_t AnyValue = 0xFFFF;
	struct CWantedValues {
		TGrammeme Grammeme = AnyValue;
		TSemanteme Semanteme = AnyValue;
	};
	class CReader;

	std::array<COrderedMap<int, CDynamicBitSet>, TraitCount> rulesByTrait;
	CDynamicBitSet otherRules;
	CArray<CWantedValues> wantedValues; // by rule

	void addRulesFor(TTrait trait, int number, CDynamicBitSet& rules) const;
	void addRulesForClass(TTrait trait, const CSemanticClass* semanticClass, CDynamicBitSet& rules) const;
};

// The rules that may be for each of some nodes.
class CRulesForNodes {
public:
	// The nodes must live as long.
	CRulesForNodes(const CRuleDemands& demands, std::span<CConstituent* const> nodes) : demands(demands), nodes(nodes)
	{
		Refresh();
	}

	// Due when a node, its place or its children have changed.
	void Refresh();
	// The first from this number on that may be for any of them; -1 when there is none.
	int FindNext(int from) const { return ofAll.FindNext(from); }
	bool IsFor(int rule, std::size_t node) const
	{
		return ofNodes[node].Contains(rule) && demands.HasValuesFor(rule, *nodes[node]);
	}

private:
	const CRuleDemands& demands;
	const std::span<CConstituent* const> nodes;
	CArray<CDynamicBitSet> ofNodes;
	CDynamicBitSet ofAll;
};

// Those of all rules of a language, in their order.
struct CLanguageRuleDemands {
	explicit CLanguageRuleDemands(const CSemanticDictionary& dictionary);

	const CRuleDemands OfAnalysis;
	const CRuleDemands OfSynthesis;
	const CRuleDemands AfterSynthesis; // the rules that see the finished tree
};
