#pragma once

#include "base/ShortArray.h"

class CBaseNonTreeLink;

using CGroupLinks = CShortArray<CBaseNonTreeLink*, 8>;

inline bool HasGroupLink(const CGroupLinks& links, const CBaseNonTreeLink* link)
{
	return std::ranges::find(links, link) != links.end();
}
bool HasAllGroupLinks(const CGroupLinks& links, const CGroupLinks& wanted);
// Appends the variants of the links that are there.
void AddVariantLinks(CGroupLinks& links);

// Links of which a set must hold at least one.
struct CRequiredLinkGroup {
	CGroupLinks Links;
};

// Links of which a set may hold at most one.
struct CLinkGroup : CManaged {
	CGroupLinks Links;
	bool IsRequired = false; // exactly one
	bool IsActive = false;   // the tree of variants doesn't see to that yet

	bool ContainsAll(const CRequiredLinkGroup& required) const { return HasAllGroupLinks(Links, required.Links); }
};
