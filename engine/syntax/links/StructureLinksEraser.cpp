/*
 * Marks links by index in one bit set per array, then compacts each array by its marks. Marking
 * moves nothing, so it can be repeated and combined with marks set from outside before the sweep.
 */
#include "syntax/links/StructureLinksEraser.h"

#include "semantics/structure/SemanticStructure.h"

namespace {

template <class TLink, class... TEnds>
void markLinksWithEndIn(const CHashSet<const CConstituent*>& nodes, const CArray<TLink>& links, CDynamicBitSet& marks,
                        TEnds... ends)
{
	for (int i = 0; i < std::ssize(links); ++i) {
		// One end in the set is enough. The caller names the ends to test, and external links are
		// tested by their proform alone.
		if ((nodes.contains(links[i].*ends) || ...))
			marks.Add(i);
	}
}

template <class TLink>
void sweepMarkedLinks(CArray<TLink>& links, CDynamicBitSet& marks)
{
	// The write position never passes the read position, so no unread link is overwritten. With
	// link 1 of 0 to 3 marked, 2 and 3 move down and the tail is erased.
	auto kept = links.begin();
	for (int i = 0; i < std::ssize(links); ++i) {
		if (!marks.Contains(i))
			*kept++ = links[i];
	}
	links.erase(kept, links.end());
	// The old indexes no longer fit the compacted array; empty marks also make a second sweep, as
	// in the destructor, change nothing.
	marks.Clear();
}

} // namespace

void CStructureLinksEraser::MarkLinksOfNodes(const CHashSet<const CConstituent*>& nodes)
{
	using CLink = CSemanticStructureNonTreeLink;
	using CConjunctionLink = CSemanticStructureConjunctionLink;
	markLinksWithEndIn(nodes, structure.NonTreeLinks, NonTreeLinks, &CLink::Proform, &CLink::Controller);
	markLinksWithEndIn(nodes, structure.CommonChildLinks, CommonChildLinks, &CLink::Proform, &CLink::Controller);
	markLinksWithEndIn(nodes, structure.ExternalNonTreeLinks, ExternalNonTreeLinks,
	                   &CSemanticStructureExternalNonTreeLink::Proform);
	markLinksWithEndIn(nodes, structure.ConjunctionLinks, ConjunctionLinks, &CConjunctionLink::Head,
	                   &CConjunctionLink::Conjunct);
}

void CStructureLinksEraser::RemoveMarkedLinks() noexcept
{
	sweepMarkedLinks(structure.NonTreeLinks, NonTreeLinks);
	sweepMarkedLinks(structure.ExternalNonTreeLinks, ExternalNonTreeLinks);
	sweepMarkedLinks(structure.CommonChildLinks, CommonChildLinks);
	sweepMarkedLinks(structure.ConjunctionLinks, ConjunctionLinks);
}
