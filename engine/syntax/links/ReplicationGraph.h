#pragma once

#include "syntax/links/LinkSetVariantNode.h"

// Who may get its class from whom. No set of links may close a circle in it, where nobody has a class to give.
class CReplicationGraph {
public:
	// Each is the controller of the next, and the last one of the first.
	using CCycle = CShortArray<const CPreciseConstituent*, 8>;

	explicit CReplicationGraph(const CPreciseNonTreeLinks& links);

	// Takes an edge of the cycle out, so that the next call finds another. False when none is left.
	bool FindCycle(CCycle& cycle);
	// Leaves the variants in which some edge of the cycle has no link.
	void ExcludeCycle(CVariantNodes& roots, const CCycle& cycle) const;

private:
	struct CEdge {
		const CPreciseConstituent* Controller;
		const CPreciseConstituent* Proform;

		bool operator==(const CEdge&) const = default;
	};

	const CPreciseNonTreeLinks& links;
	CShortArray<CEdge, 16> edges;

	const CEdge& getLastEdgeFrom(const CPreciseConstituent* controller) const;
	void prune();
};
