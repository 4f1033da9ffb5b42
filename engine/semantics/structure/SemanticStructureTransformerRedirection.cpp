// The links of a node that is copied for each conjunct below or beside it.

#include "semantics/structure/LinkEditing.h"
#include "syntax/links/StructureLinksEraser.h"

using namespace LinkEditing;

namespace {

// Adds, once each, the proforms that have their class from a node over any number of non-tree links.
void collectClassReplicatingProforms(const CLinks& links, const CConstituent* controller, CNodes& proforms)
{
	for (const CLink& link : links) {
		if (link.Controller == controller && link.IsClassReplicating && AddOnce(proforms, link.Proform))
			collectClassReplicatingProforms(links, link.Proform, proforms);
	}
}

// By their proforms: the links along which the class of a node flows on, nearest first.
using CClassFlow = COrderedMap<const CConstituent*, CLink>;

CClassFlow collectClassFlow(const CSemanticStructureTransformer& transformer, CConstituent& source)
{
	CClassFlow flow;
	CNodes reached = {&source};
	for (std::size_t i = 0; i < reached.size(); ++i) {
		for (const TLinkArray array : BothLinkArrays) {
			for (const CLink& link : transformer.GetLinks(array)) {
				if (link.Controller == reached[i] && link.IsActiveClassReplicating()) {
					flow.Add(link.Proform, link);
					AddOnce(reached, link.Proform);
				}
			}
		}
	}
	return flow;
}

} // namespace

CArray<std::int32_t> CSemanticStructureTransformer::CollectLinksToDuplicate(const CConstituent& parent,
                                                                            CNodeSpan sharedChildren) const
{
	const auto isShared = [&](CConstituent* end) {
		return !parent.IsAncestorOrSelfOf(*end) || IsAmong(FindBranch(&parent, end), sharedChildren);
	};
	CArray<std::int32_t> ids;
	for (const CLink& link : structure.NonTreeLinks) {
		if ((link.Proform == &parent && isShared(link.Controller)) ||
		    (link.Controller == &parent && isShared(link.Proform)))
			ids.push_back(link.ID);
	}
	return ids;
}

void CSemanticStructureTransformer::DuplicateLinksForNodes(const CConstituent& node, CNodeSpan copies,
                                                           std::span<const std::int32_t> ids)
{
	CLinks& links = structure.NonTreeLinks;
	const std::size_t count = links.size();
	for (const auto end : {&CLink::Proform, &CLink::Controller}) {
		for (std::size_t i = 0; i < count; ++i) {
			if (links[i].*end != &node || std::ranges::count(ids, links[i].ID) == 0)
				continue;
			for (CConstituent* const copy : copies) {
				if (copy == &node)
					continue;
				CLink& duplicate = links.emplace_back(WithNewId(links[i]));
				duplicate.*end = copy;
				duplicate.IsImproperLink |= end == &CLink::Controller;
			}
		}
	}
}

void CSemanticStructureTransformer::RedirectLinksIntoSubtree(CConstituent& node, CConstituent& copy,
                                                             const CConstituent& scope, TRedirectedEnds ends)
{
	// Links may vanish on the way.
	CArray<std::int32_t> ids;
	ForEachLiveLink(TLinkArray::NonTree, [&](const CLink& link, int) {
		if (link.Controller == &node || (link.Proform == &node && ends == TRedirectedEnds::ControllersAndProforms))
			ids.push_back(link.ID);
	});
	CLinks& links = structure.NonTreeLinks;
	for (const std::int32_t id : ids) {
		const auto link = std::ranges::find(links, id, &CLink::ID);
		if (link == links.end() || !IsLive(static_cast<int>(link - links.begin()), TLinkArray::NonTree))
			continue;
		if (link->Controller == &node && scope.IsAncestorOrSelfOf(*link->Proform)) {
			link->Controller = &copy;
			if (link->IsClassReplicating) {
				unshareProform(*link->Proform, node);
				removeDuplicateClassReplication(node, copy);
			}
		} else if (link->Proform == &node && scope.IsAncestorOrSelfOf(*link->Controller)) {
			link->Proform = &copy;
		}
	}
}

// With a controller of its own it no longer is one dependent with the other proforms of its former one.
void CSemanticStructureTransformer::unshareProform(const CConstituent& proform, const CConstituent& formerController)
{
	CNodes others;
	collectClassReplicatingProforms(structure.NonTreeLinks, &formerController, others);
	if (others.empty())
		return;
	collectClassReplicatingProforms(structure.NonTreeLinks, &proform, others);

	CLinks& links = structure.CommonChildLinks;
	const auto eraseFirst = [&](const CConstituent* from, const CConstituent* to) {
		const auto found = std::ranges::find_if(
			links, [&](const CLink& link) { return link.Controller == from && link.Proform == to; });
		if (found == links.end())
			return;
		if (eraser != nullptr)
			eraser->CommonChildLinks.Add(static_cast<int>(found - links.begin()));
		else
			links.erase(found);
	};
	for (const CConstituent* const other : others) {
		eraseFirst(other, &proform);
		eraseFirst(&proform, other);
	}
}

// What would have its class from both keeps it from the copy if it lies below that, and else from the node.
void CSemanticStructureTransformer::removeDuplicateClassReplication(CConstituent& node, CConstituent& copy)
{
	const CClassFlow fromNode = collectClassFlow(*this, node), fromCopy = collectClassFlow(*this, copy);
	CArray<const CConstituent*> fedByBoth;
	CollectCommonKeys(fromNode, fromCopy, fedByBoth);
	for (const CConstituent* const proform : fedByBoth) {
		for (const CLink& link : (copy.IsAncestorOrSelfOf(*proform) ? fromNode : fromCopy).ValuesOf(proform))
			RemoveLinkLike(link);
	}
}
