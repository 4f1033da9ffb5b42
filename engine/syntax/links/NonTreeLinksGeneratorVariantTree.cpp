// The first tree of variants. Every link is a node; the links that build on it are its choices, and alternatives of
// each other are in the same choice.

#include "syntax/links/NonTreeLinksGenerator.h"

// --- What hangs under what

namespace {

CBaseNonTreeLink* findBaseOrSubstitute(const CNonTreeLinksGenerator& generator, const CBaseNonTreeLink& link)
{
	if (link.BaseLink != nullptr)
		return link.BaseLink;
	CBaseNonTreeLink* const* const substitute = generator.SubstituteBases.Find(&link);
	return substitute != nullptr ? *substitute : nullptr;
}

// Such a link must stay beside those that share its controller, to be merged with them.
bool IsCommonChildBoundControl(const CNonTreeLinksGenerator& generator, const CBaseNonTreeLink& link)
{
	return (link.IsOfType(TNonTreeLinkType::StructControl) || link.IsOfType(TNonTreeLinkType::Movement)) &&
	       link.Model->As<CSlotControlModel>()->RuleVariant.IsFillerController() &&
	       generator.CommonChildConstituents.Contains(*link.AsPrecise()->Controller);
}

// A link that it needs and that doesn't hang under it already.
CBaseNonTreeLink* chooseSubstituteBase(const CNonTreeLinksGenerator& generator, const CBaseNonTreeLink& link)
{
	if (link.SharesCommonChild() || IsCommonChildBoundControl(generator, link))
		return nullptr;
	for (const auto* const needed : {&link.AdditionalDependencies, &link.GoesThrough}) {
		for (CBaseNonTreeLink* const candidate : *needed) {
			if (generator.GetTopLink(*candidate) != &link)
				return candidate;
		}
	}
	return nullptr;
}

} // namespace

void CNonTreeLinksGenerator::BuildDependentsMap(CDependentsMap& dependents)
{
	SubstituteBases.clear();
	for (CBaseNonTreeLink* const link : AllLinks) {
		if (link->BaseLink == nullptr) {
			if (CBaseNonTreeLink* const substitute = chooseSubstituteBase(*this, *link))
				SubstituteBases.Add(link, substitute);
		}
		dependents[findBaseOrSubstitute(*this, *link)].push_back(link);
	}
}

const CBaseNonTreeLink* CNonTreeLinksGenerator::GetTopLink(const CBaseNonTreeLink& link) const
{
	const CBaseNonTreeLink* top = &link;
	while (const CBaseNonTreeLink* const above = findBaseOrSubstitute(*this, *top))
		top = above;
	return top;
}

bool CNonTreeLinksGenerator::IsBaseAncestor(const CBaseNonTreeLink& ancestor, const CBaseNonTreeLink& link) const
{
	const CBaseNonTreeLink* above = findBaseOrSubstitute(*this, link);
	while (above != nullptr && above != &ancestor)
		above = findBaseOrSubstitute(*this, *above);
	return above != nullptr;
}

// --- Which links a choice offers, and whether it may stay empty

namespace {

template <class TTest>
CGroupLinks selectChoiceLinks(const CGroupLinks& links, TTest passes)
{
	CGroupLinks selected;
	for (CBaseNonTreeLink* const link : links) {
		if (passes(link))
			selected.push_back(link);
	}
	return selected;
}

CLinkGroup* findAlternativesOfLink(const CNonTreeLinksGenerator& generator, const CBaseNonTreeLink& link)
{
	CLinkGroup* const* const group = generator.AlternativeGroupOfLink.Find(&link);
	return group != nullptr ? *group : nullptr;
}

// Takes out the last link and its alternatives, from the end.
CGroupLinks TakeChoiceLinks(const CNonTreeLinksGenerator& generator, CBaseNonTreeLinks& dependents)
{
	CGroupLinks choice;
	choice.push_back(dependents.back());
	dependents.pop_back();
	CLinkGroup* const group = findAlternativesOfLink(generator, *choice[0]);
	if (group == nullptr)
		return choice;
	for (std::size_t i = dependents.size(); i-- > 0;) {
		if (HasGroupLink(group->Links, dependents[i])) {
			choice.push_back(dependents[i]);
			dependents.erase(dependents.begin() + i);
		}
	}
	// The others hang elsewhere, and the tree alone can't keep them apart from these.
	group->IsActive |= choice.size() < group->Links.size();
	return choice;
}

bool hasChoiceAllAlternatives(const CNonTreeLinksGenerator& generator, const CGroupLinks& choice)
{
	const CLinkGroup* const group = findAlternativesOfLink(generator, *choice[0]);
	return group == nullptr || group->Links.size() == choice.size();
}

bool IsCompleteRequiredChoice(const CNonTreeLinksGenerator& generator, const CGroupLinks& choice)
{
	return std::ranges::all_of(choice, &CBaseNonTreeLink::IsRequired) && hasChoiceAllAlternatives(generator, choice);
}

// The form of the child says that it is shared.
bool IsMandatoryCommonChildChoice(const CNonTreeLinksGenerator& generator, const CGroupLinks& choice)
{
	if (!choice[0]->SharesCommonChild())
		return false;
	const CPreciseConstituent& child = *choice[0]->AsPrecise()->Controller;
	if (!child.IsOvert())
		return false;
	const TGrammeme unshared = CGrammarCategory::GetDefaultGrammemeOf(&child.GrammarValue.GetCategoryTable(),
	                                                                  &CMainHeader::CommonChildCategory);
	return !child.GrammarValue.AllowsGrammeme(unshared) && hasChoiceAllAlternatives(generator, choice);
}

bool doesBaseNeedLink(const CBaseNonTreeLink& base, const CBaseNonTreeLink* link)
{
	return std::ranges::count(base.AdditionalDependencies, link) > 0 || std::ranges::count(base.GoesThrough, link) > 0;
}

// These three narrow the admissible links of a choice, and answer whether one of them must then be taken.

bool keepRequiredLinksOfBase(const CBaseNonTreeLink& base, const CGroupLinks& choice, CGroupLinks& admissible)
{
	CGroupLinks own = selectChoiceLinks(choice, [&](const CBaseNonTreeLink* link) { return link->BaseLink == &base; });
	if (own.empty() || !std::ranges::all_of(own, &CBaseNonTreeLink::IsRequired))
		return false;
	admissible = std::move(own);
	return true;
}

bool KeepRequiredDependency(const CBaseNonTreeLink& base, const CGroupLinks& choice, CGroupLinks& admissible)
{
	const auto needed = std::ranges::find_if(choice, [&](const auto* link) { return doesBaseNeedLink(base, link); });
	if (needed == choice.end())
		return false;
	admissible.clear();
	admissible.push_back(*needed);
	return true;
}

bool RestrictToRequiredGroups(const CNonTreeLinksGenerator& generator, const CGroupLinks& choice,
                              CGroupLinks& admissible)
{
	bool isRestricted = false;
	for (const CRequiredLinkGroup& group : generator.RequiredGroups) {
		if (HasAllGroupLinks(choice, group.Links)) {
			admissible =
				selectChoiceLinks(admissible, [&](const auto* link) { return HasGroupLink(group.Links, link); });
			isRestricted = true;
		}
	}
	return isRestricted;
}

bool canChoiceDoWithout(const CNonTreeLinksGenerator& generator, const CBaseNonTreeLink* base,
                        const CGroupLinks& removed)
{
	const auto isNeededByBase = [&](const auto* link) { return base != nullptr && doesBaseNeedLink(*base, link); };
	const auto isLost = [&](const CRequiredLinkGroup& group) { return HasAllGroupLinks(removed, group.Links); };
	return std::ranges::none_of(removed, isNeededByBase) && std::ranges::none_of(generator.RequiredGroups, isLost);
}

// Answers whether the choice must give a link. It is left without any when the demands on it contradict each other.
bool AdmitChoiceLinks(const CNonTreeLinksGenerator& generator, const CBaseNonTreeLink* base, CGroupLinks& choice)
{
	CGroupLinks admissible = choice;
	bool isForced = false;
	if (base != nullptr) {
		isForced |= keepRequiredLinksOfBase(*base, choice, admissible);
		isForced |= KeepRequiredDependency(*base, choice, admissible);
	}
	isForced |= RestrictToRequiredGroups(generator, choice, admissible);
	if (!isForced)
		return IsCompleteRequiredChoice(generator, choice) || IsMandatoryCommonChildChoice(generator, choice);

	const CGroupLinks removed =
		selectChoiceLinks(choice, [&](const auto* link) { return !HasGroupLink(admissible, link); });
	choice = canChoiceDoWithout(generator, base, removed) ? std::move(admissible) : CGroupLinks();
	return true;
}

} // namespace

CLinkSetVariantNode* CNonTreeLinksGenerator::BuildVariantNode(CBaseNonTreeLink* link, CDependentsMap& dependents)
{
	auto* const node = new CLinkSetVariantNode(link);
	CBaseNonTreeLinks* const below = dependents.Find(link);
	while (below != nullptr && !below->empty()) {
		CGroupLinks choice = TakeChoiceLinks(*this, *below);
		const bool isMandatory = AdmitChoiceLinks(*this, link, choice);
		// Of equal alternatives the earlier candidate is to come first, and any link before none.
		CAlternativeNodes alternatives;
		for (CBaseNonTreeLink* const candidate : std::views::reverse(choice)) {
			if (CLinkSetVariantNode* const alternative = BuildVariantNode(candidate, dependents))
				alternatives.push_back(alternative);
		}
		if (!isMandatory)
			alternatives.push_back(new CLinkSetVariantNode);
		if (alternatives.empty())
			return nullptr;
		node->AddChoice(alternatives);
	}
	node->Normalize();
	return node;
}
