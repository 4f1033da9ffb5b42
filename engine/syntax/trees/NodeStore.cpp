/*
 * Hashes the keys of node variants, mostly by the addresses they hold, and empties a store of its
 * nodes and models.
 */
#include "syntax/trees/NodeStore.h"

std::size_t CNodeVariantKeyHash::operator()(const CNodeVariantKey& key) const
{
	std::size_t hash = key.ParentGrammarValue.GetHashCode();
	const auto add = [&](const void* address) { hash = 33 * hash + reinterpret_cast<std::uintptr_t>(address); };
	add(key.Constituent);
	add(key.SurfaceSlot);
	add(key.RuleVariant);
	std::ranges::for_each(key.SlotRestrictions, add);
	std::ranges::for_each(key.Links, add);
	return hash;
}

void CNodeStore::Clear()
{
	// The variants go first, since their lists point to nodes that are deleted next.
	Variants.clear();
	for (CPreciseConstituent* const node : Nodes) {
		node->ClearFillerVariants();
		delete node;
	}
	Nodes.clear();
	if (!AreModelsInUse) {
		for (const CPreciseModel* const model : Models)
			delete model;
	}
	Models.clear();
}
