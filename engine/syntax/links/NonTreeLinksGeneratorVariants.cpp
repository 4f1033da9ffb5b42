// Folding all admissible sets of links into one tree of variants.

#include "syntax/links/LinkSetRestriction.h"
#include "syntax/links/NonTreeLinksGenerator.h"
#include "syntax/links/ReplicationGraph.h"

namespace {

// Puts a copy for each variant of a link behind the node of that link. No node may be shared yet.
void ExpandVariantLists(CLinkSetVariantNode& node)
{
	for (CLinkSetAlternative* const choice : node.Choices) {
		for (CLinkSetAlternative* cell = choice; cell != nullptr; cell = cell->Next) {
			CLinkSetVariantNode& original = *cell->Node;
			ExpandVariantLists(original);
			const CPreciseNonTreeLink* const link = original.Link != nullptr ? original.Link->AsPrecise() : nullptr;
			if (link == nullptr)
				continue;
			for (CPreciseNonTreeLink* const variant : link->VariantList) {
				CLinkSetVariantNode* const copy = CLinkSetVariantNode::CopyFrom(original);
				copy->Link = variant;
				copy->UpdateQuality();
				cell->Next = new CLinkSetAlternative(*copy, cell->Next);
				cell = cell->Next;
			}
		}
		SortAlternatives(*choice);
	}
	node.UpdateQuality();
}

void addVariantLinksToAllGroups(CNonTreeLinksGenerator& generator)
{
	for (CLinkGroup* const group : generator.AlternativeGroups)
		AddVariantLinks(group->Links);
	for (CRequiredLinkGroup& group : generator.RequiredGroups)
		AddVariantLinks(group.Links);
	for (CLinkGroup* const group : generator.ExclusiveGroups)
		AddVariantLinks(group->Links);
}

bool canStartRestrictingRoots(const CVariantNodes& roots)
{
	return !roots.empty() && roots.size() < MaxVariantRootCount;
}

bool canGoOnRestrictingRoots(const CVariantNodes& roots)
{
	return !roots.empty() && roots.size() <= MaxVariantRootCount;
}

void enforceActiveLinkGroups(const CArray<CLinkGroup*>& groups, CVariantNodes& roots)
{
	if (!canStartRestrictingRoots(roots))
		return;
	for (CLinkGroup* const group : groups) {
		if (!group->IsActive)
			continue;
		CVariantNodes left;
		SplitByLinkGroup(group->Links, roots, group->IsRequired ? nullptr : &left, left);
		roots = std::move(left);
		group->IsActive = false;
		if (!canGoOnRestrictingRoots(roots))
			return;
	}
}

void excludeReplicationCycles(const CPreciseNonTreeLinks& links, CVariantNodes& roots)
{
	if (!canStartRestrictingRoots(roots))
		return;
	CReplicationGraph graph(links);
	CReplicationGraph::CCycle cycle;
	while (canGoOnRestrictingRoots(roots) && graph.FindCycle(cycle))
		graph.ExcludeCycle(roots, cycle);
}

CLinkSetVariantNode* uniteVariantRoots(CVariantNodes& roots, const CPreciseConstituent& treeRoot)
{
	if (roots.size() == 1)
		return roots[0];
	auto* const united = new CLinkSetVariantNode;
	if (std::ranges::any_of(roots, [](const auto* root) { return root->SubtreeConstituent != nullptr; }))
		united->SubtreeConstituent = &treeRoot;
	std::ranges::reverse(roots); // of equal ones, those with a link before those without it
	united->AddChoice(roots);
	united->Normalize();
	return united;
}

} // namespace

CLinkSetVariantNode* CNonTreeLinksGenerator::BuildLinkSetVariants()
{
	CDependentsMap dependents;
	BuildDependentsMap(dependents);
	CLinkSetVariantNode* const tree = BuildVariantNode(nullptr, dependents);
	if (tree == nullptr)
		return nullptr;
	if (std::ranges::any_of(Links, [](const auto* link) { return !link->VariantList.empty(); })) {
		addVariantLinksToAllGroups(*this);
		ExpandVariantLists(*tree);
	}
	if (!CommonChildConstituents.empty())
		RunCommonChildPass(*tree);

	CVariantNodes roots = {tree};
	if (!EnforceCommonChildChains(roots))
		return nullptr;
	EnforceLinkDependencies(roots);
	enforceActiveLinkGroups(AlternativeGroups, roots);
	enforceActiveLinkGroups(ExclusiveGroups, roots);
	excludeReplicationCycles(Links, roots);
	if (roots.empty())
		return nullptr;

	for (CLinkSetVariantNode* const root : roots)
		root->GroupChoicesBySubtree(TreeIndex);
	return uniteVariantRoots(roots, Root);
}
