#pragma once

#include "syntax/links/NonTreeLinkSet.h"
#include "syntax/links/RequiredFillingRules.h"

// Tells which links of a set bear on a constituent with all below it: those that have an end there, and those that are
// joined to them by common ends. For a conjunct they are those of its parent. Where two sets name the same links, the
// nodes that are built of it are the same.
class CLinksOfSubtrees {
public:
	using CLinks = CShortArray<const CBaseNonTreeLink*, 4>; // in the order of the set

	// Each set may have copies of its own. So the list, which goes from set to set, keeps one link of each kind, and
	// that one is named.
	CLinksOfSubtrees(const CPreciseConstituent& root, const CRequiredFillingMap& requiredFillers,
	                 const CNonTreeLinkSetResult& linkSet, CArray<const CBaseNonTreeLink*>& knownLinks);

	// For a constituent of the tree, a required filler, or a proform that a link attaches.
	const CLinks& Get(const CPreciseConstituent& constituent) const;

private:
	struct CLinkWithEnds {
		const CBaseNonTreeLink* Link;
		CArray<TConstituentIdentity> Ends;
		int Group; // of links that are joined by common ends

		CLinkWithEnds(const CBaseNonTreeLink& link, int group);
		bool HasEnd(TConstituentIdentity identity) const { return std::ranges::find(Ends, identity) != Ends.end(); }
	};

	const CRequiredFillingMap& requiredFillers;
	CArray<CLinkWithEnds> links;
	CPreciseConstituentMap<CLinks> linksByConstituent;

	void add(const CBaseNonTreeLink& link, CArray<const CBaseNonTreeLink*>& knownLinks);
	CDynamicBitSet visit(const CPreciseConstituent& constituent);
};
