#pragma once

#include "synthesis/collocations/CollocationVariant.h"

class CSemanticStructure;

// Whether a word may be made for an item that has none in the source.
bool CanCreateConstituentFor(const CCollocationItem& item);

// Grows the tree of a variant, whose root and matches are known, from the items below that root.
class CRealizationTreeBuilder {
public:
	CRealizationTreeBuilder(const CSemanticStructure& structure, const CConstituentIdMap& nodes,
	                        const CConstituent& constituent, CCollocationVariant& variant)
		: structure(structure), nodes(nodes), constituent(constituent), variant(variant)
	{
	}

	bool Build() { return buildRealizationTree(variant.Root); }
	// Whether the conjuncts of the source don't stand the other way round.
	bool CheckConjunctionItems() const;

private:
	struct CSiblingPair {
		const CRealizationNode* Head;
		const CRealizationNode* Conjunct;
	};

	const CSemanticStructure& structure;
	const CConstituentIdMap& nodes;
	const CConstituent& constituent;
	CCollocationVariant& variant;
	CArray<CRealizationNode*> madeNodes;
	CArray<CSiblingPair> siblingPairs;

	bool buildRealizationTree(CRealizationNode& node);
	bool addChildNodes(CRealizationNode& parent, const CCollocationItem& item, int number);
	bool addReattachedNodes(CRealizationNode& parent, const CCollocationItem& item, int number);
	CRealizationNode& addNode(CRealizationNode& parent, const CCollocationItem& item, int number, CConstituent* source);
	CRealizationNode* findNodeOf(const CCollocationItem& item) const;
	bool areParentsConjoined(const CRealizationNode& node, const CRealizationNode& earlier) const;
	void pairSiblings(std::span<const CSiblingPair> neighbours);
};
