#pragma once

#include "semantics/translations/ItemMatch.h"

class CTranslation;

// One word of the target tree that stands for an item of a target collocation.
struct CRealizationNode : CManaged {
	CRealizationNode* Parent = nullptr;
	const CCollocationItem* Item = nullptr; // missing for a root that becomes a class
	int ItemNumber = 0;                     // among the children of the item above
	// What it takes over from the source; a new node is made where there is none.
	CConstituent* SourceConstituent = nullptr;
	CArray<std::unique_ptr<CRealizationNode>> Children = {};
	CRealizationNode* HeadNode = nullptr;   // the conjunct before it
	CRealizationNode* SharedNode = nullptr; // the same item below the conjunct before its parent

	// Known once it is realised.
	CConstituent* TargetConstituent = nullptr;
	CTranslation* Translation = nullptr;

	// Whether a word stands for this item or one below it, or will.
	bool Uses(const CConstituent& word) const
	{
		return SourceConstituent == &word || TargetConstituent == &word ||
		       std::ranges::any_of(Children, [&](const auto& child) { return child->Uses(word); });
	}
};

// How a translation can be realised at its node.
struct CCollocationVariant : CManaged {
	// A target item and those whose words it takes over, in the order in which they were found.
	struct CItemPair {
		const CCollocationItem* Target;
		const CItemMatch* Source;
	};

	CRealizationNode Root;
	CArray<CItemPair> ItemMatches;
	CArray<CConstituent*> DroppedConstituents;
	CArray<const CItemMatchVariant*> ReattachedVariants; // they hang on the whole afterwards
	// The only word below the source, whose place other words take. It is among the dropped ones.
	CConstituent* SingleChildConstituent = nullptr;

	const CItemMatch* FindSourceOf(const CCollocationItem& target) const
	{
		const auto found = std::ranges::find(ItemMatches, &target, &CItemPair::Target);
		return found != ItemMatches.end() ? found->Source : nullptr;
	}
	bool IsTaken(const CCollocationItem& source) const
	{
		return std::ranges::any_of(ItemMatches, [&](const CItemPair& pair) { return pair.Source->Item == &source; });
	}
	bool IsTaken(std::int32_t constituentID) const
	{
		return std::ranges::any_of(ItemMatches, [=](const CItemPair& pair) {
			return std::ranges::count(pair.Source->Variants, constituentID, &CItemMatchVariant::ConstituentID) > 0;
		});
	}
};
