#pragma once

// Small tools for the sources that change the links of a semantic structure.

#include "semantics/structure/SemanticStructureTransformer.h"

namespace LinkEditing {

using CLink = CSemanticStructureTransformer::CLink;
using CLinks = CSemanticStructureTransformer::CLinks;
using CNodes = CSemanticStructureTransformer::CNodes;
using CNodeSpan = CSemanticStructureTransformer::CNodeSpan;
using CConjunctionLink = CSemanticStructureConjunctionLink;
using TLinkArray = CSemanticStructureTransformer::TLinkArray;

inline constexpr TLinkArray BothLinkArrays[] = {TLinkArray::NonTree, TLinkArray::CommonChild};

// The first link that has the node at this end; may be missing.
template <class TLinks, class TLink>
auto* FindLink(TLinks& links, CConstituent* TLink::*end, const CConstituent* node)
{
	const auto found = std::ranges::find(links, node, end);
	return found != links.end() ? &*found : nullptr;
}

// Goes from a node to the other end of its first link, and so on, as long as there is one and goesOn(node) holds. Calls
// visit(link) for each step, and answers where it stopped.
template <class TLink, class TGoesOn, class TVisit>
CConstituent* FollowLinks(const CArray<TLink>& links, CConstituent* node, CConstituent* TLink::*from,
                          CConstituent* TLink::*to, TGoesOn goesOn, TVisit visit)
{
	for (std::size_t steps = 0; goesOn(node); ++steps) {
		const TLink* const link = FindLink(links, from, node);
		if (link == nullptr)
			break;
		Verify(steps < links.size(), "a chain of links runs in a circle");
		visit(*link);
		node = link->*to;
	}
	return node;
}

template <class TLink, class TGoesOn>
CConstituent* FollowLinksWhile(const CArray<TLink>& links, CConstituent* node, CConstituent* TLink::*from,
                               CConstituent* TLink::*to, TGoesOn goesOn)
{
	return FollowLinks(links, node, from, to, goesOn, [](const TLink&) {});
}

template <class TLink, class TVisit>
void ForEachLinkAlong(const CArray<TLink>& links, CConstituent* node, CConstituent* TLink::*from,
                      CConstituent* TLink::*to, TVisit visit)
{
	FollowLinks(
		links, node, from, to, [](const CConstituent*) { return true; }, visit);
}

// From the last to the first; removing a common-child link may change the flags of the rest.
template <class TTest>
void RemoveLiveLinksIf(CSemanticStructureTransformer& transformer, TLinkArray array, TTest test)
{
	const CLinks& links = transformer.GetLinks(array);
	for (int i = static_cast<int>(links.size()) - 1; i >= 0; --i) {
		if (transformer.IsLive(i, array) && test(links[i]))
			transformer.RemoveNonTreeLink(i, array);
	}
}

inline bool HasAnyLink(const CSemanticStructure& structure)
{
	return !structure.NonTreeLinks.empty() || !structure.CommonChildLinks.empty() ||
	       !structure.ExternalNonTreeLinks.empty() || !structure.ConjunctionLinks.empty();
}

inline TLinkArray GetArrayOfType(TNonTreeLinkType type)
{
	return type == TNonTreeLinkType::CommonChild ? TLinkArray::CommonChild : TLinkArray::NonTree;
}

inline CLink WithNewId(CLink link)
{
	link.ID = GetCurrentEngineContext().NextLinkNumber();
	return link;
}

inline bool HasLinkAt(const CLinks& links, const CConstituent* node)
{
	return std::ranges::any_of(links,
	                           [&](const CLink& link) { return link.Proform == node || link.Controller == node; });
}

// Each of the nodes takes a dependent over from the one before it.
inline void AppendCommonChildChain(CLinks& links, CNodeSpan nodes)
{
	for (std::size_t i = 1; i < nodes.size(); ++i)
		links.push_back({.Type = TNonTreeLinkType::CommonChild, .Proform = nodes[i], .Controller = nodes[i - 1]});
}

// For a further conjunct of a shared dependent.
inline void AppendImproperCommonChildLink(CLinks& links, CConstituent* proform, CConstituent* controller)
{
	links.push_back(
		{.Type = TNonTreeLinkType::CommonChild, .Proform = proform, .Controller = controller, .IsImproperLink = true});
}

inline bool IsAmong(const CConstituent* node, CNodeSpan nodes) { return std::ranges::find(nodes, node) != nodes.end(); }

// The child of the parent that has the node in its subtree; may be missing.
inline CConstituent* FindBranch(const CConstituent* parent, CConstituent* node)
{
	while (node != nullptr && node->Parent != parent)
		node = node->Parent;
	return node;
}

inline void TakeFromParent(CConstituent& node)
{
	if (node.Parent != nullptr)
		node.Parent->RemoveChildAt(node.GetIndexInParent());
}

inline void MoveBeforeSibling(CConstituent& node, const CConstituent& sibling)
{
	if (&node == &sibling)
		return;
	TakeFromParent(node);
	node.InsertBeforeSibling(sibling);
}

} // namespace LinkEditing
