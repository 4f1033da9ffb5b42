/*
 * Flattens a match into lists of its node matches by walking down from an item to its nodes and on
 * to their child items. The lists hold pointers into the match and are good only while it stays
 * unchanged.
 */
#include "semantics/structure/CollocationMatch.h"

#include "dictionary/expressions/Collocation.h"

namespace {

enum class TAdditionalItems : bool { Skipped, Taken };

void collectNodeMatches(const CCollocationItemMatch& match, TAdditionalItems additional, CCollocationNodeMatches& nodes)
{
	// Leaves out the whole branch, so ordinary items below an additional one are skipped too.
	if (match.IsAdditional && additional == TAdditionalItems::Skipped)
		return;
	for (const CCollocationNodeMatch& node : match.NodeMatches) {
		nodes.push_back(&node);
		for (const CCollocationItemMatch& child : node.ChildMatches)
			collectNodeMatches(child, additional, nodes);
	}
}

} // namespace

CCollocationNodeMatches CCollocationItemMatch::CollectAllMatches() const
{
	CCollocationNodeMatches nodes;
	collectNodeMatches(*this, TAdditionalItems::Taken, nodes);
	return nodes;
}

CCollocationNodeMatches CCollocationItemMatch::CollectReattachedMatches() const
{
	CCollocationNodeMatches nodes = CollectAllMatches();
	// Erasing keeps the order, so parents still come first.
	std::erase_if(nodes, [](const auto* node) { return node->Item->GetReattachmentSlot() == UndefinedSemanticSlot; });
	return nodes;
}

CCollocationNodeMatches CCollocationItemMatch::CollectMainMatches() const
{
	CCollocationNodeMatches nodes;
	collectNodeMatches(*this, TAdditionalItems::Skipped, nodes);
	return nodes;
}

bool CCollocationItemMatch::Covers(const CCollocationItemMatch& other) const
{
	const CCollocationNodeMatches own = CollectMainMatches();
	// Compares nodes and not items, so matches of different collocations can cover one another.
	return std::ranges::all_of(other.CollectMainMatches(), [&](const CCollocationNodeMatch* node) {
		return std::ranges::find(own, node->Constituent, &CCollocationNodeMatch::Constituent) != own.end();
	});
}
