// Which nodes a translation into a class covers: the node gets the class, and the other words of its collocation go.

#include "dictionary/expressions/Collocation.h"
#include "semantics/structure/FreeChildren.h"
#include "semantics/structure/LinkedConstituents.h"
#include "semantics/structure/SemanticStructure.h"
#include "semantics/translations/Translation.h"
#include "semantics/translations/TranslationCoverage.h"

namespace {

bool wouldBeMissed(const CSemanticStructure& structure, const CConstituentChild& entry)
{
	// A proform that has its class from a controller is no loss, since the meaning stays with the
	// controller.
	const auto givesClass = [&](const auto& link) { return link.Proform == entry.Child && link.IsClassReplicating; };
	return CanBeFreeChild(entry) && std::ranges::none_of(structure.NonTreeLinks, givesClass);
}

bool canBeDropped(const CSemanticStructure& structure, const CTranslation& translation,
                  const CItemMatchVariant& variant, const CConstituent& node)
{
	// Children that the translation covers don't count here, because they are judged as nodes of
	// their own items.
	const auto isLost = [&](const CConstituentChild& entry) {
		return !translation.CoversConstituent(entry.Child->ID) && wouldBeMissed(structure, entry);
	};
	const auto isLinkedToIt = [&](const CItemMatch* match) { return match->Item->GetLinkedItem() == variant.Item; };
	// HasFreeChildren tells how things stood when the match was made, the children how they stand
	// now; both must allow it. An item with a word of its own also needs a quality item that is
	// linked to it.
	return !variant.HasFreeChildren && std::ranges::none_of(node.Children, isLost) &&
	       (variant.Item->GetOwnWord().empty() || std::ranges::any_of(translation.GetQualityItems(), isLinkedToIt));
}

bool coverDroppedNodes(const CSemanticStructure& structure, const CConstituentIdMap& nodes,
                       const CTranslation& translation, CTranslationCoverages& coverages)
{
	CArray<const CCollocationItem*> failed;
	const CItemMatch* const tree = translation.GetItemMatchTree();
	// This has to come first: a node that has gone from below the root gives a plain false here,
	// while GetConstituentById below insists on finding it.
	if (tree != nullptr && !tree->Variants.front().IsStillOnTree(failed, nodes))
		return false;
	for (const CItemMatch* const match : translation.GetQualityItems()) {
		// An item with a reattachment slot keeps its node, so that node is not dropped.
		if (match->Item->GetReattachmentSlot() != UndefinedSemanticSlot)
			continue;
		for (const CItemMatchVariant& variant : match->Variants) {
			CConstituent& node = GetConstituentById(nodes, variant.ConstituentID);
			if (!canBeDropped(structure, translation, variant, node))
				return false;
			coverages.push_back({.Constituent = &node, .IsDropped = true});
		}
	}
	return true;
}

void coverLinkedNodes(const CSemanticStructure& structure, CTranslationCoverage root, CTranslationCoverages& coverages)
{
	const auto cover = [&](std::span<CConstituent* const> linked, bool CTranslationCoverage::*reason) {
		for (CConstituent* const node : linked) {
			// Only the root and dropped nodes block a linked one. Entries made by the first call
			// don't, so a proform can get a second entry for the other reason.
			const auto coversItself = [&](const CTranslationCoverage& known) {
				return known.Constituent == node && !known.IsLinked && !known.IsLinkedToRoot;
			};
			if (std::ranges::any_of(coverages, coversItself))
				continue;
			CTranslationCoverage& added = coverages.emplace_back(root);
			added.Constituent = node;
			added.*reason = true;
		}
	};
	CArray<CConstituent*> linked;
	CollectLinkedProforms(structure, *root.Constituent, linked);
	// Proforms must stay in front of the controllers. With two proforms and one controller, all
	// three get an entry with IsLinked, and the first two another with IsLinkedToRoot.
	const std::size_t proformCount = linked.size();
	CollectLinkedControllers(structure, *root.Constituent, linked);
	cover(linked, &CTranslationCoverage::IsLinked);
	cover(std::span(linked).first(proformCount), &CTranslationCoverage::IsLinkedToRoot);
}

} // namespace

CConstituent* FindCoveredConstituents(const CSemanticStructure& structure, const CConstituentIdMap& nodes,
                                      const CTranslation& translation, CTranslationCoverages& coverages)
{
	Verify(translation.GetTargetItem() == nullptr,
	       "translation into a collocation is not written yet: CCollocationSynthesizer::FindCoveredConstituents");
	coverages.clear();
	// After a null result the list may still hold nodes that were added before the failure.
	if (!coverDroppedNodes(structure, nodes, translation, coverages))
		return nullptr;
	const CTranslationCoverage root = {.Constituent = &GetConstituentById(nodes, translation.GetConstituentID()),
	                                   .Class = translation.GetTargetClass()};
	// The root goes in before the linked nodes are collected, so that it is not covered again as
	// one of them.
	coverages.push_back(root);
	coverLinkedNodes(structure, root, coverages);
	return GetGroupAnchor(coverages);
}
