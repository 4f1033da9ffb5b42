/*
 * Carries a list of translations over to a structure in which some nodes have got copies under
 * further IDs. A translation without an item match tree stays as it is and is duplicated for each
 * copy of its node. One with a tree is matched again from its root down and gives a new
 * translation for each root place that still holds. The descent is mutually recursive:
 * projectVariant tries a node and asks projectMatch about each item below it, which in turn offers
 * the node's children to projectVariant. At each level orderAsChain decides whether the places
 * found may stand together.
 */
#include "semantics/translations/TranslationProjector.h"

#include "semantics/structure/SemanticStructure.h"
#include "semantics/translations/Translation.h"

void CTranslationProjector::ProjectTranslations(std::span<CTranslation* const> translations,
                                                CArray<CTranslation*>& projected) const
{
	for (CTranslation* const translation : translations) {
		if (translation->GetItemMatchTree() == nullptr)
			projectClass(*translation, projected);
		else
			projectCollocation(*translation, projected);
	}
}

void CTranslationProjector::projectClass(CTranslation& translation, CArray<CTranslation*>& projected) const
{
	projected.push_back(&translation);
	// If the node is 5 and its copies are 9 and 12, three entries come out: the original pointer,
	// still on 5, and new ones on 9 and 12.
	for (const std::int32_t id : copies.ValuesOf(translation.GetConstituentID()))
		projected.emplace_back(new CTranslation(translation, CTranslation::TTree::Copied))->SetConstituentID(id);
}

void CTranslationProjector::projectCollocation(const CTranslation& translation, CArray<CTranslation*>& projected) const
{
	const CItemMatch& tree = *translation.GetItemMatchTree();
	const CItemMatchVariant& root = tree.Variants.front();
	if (!copies.contains(root.ConstituentID) && !nodes.contains(root.ConstituentID))
		return;
	CVariants roots;
	projectVariant(root, GetConstituentById(nodes, root.ConstituentID), roots);
	for (const std::int32_t id : copies.ValuesOf(root.ConstituentID))
		projectVariant(root, GetConstituentById(nodes, id), roots);
	// One root place that fits nowhere in the chain drops the whole collocation, even if the
	// others matched.
	if (!orderAsChain(roots))
		return;
	for (CItemMatchVariant& variant : roots) {
		// The copy is made without its tree because a new one follows, holding just one root
		// variant.
		CTranslation& copy = *projected.emplace_back(new CTranslation(translation, CTranslation::TTree::Dropped));
		copy.SetItemMatchTree({tree.Item, {std::move(variant)}});
	}
}

bool CTranslationProjector::projectMatch(CItemMatch& match, const CConstituent& parent) const
{
	// Collected apart, since the loop still reads the old variants. The match is overwritten even
	// when the answer is false, which does no harm: projectVariant works on its own copy and then
	// discards it.
	CVariants projected;
	for (const CItemMatchVariant& variant : match.Variants) {
		const auto projectOnChild = [&](std::int32_t id) {
			const auto entry = std::ranges::find(parent.Children, id, [](const auto& each) { return each.Child->ID; });
			if (entry != parent.Children.end())
				projectVariant(variant, *entry->Child, projected);
		};
		projectOnChild(variant.ConstituentID);
		std::ranges::for_each(copies.ValuesOf(variant.ConstituentID), projectOnChild);
	}
	match.Variants = std::move(projected);
	return orderAsChain(match.Variants);
}

// It is appended if all its items have their nodes below this one.
void CTranslationProjector::projectVariant(CItemMatchVariant variant, const CConstituent& node,
                                           CVariants& projected) const
{
	variant.ConstituentID = node.ID;
	if (std::ranges::all_of(variant.Children, [&](CItemMatch& below) { return projectMatch(below, node); }))
		projected.push_back(std::move(variant));
}

// An item needs a node, and several must be neighbours in one coordination.
bool CTranslationProjector::orderAsChain(CVariants& variants) const
{
	using CLink = CSemanticStructureConjunctionLink;
	if (variants.empty())
		return false;
	auto chainEnd = variants.begin() + 1; // those behind it are yet to be placed
	const auto findNeighbour = [&](std::int32_t id, CConstituent* CLink::*from, CConstituent* CLink::*to) {
		const auto link =
			std::ranges::find(structure.ConjunctionLinks, id, [&](const CLink& each) { return (each.*from)->ID; });
		if (link == structure.ConjunctionLinks.end())
			return variants.end();
		return std::ranges::find(chainEnd, variants.end(), ((*link).*to)->ID, &CItemMatchVariant::ConstituentID);
	};
	// With links 1 to 2 and 2 to 3, the variants 2, 1, 3 become 2, 3, 1 by the swap, then 1, 2, 3
	// by the rotation. The search starts at chainEnd, so a variant already placed is not found
	// again.
	for (; chainEnd != variants.end(); ++chainEnd) {
		if (const auto next = findNeighbour(chainEnd[-1].ConstituentID, &CLink::Head, &CLink::Conjunct);
		    next != variants.end()) {
			std::iter_swap(chainEnd, next);
			continue;
		}
		const auto previous = findNeighbour(variants.front().ConstituentID, &CLink::Conjunct, &CLink::Head);
		if (previous == variants.end())
			return false;
		std::rotate(variants.begin(), previous, previous + 1);
	}
	return true;
}
