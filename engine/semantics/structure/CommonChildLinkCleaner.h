#pragma once

#include "semantics/structure/SemanticStructureTransformer.h"

// Tidies the links of a structure that was just made from a syntactic one: it finds dependents that are shared where
// nothing is coordinated, and decides through which of its links a proform has its class.
class CCommonChildLinkCleaner {
public:
	// Of a conjunct in a run of them, which is known by its first one.
	struct CConjunctPlace {
		const CConstituent* First;
		int Index;
	};
	using CConjunctPlaces = CHashMap<const CConstituent*, CConjunctPlace>;

	explicit CCommonChildLinkCleaner(CSemanticStructure& structure, CStructureLinksEraser* eraser = nullptr)
		: structure(structure), transformer(structure, eraser)
	{
	}

	// Whether the parents of its ends are neighbouring conjuncts. An improper link must have one proper partner, and
	// their controllers must be coordinated.
	bool IsJoiningConjuncts(const CSemanticStructureNonTreeLink& link) const;
	// Appends the node and the proforms that stand for it by sharing or movement, unless the list has them.
	void CollectCopies(CConstituent& node, CArray<CConstituent*>& copies) const;

	// A segment is a part of a chain whose conjuncts fill one slot.
	void BuildConjunctionMaps(CConjunctPlaces& chainOf, CConjunctPlaces& segmentOf) const;
	// Anew for all links, so that a proform has its class from one source: where there is a choice, the first conjunct.
	void ComputeImproperFlags();

private:
	CSemanticStructure& structure;
	const CSemanticStructureTransformer transformer;
};
