// Links that need others under which they don't hang in the tree of variants.

#include "syntax/links/LinkSetRestriction.h"
#include "syntax/links/NonTreeLinksGenerator.h"

namespace {

CQuality getQualityWithBases(const CBaseNonTreeLink* link)
{
	CQuality quality;
	for (; link != nullptr; link = link->BaseLink)
		quality += link->Quality.Total();
	return quality;
}

// A set may hold any of the dependents only if it holds one of the heads. A variant of a link counts as that link.
struct CDependencyGroup {
	CGroupLinks Heads;
	CGroupLinks Dependents;
	// Not all groups may get their turn. Those whose dependents tempt most to do without the head come first.
	std::pair<CQuality, CQuality> Urgency;

	CDependencyGroup(CGroupLinks heads, CGroupLinks dependents)
		: Heads(std::move(heads)), Dependents(std::move(dependents))
	{
		AddVariantLinks(Heads);
		AddVariantLinks(Dependents);
		const CQuality ofHead = getQualityWithBases(Heads[0]);
		Urgency = {std::ranges::max(Dependents | std::views::transform(getQualityWithBases)) - ofHead, ofHead};
	}
};

void ApplyDependencyGroups(CVariantNodes& roots, CArray<CDependencyGroup>& groups)
{
	std::ranges::stable_sort(groups, std::greater(), &CDependencyGroup::Urgency);
	for (const CDependencyGroup& group : groups) {
		CVariantNodes withoutHead, withHead;
		SplitByLinkGroup(group.Heads, roots, &withoutHead, withHead);
		roots = ExcludeLinkSet(group.Dependents, withoutHead);
		roots.insert(roots.end(), withHead.begin(), withHead.end());
		if (roots.size() >= MaxVariantRootCount)
			return;
	}
}

} // namespace

// --- Links that are gone through, or needed besides

namespace {

// Makes a group for each link that others need, with all that falls when it is missing.
class CNeededLinkCollector {
public:
	CArray<CDependencyGroup> Groups;

	explicit CNeededLinkCollector(const CBaseNonTreeLinks& links) : links(links) {}

	void CollectDependents(CBaseNonTreeLink& head)
	{
		if (!seenHeads.insert(&head).second)
			return;
		if (head.BaseLink != nullptr) {
			CollectDependents(*head.BaseLink);
			if (head.IsRequired)
				return; // it comes with its base
		}
		CGroupLinks heads;
		heads.push_back(&head);
		Groups.emplace_back(heads, addDependentsOf(heads));
	}

private:
	const CBaseNonTreeLinks& links;
	CHashSet<const CBaseNonTreeLink*> seenHeads;
	CNonTreeLinkMap<CBaseNonTreeLink*> directDependents; // made when first asked for

	void indexDirectDependents()
	{
		for (CBaseNonTreeLink* const link : links) {
			if (link->BaseLink != nullptr)
				directDependents.Add(link->BaseLink, link);
			for (const CBaseNonTreeLink* const needed : link->GoesThrough)
				directDependents.Add(needed, link);
			for (const CBaseNonTreeLink* const needed : link->AdditionalDependencies)
				directDependents.Add(needed, link);
		}
	}
	CGroupLinks addDependentsOf(CGroupLinks found)
	{
		if (directDependents.empty())
			indexDirectDependents();
		for (int i = 0; i < found.size(); ++i) {
			for (CBaseNonTreeLink* const dependent : directDependents.ValuesOf(found[i])) {
				if (!HasGroupLink(found, dependent))
					found.push_back(dependent);
			}
		}
		return found;
	}
};

} // namespace

void CNonTreeLinksGenerator::EnforceLinkDependencies(CVariantNodes& roots)
{
	if (roots.size() >= MaxVariantRootCount)
		return;
	CNeededLinkCollector collector(AllLinks);
	for (const CBaseNonTreeLink* const link : AllLinks) {
		for (const auto* const dependencies : {&link->GoesThrough, &link->AdditionalDependencies}) {
			for (CBaseNonTreeLink* const needed : *dependencies) {
				// The tree sees to those right below a link, and to all above it.
				if (needed->BaseLink != link && !IsBaseAncestor(*needed, *link))
					collector.CollectDependents(*needed);
			}
		}
	}
	ApplyDependencyGroups(roots, collector.Groups);
}

// --- Children that are handed on from conjunct to conjunct
//
// Of two shared children the link of the outer one builds on that of the inner one. The outer child can't be handed on
// further than the inner one is.

namespace {

const CPreciseNonTreeLink* asLinkOfCommonChild(const CBaseNonTreeLink* link)
{
	return link != nullptr && link->SharesCommonChild() ? link->AsPrecise() : nullptr;
}

// What it shares is itself only the proform of a shared child.
bool handsOnCommonChild(const CPreciseNonTreeLink& link)
{
	return link.SharesCommonChild() && !link.Controller->IsOvert() &&
	       link.Controller->RequiredFillingRuleVariants == nullptr;
}

bool handsOnOuterCommonChild(const CPreciseNonTreeLink* link)
{
	const CPreciseNonTreeLink* const base = asLinkOfCommonChild(link->BaseLink);
	return handsOnCommonChild(*link) && base != nullptr && base->Controller->IsOvert() &&
	       asLinkOfCommonChild(base->BaseLink) != nullptr;
}

// For the link of a shared child, those of the overt children further out.
CNonTreeLinkMap<CGroupLinks> collectOuterCommonChildren(const CPreciseNonTreeLinks& links)
{
	CNonTreeLinkMap<CGroupLinks> outer;
	for (CPreciseNonTreeLink* const link : links) {
		if (!link->SharesCommonChild() || !link->Controller->IsOvert())
			continue;
		for (auto* inner = asLinkOfCommonChild(link->BaseLink); inner != nullptr;
		     inner = asLinkOfCommonChild(inner->BaseLink))
			outer[inner].push_back(link);
	}
	return outer;
}

// For the link of an overt child, those that hand it on, each with the number of its step.
struct CHandingOnStep {
	int Number;
	CPreciseNonTreeLink* Link;
};
using CHandingOnChains = CNonTreeLinkMap<CHandingOnStep>;

CHandingOnChains CollectSubstitutedChains(const CPreciseNonTreeLinks& links)
{
	CHandingOnChains chains;
	for (CPreciseNonTreeLink* const link : links) {
		const CPreciseNonTreeLink* start = link;
		int steps = 0;
		for (; start != nullptr && handsOnCommonChild(*start); ++steps)
			start = asLinkOfCommonChild(start->BaseLink);
		if (steps > 0 && start != nullptr && start->Controller->IsOvert())
			chains.Add(start, {steps, link});
	}
	return chains;
}

void appendLinksOfHandingOnStep(const CHandingOnChains& chains, const CBaseNonTreeLink* start, int number,
                                CGroupLinks& links)
{
	for (const CHandingOnStep& step : chains.ValuesOf(start)) {
		if (step.Number == number)
			links.push_back(step.Link);
	}
}

} // namespace

bool CNonTreeLinksGenerator::EnforceCommonChildChains(CVariantNodes& roots)
{
	if (roots.size() >= MaxVariantRootCount || std::ranges::none_of(Links, handsOnOuterCommonChild))
		return true;
	const CHandingOnChains chains = CollectSubstitutedChains(Links);
	CArray<CDependencyGroup> groups;
	for (const auto& [inner, outerLinks] : collectOuterCommonChildren(Links)) {
		for (int step = 1;; ++step) {
			CGroupLinks ofInner, ofOuter;
			for (const CBaseNonTreeLink* const outer : outerLinks)
				appendLinksOfHandingOnStep(chains, outer, step, ofOuter);
			if (ofOuter.empty())
				break;
			appendLinksOfHandingOnStep(chains, inner, step, ofInner);
			if (ofInner.empty()) {
				AddVariantLinks(ofOuter);
				roots = ExcludeLinkSet(ofOuter, roots);
			} else {
				groups.emplace_back(std::move(ofInner), std::move(ofOuter));
			}
		}
	}
	ApplyDependencyGroups(roots, groups);
	return !roots.empty();
}
