/*
 * Walks the non-tree links of a structure from a node to the nodes that share its class. Both
 * collectors run the same search and differ only in which end of a link they start from, while
 * FindClassLink looks up a single link.
 */
#include "semantics/structure/LinkedConstituents.h"

#include "semantics/structure/LinkEditing.h"

// Searches in rounds: with links from A to B and from B to C, the first round from A adds B, the
// second C, and the third nothing, which ends it. Leaving out the start and whatever is listed
// already also ends it on a circle.
static void collectLinkedEnds(const CSemanticStructure& structure, const CConstituent& node,
                              CConstituent* LinkEditing::CLink::*from, CConstituent* LinkEditing::CLink::*to,
                              CArray<CConstituent*>& list)
{
	const auto stepFrom = [&](auto isInFrontier) {
		for (const LinkEditing::CLink& link : structure.NonTreeLinks) {
			if (link.IsActiveClassReplicating() && link.Type != TNonTreeLinkType::Elliptic &&
			    isInFrontier(link.*from) && link.*to != &node && !LinkEditing::IsAmong(link.*to, list))
				list.push_back(link.*to);
		}
	};
	std::size_t begin = list.size();
	stepFrom([&](const CConstituent* end) { return end == &node; });
	while (begin < list.size()) {
		// The count is fixed before the round, so that nodes added during it wait for the next.
		// The span is made anew for each link, as push_back may move the list.
		const std::size_t count = list.size() - begin;
		stepFrom(
			[&](const CConstituent* end) { return LinkEditing::IsAmong(end, std::span(list).subspan(begin, count)); });
		begin += count;
	}
}

void CollectLinkedProforms(const CSemanticStructure& structure, const CConstituent& node, CArray<CConstituent*>& list)
{
	collectLinkedEnds(structure, node, &LinkEditing::CLink::Controller, &LinkEditing::CLink::Proform, list);
}

void CollectLinkedControllers(const CSemanticStructure& structure, const CConstituent& node,
                              CArray<CConstituent*>& list)
{
	collectLinkedEnds(structure, node, &LinkEditing::CLink::Proform, &LinkEditing::CLink::Controller, list);
}

const CSemanticStructureNonTreeLink* FindClassLink(const CSemanticStructure& structure, const CConstituent& proform)
{
	const auto found = std::ranges::find_if(structure.NonTreeLinks, [&](const LinkEditing::CLink& link) {
		return link.Proform == &proform && link.IsActiveClassReplicating();
	});
	return found != structure.NonTreeLinks.end() ? &*found : nullptr;
}
