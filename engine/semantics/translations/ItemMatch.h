#pragma once

#include "semantics/structure/Constituent.h"

class CCollocationItem;
struct CCollocationItemMatch;
struct CItemMatch;

// What a translation remembers of where its collocation was found. It knows nodes by their IDs, so it holds for every
// copy of the tree.

// One node in the place of one item.
struct CItemMatchVariant {
	const CCollocationItem* Item = nullptr;
	int SlotPosition = 0; // in the list of the item
	std::int32_t ConstituentID = 0;
	bool HasFreeChildren = false;
	CArray<CItemMatch> Children; // no initialiser: it would need the whole type here

	// Whether all nodes below are still there, and hang on each other as they did. The first item whose node doesn't is
	// appended to the list. Its own node must be in the map.
	bool IsStillOnTree(CArray<const CCollocationItem*>& failed, const CConstituentIdMap& nodes) const;
};

// All nodes that stand for an item below one parent.
struct CItemMatch {
	const CCollocationItem* Item = nullptr;
	CArray<CItemMatchVariant> Variants = {};

	// Additional items are left out.
	static CItemMatch From(const CCollocationItemMatch& match);
};

// It must be there.
inline CConstituent& GetConstituentById(const CConstituentIdMap& nodes, std::int32_t id)
{
	const auto found = nodes.find(id);
	Verify(found != nodes.end(), "no constituent has this ID");
	return *found->second;
}
