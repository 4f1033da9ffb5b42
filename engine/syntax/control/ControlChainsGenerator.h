#pragma once

#include "foundation/SimpleGenerator.h"
#include "semantics/analysis/ControlChain.h"

// A class for a whole chain, and the best tree that a semantic graph has with it.
struct CLexicalVariantWithQuality {
	const CSemanticClass* Class;
	CQuality Quality;
};

// Chooses a class for each control chain, the best combination first. A semantic graph has one generator that rates
// the classes, and each of its trees gets another one with those that suit it.
//
// Rating is not written yet: anything but a list without chains is an internal error.
class CControlChainsGenerator : public Zentha::CSimpleGenerator<CLexicalVariantWithQuality> {
public:
	bool HasChains() const { return !Variants.empty(); }

	// For a graph, given by its roots and the tree that it was split from. False when a chain has no possible class.
	bool BuildVariants(const CPreciseConstituent& tree, std::span<CPreciseConstituent* const> roots,
	                   std::span<const CControlChain> chains);
	// For the best tree of a root of that graph. False when it leaves a chain without classes.
	bool RestrictToTree(const CControlChainsGenerator& ofGraph, std::span<const CControlChain> chains,
	                    const CPreciseConstituent& root);
	// Replaces the list by a class for each chain. False when no combination is left.
	bool GetNextChainSet(CArray<const CSemanticClass*>& classes);
};
