/*
 * Builds chains from links and lets callers find the chain of a node. Chains of conjuncts grow
 * link by link and may be merged, so the map from node to chain has to follow each change; those
 * of shared dependents are taken group by group from a copy of the links. A row works on plain
 * indexes instead: the steps are joined first, and the chain is then read by following them from a
 * given node.
 */
#include "synthesis/coordination/ConjunctionChains.h"

#include "dictionary/rules/ConjunctionRule.h"

// A link with a model is judged by its rule alone, and isn't homogeneous if the model has none;
// without a model, equal surface slots suffice.
static bool isHomogeneous(const CSemanticStructureConjunctionLink& link)
{
	if (link.Model != nullptr)
		return link.Model->Rule != nullptr && link.Model->Rule->IsHomogeneous();
	return link.Head->GetSurfaceSlotInParent() == link.Conjunct->GetSurfaceSlotInParent();
}

// ==== Conjuncts

const CConjunctionChains::CChain* CConjunctionChains::Find(const CConstituent& node) const
{
	const auto found = chainOfNode.find(&node);
	return found != chainOfNode.end() ? found->second : nullptr;
}

void CConjunctionChains::CollectConjunctionChains(const CSemanticStructure& structure)
{
	for (const CSemanticStructureConjunctionLink& link : structure.ConjunctionLinks) {
		if (!isHomogeneous(link))
			continue;
		conjuncts.insert(link.Conjunct);
		join(*link.Head, *link.Conjunct);
	}
}

void CConjunctionChains::append(CConstituent& node, CChain& chain)
{
	chain.push_back(&node);
	chainOfNode[&node] = &chain;
}

// A new head goes to the very front, a new conjunct to the end, and of two chains the head's comes
// first. Links B to C, D to E, A to B and C to D give [B, C], [D, E], [A, B, C] and at last [A, B,
// C, D, E].
void CConjunctionChains::join(CConstituent& head, CConstituent& conjunct)
{
	const auto chainOfHead = chainOfNode.find(&head);
	const auto chainOfConjunct = chainOfNode.find(&conjunct);
	if (chainOfHead == chainOfNode.end()) {
		CChain& chain = chainOfConjunct != chainOfNode.end() ? *chainOfConjunct->second
		                                                     : *chains.emplace_back(std::make_unique<CChain>());
		if (chain.empty())
			append(conjunct, chain);
		chain.insert(chain.begin(), &head);
		chainOfNode[&head] = &chain;
		return;
	}
	CChain& chain = *chainOfHead->second;
	if (chainOfConjunct == chainOfNode.end()) {
		append(conjunct, chain);
	} else if (chainOfConjunct->second != &chain) {
		for (CConstituent* const node : std::exchange(*chainOfConjunct->second, {}))
			append(*node, chain);
	}
}

// ==== Shared dependents

const CCommonChildLinkGroup* CCommonChildChains::Find(const CConstituent& node) const
{
	const auto found = chainOfNode.find(node.ID);
	return found != chainOfNode.end() ? &chains[found->second] : nullptr;
}

void CCommonChildChains::CollectCommonChildChains(const CSemanticStructure& structure)
{
	CSemanticStructure::CNonTreeLinks links;
	std::ranges::copy_if(structure.CommonChildLinks, std::back_inserter(links),
	                     [&](const auto& link) { return link.IsInsideSubtree(*structure.Root); });
	while (!links.empty()) {
		// An index stays valid while the array of chains grows, even if its elements move.
		const std::size_t index = chains.size();
		CCommonChildLinkGroup& chain = chains.emplace_back();
		Verify(CSemanticStructureTransformer::TakeNextCommonChildGroup(links, chain),
		       "a shared dependent has only improper links");
		chainOfNode.emplace(chain.ChainLinks.front().Controller->ID, index);
		for (const CSemanticStructureNonTreeLink& link : chain.ChainLinks)
			chainOfNode.emplace(link.Proform->ID, index);
		for (const CSemanticStructureNonTreeLink& link : chain.SameProformLinks)
			chainOfNode.emplace(link.Controller->ID, index);
	}
}

// ==== Rows

bool CConjunctRow::Join(int head, int conjunct, int link)
{
	// A node leads to one next node at most, so a fork is refused and nothing is changed.
	if (IsHead(head))
		return false;
	steps[head].Next = conjunct;
	steps[head].Link = link;
	steps[conjunct].IsConjunct = true;
	return true;
}

bool CConjunctRow::CollectChain(int first, CChain& chain) const
{
	chain.Conjuncts.assign(1, first);
	chain.Links.clear();
	for (int node = first; IsHead(node); node = steps[node].Next) {
		// Without a circle, n nodes have at most n - 1 links. With 0 to 1, 1 to 2 and 2 to 0,
		// three links are collected, node 0 is still a head, and the walk stops.
		if (chain.Links.size() == steps.size())
			return false;
		chain.Links.push_back(steps[node].Link);
		chain.Conjuncts.push_back(steps[node].Next);
	}
	return true;
}
