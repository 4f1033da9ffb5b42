/*
 * Finds circles among links that pass a class from controller to proform, and takes out of a set
 * of variants those that would close one. The constructor gathers distinct edges and prunes them
 * to those with a way in and a way on, so a walk along them meets no dead end. FindCycle removes
 * one edge per call and prunes again, so repeated calls come to an end. ExcludeCycle works on the
 * links, not on the edges.
 */
#include "syntax/links/ReplicationGraph.h"

#include "syntax/links/LinkSetRestriction.h"

static CGroupLinks collectLinksOfCycleEdge(const CPreciseNonTreeLinks& links, const CPreciseConstituent* controller,
                                           const CPreciseConstituent* proform)
{
	CGroupLinks found;
	const auto addIfOnEdge = [&](CPreciseNonTreeLink* link) {
		if (link->Controller == controller && link->Proform == proform && link->Model->IsClassReplicating())
			found.push_back(link);
	};
	for (CPreciseNonTreeLink* const link : links) {
		addIfOnEdge(link);
		std::ranges::for_each(link->VariantList, addIfOnEdge);
	}
	return found;
}

CReplicationGraph::CReplicationGraph(const CPreciseNonTreeLinks& links) : links(links)
{
	for (const CPreciseNonTreeLink* const link : links) {
		const CEdge edge = {link->Controller, link->Proform};
		if (link->Model->IsClassReplicating())
			AddOnce(edges, edge);
	}
	prune();
}

bool CReplicationGraph::FindCycle(CCycle& cycle)
{
	if (edges.empty())
		return false;
	cycle.clear();
	const CPreciseConstituent* next = edges[0].Controller;
	for (; std::ranges::find(cycle, next) == cycle.end(); next = getLastEdgeFrom(next).Proform)
		cycle.push_back(next);
	// The walk may enter the circle from outside. With A-B, B-A, B-C, C-B it goes A, B, C and
	// meets B again, so A is dropped.
	while (cycle[0] != next)
		cycle.erase(cycle.begin());

	// Where a constituent has another way on, other cycles suffer least.
	const auto* const fork = std::find_if(cycle.begin(), cycle.end() - 1, [&](const CPreciseConstituent* controller) {
		return std::ranges::count(edges, controller, &CEdge::Controller) > 1;
	});
	// Without a fork the search yields the last constituent. The edge erased is the one the walk
	// took, since both ask getLastEdgeFrom.
	edges.erase(&getLastEdgeFrom(*fork));
	prune();
	return true;
}

// First the variants that lack the first edge, then those that have it and lack the second, and so on.
void CReplicationGraph::ExcludeCycle(CVariantNodes& roots, const CCycle& cycle) const
{
	Verify(cycle.size() >= 2, "a constituent is its own controller");
	CVariantNodes open;
	for (int i = 0; i + 1 < cycle.size(); ++i) {
		CVariantNodes closedSoFar;
		// Only variants that have this edge go on to the next split, so none lands in open twice.
		SplitByLinkGroup(collectLinksOfCycleEdge(links, cycle[i], cycle[i + 1]), roots, &open, closedSoFar);
		roots = std::move(closedSoFar);
	}
	roots = ExcludeLinkSet(collectLinksOfCycleEdge(links, cycle.back(), cycle[0]), roots);
	roots.insert(roots.begin(), open.begin(), open.end());
}

const CReplicationGraph::CEdge& CReplicationGraph::getLastEdgeFrom(const CPreciseConstituent* controller) const
{
	const auto edge = std::ranges::find(edges.rbegin(), edges.rend(), controller, &CEdge::Controller);
	Verify(edge != edges.rend(), "a dead end among cycles of links");
	return *edge;
}

// Drops the edges that nothing leads to, or that lead nowhere.
void CReplicationGraph::prune()
{
	// An erased edge may leave its neighbours dangling, hence the repeated passes. Going backwards
	// keeps the indexes still to be visited valid.
	for (int countBefore = -1; countBefore != edges.size();) {
		countBefore = edges.size();
		for (int i = edges.size(); i-- > 0;) {
			if (std::ranges::find(edges, edges[i].Controller, &CEdge::Proform) == edges.end() ||
			    std::ranges::find(edges, edges[i].Proform, &CEdge::Controller) == edges.end())
				edges.erase(&edges[i]);
		}
	}
}
