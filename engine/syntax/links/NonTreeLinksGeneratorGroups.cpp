// Which candidate links are alternatives of each other, and of which a set must hold one.

#include "dictionary/rules/EllipsisTemplate.h"
#include "syntax/links/NonTreeLinksGenerator.h"

// --- Alternatives

namespace {

// All later steps walk these chains to their ends.
void verifyThatBaseChainsEnd(const CBaseNonTreeLinks& links)
{
	for (const CBaseNonTreeLink* link : links) {
		// The limit is generous by one step. Two links in a circle pass at lengths 0, 1 and 2 and
		// fail at 3.
		for (std::size_t length = 0; link != nullptr; link = link->BaseLink)
			Verify(length++ <= links.size(), "links build on each other in a circle");
	}
}

bool sharesChildOutsideConjuncts(const CBaseNonTreeLink& link)
{
	const auto* const model = link.Model->As<CCommonChildModel>();
	return model != nullptr && !model->IsInner;
}

const CPreciseNonTreeLink* findCommonChildBase(const CBaseNonTreeLink& link)
{
	// A base of another kind counts as none, so the link then stands at the start of its chain.
	return link.BaseLink != nullptr && link.BaseLink->SharesCommonChild() ? link.BaseLink->AsPrecise() : nullptr;
}

// The children that two conjuncts share form a chain, each link building on the one before. Only one can come next.
bool areRivalCommonChildLinks(const CBaseNonTreeLink& first, const CBaseNonTreeLink& second)
{
	if (!sharesChildOutsideConjuncts(first) || !sharesChildOutsideConjuncts(second))
		return false;
	// Both have a common child model at this point, and such links are taken to be precise ones.
	const CPreciseNonTreeLink &one = *first.AsPrecise(), &other = *second.AsPrecise();
	if (one.ControllerParent != other.ControllerParent)
		return false;
	// Inside a chain, rivals continue the same link under the same parent. If B and C build on A,
	// they are rivals; D, which builds on B, is no rival of C.
	if (const CPreciseNonTreeLink* const base = findCommonChildBase(one))
		return other.BaseLink == base && base->ControllerParent == one.ControllerParent;
	// At the start of a chain both must be without such a base, and both shared children must be
	// overt.
	return findCommonChildBase(other) == nullptr && one.Controller->IsOvert() && other.Controller->IsOvert();
}

bool areAlternativeLinks(const CBaseNonTreeLink& first, const CBaseNonTreeLink& second)
{
	return first.ProformParent == second.ProformParent &&
	       (areRivalCommonChildLinks(first, second) || first.Model->IsEqual(*second.Model));
}

// It is required, and so is all that it builds on, without any alternative.
bool isRequiredWithItsBases(const CNonTreeLinksGenerator& generator, const CBaseNonTreeLink& link)
{
	for (const CBaseNonTreeLink* base = link.BaseLink; base != nullptr; base = base->BaseLink) {
		// Looks into the map of groups, so the answer is right only once all groups have been
		// entered there.
		if (!base->IsRequired || generator.AlternativeGroupOfLink.contains(base))
			return false;
	}
	return link.IsRequired;
}

} // namespace

void CNonTreeLinksGenerator::BuildAlternativeGroups()
{
	// Has to come first, since isRequiredWithItsBases follows the bases without a limit of its
	// own.
	verifyThatBaseChainsEnd(AllLinks);
	AlternativeGroups.clear();
	AlternativeGroupOfLink.clear();
	for (auto first = AllLinks.begin(); first != AllLinks.end(); ++first) {
		if (AlternativeGroupOfLink.contains(*first))
			continue;
		CGroupLinks links;
		links.push_back(*first);
		for (auto other = first + 1; other != AllLinks.end(); ++other) {
			// Candidates are compared with the first link only, and one that already has a group
			// is passed over, so no link gets into two groups.
			if (areAlternativeLinks(**first, **other) && !AlternativeGroupOfLink.contains(*other))
				links.push_back(*other);
		}
		// A link without alternatives gets no group; its absence from the map is what tells others
		// so.
		if (links.size() == 1)
			continue;
		// Best first, with equal ones in candidate order. The sorting of the groups below relies
		// on Links[0] being the best.
		std::ranges::stable_sort(links, std::greater(), [](const auto* link) { return link->Quality.Total(); });
		auto* const group = new CLinkGroup{{}, std::move(links)};
		AlternativeGroups.push_back(group);
		for (const CBaseNonTreeLink* const link : group->Links)
			AlternativeGroupOfLink.Add(link, group);
	}

	// A pass of its own, because a base may stand later in AllLinks than the link that builds on
	// it, and its group must be known by then.
	for (CLinkGroup* const group : AlternativeGroups) {
		group->IsRequired =
			std::ranges::all_of(group->Links, [&](const auto* link) { return isRequiredWithItsBases(*this, *link); });
	}
	std::ranges::stable_sort(AlternativeGroups, std::greater(),
	                         [](const CLinkGroup* group) { return group->Links[0]->Quality.Total(); });
}

// --- Required groups

namespace {

// Adds a group for each kind among the wanted links. A link is compared with the first one of each of these groups.
template <class TIsWanted, class TAreAlike>
void addRequiredGroupsOfAlikeLinks(CNonTreeLinksGenerator& generator, TIsWanted isWanted, TAreAlike areAlike)
{
	CArray<CRequiredLinkGroup>& groups = generator.RequiredGroups;
	// Only groups added by this call are searched, so links never join a group that was made for
	// another reason. With three groups present the search starts at index 3.
	const std::size_t firstNew = groups.size();
	for (CBaseNonTreeLink* const link : generator.AllLinks) {
		if (!isWanted(*link))
			continue;
		const auto alike = std::find_if(groups.begin() + firstNew, groups.end(),
		                                [&](const auto& group) { return areAlike(*link, *group.Links[0]); });
		(alike != groups.end() ? *alike : groups.emplace_back()).Links.push_back(link);
	}
}

// What all hypotheses about a constituent have in common.
struct CCertainEllipsis {
	const CEllipsisTemplate* Template; // may be missing
	// True only if every hypothesis about the constituent has a partner.
	bool HasPartner;
};

CPreciseConstituentMap<CCertainEllipsis> findCertainEllipses(const CElliptedConstituentHypotheses& hypotheses)
{
	CPreciseConstituentMap<CCertainEllipsis> ellipses;
	for (const CElliptedConstituentHypothesis& hypothesis : hypotheses) {
		if (!hypothesis.Constituent->IsOvert())
			continue;
		const CCertainEllipsis own = {&hypothesis.Item->GetTemplate(), hypothesis.Item->GetPartner() != nullptr};
		// Once two templates differ, the template stays missing, because no later one equals null:
		// T, U, T gives T, then none, then none. One hypothesis without a partner likewise settles
		// HasPartner.
		if (CCertainEllipsis* const known = ellipses.Find(hypothesis.Constituent))
			*known = {known->Template == own.Template ? own.Template : nullptr, known->HasPartner && own.HasPartner};
		else
			ellipses.Add(hypothesis.Constituent, own);
	}
	return ellipses;
}

// None for a link of another type.
const CEllipsisTemplateItem* findEllipsisItemOfLink(const CBaseNonTreeLink& link)
{
	const auto* const model = link.Model->As<CEllipsisControlModel>();
	return model != nullptr ? &model->ProformItem : nullptr;
}

// None when one of the links can do without.
CGroupLinks collectBasesOfGroup(const CRequiredLinkGroup& group)
{
	// An empty group would yield no bases and so look like one that can do without them.
	Verify(!group.Links.empty(), "a required group without links");
	CGroupLinks bases;
	for (const CBaseNonTreeLink* const link : group.Links) {
		// This link can serve the group without any base, so no base may be demanded.
		if (link->BaseLink == nullptr)
			return {};
		if (!HasGroupLink(bases, link->BaseLink))
			bases.push_back(link->BaseLink);
	}
	return bases;
}

} // namespace

// Answers false when an overt constituent has a partner in all its hypotheses but no elliptic link
// to control it.
bool CNonTreeLinksGenerator::BuildEllipsisControlGroups()
{
	const auto isElliptic = [](const CBaseNonTreeLink* link) { return link->IsOfType(TNonTreeLinkType::Elliptic); };
	// Without hypotheses or elliptic candidates no groups are made, and the answer is yes.
	if (EllipsisHypotheses.empty() || std::ranges::none_of(AllLinks, isElliptic))
		return true;
	const CPreciseConstituentMap<CCertainEllipsis> ellipses = findCertainEllipses(EllipsisHypotheses);

	// Where the template is certain, each of its items needs its link.
	addRequiredGroupsOfAlikeLinks(
		*this,
		[&](const CBaseNonTreeLink& link) {
			const CEllipsisTemplateItem* const item = findEllipsisItemOfLink(link);
			// An uncertain template is null and so matches no item.
			return item != nullptr && std::ranges::any_of(ellipses, [&](const auto& entry) {
					   return entry.second.Template == &item->GetTemplate();
				   });
		},
		[](const auto& one, const auto& other) {
			// Links for the same template item share a group, whichever constituents they connect.
			return findEllipsisItemOfLink(one) == findEllipsisItemOfLink(other);
		});

	bool canAllBeControlled = true;
	for (const auto& [constituent, ellipsis] : ellipses) {
		if (!ellipsis.HasPartner)
			continue;
		CRequiredLinkGroup group;
		for (CBaseNonTreeLink* const link : AllLinks) {
			if (link->Proform == constituent && isElliptic(link))
				group.Links.push_back(link);
		}
		// The loop goes on after a failure, so the other constituents still get their groups.
		if (group.Links.empty())
			canAllBeControlled = false;
		else
			RequiredGroups.push_back(std::move(group));
	}
	return canAllBeControlled;
}

void CNonTreeLinksGenerator::BuildSubstitutedProformGroups()
{
	addRequiredGroupsOfAlikeLinks(
		*this,
		[&](const CBaseNonTreeLink& link) {
			// Whether the link attaches its proform is asked first, as the slot test dereferences
			// the parent and the slot.
			return !link.Proform->IsOvert() && link.AttachesProform() &&
		           IsSlotActiveAndFree(*link.ProformParent, *link.ProformSlot);
		},
		[](const CBaseNonTreeLink& link, const CBaseNonTreeLink& other) {
			// Links that would fill the same position under the same parent compete, and a set
			// must hold one of them.
			return link.ProformParent == other.ProformParent &&
		           FillsSamePosition(*link.ProformSlot, *other.ProformSlot);
		});
}

// A pronoun that means nothing by itself must get its class from somewhere.
void CNonTreeLinksGenerator::BuildClassReplicatingGroups()
{
	addRequiredGroupsOfAlikeLinks(
		*this,
		[](const CBaseNonTreeLink& link) {
			// The counterpart of isPronounWithoutController in the filter, here limited to overt
			// pronouns.
			return link.Model->IsClassReplicating() &&
		           link.Model->GetControllerKind() != CBaseNonTreeLink::TControllerKind::Constituent &&
		           link.Proform->IsOvert() && link.Proform->PreciseModel->HasOnlyControlledClasses();
		},
		[](const CBaseNonTreeLink& link, const CBaseNonTreeLink& other) { return link.Proform == other.Proform; });
}

void CNonTreeLinksGenerator::AddBaseLinkGroups()
{
	// The new groups get their turn too.
	for (std::size_t i = 0; i < RequiredGroups.size(); ++i) {
		// The bases are collected before the list grows, as growing may move the group that is
		// being read. A group of C, where C builds on B and B on A, adds a group of B and then one
		// of A; A has no base, so it ends there.
		CGroupLinks bases = collectBasesOfGroup(RequiredGroups[i]);
		if (!bases.empty())
			RequiredGroups.push_back({std::move(bases)});
	}
}
