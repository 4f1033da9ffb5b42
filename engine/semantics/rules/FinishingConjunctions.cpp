// After the actions every coordination is a simple chain of siblings again.

#include "semantics/rules/Finishing.h"

using namespace Finishing;

namespace {

using CChainLinks = std::span<const int>;

// Can be noreturn only because Fail does not return.
[[noreturn]] void failWithBrokenChain(const CRuleInterpreterState& state, const CConstituent* node)
{
	state.Fail({.Code = TRuleFailure::ChainBroken, .Constituent = node});
}

// By all links that lead to one node, and all that lead on from another.
void extendConjunctionChain(const CRuleInterpreterState& state, const CConstituent* first, const CConstituent* last,
                            CDynamicBitSet& visited, CArray<int>& chain)
{
	const CSemanticStructure::CConjunctionLinks& links = state.Structure.ConjunctionLinks;
	const auto visit = [&](const CConjunctionLink* link) {
		const int index = static_cast<int>(link - links.data());
		// A link met twice means a circle, or a chain that runs into one already walked. Without
		// this test a circle would keep the loops below running forever.
		if (visited.Contains(index))
			failWithBrokenChain(state, first);
		visited.Add(index);
		return index;
	};
	// Links found on the way to the front are inserted at the beginning, so the chain reads from
	// head to end. From B, with A-B at 0 and B-C at 1, it becomes 0, 1.
	while (const CConjunctionLink* const link = FindLink(links, &CConjunctionLink::Conjunct, first)) {
		chain.insert(chain.begin(), visit(link));
		first = link->Head;
	}
	while (const CConjunctionLink* const link = FindLink(links, &CConjunctionLink::Head, last)) {
		chain.push_back(visit(link));
		last = link->Conjunct;
	}
}

// Compared by ends and type, so an added link is recognised only as long as these stay as they
// were recorded.
bool isAddedConjunction(const CRuleInterpreterState& state, const CConjunctionLink& link)
{
	return std::ranges::any_of(state.AddedConjunctionLinks, [&](const CConjunctionLink& added) {
		return added.Head == link.Head && added.Conjunct == link.Conjunct && added.Type == link.Type;
	});
}

void moveConjunctionLinksToReplacements(CRuleInterpreterState& state)
{
	for (const auto& [node, replacements] : state.PendingAttachments) {
		if (IsAmong(node, state.LeaveConjunctionLinksNodes) || IsAmong(node, state.MergedProformControllers))
			continue;
		for (CConjunctionLink& link : state.Structure.ConjunctionLinks) {
			if (isAddedConjunction(state, link))
				continue;
			// What leads on from the node now starts at its last replacement, and what leads to it
			// ends at the first. If X, Y replace B, then A-B, B-C become A-X, Y-C. There must be
			// at least one replacement.
			if (link.Head == node)
				link.Head = replacements.back();
			if (link.Conjunct == node)
				link.Conjunct = replacements.front();
		}
	}
}

// As a whole; a part of it fails the production.
bool isChainRemoved(const CRuleInterpreterState& state, CChainLinks chain)
{
	const CSemanticStructure::CConjunctionLinks& links = state.Structure.ConjunctionLinks;
	const CConstituent* const head = links[chain.front()].Head;
	const bool isRemoved = state.IsRemoved(*head);
	// Each later head is the conjunct of the link before it, so the first head and all conjuncts
	// cover every member.
	for (const int index : chain) {
		if (state.IsRemoved(*links[index].Conjunct) != isRemoved)
			state.Fail({.Code = TRuleFailure::ChainPartlyRemoved, .Constituent = head});
	}
	return isRemoved;
}

// To the level at which its first two members part.
void liftChain(CRuleInterpreterState& state, CChainLinks chain)
{
	CSemanticStructure::CConjunctionLinks& links = state.Structure.ConjunctionLinks;
	CConjunctionLink& first = links[chain.front()];
	// Kept for the failure report, since the link's own head may be overwritten below.
	const CConstituent* const formerHead = first.Head;
	const bool isFirstLifted = first.Head->Parent != first.Conjunct->Parent;
	if (isFirstLifted) {
		const CConstituent* const ancestor = FindCommonAncestor(std::array{first.Head, first.Conjunct});
		// One member lies inside the other, so no level exists at which they are siblings.
		if (ancestor == first.Head || ancestor == first.Conjunct)
			failWithBrokenChain(state, formerHead);
		// If h lies under p and c under q, and p and q are children of the ancestor, the link h-c
		// becomes p-q.
		first.Head = FindBranch(ancestor, first.Head);
		first.Conjunct = FindBranch(ancestor, first.Conjunct);
	}
	for (std::size_t i = 1; i < chain.size(); ++i) {
		CConjunctionLink& link = links[chain[i]];
		// Taken from the link before, whose conjunct may just have been lifted; the old head could
		// be a node further down.
		link.Head = links[chain[i - 1]].Conjunct;
		CConstituent* const sibling = FindBranch(link.Head->Parent, link.Conjunct);
		if (sibling == link.Conjunct)
			continue;
		// Null means that the conjunct does not lie below the common parent. After a lift it may
		// also turn out to lie inside one of the first two members, which then cannot be its
		// siblings.
		if (sibling == nullptr || (isFirstLifted && (sibling == first.Head || sibling == first.Conjunct)))
			failWithBrokenChain(state, formerHead);
		link.Conjunct = sibling;
	}
}

// The tree is one conjunct of a coordination that lies outside of it, so its top stands for the member in it.
void attachChain(CRuleInterpreterState& state, CChainLinks chain)
{
	CSemanticStructure::CConjunctionLinks& links = state.Structure.ConjunctionLinks;
	const CConstituent* attached = nullptr;
	// Takes the member by reference, so that the link itself is redirected. A second member inside
	// the tree breaks the chain, as only one top can stand for it.
	const auto attach = [&](CConstituent*& member) {
		if (!state.IsInTree(*member))
			return;
		CConstituent* const top = FindBranch(state.Structure.Root, member);
		if (attached != nullptr || top == nullptr)
			failWithBrokenChain(state, attached != nullptr ? attached : member);
		attached = member = top;
	};
	attach(links[chain.front()].Head);
	for (std::size_t i = 0; i < chain.size(); ++i) {
		attach(links[chain[i]].Conjunct);
		// The shared member is copied, not attached again, which would count it twice. With M
		// below the top T, the links O-M, M-P become O-T, T-P.
		if (i + 1 < chain.size())
			links[chain[i + 1]].Head = links[chain[i]].Conjunct;
	}
	Verify(attached != nullptr, "a rule has moved a conjunct of a chain that lies outside the tree");
}

void repairChainOf(CRuleInterpreterState& state, const CConstituent& node)
{
	CArray<int> chain;
	state.GetConjunctionChainOfConstituent(node, chain);
	if (chain.empty() || isChainRemoved(state, chain))
		return;
	const CSemanticStructure::CConjunctionLinks& links = state.Structure.ConjunctionLinks;
	// The two ends decide: if both are in the tree the chain is lifted within it, otherwise its
	// inner member is attached.
	if (state.IsInTree(*links[chain.front()].Head) && state.IsInTree(*links[chain.back()].Conjunct))
		liftChain(state, chain);
	else
		attachChain(state, chain);
}

} // namespace

void CRuleInterpreterState::GetConjunctionChainOfConstituent(const CConstituent& node, CArray<int>& chain) const
{
	CDynamicBitSet visited;
	chain.clear();
	extendConjunctionChain(*this, &node, &node, visited, chain);
}

void CRuleInterpreterState::GetConjunctionChainOfLink(int index, CDynamicBitSet& visited, CArray<int>& chain) const
{
	const CConjunctionLink& link = Structure.ConjunctionLinks[index];
	// Marked before the walk, so that a circle that comes back to this link is noticed.
	visited.Add(index);
	chain.assign(1, index);
	extendConjunctionChain(*this, link.Head, link.Conjunct, visited, chain);
}

void CRuleInterpreterState::ValidateConjunctionLinks()
{
	const CSemanticStructure::CConjunctionLinks& links = Structure.ConjunctionLinks;
	for (const CConjunctionLink& link : links) {
		for (const auto end : {&CConjunctionLink::Head, &CConjunctionLink::Conjunct}) {
			// FindLink gives back one link for an end. With A-B and A-C, the search for head A
			// yields one of them, and the other fails here.
			if (FindLink(links, end, link.*end) != &link)
				Fail({.Code = TRuleFailure::ChainForks, .Constituent = link.*end});
		}
	}
	// Shared by all chains, so each link is walked once. The walk is there for its failure on a
	// circle, which the test for forks does not see.
	CDynamicBitSet visited;
	CArray<int> chain;
	for (int i = 0; i < std::ssize(links); ++i) {
		if (!visited.Contains(i))
			GetConjunctionChainOfLink(i, visited, chain);
	}
}

void CRuleInterpreterState::MaintainConjunctionLinks()
{
	if (Structure.ConjunctionLinks.empty())
		return;
	// Has to come first, so that the chains repaired below already lead to the replacements.
	moveConjunctionLinksToReplacements(*this);
	CNodes candidates = MovedNodes;
	for (CConstituent* const conjunct : SplitConjuncts)
		AddOnce(candidates, conjunct);
	// Several candidates may belong to one chain. A repeated repair does no harm, since members
	// that are siblings already stay as they are.
	for (const CConstituent* const node : candidates)
		repairChainOf(*this, *node);
	// Looks at all links, not only at the repaired chains, because lifting may have given two
	// links the same end.
	ValidateConjunctionLinks();
}
