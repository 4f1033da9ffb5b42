#pragma once

#include "semantics/translations/TranslationCoverage.h"

// The nodes of one coordination.
using CConjunctionGroup = CArray<const CConstituent*>;

// A translation that can be realised at its node.
struct CTranslationItem {
	CTranslation* Translation = nullptr;
	CTranslationCoverages Coverages = {};
	// The coordinations of which it covers the parent and a member.
	CArray<const CConjunctionGroup*> ConjunctionGroups = {};
};

// Translations between which synthesis decides together, when it comes to the anchor.
struct CTranslationGroup {
	CArray<CTranslationItem> Items;
	CConstituent* Anchor = nullptr;
	CTranslationCoverages Coverages; // of all items
};

// Finds out which translations can be realised in a sentence, and which of them at once. Those that concern the same
// nodes are gathered, and then parted into groups without conflicts: groups with one anchor are alternatives.
class CTranslationGrouper {
public:
	explicit CTranslationGrouper(const CSemanticStructure& structure);

	// They refer to the grouper.
	const CArray<CTranslationGroup>& Group(std::span<const std::unique_ptr<CTranslation>> candidates);

private:
	const CSemanticStructure& structure;
	CConstituentIdMap nodes;
	CArray<CConjunctionGroup> conjunctionGroups; // those whose members have one parent
	CArray<CTranslationGroup> groups;

	void BuildConjunctionGroups();
	void GroupTranslationsByNode(std::span<const std::unique_ptr<CTranslation>> candidates);
	bool TryTranslation(CTranslationGroup& group, CTranslation& translation) const;
	void CollectItemConjunctionGroups(CTranslationItem& item) const;
	void MergeOverlappingGroups();
	void SplitGroupsIntoCompatibleSets();
};
