// A subtree is to be worked on as a structure of its own.

#include "semantics/structure/LinkEditing.h"
#include "syntax/links/StructureLinksEraser.h"

using namespace LinkEditing;

namespace {

// The marks may be missing.
template <class TLink>
void removeOrMarkLinksOutside(const CConstituent& root, CArray<TLink>& links, CDynamicBitSet* marks)
{
	// With marks the removal is put off: the array keeps its length, so indices marked earlier
	// stay valid. Without them the links go at once.
	if (marks == nullptr) {
		std::erase_if(links, [&](const TLink& link) { return !link.IsInsideSubtree(root); });
		return;
	}
	for (int i = 0; i < std::ssize(links); ++i) {
		if (!marks->Contains(i) && !links[i].IsInsideSubtree(root))
			marks->Add(i);
	}
}

} // namespace

void CSemanticStructureTransformer::DetachLinksLeavingSubtree(const CConstituent& root)
{
	if (!HasAnyLink(structure))
		return;
	Verify(eraser == nullptr, "links can't be restricted to a subtree while some wait to be removed");
	const auto isOutside = [&](const CConstituent* node) { return !root.IsAncestorOrSelfOf(*node); };

	// Both lists are complete before the first link is rerouted, because the steps below change
	// the very ends that are tested here.
	CNodes outerControllers;
	for (const CLink& link : structure.NonTreeLinks) {
		if (isOutside(link.Controller))
			AddOnce(outerControllers, link.Controller);
	}
	CConstituentSet outerCommonChildren;
	for (const CLink& link : structure.CommonChildLinks) {
		for (const CConstituent* const end : {link.Controller, link.Proform}) {
			if (isOutside(end))
				outerCommonChildren.insert(end);
		}
	}

	RerouteControllersOutOfNodes(outerCommonChildren);
	for (const CConstituent* const controller : outerControllers)
		BridgeNonTreeLinksThroughNode(*controller);
	// If A, B and C are joined and only B is outside, the link from B to C gets A as its Head. The
	// link from A to B still ends outside and falls to the removal below, as does a link whose
	// walk finds no conjunct inside.
	for (CConjunctionLink& link : structure.ConjunctionLinks)
		link.Head = FollowLinksWhile(structure.ConjunctionLinks, link.Head, &CConjunctionLink::Conjunct,
		                             &CConjunctionLink::Head, isOutside);
	RemoveLinksNotInsideSubtree(root);
}

void CSemanticStructureTransformer::RerouteControllersOutOfNodes(const CConstituentSet& nodes)
{
	const CLinks& shared = structure.CommonChildLinks;
	const auto isInSet = [&](const CConstituent* node) { return nodes.contains(node); };
	const auto leaveUpwards = [&](CConstituent* node) {
		return FollowLinksWhile(shared, node, &CLink::Proform, &CLink::Controller, isInSet);
	};
	// In a chain of shared dependents from M1 over M2 to M3, a link controlled by M2 passes to M1
	// if only M2 is in the set, and to M3 if M1 is in it too. If the whole chain is in the set,
	// the controller stays.
	ForEachLiveLink(TLinkArray::NonTree, [&](CLink& link, int) {
		CConstituent* controller = leaveUpwards(link.Controller);
		if (isInSet(controller))
			controller = FollowLinksWhile(shared, link.Controller, &CLink::Controller, &CLink::Proform, isInSet);
		if (!isInSet(controller))
			link.Controller = controller;
	});
	// Comes second, since the downward walk above needs the controllers of the chain unchanged.
	// Here the result is taken even if it is still in the set.
	ForEachLiveLink(TLinkArray::CommonChild,
	                [&](CLink& link, int) { link.Controller = leaveUpwards(link.Controller); });
}

void CSemanticStructureTransformer::RemoveLinksNotInsideSubtree(const CConstituent& root)
{
	for (const TLinkArray array : BothLinkArrays)
		RemoveLiveLinksIf(*this, array, [&](const CLink& link) { return !link.IsInsideSubtree(root); });
	removeOrMarkLinksOutside(root, structure.ExternalNonTreeLinks,
	                         eraser != nullptr ? &eraser->ExternalNonTreeLinks : nullptr);
	removeOrMarkLinksOutside(root, structure.ConjunctionLinks, eraser != nullptr ? &eraser->ConjunctionLinks : nullptr);
}
