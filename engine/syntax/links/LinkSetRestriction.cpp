/*
 * Rebuilds trees of variants so that their sets hold no link of a group, or exactly one. Nodes and
 * lists call each other down the tree: a node restricts each of its choices, and a list restricts
 * each of its alternatives. Results are kept by the address of the list, so subtrees shared
 * between nodes or roots are restricted once.
 */
#include "syntax/links/LinkSetRestriction.h"

static CLinkSetAlternative* reuseOrMakeAlternatives(CLinkSetAlternative& list, const CAlternativeNodes& nodes)
{
	return GetAlternativeNodes(list) == nodes ? &list : MakeAlternatives(nodes);
}

CLinkSetRestriction::CLinkSetRestriction(CGroupLinks members) : members(std::move(members))
{
	// The lookup of members is a binary search and needs this order.
	std::ranges::sort(this->members);
}

CLinkSetVariantNode* CLinkSetRestriction::ExcludeGroupLinks(CLinkSetVariantNode& node)
{
	// No index equals NoChoice, so every choice gets its list without members. The node's own link
	// isn't looked at.
	return restrictChoices(node, CLinkSetVariantNode::NoChoice);
}

void CLinkSetRestriction::AddGroupChoiceVariants(CLinkSetVariantNode& node, CAlternativeNodes& variants)
{
	// If choices 0 and 2 of three can give a member, two variants arise: one takes it from 0 and
	// bars it from 1 and 2, the other takes it from 2 and bars it from 0 and 1. No set falls under
	// both.
	for (int i = 0; i < node.Choices.size(); ++i) {
		if (getListWithOne(*node.Choices[i]) == nullptr)
			continue;
		if (CLinkSetVariantNode* const variant = restrictChoices(node, i))
			variants.push_back(variant);
	}
}

bool CLinkSetRestriction::hasMemberLink(const CLinkSetVariantNode& node) const
{
	return node.Link != nullptr && std::ranges::binary_search(members, node.Link);
}

CLinkSetVariantNode* CLinkSetRestriction::restrictChoices(CLinkSetVariantNode& node, int choiceWithMember)
{
	auto choices = node.Choices;
	for (int i = 0; i < choices.size(); ++i) {
		choices[i] = i == choiceWithMember ? getListWithOne(*choices[i]) : getListWithout(*choices[i]);
		// A choice with no alternative left can't be filled, which rules out the whole node.
		if (choices[i] == nullptr)
			return nullptr;
	}
	// Unchanged lists come back as the same pointers, so this comparison is enough to share the
	// node.
	if (choices == node.Choices)
		return &node;
	auto* const restricted = new CLinkSetVariantNode(node.Link);
	restricted->Choices = std::move(choices);
	restricted->Normalize();
	return restricted;
}

CLinkSetAlternative* CLinkSetRestriction::getListWithout(CLinkSetAlternative& list)
{
	// What is tested is the entry and not its value: a stored null means that nothing was left,
	// and is not worked out again.
	if (CLinkSetAlternative* const* const known = listsWithout.Find(&list))
		return *known;
	CAlternativeNodes left;
	for (CLinkSetVariantNode* const node : GetAlternativeNodes(list)) {
		if (CLinkSetVariantNode* const restricted = hasMemberLink(*node) ? nullptr : ExcludeGroupLinks(*node))
			left.push_back(restricted);
	}
	return listsWithout.Add(&list, reuseOrMakeAlternatives(list, left));
}

CLinkSetAlternative* CLinkSetRestriction::getListWithOne(CLinkSetAlternative& list)
{
	if (CLinkSetAlternative* const* const known = listsWithOne.Find(&list))
		return *known;
	CAlternativeNodes left;
	for (CLinkSetVariantNode* const node : GetAlternativeNodes(list)) {
		// A member here uses up the one allowed, so none may follow below. Otherwise one of the
		// node's choices has to supply it.
		if (!hasMemberLink(*node))
			AddGroupChoiceVariants(*node, left);
		else if (CLinkSetVariantNode* const restricted = ExcludeGroupLinks(*node))
			left.push_back(restricted);
	}
	return listsWithOne.Add(&list, reuseOrMakeAlternatives(list, left));
}

void SplitByLinkGroup(const CGroupLinks& group, const CVariantNodes& roots, CVariantNodes* without,
                      CVariantNodes& withOne)
{
	// One restriction serves all the roots, so that they share its memos.
	CLinkSetRestriction restriction(group);
	for (CLinkSetVariantNode* const root : roots) {
		if (CLinkSetVariantNode* const restricted = without != nullptr ? restriction.ExcludeGroupLinks(*root) : nullptr)
			without->push_back(restricted);
		CAlternativeNodes variants;
		restriction.AddGroupChoiceVariants(*root, variants);
		withOne.insert(withOne.end(), variants.begin(), variants.end());
	}
}

CVariantNodes ExcludeLinkSet(const CGroupLinks& links, const CVariantNodes& roots)
{
	CLinkSetRestriction restriction(links);
	CVariantNodes left;
	for (CLinkSetVariantNode* const root : roots) {
		if (CLinkSetVariantNode* const restricted = restriction.ExcludeGroupLinks(*root))
			left.push_back(restricted);
	}
	return left;
}
