/*
 * Helpers that multiply a link for several nodes and sort nodes by the coordination they lie in.
 */
#include "semantics/rules/Finishing.h"

void Finishing::InsertLinkCopies(CLinks& links, int index, TLinkEnd end, CNodeSpan nodes)
{
	for (CConstituent* const node : nodes) {
		// Copied by value before the insertion, which may move the array. With index 2 and two
		// nodes the copies land at 3 and 4, in the order of the nodes.
		CLink copy = WithNewId(links[index]);
		copy.*end = node;
		copy.IsImproperLink |= end == &CLink::Controller;
		links.insert(links.begin() + ++index, copy);
	}
}

bool Finishing::OrderByConjuncts(const CSemanticStructure& structure, CNodes& nodes)
{
	CConstituent* ancestor = nodes.front();
	for (const CConstituent* const node : nodes) {
		if (ancestor != nullptr)
			ancestor = ancestor->FindCommonAncestor(*node);
	}
	if (IsAmong(ancestor, nodes))
		return false;

	// While a translation is built, conjuncts move to their new tree one by one.
	const auto getConjunct = [ancestor](CConstituent* node) {
		return ancestor != nullptr ? FindBranch(ancestor, node) : node;
	};
	CNodes chain, ordered;
	structure.GetConjunctionChain(*getConjunct(nodes.back()), chain);
	for (const CConstituent* const conjunct : chain) {
		if (const auto found = std::ranges::find(nodes, conjunct, getConjunct); found != nodes.end())
			AddOnce(ordered, *found);
	}
	// Too few are found if two nodes share a conjunct or one lies outside the chain.
	if (ordered.size() != nodes.size())
		return false;
	nodes = std::move(ordered);
	return true;
}
