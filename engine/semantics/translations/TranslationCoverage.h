#pragma once

#include "semantics/structure/Constituent.h"

class CCollocationItem;
class CSemanticStructure;

// What a translation would do to one node.
struct CTranslationCoverage {
	CConstituent* Constituent = nullptr;
	// What the node would stand for in the target language; either may be missing.
	const CCollocationItem* Item = nullptr;
	const CSemanticClass* Class = nullptr;
	bool IsDropped = false;      // it disappears
	bool IsLinked = false;       // it only shares its class with another covered node, so its slot is free
	bool IsLinkedToRoot = false; // it is a proform of the translated node

	bool operator==(const CTranslationCoverage&) const = default;
	bool IsCompatibleWith(const CTranslationCoverage& other) const;
};

using CTranslationCoverages = CArray<CTranslationCoverage>;

// The lowest node that has all these nodes below it; none if the root is among them.
CConstituent* GetGroupAnchor(std::span<const CTranslationCoverage> coverages);

// What a translation would do to the tree, which stays as it is. Answers the anchor of that, or none if the translation
// can't be realised at its node. The map has all nodes of the tree.
CConstituent* FindCoveredConstituents(const CSemanticStructure& structure, const CConstituentIdMap& nodes,
                                      const CTranslation& translation, CTranslationCoverages& coverages);
