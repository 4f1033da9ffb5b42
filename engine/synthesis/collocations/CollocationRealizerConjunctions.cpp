// The links between conjuncts follow the items of an expression.

#include "dictionary/SemanticDictionary.h"
#include "semantics/structure/LinkEditing.h"
#include "synthesis/collocations/CollocationRealizer.h"

using namespace LinkEditing;

// X+K and H+Y become X+H+K+Y.
void CCollocationRealizer::addConjunctionLink(CConstituent& head, CConstituent& conjunct)
{
	CSemanticStructure::CConjunctionLinks& links = structure.ConjunctionLinks;
	const auto isThere = [&](const CConjunctionLink& link) { return link.Head == &head && link.Conjunct == &conjunct; };
	// A second call for H+K would otherwise find that very link both before K and behind H, turn
	// it into K+H and then add H+K, which makes a circle.
	if (std::ranges::any_of(links, isThere))
		return;
	if (CConjunctionLink* const before = FindLink(links, &CConjunctionLink::Conjunct, &conjunct))
		before->Conjunct = &head;
	if (CConjunctionLink* const behind = FindLink(links, &CConjunctionLink::Head, &head))
		behind->Head = &conjunct;
	links.push_back(
		{.Head = &head, .Conjunct = &conjunct, .Type = constituent.GetDictionary().Header().AnyConjunctionType});
}

// A word that went down in the tree hands its links to the node above it that stands beside the other conjuncts.
void CCollocationRealizer::repairConjunctionLinks(const CCollocationVariant& variant)
{
	CSemanticStructure::CConjunctionLinks& links = structure.ConjunctionLinks;
	const auto repairAt = [&](CConstituent& node) {
		CNodes chain, parents;
		CArray<int> linkIndexes, brokenLinks;
		transformer.CollectConjunctionChain(node, chain, linkIndexes);
		if (linkIndexes.empty() || std::ranges::count(chain, nullptr, &CConstituent::Parent) > 0)
			return;
		std::ranges::transform(chain, std::back_inserter(parents), &CConstituent::Parent);
		CConstituent* const top = FindCommonAncestor(parents);
		// Take A directly below S, and B below N, which is itself below S. For A the common
		// ancestor S is its own parent and nothing is done; for B the branch is N, and A+B becomes
		// A+N.
		if (top == node.Parent)
			return;
		CConstituent* const branch = FindBranch(top, &node);
		for (const int index : linkIndexes) {
			for (CConstituent* CConjunctionLink::*const end : {&CConjunctionLink::Head, &CConjunctionLink::Conjunct}) {
				if (links[index].*end != &node)
					continue;
				links[index].*end = branch;
				// With B and C both below N, A+B+C first becomes A+N and N+C. When the turn comes
				// to C, its link would join N to itself and has to go.
				if (!isConjunctionLinkAcyclic(index, brokenLinks))
					brokenLinks.push_back(index);
			}
		}
		// Erased from the highest index down, so that the lower ones still point to the right
		// links.
		std::ranges::sort(brokenLinks, std::greater());
		for (const int index : brokenLinks)
			links.erase(links.begin() + index);
	};
	for (const CCollocationVariant::CItemPair& pair : variant.ItemMatches) {
		for (const CItemMatchVariant& word : pair.Source->Variants)
			repairAt(GetConstituentById(nodes, word.ConstituentID));
	}
}

// Whether the link joins two nodes that the others don't, and takes no end from another one.
bool CCollocationRealizer::isConjunctionLinkAcyclic(int index, std::span<const int> excluded) const
{
	const CConjunctionLink& examined = structure.ConjunctionLinks[index];
	if (examined.Head == examined.Conjunct)
		return false;
	// Links already found broken stay in the array until the end of the repair, so they are left
	// out here along with the examined one.
	CSemanticStructure::CConjunctionLinks others;
	for (int i = 0; i < std::ssize(structure.ConjunctionLinks); ++i) {
		if (i != index && std::ranges::count(excluded, i) == 0)
			others.push_back(structure.ConjunctionLinks[i]);
	}
	// A node may be the head of one link and the conjunct of one, which keeps a chain from
	// forking.
	if (FindLink(others, &CConjunctionLink::Head, examined.Head) != nullptr ||
	    FindLink(others, &CConjunctionLink::Conjunct, examined.Conjunct) != nullptr)
		return false;
	const auto reaches = [&](CConstituent* from, const CConstituent* to) {
		const auto isElsewhere = [&](const CConstituent* node) { return node != to; };
		return FollowLinksWhile(others, from, &CConjunctionLink::Head, &CConjunctionLink::Conjunct, isElsewhere) == to;
	};
	// Both directions count: beside A+B and B+C, the link C+A has free ends, but A already reaches
	// C.
	return !reaches(examined.Head, examined.Conjunct) && !reaches(examined.Conjunct, examined.Head);
}
