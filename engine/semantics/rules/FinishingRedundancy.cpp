// Links that say what others say already, and proforms that nothing needs any more.

#include "semantics/rules/Finishing.h"

using namespace Finishing;

namespace {

// Groups of links.

void addReplicatingLinksOf(const CLinks& links, const CConstituent* controller, CArray<const CLink*>& found)
{
	for (const CLink& link : links) {
		if (link.IsClassReplicating && link.Controller == controller)
			AddOnce(found, &link);
	}
}

// Those whose proforms are one shared dependent belong together.
void groupLinksBySharedProform(CRuleInterpreterState& state, CArray<const CLink*> links)
{
	CNodes chain;
	while (!links.empty()) {
		const CConstituent* const proform = links.front()->Proform;
		state.Structure.GetCommonChildChain(*proform, chain);
		const auto belongs = [&](const CLink* link) {
			return link->Proform == proform || IsAmong(link->Proform, chain);
		};
		if (std::ranges::count_if(links, belongs) > 1) {
			CLinks& group = state.NonTreeLinkGroups.emplace_back();
			for (const CLink* const link : links | std::views::filter(belongs))
				group.push_back(*link);
		}
		std::erase_if(links, belongs);
	}
}

// Copies that have come under one parent.

// The indexes of the common-child links through a node; empty unless they join moved siblings, and have an end.
CArray<int> collectChainOfMovedSiblings(const CRuleInterpreterState& state, const CConstituent* start)
{
	const CLinks& links = state.Structure.CommonChildLinks;
	CArray<int> chain;
	const auto extend = [&](TLinkEnd from, TLinkEnd to) {
		for (const CLink* link = FindLink(links, from, start); link != nullptr;
		     link = FindLink(links, from, link->*to)) {
			const int index = static_cast<int>(link - links.data());
			if (link->Proform->Parent != link->Controller->Parent || !IsAmong(link->*to, state.MovedNodes) ||
			    std::ranges::count(chain, index) != 0)
				return false;
			chain.push_back(index);
		}
		return true;
	};
	if (!extend(&CLink::Proform, &CLink::Controller))
		return {};
	std::ranges::reverse(chain);
	if (!extend(&CLink::Controller, &CLink::Proform))
		return {};
	return chain;
}

// Children in the same semantic slot become conjuncts, unless there is a choice. Those that earlier merges have given a
// next conjunct are out of it, so that the chain goes on behind them.
void conjoinChildrenBySlot(CSemanticStructure& structure, const CConjunctionLink& pattern, const CConstituent& kept,
                           const CConstituent& merged, CNodes& continued)
{
	CNodes heads, conjuncts;
	for (const CConstituentChild& head : kept.Children) {
		for (const CConstituentChild& conjunct : merged.Children) {
			if (head.SemanticSlot != conjunct.SemanticSlot || IsAmong(head.Child, continued))
				continue;
			if (IsAmong(head.Child, heads) || IsAmong(conjunct.Child, conjuncts))
				return;
			heads.push_back(head.Child);
			conjuncts.push_back(conjunct.Child);
		}
	}
	for (std::size_t i = 0; i < heads.size(); ++i) {
		structure.ConjunctionLinks.push_back(
			{heads[i], conjuncts[i], pattern.LeftBracketPosition, pattern.Type, pattern.Model});
		continued.push_back(heads[i]);
	}
}

void mergeNodeInto(CRuleInterpreterState& state, CConstituent& merged, CConstituent& kept)
{
	state.RememberOriginal(kept);
	state.ParkNode(merged);
	while (merged.ChildCount() > 0) {
		const CConstituentChild entry = merged.Children.front();
		state.RememberOriginal(*entry.Child);
		merged.RemoveChildAt(0);
		kept.InsertChildWithoutSurfaceSlot(*entry.Child, entry.SemanticSlot, entry.SurfaceSlotInvariant,
		                                   entry.SourceSurfaceSlot);
	}
	for (CLink& link : state.Structure.NonTreeLinks) {
		if (link.Controller == &merged)
			link.Controller = &kept;
	}
}

void mergeChainOfSiblings(CRuleInterpreterState& state, CArray<int> chain)
{
	CLinks& links = state.Structure.CommonChildLinks;
	CSemanticStructure::CConjunctionLinks& conjunctions = state.Structure.ConjunctionLinks;
	CConstituent& kept = *links[chain.front()].Controller;
	CNodes continued;
	for (const int index : chain) {
		CConstituent& merged = *links[index].Proform;
		const auto conjunction = std::ranges::find_if(conjunctions, [&](const CConjunctionLink& link) {
			return link.Head == links[index].Controller && link.Conjunct == &merged;
		});
		if (conjunction != conjunctions.end()) {
			const CConjunctionLink pattern = *conjunction;
			conjunctions.erase(conjunction);
			conjoinChildrenBySlot(state.Structure, pattern, kept, merged, continued);
		}
		mergeNodeInto(state, merged, kept);
	}
	std::ranges::sort(chain, std::greater());
	for (const int index : chain)
		links.erase(links.begin() + index);
}

// Links that are said twice.

// The one that would hand the proform of a link on to its own controller.
void dropCommonChildLinkAgainst(CLinks& links, const CLink& nonTreeLink)
{
	const CConstituent* node = nonTreeLink.Proform;
	for (std::size_t step = 0; step < links.size(); ++step) {
		const auto link = std::ranges::find(links, node, &CLink::Controller);
		if (link == links.end())
			return;
		node = link->Proform;
		if (node == nonTreeLink.Controller) {
			links.erase(link);
			return;
		}
	}
}

bool liesAcrossConjunction(const CConjunctionLink& conjunction, const CConstituent* end, const CConstituent& otherEnd)
{
	return (conjunction.Head == end && conjunction.Conjunct->IsAncestorOrSelfOf(otherEnd)) ||
	       (conjunction.Conjunct == end && conjunction.Head->IsAncestorOrSelfOf(otherEnd));
}

// Proforms without links.

// Those without a word of their own that have lost the link to their class, and that no action has cared for.
CNodes collectOrphanedProforms(const CRuleInterpreterState& state)
{
	const CSemanticStructure& structure = state.Structure;
	CNodes orphans;
	for (const CLink& link : state.RemovedNonTreeLinks) {
		CConstituent* const proform = link.Proform;
		if (link.IsActiveClassReplicating() && proform->IsSubstitutedProform && proform->Parent != nullptr &&
		    !state.ActedOnNodes.contains(proform) && !HasLinkAt(structure.NonTreeLinks, proform) &&
		    FindLink(structure.ExternalNonTreeLinks, &CSemanticStructureExternalNonTreeLink::Proform, proform) ==
		        nullptr)
			AddOnce(orphans, proform);
	}
	return orphans;
}

} // namespace

void CRuleInterpreterState::CollectCommonChildGroups()
{
	const CLinks& links = Structure.NonTreeLinks;
	for (const CLink& link : links) {
		const auto isOfController = [&](const CLink& other) {
			return other.IsClassReplicating && other.Controller == link.Controller;
		};
		if (!link.IsClassReplicating || &*std::ranges::find_if(links, isOfController) != &link ||
		    std::ranges::count_if(links, isOfController) < 2)
			continue;
		CArray<const CLink*> reached;
		addReplicatingLinksOf(links, link.Controller, reached);
		for (std::size_t i = 0; i < reached.size(); ++i)
			addReplicatingLinksOf(links, reached[i]->Proform, reached);
		groupLinksBySharedProform(*this, std::move(reached));
	}
}

// "A glass of milk and a glass of water" becomes "a glass of milk and water".
void CRuleInterpreterState::MergeCommonChildParents()
{
	for (bool hasMerged = !Structure.CommonChildLinks.empty(); std::exchange(hasMerged, false);) {
		for (const CConstituent* const node : MovedNodes) {
			if (CArray<int> chain = collectChainOfMovedSiblings(*this, node); !chain.empty()) {
				mergeChainOfSiblings(*this, std::move(chain));
				hasMerged = true;
			}
		}
	}
}

void CRuleInterpreterState::DropLinksRedundantWithCommonChildChains()
{
	if (Structure.CommonChildLinks.empty())
		return;
	for (const CLink& link : Structure.NonTreeLinks)
		dropCommonChildLinkAgainst(Structure.CommonChildLinks, link);

	CNodes chain;
	std::erase_if(Structure.NonTreeLinks, [&](const CLink& link) {
		if (!link.IsClassReplicating)
			return false;
		Structure.GetCommonChildChain(*link.Controller, chain);
		const auto proform = std::ranges::find(chain, link.Proform);
		return proform != chain.end() && std::ranges::find(chain, link.Controller) < proform;
	});
}

void CRuleInterpreterState::DropCommonChildLinksParallelToConjunctions()
{
	std::erase_if(Structure.CommonChildLinks, [&](const CLink& link) {
		return std::ranges::any_of(Structure.ConjunctionLinks, [&](const CConjunctionLink& conjunction) {
			return liesAcrossConjunction(conjunction, link.Proform, *link.Controller) ||
			       liesAcrossConjunction(conjunction, link.Controller, *link.Proform);
		});
	});
}

void CRuleInterpreterState::RemoveUnlinkedProforms()
{
	const CNodes orphans = collectOrphanedProforms(*this);
	CNodes needless, shared, conjuncts;
	for (CConstituent* const orphan : orphans) {
		if (IsAmong(orphan, needless))
			continue;
		Structure.GetCommonChildChain(*orphan, shared);
		Structure.GetConjunctionChain(*orphan, conjuncts);
		// One that is in chains of both kinds goes only with another.
		if (shared.empty() || conjuncts.empty()) {
			needless.push_back(orphan);
			std::ranges::copy(shared.empty() ? conjuncts : shared, std::back_inserter(needless));
		}
	}
	for (CConstituent* const orphan : std::views::reverse(orphans)) {
		if (IsAmong(orphan, needless))
			ParkNode(*orphan);
	}
}
