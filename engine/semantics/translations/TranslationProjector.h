#pragma once

#include "base/OrderedMap.h"
#include "semantics/translations/ItemMatch.h"

class CSemanticStructure;

// Carries translations over to a tree in which conjuncts have got copies of what they shared.
class CTranslationProjector {
public:
	using CCopyMap = COrderedMap<std::int32_t, std::int32_t>; // from the ID of a node to those of its copies

	CTranslationProjector(const CSemanticStructure& structure, const CCopyMap& copies, const CConstituentIdMap& nodes)
		: structure(structure), copies(copies), nodes(nodes)
	{
	}

	// Appends one for each place where a translation holds now. New ones belong to the heap of the sentence.
	void ProjectTranslations(std::span<CTranslation* const> translations, CArray<CTranslation*>& projected) const;

private:
	using CVariants = CArray<CItemMatchVariant>;

	const CSemanticStructure& structure;
	const CCopyMap& copies;
	const CConstituentIdMap& nodes;

	void projectClass(CTranslation& translation, CArray<CTranslation*>& projected) const;
	void projectCollocation(const CTranslation& translation, CArray<CTranslation*>& projected) const;
	bool projectMatch(CItemMatch& match, const CConstituent& parent) const;
	void projectVariant(CItemMatchVariant variant, const CConstituent& node, CVariants& projected) const;
	bool orderAsChain(CVariants& variants) const;
};
