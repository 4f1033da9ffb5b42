#pragma once

#include "semantics/structure/SemanticStructureTransformer.h"

// The chains of conjuncts that fill one slot together, or would do so once their links have a rule.
class CConjunctionChains {
public:
	using CChain = CArray<CConstituent*>;

	explicit CConjunctionChains(const CSemanticStructure& structure) { CollectConjunctionChains(structure); }

	// Whether it follows another member of its chain.
	bool IsConjunct(const CConstituent& node) const { return conjuncts.contains(&node); }
	const CChain* Find(const CConstituent& node) const; // may be missing

private:
	CConstituentSet conjuncts;
	CArray<std::unique_ptr<CChain>> chains; // one that was joined to another is empty
	CHashMap<const CConstituent*, CChain*> chainOfNode;

	void CollectConjunctionChains(const CSemanticStructure& structure);
	void join(CConstituent& head, CConstituent& conjunct);
	void append(CConstituent& node, CChain& chain);
};

// The chains of shared dependents inside the tree, found by the ID of any of their nodes.
class CCommonChildChains {
public:
	explicit CCommonChildChains(const CSemanticStructure& structure) { CollectCommonChildChains(structure); }

	const CCommonChildLinkGroup* Find(const CConstituent& node) const; // may be missing

private:
	CArray<CCommonChildLinkGroup> chains;
	CHashMap<std::int32_t, std::size_t> chainOfNode;

	void CollectCommonChildChains(const CSemanticStructure& structure);
};

// Some nodes, and the links that lead from one to the next.
class CConjunctRow {
public:
	struct CChain {
		CArray<int> Conjuncts; // indexes of the nodes, and of the links between them
		CArray<int> Links;
	};

	explicit CConjunctRow(int nodeCount) : steps(nodeCount) {}

	// False when the head has a link already.
	bool Join(int head, int conjunct, int link);
	bool IsHead(int node) const { return steps[node].Next != None; }
	bool IsConjunct(int node) const { return steps[node].IsConjunct; }
	// False when the links run in a circle.
	bool CollectChain(int first, CChain& chain) const;

private:
	static constexpr int None = -1;
	struct CStep {
		int Next = None;
		int Link = None;
		bool IsConjunct = false;
	};
	CArray<CStep> steps;
};
