#pragma once

#include "syntax/links/LinkGroup.h"
#include "syntax/links/LinkSetVariantNode.h"

// What one tree of variants can't express takes several roots. At this number the rest is left to the check of each
// set.
inline constexpr std::size_t MaxVariantRootCount = 500;

// Narrows trees of variants by how many members of a group of links their sets hold. No node or list is changed; what
// stays the same is shared, and each list is worked through once.
class CLinkSetRestriction {
public:
	explicit CLinkSetRestriction(CGroupLinks members);

	// The variants with no member below the node itself; none when there are no such.
	CLinkSetVariantNode* ExcludeGroupLinks(CLinkSetVariantNode& node);
	// Appends those with exactly one member there: a node for each choice that can give it.
	void AddGroupChoiceVariants(CLinkSetVariantNode& node, CAlternativeNodes& variants);

private:
	using CListMemo = COrderedMap<const CLinkSetAlternative*, CLinkSetAlternative*>;

	CGroupLinks members; // by address
	CListMemo listsWithout;
	CListMemo listsWithOne;

	bool hasMemberLink(const CLinkSetVariantNode& node) const;
	CLinkSetVariantNode* restrictChoices(CLinkSetVariantNode& node, int choiceWithMember);
	CLinkSetAlternative* getListWithout(CLinkSetAlternative& list);
	CLinkSetAlternative* getListWithOne(CLinkSetAlternative& list);
};

// Appends, root by root, the variants without a link of the group, if these are wanted, and those with exactly one. The
// two outputs may be the same.
void SplitByLinkGroup(const CGroupLinks& group, const CVariantNodes& roots, CVariantNodes* without,
                      CVariantNodes& withOne);
// The variants without any of the links.
CVariantNodes ExcludeLinkSet(const CGroupLinks& links, const CVariantNodes& roots);
