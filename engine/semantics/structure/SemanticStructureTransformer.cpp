/*
 * Removes links from a semantic structure and answers the questions that come with it. With an
 * eraser a removal only marks the link's index in a bit set; without one the link is erased at
 * once, and after a common child link the flags of the proform's other links are adjusted. For
 * that, class sources are collected as a map from proform to controllers and searched level by
 * level, and conjuncts are collected as ordered chains.
 */
#include "semantics/structure/LinkEditing.h"
#include "syntax/links/StructureLinksEraser.h"

using namespace LinkEditing;

namespace {

CDynamicBitSet& getMarksOfArray(CStructureLinksEraser& eraser, TLinkArray array)
{
	return array == TLinkArray::NonTree ? eraser.NonTreeLinks : eraser.CommonChildLinks;
}

} // namespace

CSemanticStructureTransformer::CSemanticStructureTransformer(CSemanticStructure& structure,
                                                             CStructureLinksEraser* eraser)
	: structure(structure), eraser(eraser)
{
	Verify(eraser == nullptr || &eraser->GetStructure() == &structure, "the eraser belongs to another structure");
}

bool CSemanticStructureTransformer::IsLive(int index, TLinkArray array) const
{
	return eraser == nullptr || !getMarksOfArray(*eraser, array).Contains(index);
}

// Removing links.

void CSemanticStructureTransformer::RemoveNonTreeLink(int index, TLinkArray array)
{
	CLinks& links = GetLinks(array);
	Verify(index >= 0 && index < std::ssize(links), "no such link");
	// Only marked, so indexes held by callers stay valid; the follow-up below doesn't run.
	if (eraser != nullptr) {
		getMarksOfArray(*eraser, array).Add(index);
		return;
	}
	// A copy, as erasing moves the next link into this place. The follow-up comes after the
	// erasing, because it looks for heirs among the links that remain.
	const CLink removed = links[index];
	links.erase(links.begin() + index);
	if (array == TLinkArray::CommonChild)
		OnCommonChildLinkRemoved(removed);
}

void CSemanticStructureTransformer::RemoveCommonChildLink(int index)
{
	RemoveNonTreeLink(index, TLinkArray::CommonChild);
}

void CSemanticStructureTransformer::OnCommonChildLinkRemoved(const CLink& removed)
{
	// The proform had its class through another link, so nothing has to be inherited.
	if (removed.IsImproperLink)
		return;
	CArray<CLink*> remaining;
	for (CLink& link : structure.CommonChildLinks) {
		if (link.Proform == removed.Proform)
			remaining.push_back(&link);
	}
	if (remaining.empty())
		return;

	CNodes heirs = {remaining.front()->Controller};
	// If several links remain, the first one's controller and its conjuncts inherit together: with
	// P left to B, C and D, and a conjunction link from B to C, the links to B and C lose the
	// improper flag, and that to D keeps its own.
	if (remaining.size() > 1) {
		CArray<int> linkIndexes;
		CollectConjunctionChain(*remaining.front()->Controller, heirs, linkIndexes);
	}
	for (const CConstituent* const heir : heirs) {
		if (const auto link = std::ranges::find(remaining, heir, &CLink::Controller); link != remaining.end())
			(*link)->IsImproperLink = false;
	}

	// Collected only now, as the flags above have changed the sources. If the ways from the
	// proform end at different nodes, its non-tree links give way to the common child links.
	if (HasSingleClassSource(*removed.Proform, CollectClassSources()))
		return;
	for (CLink& link : structure.NonTreeLinks) {
		if (link.Proform == removed.Proform && link.IsClassReplicating)
			link.IsImproperLink = true;
	}
}

void CSemanticStructureTransformer::RemoveLinkLike(CLink link)
{
	const TLinkArray array = GetArrayOfType(link.Type);
	const CLinks& links = GetLinks(array);
	// Looks by number, since earlier removals may have shifted the index. A link that is already
	// gone is no error.
	const auto found = std::ranges::find(links, link.ID, &CLink::ID);
	if (found == links.end())
		return;
	Verify(found->Controller == link.Controller && found->Proform == link.Proform,
	       "the link with this number has other ends");
	RemoveNonTreeLink(static_cast<int>(found - links.begin()), array);
}

// Questions.

bool CSemanticStructureTransformer::HasEquivalentLink(const CLink& link, TLinkArray array,
                                                      TImproperFlag improperFlag) const
{
	const CLinks& links = GetLinks(array);
	for (int i = 0; i < std::ssize(links); ++i) {
		const CLink& other = links[i];
		// Number, type and model are not compared, and a link marked for removal doesn't count.
		if (other.Controller == link.Controller && other.Proform == link.Proform &&
		    other.IsClassReplicating == link.IsClassReplicating &&
		    (improperFlag == TImproperFlag::Ignored || other.IsImproperLink == link.IsImproperLink) && IsLive(i, array))
			return true;
	}
	return false;
}

auto CSemanticStructureTransformer::CollectClassSources() const -> CClassSources
{
	CClassSources sources;
	for (const TLinkArray array : BothLinkArrays) {
		for (const CLink& link : GetLinks(array)) {
			if (link.IsActiveClassReplicating())
				sources.Add(link.Proform, link.Controller);
		}
	}
	return sources;
}

// Level by level, each node once in a level: ways that part and meet again would multiply otherwise.
bool CSemanticStructureTransformer::HasSingleClassSource(const CConstituent& node, const CClassSources& sources)
{
	const CConstituent* source = nullptr;
	CNodes level, nextLevel;
	for (CConstituent* const controller : sources.ValuesOf(&node))
		AddOnce(level, controller);
	// A way without a circle is no longer than the number of links, which limits the depth. With P
	// from A and B, both from C, the levels are A, B and then C: one source. If only A leads on to
	// C, B is a second source and the answer is false.
	for (int depth = 1; !level.empty(); ++depth) {
		Verify(depth <= sources.size(), "proforms have their classes from each other");
		for (const CConstituent* const reached : level) {
			if (!sources.contains(reached)) {
				if (source != nullptr && source != reached)
					return false;
				source = reached;
			}
			for (CConstituent* const controller : sources.ValuesOf(reached))
				AddOnce(nextLevel, controller);
		}
		level.swap(nextLevel);
		nextLevel.clear();
	}
	return true;
}

// The node itself is in the result even without links. Entry i of the indexes names the link
// between nodes i and i+1: for B in A to B, B to C the nodes are A, B, C.
void CSemanticStructureTransformer::CollectConjunctionChain(CConstituent& node, CNodes& nodes,
                                                            CArray<int>& linkIndexes) const
{
	Verify(eraser == nullptr, "chains of conjuncts can't be collected while links wait to be removed");
	const CSemanticStructure::CConjunctionLinks& links = structure.ConjunctionLinks;
	const auto extend = [&](auto from, auto to) {
		ForEachLinkAlong(links, &node, from, to, [&](const CConjunctionLink& link) {
			nodes.push_back(link.*to);
			linkIndexes.push_back(static_cast<int>(&link - links.data()));
		});
	};
	nodes.assign(1, &node);
	linkIndexes.clear();
	extend(&CConjunctionLink::Conjunct, &CConjunctionLink::Head);
	std::ranges::reverse(nodes);
	std::ranges::reverse(linkIndexes);
	extend(&CConjunctionLink::Head, &CConjunctionLink::Conjunct);
}

void CSemanticStructureTransformer::CollectAllConjunctionChains(CArray<CNodes>& chains,
                                                                CArray<CArray<int>>& linkIndexes) const
{
	chains.clear();
	linkIndexes.clear();
	// Links already met in a chain are skipped: A to B, C to D, B to E gives A, B, E with indexes
	// 0 and 2, then C, D with index 1.
	CDynamicBitSet collected;
	for (int i = 0; i < std::ssize(structure.ConjunctionLinks); ++i) {
		if (collected.Contains(i))
			continue;
		CollectConjunctionChain(*structure.ConjunctionLinks[i].Head, chains.emplace_back(), linkIndexes.emplace_back());
		for (const int index : linkIndexes.back())
			collected.Add(index);
	}
}

// Narrows pair by pair; a single node is its own answer, and an empty list gives null.
CConstituent* FindCommonAncestor(std::span<CConstituent* const> nodes)
{
	if (nodes.empty())
		return nullptr;
	CConstituent* ancestor = nodes.front();
	for (const CConstituent* const node : nodes.subspan(1)) {
		ancestor = ancestor->FindCommonAncestor(*node);
		Verify(ancestor != nullptr, "constituents of different trees have no common ancestor");
	}
	return ancestor;
}
