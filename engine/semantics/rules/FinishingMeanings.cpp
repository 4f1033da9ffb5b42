// Classes and semantemes flow along the links that a production has left.

#include "dictionary/words/SemantemesOfOriginal.h"
#include "semantics/rules/Finishing.h"

using namespace Finishing;

namespace {

// Classes.

// An improper link that has become the source of its proform.
void activateClassLink(CRuleInterpreterState& state, CLink& link)
{
	// The flag is cleared whatever follows, but the proform takes over the class only if the link
	// was improper until now. A proform with a model keeps its class, and one that has the right
	// class already isn't touched or remembered.
	CConstituent& proform = *link.Proform;
	if (std::exchange(link.IsImproperLink, false) && proform.Model == nullptr &&
	    proform.Class != link.Controller->Class) {
		state.RememberOriginal(proform);
		proform.ChangeClass(link.Controller->Class);
	}
}

// Of several conjuncts the first gives its class.
void chooseClassSource(CRuleInterpreterState& state, std::span<CLink* const> sources)
{
	// The result is at most one proper link for the proform. Sources that can't be ordered as
	// conjuncts are accepted only while all of them are improper, and then nothing changes. If one
	// is proper already, the choice would be arbitrary, so the production fails.
	CNodes controllers;
	for (const CLink* const link : sources)
		AddOnce(controllers, link->Controller);
	if (OrderByConjuncts(state.Structure, controllers)) {
		CLink* const first = *std::ranges::find(sources, controllers.front(), &CLink::Controller);
		activateClassLink(state, *first);
		// The comparison is by link and not by controller, so a second link from the first
		// conjunct becomes improper too.
		for (CLink* const link : sources)
			link->IsImproperLink = link != first;
	} else if (!std::ranges::all_of(sources, &CLink::IsImproperLink)) {
		state.Fail({.Code = TRuleFailure::UnorderedClassSources, .Constituent = sources.front()->Proform});
	}
}

// The nodes with a class of their own from which a proform has its one.
int countFinalControllers(const CSemanticStructure& structure, CConstituent* proform, CNodes& reached)
{
	// Walks from proform to controllers with the list itself as the queue. It grows during the
	// loop, hence the index. AddOnce makes a ring of links end: if A has its class from B and B
	// from A, neither is final and the count is 0. If P has links to A and B, and A one to B, only
	// B is final and the count is 1.
	int count = 0;
	reached.assign(1, proform);
	for (std::size_t i = 0; i < reached.size(); ++i) {
		bool isFinal = true;
		for (const CLinks* const links : {&structure.NonTreeLinks, &structure.CommonChildLinks}) {
			for (const CLink& link : *links) {
				if (link.Proform == reached[i] && link.IsActiveClassReplicating()) {
					AddOnce(reached, link.Controller);
					isFinal = false;
				}
			}
		}
		count += isFinal;
	}
	return count;
}

// Semantemes.

// The other copies of a shared dependent, in both directions. A copy stands for all conjuncts of the original.
CNodes collectSharedWith(const CLinks& links, CConstituent* node)
{
	// With links A to B and B to C, a start at B finds C on the way down and then A on the way up.
	// The way up ignores improper links, so it leads to the original. The step limit stops a walk
	// through a ring.
	CNodes others;
	const auto follow = [&](TLinkEnd from, TLinkEnd to, auto isFollowed) {
		const CLink* last = nullptr;
		for (std::size_t step = 0; step < links.size(); ++step) {
			const CConstituent* const current = last != nullptr ? last->*to : node;
			const auto next = std::ranges::find_if(
				links, [&](const CLink& link) { return link.*from == current && isFollowed(link); });
			if (next == links.end())
				break;
			last = &*next;
			AddOnce(others, last->*to);
		}
		return last;
	};
	follow(&CLink::Controller, &CLink::Proform, [](const CLink&) { return true; });
	const CLink* const top =
		follow(&CLink::Proform, &CLink::Controller, [](const CLink& link) { return !link.IsImproperLink; });
	// The topmost copy may have further controllers by improper links, the other conjuncts it
	// stands for. They are found only from a copy: the original has no link upwards, so top is
	// missing and its fellow conjuncts are left out.
	for (const CLink& link : links) {
		if (top != nullptr && link.Proform == top->Proform)
			AddOnce(others, link.Controller);
	}
	return others;
}

// Whether the value says nothing in the category of the semanteme, or the same less exactly.
bool isRefinedBySemanteme(const CSemanticValue& value, TSemanteme semanteme)
{
	const auto& semantemes = value.GetDictionary().Semantemes();
	const int category = semantemes[semanteme]->GetCategory();
	if (value.IsCategoryUndefined(category))
		return true;
	const TSemanteme present = value.GetCategoryValue(category);
	// The descendants of a semanteme are numbered directly behind it. If 10 is present and has 4
	// descendants, it covers 10 to 14: 12 refines it, 15 does not.
	return present <= semanteme && semanteme <= present + semantemes[present]->GetDescendantCount();
}

// Semantemes of these categories are not handed to the other copies of a shared dependent.
bool staysWithOriginal(const CSemanticDictionary& dictionary, TSemanteme semanteme)
{
	return std::ranges::count(GetSemantemeCategoriesOfOriginal(dictionary),
	                          dictionary.Semantemes()[semanteme]->GetCategory()) != 0;
}

} // namespace

void CRuleInterpreterState::ReplicateClasses(CLinks& links)
{
	CArray<CLink*> sources;
	for (CLink& link : links) {
		const auto isSource = [&](const CLink& other) {
			return other.IsClassReplicating && other.Proform == link.Proform;
		};
		// A proform is dealt with once, at the first of its replicating links. The search can't
		// miss, since the link itself has passed the first test. Proforms outside the tree need no
		// class.
		if (!link.IsClassReplicating || &*std::ranges::find_if(links, isSource) != &link || !IsInTree(*link.Proform))
			continue;
		if (std::ranges::count_if(links, isSource) == 1) {
			activateClassLink(*this, link);
			continue;
		}
		sources.clear();
		for (CLink& source : links | std::views::filter(isSource))
			sources.push_back(&source);
		chooseClassSource(*this, sources);
	}
}

void CRuleInterpreterState::CheckSelfLinks(const CLinks& links)
{
	// CheckReplicationChains would notice such a link only if it replicates a class, so here links
	// of all kinds are tested.
	for (const CLink& link : links) {
		if (link.Proform == link.Controller)
			Fail({.Code = TRuleFailure::SelfLink, .Constituent = link.Controller});
	}
}

void CRuleInterpreterState::CheckReplicationChains()
{
	CNodes reached;
	for (const CLinks* const links : {&Structure.NonTreeLinks, &Structure.CommonChildLinks}) {
		for (const CLink& link : *links) {
			if (!link.IsActiveClassReplicating())
				continue;
			// The walk follows links of both lists, because a class may come through a non-tree
			// link and go on through a common-child link. Zero means that the chain runs in a
			// ring, more than one that the class is ambiguous.
			if (const int count = countFinalControllers(Structure, link.Proform, reached); count != 1)
				Fail({.Code = count == 0 ? TRuleFailure::NoFinalController : TRuleFailure::SeveralFinalControllers,
				      .Constituent = link.Proform});
		}
	}
}

// A proform has copied its antecedent when it was made; the actions may have gone on with both.
void CRuleInterpreterState::CarrySemantemesToProforms()
{
	for (const auto& [proform, antecedent] : ProformSubstitutions) {
		CSemanticValue& value = proform->SemanticValue;
		if (value.IsNull())
			continue;
		// The order decides who wins. What was set on the antecedent comes first, then the
		// categories that belong to the original alone are emptied, and what was set on the
		// proform itself comes last, so that it holds even in those categories.
		RememberOriginal(*proform);
		if (const CArray<TSemanteme>* const inherited = SetSemantemes.Find(antecedent))
			value.SetSemantemes(*inherited);
		for (const int category : GetSemantemeCategoriesOfOriginal(RuleDictionary))
			value.SetCategoryUndefined(category);
		if (const CArray<TSemanteme>* const own = SetSemantemes.Find(proform))
			value.SetSemantemes(*own);
	}
}

void CRuleInterpreterState::SpreadSemantemes()
{
	for (const auto& [node, semantemes] : SetSemantemes) {
		for (CConstituent* const other : collectSharedWith(Structure.CommonChildLinks, node)) {
			if (other->SemanticValue.IsNull())
				continue;
			RememberOriginal(*other);
			for (const TSemanteme semanteme : semantemes) {
				// A copy that already says something more exact, or something else, in the
				// category keeps it. The values spread here are not entered in SetSemantemes, so
				// they don't spread again from the copy.
				if (!staysWithOriginal(RuleDictionary, semanteme) &&
				    isRefinedBySemanteme(other->SemanticValue, semanteme))
					other->SemanticValue.SetSemanteme(semanteme);
			}
		}
	}
}
