/*
 * Compares groups of links by address and widens a group by the variants of its inner links.
 */
#include "syntax/links/LinkGroup.h"

#include "syntax/links/NonTreeLink.h"

bool HasAllGroupLinks(const CGroupLinks& links, const CGroupLinks& wanted)
{
	return links.size() >= wanted.size() &&
	       std::ranges::all_of(wanted, [&](const CBaseNonTreeLink* link) { return HasGroupLink(links, link); });
}

void AddVariantLinks(CGroupLinks& links)
{
	// The count is taken beforehand, so appended variants aren't expanded in turn.
	for (int i = 0, count = links.size(); i < count; ++i) {
		if (const CPreciseNonTreeLink* const link = links[i]->AsPrecise()) {
			for (CPreciseNonTreeLink* const variant : link->VariantList)
				links.push_back(variant);
		}
	}
}
