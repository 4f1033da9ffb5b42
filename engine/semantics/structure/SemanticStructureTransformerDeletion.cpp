// Nodes leave the tree, and what their links said is saved.

#include "semantics/structure/LinkEditing.h"
#include "syntax/links/StructureLinksEraser.h"

using namespace LinkEditing;

namespace {

// From the proform of the lower link to the controller of the upper one, whose type, model and number it has.
CLink joinLinksAtNode(const CLink& upper, const CLink& lower)
{
	// With X to N above and N to Y below, the bridge runs from X to Y. The class passes only if
	// both links pass it on, and a bridge without class is never improper.
	CLink bridge = upper;
	bridge.Proform = lower.Proform;
	bridge.IsClassReplicating = upper.IsClassReplicating && lower.IsClassReplicating;
	bridge.IsImproperLink = bridge.IsClassReplicating && (upper.IsImproperLink || lower.IsImproperLink);
	return bridge;
}

// A shared dependent is the same as its copy, so the other link says what the bridge is. Two rules make no third one.
void chooseTypeOfBridge(CLink& bridge, const CLink& upper, const CLink& lower)
{
	// Two common-child links give another one. If just one of them is, the other link supplies
	// type and model; if neither is, the type becomes unknown and the model null, even when both
	// types are equal.
	if (upper.Type == TNonTreeLinkType::CommonChild) {
		bridge.Type = lower.Type;
		bridge.Model = lower.Model;
	} else if (lower.Type != TNonTreeLinkType::CommonChild) {
		bridge.Type = TNonTreeLinkType::Unknown;
		bridge.Model = nullptr;
	}
}

void removeLiveLinksOfNode(CSemanticStructureTransformer& transformer, const CConstituent& node, TLinkArray array)
{
	RemoveLiveLinksIf(transformer, array,
	                  [&](const CLink& link) { return link.Controller == &node || link.Proform == &node; });
}

bool areConjunctsOfOneChain(const CSemanticStructure& structure, CNodeSpan nodes)
{
	CNodes chain;
	structure.GetConjunctionChain(*nodes.front(), chain);
	return std::ranges::all_of(nodes.subspan(1), [&](const CConstituent* node) { return IsAmong(node, chain); });
}

// The first heir gets the children, and shares them with the others.
void handChildrenToConjuncts(CSemanticStructure& structure, CConstituent& node, CNodeSpan heirs)
{
	// The copies must be made while the node still has its children. Two children and three heirs
	// give four copies, each with a link from the original child. NormalizeCommonChildLinks can
	// later make chains of these links.
	for (CConstituent* const heir : heirs.subspan(1)) {
		for (const CConstituentChild& entry : node.Children) {
			std::unique_ptr<CConstituent> copy(entry.Child->CloneWithNewId());
			copy->IsSubstitutedProform = true;
			heir->AppendChildLike(*copy, *entry.Child);
			structure.CommonChildLinks.push_back({.Proform = copy.release(), .Controller = entry.Child});
		}
	}
	while (node.ChildCount() > 0)
		heirs.front()->MoveChildHere(node.GetChild(0));
}

} // namespace

// Deleting.

void CSemanticStructureTransformer::DeleteSubtree(CConstituent& node)
{
	if (HasAnyLink(structure)) {
		CConstituentSet subtree;
		node.AddSubtreeToSet(subtree);
		// Bridges have to be built first, as they are made from the very links that are removed
		// next.
		BridgeLinksThroughNodes(subtree);
		RemoveLinksTouchingNodes(subtree);
	}
	TakeFromParent(node);
}

void CSemanticStructureTransformer::RemoveLinksOfSubtree(const CConstituent& node)
{
	if (!HasAnyLink(structure))
		return;
	CConstituentSet subtree;
	node.AddSubtreeToSet(subtree);
	RemoveLinksTouchingNodes(subtree);
}

void CSemanticStructureTransformer::RemoveLinksTouchingNodes(const CConstituentSet& nodes)
{
	if (eraser != nullptr)
		eraser->MarkLinksOfNodes(nodes);
	else
		CStructureLinksEraser(structure).MarkLinksOfNodes(nodes); // removes them at its end
}

// Bridging.

void CSemanticStructureTransformer::BridgeLinksThroughNodes(const CConstituentSet& nodes)
{
	CNodes ends, controllers, proforms;
	const auto noteEnd = [&](CConstituent* end, CNodes& role) {
		if (nodes.contains(end)) {
			AddOnce(ends, end);
			AddOnce(role, end);
		}
	};
	for (const TLinkArray array : BothLinkArrays) {
		ForEachLiveLink(array, [&](const CLink& link, int) {
			noteEnd(link.Controller, controllers);
			noteEnd(link.Proform, proforms);
		});
	}
	// Deleted nodes may follow each other: with X to N, N to M and M to Y, the bridge at N gives X
	// to M, and the one at M gives X to Y. A bridge gives no node a new role, so the lists noted
	// before stay sufficient.
	for (const CConstituent* const end : ends) {
		if (IsAmong(end, controllers) && IsAmong(end, proforms))
			BridgeLinksThroughNode(*end);
	}
}

bool CSemanticStructureTransformer::BridgeLinksThroughNode(const CConstituent& node)
{
	// Copies, because the bridges are appended to the same arrays that are read here.
	CLinks upperLinks, lowerLinks;
	for (const TLinkArray array : BothLinkArrays) {
		ForEachLiveLink(array, [&](const CLink& link, int) {
			if (link.Proform == &node)
				upperLinks.push_back(link);
			if (link.Controller == &node)
				lowerLinks.push_back(link);
		});
	}
	if (upperLinks.empty() || lowerLinks.empty())
		return false;

	for (const CLink& upper : upperLinks) {
		for (const CLink& lower : lowerLinks) {
			// The links lead from a node through this one back to it, and the bridge would join
			// that node with itself.
			if (lower.Proform == upper.Controller)
				continue;
			CLink bridge = joinLinksAtNode(upper, lower);
			chooseTypeOfBridge(bridge, upper, lower);
			// One bridge for each upper link may keep its number, namely the one to the last
			// proform; the others need new ones. Two upper and three lower links give six bridges,
			// four of them with new numbers.
			if (&lower != &lowerLinks.back())
				bridge = WithNewId(bridge);
			const TLinkArray array = GetArrayOfType(bridge.Type);
			if (!HasEquivalentLink(bridge, array, TImproperFlag::Ignored))
				GetLinks(array).push_back(bridge);
		}
	}
	for (const TLinkArray array : BothLinkArrays)
		removeLiveLinksOfNode(*this, node, array);
	return true;
}

void CSemanticStructureTransformer::BridgeNonTreeLinksThroughNode(const CConstituent& node)
{
	CArray<int> upperIndexes, lowerIndexes;
	ForEachLiveLink(TLinkArray::NonTree, [&](const CLink& link, int index) {
		if (link.Proform == &node)
			upperIndexes.push_back(index);
		if (link.Controller == &node)
			lowerIndexes.push_back(index);
	});
	if (upperIndexes.empty() || lowerIndexes.empty())
		return;

	CLinks& links = structure.NonTreeLinks;
	// Indexes are used, as appending may move the array. The last lower link overwrites the upper
	// one in its place, which must not happen earlier, because the other bridges are still built
	// from it. If that last bridge is skipped, the upper link still touches the node and is
	// removed at the end.
	for (const int upper : upperIndexes) {
		for (const int lower : lowerIndexes) {
			if (links[lower].Proform == links[upper].Controller)
				continue;
			const CLink bridge = joinLinksAtNode(links[upper], links[lower]);
			if (lower == lowerIndexes.back())
				links[upper] = bridge;
			else
				links.push_back(WithNewId(bridge));
		}
	}
	removeLiveLinksOfNode(*this, node, TLinkArray::NonTree);
}

// Replacing.

void CSemanticStructureTransformer::MoveLinkEnds(const CConstituent& node, CNodeSpan replacements, TLinkArray array,
                                                 TImproperFlag improperFlag)
{
	Verify(!replacements.empty(), "nothing takes over the links of a constituent");
	CLinks& links = GetLinks(array);
	CLinks copies;
	// Runs backwards, so that removing a link doesn't shift those still to be visited. New copies
	// wait in their own list until the end.
	for (int i = static_cast<int>(links.size()) - 1; i >= 0; --i) {
		if (!IsLive(i, array))
			continue;
		CLink moved = links[i];
		Verify(moved.Controller != moved.Proform, "a link joins a constituent with itself");
		if (moved.Controller != &node && moved.Proform != &node)
			continue;
		const bool isController = moved.Controller == &node;
		// The other end is itself a replacement, so moving the link could join that node with
		// itself.
		if (IsAmong(isController ? moved.Proform : moved.Controller, replacements)) {
			RemoveNonTreeLink(i, array);
			continue;
		}

		const auto end = isController ? &CLink::Controller : &CLink::Proform;
		for (CConstituent* const further : replacements.subspan(1)) {
			CLink copy = WithNewId(moved);
			copy.*end = further;
			copy.IsImproperLink = true;
			if (!HasEquivalentLink(copy, array, improperFlag))
				copies.push_back(copy);
		}
		moved.*end = replacements.front();
		// The entry at this index still has its old end, so a match is another link that already
		// says the same.
		if (HasEquivalentLink(moved, array, improperFlag))
			RemoveNonTreeLink(i, array);
		else
			links[i] = moved;
	}
	links.insert(links.end(), copies.begin(), copies.end());
}

void CSemanticStructureTransformer::DeleteNodeMovingLinks(CConstituent& node, CNodeSpan replacements)
{
	Verify(FindLink(structure.ConjunctionLinks, &CConjunctionLink::Head, &node) == nullptr &&
	           FindLink(structure.ConjunctionLinks, &CConjunctionLink::Conjunct, &node) == nullptr,
	       "a conjunct can't hand its links on");
	// The links must move before the deletion, which would bridge or remove them. What is left for
	// DeleteSubtree are the links of nodes further down.
	for (const TLinkArray array : BothLinkArrays)
		MoveLinkEnds(node, replacements, array, TImproperFlag::Compared);
	DeleteSubtree(node);
}

void CSemanticStructureTransformer::SubstituteNode(CConstituent& node, CNodeSpan replacements, CNodeSpan copies)
{
	Verify(!replacements.empty(), "nothing takes the place of a constituent");
	// A replacement that contains the node, or is the node, can't be moved into its place.
	if (std::ranges::any_of(replacements, [&](const CConstituent* other) { return other->IsAncestorOrSelfOf(node); })) {
		DeleteSubtree(node);
		return;
	}
	Verify(areConjunctsOfOneChain(structure, replacements), "only conjuncts can take one place together");

	CNodes otherPlaces; // from which the same words were moved
	// The words are back where they belong, so their movement links no longer hold. The other
	// places these led to are remembered, as they lose their controller here.
	RemoveLiveLinksIf(*this, TLinkArray::NonTree, [&](const CLink& link) {
		const bool isUndone = link.Type == TNonTreeLinkType::Movement &&
		                      (IsAmong(link.Controller, replacements) || IsAmong(link.Controller, copies));
		if (isUndone && link.Proform != &node)
			AddOnce(otherPlaces, link.Proform);
		return isUndone;
	});

	handChildrenToConjuncts(structure, node, replacements);
	// Each is put directly before the node, so A and then B give the order A, B, node.
	for (CConstituent* const replacement : replacements)
		MoveBeforeSibling(*replacement, node);

	// Whatever controls the first replacement now controls the other places too. This comes before
	// the links of the node are moved, so those are not passed on to them.
	CLinks inherited;
	ForEachLiveLink(TLinkArray::NonTree, [&](const CLink& link, int) {
		if (link.Proform != replacements.front())
			return;
		for (CConstituent* const place : otherPlaces) {
			if (place != link.Controller)
				inherited.emplace_back(WithNewId(link)).Proform = place;
		}
	});
	structure.NonTreeLinks.insert(structure.NonTreeLinks.end(), inherited.begin(), inherited.end());

	DeleteNodeMovingLinks(node, replacements);
	for (CConstituent* const copy : copies)
		DeleteNodeMovingLinks(*copy, replacements);
}
