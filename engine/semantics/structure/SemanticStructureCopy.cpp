// Copies of a semantic structure, whose links find their ends again by the IDs of the nodes.

#include "semantics/structure/SemanticStructure.h"

namespace {

// Maps a tree by node ID once, so that each end of a link is found without another search through
// the tree.
class CTreeCounterparts {
public:
	explicit CTreeCounterparts(CConstituent& root) { root.AddSubtreeToIdMap(nodes); }

	// The node of the tree that has the same ID; may be missing.
	CConstituent* Find(const CConstituent* node) const
	{
		// A missing end is an error, unlike an end that merely has no counterpart.
		Verify(node != nullptr, "a link without an end");
		const auto found = nodes.find(node->ID);
		return found != nodes.end() ? found->second : nullptr;
	}
	void Rebind(CConstituent*& end) const
	{
		if (CConstituent* const counterpart = Find(end))
			end = counterpart;
	}

private:
	CConstituentIdMap nodes;
};

// The copied values still point to nodes of the source, until RebindLinksToTree moves them.
void copyLinkArrays(const CSemanticStructure& source, CSemanticStructure& target)
{
	target.NonTreeLinks = source.NonTreeLinks;
	target.CommonChildLinks = source.CommonChildLinks;
	target.ExternalNonTreeLinks = source.ExternalNonTreeLinks;
	target.ConjunctionLinks = source.ConjunctionLinks;
}

// Such an end is a node of the sentence's heap, which a detached copy outlives.
void dropLinksThatLeaveTree(CSemanticStructure& structure)
{
	const auto isOutside = [&](const CConstituent* end) { return !structure.Root->IsAncestorOrSelfOf(*end); };
	for (CSemanticStructure::CNonTreeLinks* const links : {&structure.NonTreeLinks, &structure.CommonChildLinks})
		std::erase_if(*links, [&](const auto& link) { return isOutside(link.Proform) || isOutside(link.Controller); });
	std::erase_if(structure.ExternalNonTreeLinks, [&](const auto& link) { return isOutside(link.Proform); });
	std::erase_if(structure.ConjunctionLinks,
	              [&](const auto& link) { return isOutside(link.Head) || isOutside(link.Conjunct); });
}

template <class TLinks>
void dropModelsOfLinks(TLinks& links)
{
	for (auto& link : links)
		link.Model = nullptr;
}

} // namespace

// Delegates, so that the destructor takes the trees if a later step fails.
CSemanticStructure::CSemanticStructure(const CSemanticStructure& source) : CSemanticStructure()
{
	if (source.Root != nullptr)
		Root = source.Root->CloneTree();
	// Needs Root to be in place, because CopyLinksTo rebinds only to a tree that exists.
	source.CopyLinksTo(*this);

	if (source.DetachedSubtreesRoot == nullptr)
		return;
	DetachedSubtreesRoot = source.DetachedSubtreesRoot->CloneTree();
	// Detached nodes don't hang under Root, so they need a map of their own. The keys below are
	// taken over unchanged, as copies of nodes keep their IDs.
	const CTreeCounterparts counterparts(*DetachedSubtreesRoot);
	for (const auto& [formerParent, subtree] : source.DetachedSubtrees) {
		CConstituent* const copy = counterparts.Find(subtree);
		Verify(copy != nullptr, "a detached subtree doesn't hang under their root");
		DetachedSubtrees.Add(formerParent, copy);
	}
}

CSemanticStructure::~CSemanticStructure()
{
	delete Root;
	delete DetachedSubtreesRoot;
}

// Leaves out collocations and detached subtrees. Without a tree the copy is empty, even if there
// are links.
std::unique_ptr<CSemanticStructure> CSemanticStructure::CreateDetachedCopy(TExternalModels externalModels) const
{
	auto copy = std::make_unique<CSemanticStructure>();
	if (Root == nullptr)
		return copy;
	copy->Root = Root->CloneTreeDeep();
	copyLinkArrays(*this, *copy);
	copy->RebindLinksToTree(*copy->Root);
	// Has to follow the rebinding: before it the ends lie in the old tree, and no link would be
	// left. An end that is still outside now had no counterpart in the clone.
	dropLinksThatLeaveTree(*copy);

	dropModelsOfLinks(copy->NonTreeLinks);
	dropModelsOfLinks(copy->CommonChildLinks);
	dropModelsOfLinks(copy->ConjunctionLinks);
	if (externalModels == TExternalModels::Dropped)
		dropModelsOfLinks(copy->ExternalNonTreeLinks);
	copy->ownModels.reserve(copy->ExternalNonTreeLinks.size());
	for (CSemanticStructureExternalNonTreeLink& link : copy->ExternalNonTreeLinks) {
		// The link points to the clone, which lives as long as this copy. A link taken from here
		// into another structure keeps that pointer, so the copy has to outlive its use.
		if (link.Model != nullptr)
			link.Model = copy->ownModels.emplace_back(link.Model->Clone()).get();
	}
	return copy;
}

void CSemanticStructure::CopyLinksTo(CSemanticStructure& target) const
{
	copyLinkArrays(*this, target);
	target.NodeCollocationMatches = NodeCollocationMatches;
	// Without a tree of its own the target keeps links to the nodes of the source.
	if (target.Root != nullptr)
		target.RebindLinksToTree(*target.Root);
}

void CSemanticStructure::RebindLinksToTree(CConstituent& newRoot)
{
	// Saves building the ID map when nothing would use it.
	if (NonTreeLinks.empty() && CommonChildLinks.empty() && ExternalNonTreeLinks.empty() && ConjunctionLinks.empty() &&
	    NodeCollocationMatches.empty())
		return;

	const CTreeCounterparts counterparts(newRoot);
	for (CNonTreeLinks* const links : {&NonTreeLinks, &CommonChildLinks}) {
		for (CSemanticStructureNonTreeLink& link : *links) {
			counterparts.Rebind(link.Proform);
			counterparts.Rebind(link.Controller);
		}
	}
	// The controller stays, since its node lies in the tree of an earlier sentence.
	for (CSemanticStructureExternalNonTreeLink& link : ExternalNonTreeLinks)
		counterparts.Rebind(link.Proform);
	for (CSemanticStructureConjunctionLink& link : ConjunctionLinks) {
		counterparts.Rebind(link.Head);
		counterparts.Rebind(link.Conjunct);
	}

	// Words of an idiom leave the tree after it was found, so not every node has a counterpart.
	decltype(NodeCollocationMatches) rebound;
	// The keys are node addresses, so a new map is filled and then put in place of the old one.
	for (const auto& [node, collocation] : NodeCollocationMatches) {
		if (const CConstituent* const counterpart = counterparts.Find(node))
			rebound.Add(counterpart, collocation);
	}
	NodeCollocationMatches = std::move(rebound);
}
