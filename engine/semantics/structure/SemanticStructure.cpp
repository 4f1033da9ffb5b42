/*
 * Answers questions about the links of a semantic structure and judges whether they are
 * consistent, changing neither links nor tree. Chain questions put a short-lived CLinkChains over
 * one link array and follow it from node to node by pointer; questions about classes scan the
 * non-tree and the common child links together. AreLinksValid depends on the order of its checks:
 * class cycles are ruled out first, since comparing ultimate controllers needs links without a
 * circle. Link pointers and indexes that are handed out refer to the live arrays and hold only
 * until these change.
 */
#include "semantics/structure/SemanticStructure.h"

namespace {

using CNonTreeLinkPointers = CArray<const CSemanticStructureNonTreeLink*>;

// Whether a node lies in a subtree, and every parent up to the root of the whole tree knows its child.
bool hangsInSubtree(const CConstituent* node, const CConstituent& top)
{
	if (node == nullptr || !top.IsAncestorOrSelfOf(*node))
		return false;
	for (; node->Parent != nullptr; node = node->Parent) {
		// A node that was cut out but still points to its former parent fails here.
		if (node->Parent->FindChildIndex(*node) == CConstituent::NoChild)
			return false;
	}
	return true;
}

void collectLinksInsideSubtree(const CSemanticStructure::CNonTreeLinks& links, const CConstituent& node,
                               CNonTreeLinkPointers& inside)
{
	inside.clear();
	for (const CSemanticStructureNonTreeLink& link : links) {
		if (link.IsInsideSubtree(node))
			inside.push_back(&link);
	}
}

// Links as chains, each from an earlier node to a later one. In a broken structure a chain may run in a circle, so no
// walk takes more steps than there are links.
template <class TLink, CConstituent* TLink::*Earlier, CConstituent* TLink::*Later>
class CLinkChains {
public:
	explicit CLinkChains(const CArray<TLink>& links) : links(links) {}

	const TLink* FindLinkBefore(const CConstituent* node) const { return find(Later, node); }

	CConstituent& GetFirstNode(CConstituent& node) const
	{
		CConstituent* first = &node;
		walk(&node, Later, Earlier, [&](const TLink& link) { first = link.*Earlier; });
		// An open chain ends within as many steps as there are links. On a circle a link still
		// lies before the node reached: with A to B and B to A, two steps from A lead back to A.
		Verify(FindLinkBefore(first) == nullptr, "a chain of links runs in a circle");
		return *first;
	}

	void GetLinks(const CConstituent& node, CArray<TLink>& chain) const
	{
		chain.clear();
		walk(&node, Later, Earlier, [&](const TLink& link) { chain.push_back(link); });
		std::ranges::reverse(chain);
		walk(&node, Earlier, Later, [&](const TLink& link) { chain.push_back(link); });
	}

	void GetNodes(const CConstituent& node, CArray<CConstituent*>& chain) const
	{
		chain.clear();
		const auto extend = [&](TEnd from, TEnd to) {
			walk(&node, from, to, [&](const TLink& link) {
				// The start enters only with a first link, so a node without any gives an empty
				// chain. For B in A to B, B to C the way back gives B, A; reversed it is A, B, and
				// the way forward adds just C.
				if (chain.empty())
					chain.push_back(link.*from);
				chain.push_back(link.*to);
			});
		};
		extend(Later, Earlier);
		std::ranges::reverse(chain);
		extend(Earlier, Later);
	}

private:
	using TEnd = CConstituent* TLink::*;

	const CArray<TLink>& links;

	// Takes the first match in array order; where several links share an end, the chain follows
	// that one and passes over the others.
	const TLink* find(TEnd end, const CConstituent* node) const
	{
		const auto found = std::ranges::find(links, node, end);
		return found != links.end() ? &*found : nullptr;
	}

	template <class TVisit>
	void walk(const CConstituent* node, TEnd from, TEnd to, TVisit visit) const
	{
		for (std::size_t step = 0; step < links.size(); ++step) {
			const TLink* const link = find(from, node);
			if (link == nullptr)
				return;
			visit(*link);
			node = link->*to;
		}
	}
};

using CCommonChildChains = CLinkChains<CSemanticStructureNonTreeLink, &CSemanticStructureNonTreeLink::Controller,
                                       &CSemanticStructureNonTreeLink::Proform>;
using CConjunctionChains = CLinkChains<CSemanticStructureConjunctionLink, &CSemanticStructureConjunctionLink::Head,
                                       &CSemanticStructureConjunctionLink::Conjunct>;

// Common children last.
CNonTreeLinkPointers listInnerLinks(const CSemanticStructure& structure)
{
	CNonTreeLinkPointers all;
	all.reserve(structure.NonTreeLinks.size() + structure.CommonChildLinks.size());
	for (const auto* const links : {&structure.NonTreeLinks, &structure.CommonChildLinks}) {
		for (const CSemanticStructureNonTreeLink& link : *links)
			all.push_back(&link);
	}
	return all;
}

// Tests each pair once, the earlier link first: three links give (0,1), (0,2) and (1,2). Fewer
// than two links pass.
template <class TLinks, class TTest>
bool holdsForAllLinkPairs(const TLinks& links, TTest test)
{
	for (std::size_t later = 1; later < links.size(); ++later) {
		for (std::size_t earlier = 0; earlier < later; ++earlier) {
			if (!test(links[earlier], links[later]))
				return false;
		}
	}
	return true;
}

bool areInnerLinksValid(const CSemanticStructure& structure)
{
	// Two active links may share a proform if the ways through them end at the same node: P from A
	// and from B passes when A and B both have their class from C.
	const auto haveOneClassSource = [&](const auto& a, const auto& b) {
		return a.Proform != b.Proform || !a.IsActiveClassReplicating() || !b.IsActiveClassReplicating() ||
		       &structure.GetUltimateController(*a.Controller) == &structure.GetUltimateController(*b.Controller);
	};
	const CNonTreeLinkPointers links = listInnerLinks(structure);
	// The ends are tested first, as the pair test dereferences controllers and a missing end fails
	// IsInsideSubtree. The list joins both arrays, so a number may not occur twice across them
	// either.
	return std::ranges::all_of(links, [&](const auto* link) { return link->IsInsideSubtree(*structure.Root); }) &&
	       holdsForAllLinkPairs(
			   links, [&](const auto* a, const auto* b) { return a->ID != b->ID && haveOneClassSource(*a, *b); });
}

bool areExternalLinksValid(const CSemanticStructure& structure)
{
	const auto& links = structure.ExternalNonTreeLinks;
	return std::ranges::all_of(links, [&](const auto& link) { return link.IsInsideSubtree(*structure.Root); }) &&
	       holdsForAllLinkPairs(links, [](const auto& a, const auto& b) { return a.ID != b.ID; });
}

bool areConjunctionLinksValid(const CSemanticStructure& structure)
{
	const auto& links = structure.ConjunctionLinks;
	return std::ranges::all_of(links, [&](const auto& link) { return link.IsInsideSubtree(*structure.Root); }) &&
	       holdsForAllLinkPairs(links, [](const auto& a, const auto& b) {
			   // With no shared head and no shared conjunct a chain can't branch, and the first
			   // match that CLinkChains finds is the only one.
			   return a.ID != b.ID && a.Head != b.Head && a.Conjunct != b.Conjunct;
		   });
}

} // namespace

// Links.

bool CSemanticStructureNonTreeLink::IsInsideSubtree(const CConstituent& node) const
{
	// A missing end is rejected too, so callers may dereference both ends of a link that passes.
	return Proform != Controller && hangsInSubtree(Proform, node) && hangsInSubtree(Controller, node);
}

// Compares ends by node ID, since the copies have different nodes; both ends must exist. Type and
// number of the link play no part.
bool CSemanticStructureNonTreeLink::IsEqual(const CSemanticStructureNonTreeLink& other) const
{
	if (Proform->ID != other.Proform->ID || Controller->ID != other.Controller->ID ||
	    IsClassReplicating != other.IsClassReplicating || IsImproperLink != other.IsImproperLink)
		return false;
	if (Model == nullptr || other.Model == nullptr)
		return Model == other.Model;
	return Model->IsCompatibleWith(*other.Model, CNonTreeLinkModel::TCompatibility::ByRule);
}

bool CSemanticStructureExternalNonTreeLink::IsInsideSubtree(const CConstituent& node) const
{
	// The controller hangs in another tree, so it is only told apart from the proform.
	return Proform != Controller && hangsInSubtree(Proform, node);
}

bool CSemanticStructureConjunctionLink::IsInsideSubtree(const CConstituent& node) const
{
	return Head != Conjunct && hangsInSubtree(Head, node) && hangsInSubtree(Conjunct, node);
}

static int findIndexByProform(const CSemanticStructure::CNonTreeLinks& links, const CConstituent& node)
{
	const auto found = std::ranges::find(links, &node, &CSemanticStructureNonTreeLink::Proform);
	return found != links.end() ? static_cast<int>(found - links.begin()) : CSemanticStructure::NoLink;
}

int CSemanticStructure::FindNonTreeLinkByProform(const CConstituent& node) const
{
	return findIndexByProform(NonTreeLinks, node);
}

int CSemanticStructure::FindCommonChildLinkByProform(const CConstituent& node) const
{
	return findIndexByProform(CommonChildLinks, node);
}

void CSemanticStructure::GetNonTreeLinksOfNode(const CConstituent& node, CNonTreeLinkPointers& links) const
{
	collectLinksInsideSubtree(NonTreeLinks, node, links);
}

void CSemanticStructure::GetCommonChildLinksOfNode(const CConstituent& node, CNonTreeLinkPointers& links) const
{
	collectLinksInsideSubtree(CommonChildLinks, node, links);
}

// Chains.

void CSemanticStructure::GetCommonChildChain(const CConstituent& node, CArray<CConstituent*>& chain) const
{
	CCommonChildChains(CommonChildLinks).GetNodes(node, chain);
}

CConstituent& CSemanticStructure::GetCommonChildChainTop(CConstituent& node) const
{
	return CCommonChildChains(CommonChildLinks).GetFirstNode(node);
}

void CSemanticStructure::GetConjunctionChain(const CConstituent& node, CArray<CConstituent*>& chain) const
{
	CConjunctionChains(ConjunctionLinks).GetNodes(node, chain);
}

void CSemanticStructure::GetConjunctionLinkChain(const CConstituent& node, CConjunctionLinks& chain) const
{
	CConjunctionChains(ConjunctionLinks).GetLinks(node, chain);
}

CConstituent& CSemanticStructure::GetConjunctionChainHead(CConstituent& node) const
{
	return CConjunctionChains(ConjunctionLinks).GetFirstNode(node);
}

// Starts at the link that ends in the node and goes back as many links as its position says. With
// A to B, B to C, C to D and position 2 on the last, D gives A; position 0 would give C. If the
// chain begins too late for the count, the result is null.
CConstituent* CSemanticStructure::FindLeftBracketHead(const CConstituent& node) const
{
	const CConjunctionChains chains(ConjunctionLinks);
	const CSemanticStructureConjunctionLink* link = chains.FindLinkBefore(&node);
	if (link == nullptr || link->LeftBracketPosition == CConjunctionLinkModel::NoLeftBracket)
		return nullptr;
	for (int steps = link->LeftBracketPosition; steps > 0 && link != nullptr; --steps)
		link = chains.FindLinkBefore(link->Head);
	return link != nullptr ? link->Head : nullptr;
}

// Where classes come from.

CConstituent& CSemanticStructure::GetUltimateController(CConstituent& node) const
{
	CConstituent* source = &node;
	bool hasMoved = true;
	// Starts over after each move, because the next link may stand earlier in the arrays. With "B
	// from C" before "A from B", a search from A reaches B in pass 0, C in pass 1 and rests in
	// pass 2, the highest that two links allow. A further pass would mean a link used twice, thus
	// a circle.
	for (std::size_t pass = 0; hasMoved; ++pass) {
		Verify(pass <= NonTreeLinks.size() + CommonChildLinks.size(), "proforms have their classes from each other");
		hasMoved = false;
		for (const CNonTreeLinks* const links : {&NonTreeLinks, &CommonChildLinks}) {
			for (const CSemanticStructureNonTreeLink& link : *links) {
				// Of several active links of a proform one is followed; areInnerLinksValid checks
				// that the others lead to the same node.
				if (link.Proform == source && link.IsActiveClassReplicating()) {
					source = link.Controller;
					hasMoved = true;
				}
			}
		}
	}
	return *source;
}

// A link that no other one continues lies on no cycle. When those are taken away, one after the other, the cycles stay.
bool CSemanticStructure::HasClassReplicationCycle() const
{
	CNonTreeLinkPointers links = listInnerLinks(*this);
	std::erase_if(links, [](const auto* link) { return !link->IsActiveClassReplicating(); });
	const auto isDeadEnd = [&](const CSemanticStructureNonTreeLink* link) {
		return std::ranges::find(links, link->Controller, &CSemanticStructureNonTreeLink::Proform) == links.end();
	};
	while (!links.empty()) {
		const auto deadEnd = std::ranges::find_if(links, isDeadEnd);
		if (deadEnd == links.end())
			return true;
		// Each removal can turn another link into a dead end, so the search starts again. A from
		// B, B from C shrinks to nothing; A from B, B from A has no dead end and is reported.
		links.erase(deadEnd);
	}
	return false;
}

bool CSemanticStructure::AreLinksValid() const
{
	if (NonTreeLinks.empty() && ExternalNonTreeLinks.empty() && ConjunctionLinks.empty())
		return true;
	// The order matters: the later checks dereference Root, and areInnerLinksValid calls
	// GetUltimateController, whose own check fails on a circle.
	return Root != nullptr && !HasClassReplicationCycle() && areInnerLinksValid(*this) &&
	       areExternalLinksValid(*this) && areConjunctionLinksValid(*this);
}
