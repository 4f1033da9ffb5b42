#pragma once

#include "base/ShortArray.h"

class CBaseNonTreeLink;

using CGroupLinks = CShortArray<CBaseNonTreeLink*, 8>;

// Links of which a set must hold at least one.
struct CRequiredLinkGroup {
	CGroupLinks Links;

	// Appends the variants of its links.
	void AddVariantLinks();
};

// Links of which a set may hold at most one.
struct CLinkGroup : CManaged {
	CGroupLinks Links;
	bool IsRequired = false; // exactly one
	bool IsActive = false;   // the tree of variants doesn't see to that yet

	bool ContainsAll(const CRequiredLinkGroup& required) const;
	// Appends the variants of its links.
	void AddVariantLinks();
};
