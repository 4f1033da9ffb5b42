#include "semantics/rules/Finishing.h"

void Finishing::InsertLinkCopies(CLinks& links, int index, TLinkEnd end, CNodeSpan nodes)
{
	for (CConstituent* const node : nodes) {
		CLink copy = WithNewId(links[index]);
		copy.*end = node;
		copy.IsImproperLink |= end == &CLink::Controller;
		links.insert(links.begin() + ++index, copy);
	}
}

bool Finishing::OrderByConjuncts(const CSemanticStructure& structure, CNodes& nodes)
{
	const auto orderAlongChain = [&](const CConstituent& conjunct, auto getConjunct) {
		CNodes chain, ordered;
		structure.GetConjunctionChain(conjunct, chain);
		for (const CConstituent* const next : chain) {
			if (const auto found = std::ranges::find(nodes, next, getConjunct); found != nodes.end())
				AddOnce(ordered, *found);
		}
		if (ordered.size() != nodes.size())
			return false;
		nodes = std::move(ordered);
		return true;
	};
	// While a translation is built, the conjuncts move to their new tree one by one.
	if (nodes.size() > 1 && orderAlongChain(*nodes.back(), std::identity()))
		return true;

	CConstituent* ancestor = nodes.front();
	for (const CConstituent* const node : nodes) {
		ancestor = ancestor->FindCommonAncestor(*node);
		if (ancestor == nullptr)
			return false;
	}
	return !IsAmong(ancestor, nodes) && orderAlongChain(*FindBranch(ancestor, nodes.back()),
	                                                    [&](CConstituent* node) { return FindBranch(ancestor, node); });
}
