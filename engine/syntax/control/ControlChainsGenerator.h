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
class CControlChainsGenerator : public Zentha::CSimpleGenerator<CLexicalVariantWithQuality> {
public:
	static constexpr int NoChain = -1;

	// The one for which BuildVariants found no class.
	int FailingChain = NoChain;

	bool HasChains() const { return !Variants.empty(); }

	// For a graph, given by its roots and the tree that it was split from, while each fragment still has one class.
	// False when a chain has no possible class.
	bool BuildVariants(const CPreciseConstituent& tree, std::span<CPreciseConstituent* const> roots,
	                   std::span<const CControlChain> chains);
	// For the best tree of a root of that graph. False when it leaves a chain without classes.
	bool RestrictToTree(const CControlChainsGenerator& ofGraph, std::span<const CControlChain> chains,
	                    const CPreciseConstituent& root);
	// Replaces the list by a class for each chain. False when no combination is left.
	bool GetNextChainSet(CArray<const CSemanticClass*>& classes);

private:
	// One side of a member that has a certain class: a slot, or its parent.
	struct CMemberSide {
		static constexpr int Parent = -1;

		TConstituentIdentity Member;
		std::int32_t ClassNumber;
		int Slot;

		bool operator==(const CMemberSide&) const = default;
	};
	struct CMemberSideHash {
		std::size_t operator()(const CMemberSide& side) const
		{
			return static_cast<std::uint32_t>(side.Slot) * 1089u + static_cast<std::uint32_t>(side.Member) * 33u +
			       static_cast<std::uint32_t>(side.ClassNumber);
		}
	};
	struct CNeighbourClasses {
		const CGenericModel* Model = nullptr;
		CDynamicBitSet Classes;
	};

	// What the graph has on each side. Once the fragments of a member are merged, the graph itself no longer tells.
	CHashMap<CMemberSide, CNeighbourClasses, CMemberSideHash> neighbours;

	void collectNeighbours(const CPreciseConstituent& parent, bool isMember,
	                       const CHashSet<TConstituentIdentity>& members,
	                       CHashSet<const CPreciseConstituent*>& visited);
	void recordNeighbour(const CPreciseConstituent& member, int slot, const CPreciseConstituent& neighbour);
	bool admitsNeighbour(const CMemberSide& side, const CPreciseConstituent& neighbour) const;
	bool fitsNeighbours(const CSemanticClass& lexicalClass, const CPreciseConstituent& member,
	                    const CPreciseConstituent& parent) const;
	int findChainWithChoice(std::span<const CControlChain> chains, const CPreciseConstituent& member) const;
	bool restrictBelow(const CControlChainsGenerator& ofGraph, std::span<const CControlChain> chains,
	                   const CPreciseConstituent& parent);
};
