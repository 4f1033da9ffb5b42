#pragma once

#include "base/DynamicBitSet.h"
#include "base/OrderedMap.h"

class CConstituent;
class CSemanticClass;
class CSemanticDictionary;

// What rules are found by: what a node is and where it hangs, and then the same of its children.
struct CNodeTraits {
	const CSemanticClass* Class;
	std::uint16_t SurfaceSlot;
	std::uint16_t SemanticSlot;

	bool operator==(const CNodeTraits&) const = default;
};
using CFamilyTraits = CShortArray<CNodeTraits, 8>;
CFamilyTraits GetFamilyTraits(const CConstituent& node);

// Finds the rules that may be for a node. Of the hundreds of a language nearly all ask for a class, a slot or a child,
// and most for several of these; the few that are left tell by their conditions, when they are applied.
class CRuleDemands {
public:
	// The rules have the numbers of their bodies, some of which may be missing.
	explicit CRuleDemands(std::span<const void* const> ruleBodies);

	CDynamicBitSet FindRulesFor(const CFamilyTraits& family) const;
	// Most of those want the node or a child to have certain grammemes or semantemes.
	bool HasValuesFor(int rule, const CConstituent& node) const;

private:
	// What rules are found by, in the order of how much it tells.
	enum class TTrait {
		Class,
		ClassOfChild,
		SurfaceSlot,
		SurfaceSlotOfChild,
		SemanticSlot,
		SemanticSlotOfChild,
		Child
	};
	static constexpr int TraitCount = 7;
	enum class TValue { Grammeme, GrammemeOfChild, Semanteme, SemantemeOfChild };
	// One of the alternatives is enough.
	template <class TKind>
	struct CAlternative {
		TKind Kind;
		int Number;
	};
	template <class TKind>
	using CDemand = CShortArray<CAlternative<TKind>, 8>;
	class CReader;

	// The rules whose first demand is met, those whose second one is, and so on. All have to be.
	static constexpr int MaxTraitDemands = 3;
	using CRuleSets = std::array<CDynamicBitSet, MaxTraitDemands>;

	std::array<COrderedMap<int, CRuleSets>, TraitCount> rulesByTrait;
	CRuleSets undemandingRules;
	CArray<CArray<CDemand<TValue>>> valueDemands; // by rule

	void addRulesFor(TTrait trait, int number, CRuleSets& rules) const;
	void addRulesForClass(TTrait trait, const CSemanticClass* semanticClass, CRuleSets& rules) const;
	static bool hasValue(const CConstituent& node, const CAlternative<TValue>& value);
};

// The rules that may be for each of some nodes.
class CRulesForNodes {
public:
	// The nodes must live as long.
	CRulesForNodes(const CRuleDemands& demands, std::span<CConstituent* const> nodes)
		: demands(demands), nodes(nodes), ofNodes(nodes.size())
	{
		Refresh();
	}

	// Due when a node, its place or its children may have changed.
	void Refresh();
	// The first from this number on that may be for any of them; -1 when there is none.
	int FindNext(int from) const { return ofAll.FindNext(from); }
	bool IsFor(int rule, std::size_t node) const
	{
		return ofNodes[node].Rules.Contains(rule) && demands.HasValuesFor(rule, *nodes[node]);
	}

private:
	struct CRulesForNode {
		CFamilyTraits Family; // for which they were found
		CDynamicBitSet Rules;
	};

	const CRuleDemands& demands;
	const std::span<CConstituent* const> nodes;
	CArray<CRulesForNode> ofNodes;
	CDynamicBitSet ofAll;
};

// Those of all rules of a language, in their order.
struct CLanguageRuleDemands {
	explicit CLanguageRuleDemands(const CSemanticDictionary& dictionary);

	const CRuleDemands OfAnalysis;
	const CRuleDemands OfSynthesis;
	const CRuleDemands AfterSynthesis; // the rules that see the finished tree
};
