/*
 * Turns a found match into a copy that names its nodes by ID, and later checks such a copy against
 * a tree through the map of its IDs. Both work down through items and variants recursively.
 */
#include "semantics/translations/ItemMatch.h"

#include "semantics/structure/CollocationMatch.h"

bool CItemMatchVariant::IsStillOnTree(CArray<const CCollocationItem*>& failed, const CConstituentIdMap& nodes) const
{
	const CConstituent* const parent = &GetConstituentById(nodes, ConstituentID);
	for (const CItemMatch& below : Children) {
		for (const CItemMatchVariant& child : below.Variants) {
			// A node that now hangs below another parent counts as lost, just like one that is
			// missing.
			const auto found = nodes.find(child.ConstituentID);
			if (found == nodes.end() || found->second->Parent != parent) {
				failed.push_back(child.Item);
				return false;
			}
			if (!child.IsStillOnTree(failed, nodes))
				return false;
		}
	}
	return true;
}

CItemMatch CItemMatch::From(const CCollocationItemMatch& match)
{
	CItemMatch copy = {match.Item};
	for (const CCollocationNodeMatch& node : match.NodeMatches) {
		CItemMatchVariant variant = {node.Item, node.SlotPosition, node.Constituent->ID, node.HasFreeChildren, {}};
		for (const CCollocationItemMatch& below : node.ChildMatches) {
			// What is left out here can't make IsStillOnTree fail later.
			if (!below.IsAdditional)
				variant.Children.push_back(From(below));
		}
		copy.Variants.push_back(std::move(variant));
	}
	return copy;
}
