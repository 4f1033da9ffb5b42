#pragma once

#include "semantics/structure/SemanticStructure.h"

class CStructureLinksEraser;

// The links along which one shared dependent is handed on, as copies.
struct CCommonChildLinkGroup {
	// The proform of each is the controller of the next.
	CSemanticStructure::CNonTreeLinks ChainLinks;
	// Others that have the proform of the first: the dependent is a coordination itself.
	CSemanticStructure::CNonTreeLinks SameProformLinks;
};

// Changes a semantic structure and keeps its links in order while nodes are deleted, moved or exchanged.
//
// A caller that walks over links meanwhile gives it an eraser. Links are then only marked, so that all indexes stay
// valid; marked ones count as gone, the others are "live". New links are appended all the same.
//
// A broken structure, such as one whose links run in a circle, is an internal error, and is left as far as it got.
class CSemanticStructureTransformer {
public:
	using CLink = CSemanticStructureNonTreeLink;
	using CLinks = CSemanticStructure::CNonTreeLinks;
	using CNodes = CArray<CConstituent*>;
	using CNodeSpan = std::span<CConstituent* const>;
	// From a proform to the controllers whose class it takes.
	using CClassSources = COrderedMap<const CConstituent*, CConstituent*>;

	enum class TLinkArray { NonTree, CommonChild };
	enum class TImproperFlag { Compared, Ignored };

	explicit CSemanticStructureTransformer(CSemanticStructure& structure, CStructureLinksEraser* eraser = nullptr);

	// ==== Single links: SemanticStructureTransformer.cpp

	CLinks& GetLinks(TLinkArray array) const
	{
		return array == TLinkArray::NonTree ? structure.NonTreeLinks : structure.CommonChildLinks;
	}
	bool IsLive(int index, TLinkArray array) const;
	// Calls visit(link, index) in the order of the array. It may change links, but neither add nor remove one.
	template <class TVisit>
	void ForEachLiveLink(TLinkArray array, TVisit visit) const
	{
		CLinks& links = GetLinks(array);
		for (int i = 0; i < std::ssize(links); ++i) {
			if (IsLive(i, array))
				visit(links[i], i);
		}
	}

	void RemoveNonTreeLink(int index, TLinkArray array = TLinkArray::NonTree);
	void RemoveCommonChildLink(int index);
	// The proform needs another proper link then. The two above see to that themselves, unless there is an eraser.
	void OnCommonChildLinkRemoved(const CLink& removed);
	// The link with this number, if there still is one in the array that its type suggests.
	void RemoveLinkLike(CLink link);
	// Whether a live link has the same ends and flags.
	bool HasEquivalentLink(const CLink& link, TLinkArray array, TImproperFlag improperFlag) const;

	// Of all links through which a proform has its class, common children last.
	CClassSources CollectClassSources() const;
	// Whether all ways from a node to the source of its class end at one node.
	static bool HasSingleClassSource(const CConstituent& node, const CClassSources& sources);

	// The conjuncts in their order, at least the node itself, and the indexes of the links between them. No eraser.
	void CollectConjunctionChain(CConstituent& node, CNodes& nodes, CArray<int>& linkIndexes) const;
	void CollectAllConjunctionChains(CArray<CNodes>& chains, CArray<CArray<int>>& linkIndexes) const;

	// ==== Nodes that leave the tree: SemanticStructureTransformerDeletion.cpp
	// To bridge a node is to join each link to its controller with each link from a proform of it.

	// Bridges it and takes it from its parent. The nodes are not freed: others may still point at them.
	void DeleteSubtree(CConstituent& node);
	void RemoveLinksOfSubtree(const CConstituent& node);
	void RemoveLinksTouchingNodes(const CConstituentSet& nodes);
	void BridgeLinksThroughNodes(const CConstituentSet& nodes);
	// The node loses its links; but nothing happens, and the answer is false, unless it is both controller and proform.
	bool BridgeLinksThroughNode(const CConstituent& node);
	// The same without common children. A bridge keeps type, model and place of the link to the controller.
	void BridgeNonTreeLinksThroughNode(const CConstituent& node);

	// The first replacement takes over the links of the node, further ones get improper copies.
	void MoveLinkEnds(const CConstituent& node, CNodeSpan replacements, TLinkArray array, TImproperFlag improperFlag);
	// The node must not be a conjunct.
	void DeleteNodeMovingLinks(CConstituent& node, CNodeSpan replacements);
	// Moved words return to where they belong: the replacements, conjuncts of one chain, take over place, children and
	// links of the node. It is deleted, and so are the copies, further nodes that stood for the replacements.
	void SubstituteNode(CConstituent& node, CNodeSpan replacements, CNodeSpan copies);

	// ==== A subtree on its own: SemanticStructureTransformerSubtree.cpp

	// Only links inside it stay, after those that can have found a way there. No eraser.
	void DetachLinksLeavingSubtree(const CConstituent& root);
	// A controller in the set is replaced by another copy of the same shared dependent.
	void RerouteControllersOutOfNodes(const CConstituentSet& nodes);
	void RemoveLinksNotInsideSubtree(const CConstituent& root);

	// ==== A node that is copied for each conjunct: SemanticStructureTransformerRedirection.cpp

	// The numbers of the non-tree links that every copy of a parent needs: those that lead into no single conjunct.
	CArray<std::int32_t> CollectLinksToDuplicate(const CConstituent& parent, CNodeSpan sharedChildren) const;
	// The node may be among its copies. Where it is the controller, theirs are improper.
	void DuplicateLinksForNodes(const CConstituent& node, CNodeSpan copies, std::span<const std::int32_t> ids);
	// The copy takes over the non-tree links whose other end lies in the subtree of the scope.
	enum class TRedirectedEnds { Controllers, ControllersAndProforms };
	void RedirectLinksIntoSubtree(CConstituent& node, CConstituent& copy, const CConstituent& scope,
	                              TRedirectedEnds ends);

	// ==== A coordination rises by one level: SemanticStructureTransformerSplit.cpp

	// Each further conjunct gets a copy of the parent, with childless copies of the other children, and the parents are
	// coordinated instead. The parent must have one itself. The map may be missing. No eraser.
	using CCopyIds = COrderedMap<std::int32_t, std::int32_t>; // several for an original
	void SplitConjunctionParent(CConstituent& conjunct, CCopyIds* copyIds);
	// The parents take the place of the split one in its own chain, and that of their children in the inner one.
	void RaiseConjunctionLinksToParents(std::span<const int> innerLinks, const CConstituent& split, CNodeSpan parents);
	// The first of the copies is a shared child itself. Its childless proforms of further conjuncts go to the copy
	// beside their conjunct; one that has further controllers is copied there.
	void DistributeProformLeaves(CNodeSpan conjuncts, CNodeSpan copies);

	// ==== Shared dependents: SemanticStructureTransformerCommonChildren.cpp

	// Moves each to the first conjunct that has it, so that controllers come before their proforms. No eraser.
	void ResolveCommonChildLinks();
	// Proper links from one controller become a chain.
	void NormalizeCommonChildLinks();
	void GroupCommonChildLinks(CArray<CCommonChildLinkGroup>& groups) const;
	// Moves the group that is nearest to the root out of the links; false if no proper link is left.
	static bool TakeNextCommonChildGroup(CLinks& links, CCommonChildLinkGroup& group);
	// Whether the proform lies in an earlier conjunct of the same chain.
	bool IsProformBeforeController(const CLink& link) const;
	// They exchange their places. What belongs to the place rather than to the node stays there.
	void SwapLinkedNodes(CConstituent& controller, CConstituent& proform);
	void ReverseCommonChildGroup(const CCommonChildLinkGroup& group);

	// The link keeps its type, and takes along those of a list of improper links that have the same proform.
	void ConvertToCommonChildLink(int index, CLinks& improperLinks);
	// The proforms down the chain lose their other controllers. False if the old one has no link. No eraser.
	bool ReplaceCommonChildController(const CConstituent& oldController, CConstituent& newController);

private:
	CSemanticStructure& structure;
	CStructureLinksEraser* const eraser; // may be missing

	void unshareProform(const CConstituent& proform, const CConstituent& formerController);
	void removeDuplicateClassReplication(CConstituent& node, CConstituent& copy);
};

// The best role under a copy of a shared child for a proform of a new class, among those that the surface slot of the
// proform could express in the analysed sentence; may be missing.
const CSemanticSlot* ChooseSlotVariantForCopy(const CConstituent& sharedChild, const CConstituent& copy,
                                              const CConstituent& proform, const CSemanticClass* controllerClass);

// Lets the common-child link with this number join the parents of its ends, unless that contradicts other links; the
// children of its new proform are added to the set.
bool LiftCommonChildLink(CSemanticStructure& structure, std::int32_t id, CConstituentSet& proformChildren);

// The lowest node that has all of them in its subtree; none for none. They must belong to one tree.
CConstituent* FindCommonAncestor(std::span<CConstituent* const> nodes);

// The keys that both have, once each and in the order of the first.
template <class TKey, class TFirstValue, class TSecondValue>
void CollectCommonKeys(const COrderedMap<TKey, TFirstValue>& first, const COrderedMap<TKey, TSecondValue>& second,
                       CArray<TKey>& keys)
{
	keys.clear();
	for (const auto& [key, value] : first) {
		if (second.contains(key))
			AddOnce(keys, key);
	}
}
