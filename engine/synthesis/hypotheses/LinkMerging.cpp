/*
 * Merges two sets of changes to the links of one structure, field by field and link by link. Each
 * of the four link arrays takes the same way: links are matched by ID, and the common origin shows
 * which side has changed what. Links removed on either side stay removed, and new ones from the
 * changed structure are appended. The target is modified in place, the other two are only read.
 */
#include "synthesis/hypotheses/LinkMerging.h"

namespace {

template <class TLink>
auto findByNumber(auto& links, const TLink& wanted)
{
	return std::ranges::find(links, wanted.ID, &TLink::ID);
}

// For two pointers to constituents the overload below is preferred to this template, so they are
// compared by ID and not by address.
template <class TValue>
bool isSame(const TValue& a, const TValue& b)
{
	return a == b;
}
// Copies of a tree keep the IDs.
bool isSame(CConstituent* a, CConstituent* b) { return a->ID == b->ID; }

// What both have changed stays as the target has it.
template <class TLink, class... TField>
void mergeFields(TLink& target, const TLink& changed, const TLink& base, TField TLink::*... fields)
{
	// With 1 in the base and 2 in the changed link, a target that still has 1 gets 2, while a
	// target with 3 keeps it.
	const auto merge = [&](auto field) {
		if (isSame(target.*field, base.*field) && !isSame(changed.*field, base.*field))
			target.*field = changed.*field;
	};
	(merge(fields), ...);
}

void mergeLink(CSemanticStructureNonTreeLink& target, const CSemanticStructureNonTreeLink& changed,
               const CSemanticStructureNonTreeLink& base)
{
	using CLink = CSemanticStructureNonTreeLink;
	mergeFields(target, changed, base, &CLink::Model, &CLink::IsImproperLink, &CLink::Proform, &CLink::Controller);
}

void mergeLink(CSemanticStructureExternalNonTreeLink& target, const CSemanticStructureExternalNonTreeLink& changed,
               const CSemanticStructureExternalNonTreeLink& base)
{
	using CLink = CSemanticStructureExternalNonTreeLink;
	Verify(changed.Controller == base.Controller, "a link to another sentence has changed its controller");
	mergeFields(target, changed, base, &CLink::Model, &CLink::Proform);
}

void mergeLink(CSemanticStructureConjunctionLink& target, const CSemanticStructureConjunctionLink& changed,
               const CSemanticStructureConjunctionLink& base)
{
	using CLink = CSemanticStructureConjunctionLink;
	mergeFields(target, changed, base, &CLink::Model, &CLink::Head, &CLink::Conjunct);
}

// For example, with links 1 and 2 in the base, 1 and 3 in the changed array and 1, 2 and 4 in the
// target, the target ends up with 1, 4 and 3.
template <class TLink>
void mergeLinkArrays(CArray<TLink>& target, const CArray<TLink>& changed, const CArray<TLink>& base)
{
	for (const TLink& original : base) {
		Verify(std::ranges::count(changed, original.ID, &TLink::ID) <= 1, "two links have one number");
		const auto own = findByNumber(target, original);
		const auto counterpart = findByNumber(changed, original);
		if (own == target.end())
			continue;
		// Erasing makes the iterators into the target invalid, which does no harm as they are
		// looked up anew for the next link.
		if (counterpart == changed.end())
			target.erase(own);
		else
			mergeLink(*own, *counterpart, original);
	}
	for (const TLink& link : changed) {
		if (findByNumber(base, link) == base.end())
			target.push_back(link);
	}
}

} // namespace

void MergeLinks(CSemanticStructure& target, const CSemanticStructure& changed, const CSemanticStructure& base)
{
	if (&changed == &base)
		return;
	mergeLinkArrays(target.NonTreeLinks, changed.NonTreeLinks, base.NonTreeLinks);
	mergeLinkArrays(target.CommonChildLinks, changed.CommonChildLinks, base.CommonChildLinks);
	mergeLinkArrays(target.ExternalNonTreeLinks, changed.ExternalNonTreeLinks, base.ExternalNonTreeLinks);
	mergeLinkArrays(target.ConjunctionLinks, changed.ConjunctionLinks, base.ConjunctionLinks);
}
