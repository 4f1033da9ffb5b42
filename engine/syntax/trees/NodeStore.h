#pragma once

#include "syntax/links/LinksOfSubtrees.h"

// A constituent of the tree in the place where it is to be built anew.
struct CNodeVariantKey {
	CPreciseConstituent* Constituent = nullptr;
	// The root has none of the others.
	const CSurfaceSlotInstance* SurfaceSlot = nullptr;
	CGrammarValueSet ParentGrammarValue;
	CArray<const CSemanticSlot*> SlotRestrictions;            // what the parent lets this slot express, sorted
	const CRequiredFillingRuleVariant* RuleVariant = nullptr; // only for a required filler
	CLinksOfSubtrees::CLinks Links;                           // that bear on its subtree

	bool operator==(const CNodeVariantKey&) const = default;
};
struct CNodeVariantKeyHash {
	std::size_t operator()(const CNodeVariantKey& key) const;
};
using CNodeVariantList = CShortArray<CPreciseConstituent*, 2>;
struct CNodeVariants {
	CNodeVariantList Nodes;
	// Constituents that failed on the way, each once; others may have taken their place.
	CPreciseConstituents FailedConstituents;
};

// The nodes of a tree that is built anew for each set of links, and the models that they stand on. The sets differ in
// few links, so most nodes serve for many of them.
class CNodeStore {
public:
	COrderedMap<CNodeVariantKey, CNodeVariants, CNodeVariantKeyHash> Variants;
	CPreciseConstituents Nodes; // each once; the lists only point to them
	CArray<CPreciseModel*> Models;
	CArray<const CBaseNonTreeLink*> KnownLinks; // see CLinksOfSubtrees
	// Structures have no nodes of a store, but they share its models.
	bool AreModelsInUse = false;

	CNodeStore() = default;
	CNodeStore(const CNodeStore&) = delete;
	CNodeStore& operator=(const CNodeStore&) = delete;
	~CNodeStore() { Clear(); }
	void Clear();
};
