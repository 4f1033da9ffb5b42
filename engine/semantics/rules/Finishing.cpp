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
	CConstituent* ancestor = nodes.front();
	for (const CConstituent* const node : nodes) {
		ancestor = ancestor->FindCommonAncestor(*node);
		if (ancestor == nullptr)
			return false;
	}
	if (IsAmong(ancestor, nodes))
		return false;

	CNodes chain, ordered;
	structure.GetConjunctionChain(*FindBranch(ancestor, nodes.back()), chain);
	for (const CConstituent* const conjunct : chain) {
		const auto found =
			std::ranges::find(nodes, conjunct, [&](CConstituent* node) { return FindBranch(ancestor, node); });
		if (found != nodes.end())
			AddOnce(ordered, *found);
	}
	if (ordered.size() != nodes.size())
		return false;
	nodes = std::move(ordered);
	return true;
}
