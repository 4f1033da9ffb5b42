#pragma once

#include "synthesis/collocations/CollocationVariant.h"

class CSemanticStructure;

// Finds out whether a translation can be realised at its node, and which words of the source would take over which
// items of the target. It changes nothing.
class CCollocationVariantMatcher {
public:
	// To choose among translations it is enough to know what they would do; a coordination may still be split then.
	enum class TPurpose { Choice, Realization };

	// The map needs the subtree of the node.
	CCollocationVariantMatcher(const CSemanticStructure& structure, const CConstituentIdMap& nodes,
	                           CConstituent& constituent, const CTranslation& translation)
		: structure(structure), nodes(nodes), constituent(constituent), translation(translation)
	{
	}

	// The variant must be new. If the answer is false, it is of no use.
	bool EvaluateVariant(CCollocationVariant& variant, TPurpose purpose) const;

private:
	const CSemanticStructure& structure;
	const CConstituentIdMap& nodes;
	CConstituent& constituent;
	const CTranslation& translation;

	bool isSourceStillThere() const;

	// ---- Which words go with which items

	bool matchItems(CCollocationVariant& variant, const CCollocationItem& root) const;
	void matchItemSubtree(CCollocationVariant& variant, const CCollocationItem& item, bool hasVariablePair) const;
	const CItemMatch* findSourceItemMatch(const CCollocationItem& item, bool hasVariablePair) const;
	bool hasSingleVariableItems(const CCollocationItem& root) const;

	const CItemMatch* findSingleChildMatch() const;
	bool replaceSingleChild(CCollocationVariant& variant, const CItemMatch& source,
	                        const CCollocationItem& target) const;
	bool continueChain(CCollocationVariant& variant, const CItemMatch& source, const CCollocationItem& target) const;
	bool takeOver(CCollocationVariant& variant, const CItemMatch& source, const CCollocationItem& target) const;

	// ---- What becomes of the others

	bool collectUncoveredChildren(const CConstituent& node, CArray<CConstituent*>& uncovered) const;
	bool collectDroppedConstituents(CCollocationVariant& variant) const;
	bool canBeDropped(const CItemMatchVariant& source, const CConstituent& node) const;
	bool areDropsClosedUnderConjunction(const CCollocationVariant& variant) const;
};
