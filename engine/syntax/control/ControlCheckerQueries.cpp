// What searches ask about the links that there are so far, and about conjuncts.

#include "syntax/control/ControlChecker.h"

namespace {

template <class TTest>
CControlChecker::CLinkList selectControlLinks(std::span<CPreciseNonTreeLink* const> links, TTest test)
{
	// The result is a list of its own, in the order of the index, so sorting it leaves the index
	// as it was.
	CControlChecker::CLinkList selected;
	for (CPreciseNonTreeLink* const link : links) {
		if (test(*link))
			selected.push_back(link);
	}
	return selected;
}

CControlChecker::CLinkList withBestLinksFirst(CControlChecker::CLinkList links)
{
	// The sort is stable, so links of equal quality stay in the order in which they came. Links A,
	// B and C with totals 3, 5 and 3 come out as B, A, C.
	if (links.size() > 1)
		std::ranges::stable_sort(links, std::greater(), [](const auto* link) { return link->Quality.Total(); });
	return links;
}

bool isLinkOfRuleVariant(const CPreciseNonTreeLink& link, const CSlotControlRuleVariant& variant)
{
	// Variants are compared by address, so a variant with the same content in another rule does
	// not match. A link whose model is not of slot control fails on the null check.
	const auto* const model = link.Model->As<CSlotControlModel>();
	return model != nullptr && &model->RuleVariant == &variant;
}

} // namespace

// --- Links

std::span<CPreciseNonTreeLink* const> CControlChecker::linksOf(const CLinkIndex& index, const CPreciseConstituent& key)
{
	// The span looks straight into the list that the index holds, so it must not be kept over a
	// change of that index. A key without links gives an empty span, which lets callers loop
	// without a check.
	const CPreciseNonTreeLinks* const links = index.Find(&key);
	return links != nullptr ? std::span(*links) : std::span<CPreciseNonTreeLink* const>();
}

CControlChecker::CLinkList CControlChecker::GetProformTypeLinksOf(const CPreciseConstituent& proform) const
{
	return withBestLinksFirst(
		selectControlLinks(linksOf(linksByProform, proform), std::mem_fn(&CPreciseNonTreeLink::AttachesProform)));
}

CControlChecker::CLinkList CControlChecker::GetMovementLinksOf(const CPreciseConstituent& proform) const
{
	// Links that attach the proform are left out, so a link is found either here or by
	// GetProformTypeLinksOf, not by both.
	return withBestLinksFirst(selectControlLinks(linksOf(linksByProform, proform), [](const CPreciseNonTreeLink& link) {
		return link.Model->IsMovementLike() && !link.AttachesProform();
	}));
}

CControlChecker::CLinkList CControlChecker::GetProformTypeLinksInto(const CPreciseConstituent& parent) const
{
	const auto attachesHere = [&](const CPreciseNonTreeLink& link) {
		// The check comes before the test, so a misfiled link is noticed even when it would not
		// have been selected.
		Verify(link.ProformParent == &parent, "a link is filed under another parent than that of its proform");
		return link.AttachesProform();
	};
	return withBestLinksFirst(selectControlLinks(linksOf(linksByProformParent, parent), attachesHere));
}

CControlChecker::CLinkList CControlChecker::GetClassReplicatingLinksOf(const CPreciseConstituent& proform) const
{
	// InputLinks may hold links of several proforms, so the proform has to be compared here. For
	// the index, which is already asked by proform, this changes nothing.
	const auto givesClass = [&](const CPreciseNonTreeLink& link) {
		return link.Proform == &proform && link.Model->IsClassReplicating();
	};
	CLinkList links = selectControlLinks(linksOf(linksByProform, proform), givesClass);
	// Of the given links, only those of supplied proforms are in the indexes.
	if (proform.IsOvert()) {
		for (CPreciseNonTreeLink* const link : selectControlLinks(InputLinks, givesClass))
			links.push_back(link);
	}
	// The sort comes last, so that the links taken from InputLinks are ranked together with those
	// of the index.
	return withBestLinksFirst(std::move(links));
}

CPreciseNonTreeLink* CControlChecker::GetKind1ControllingLink(const CPreciseConstituent& proform) const
{
	// An overt word, or a proform with RequiredFillingRuleVariants, counts as having no such link,
	// which also ends a chain that reaches it.
	if (proform.IsOvert() || proform.RequiredFillingRuleVariants != nullptr)
		return nullptr;
	const auto links = linksOf(linksByProform, proform);
	// Takes the first link in the order of the index, not the best one: there is no sorting by
	// quality here.
	const auto found = std::ranges::find_if(links, &CPreciseNonTreeLink::AttachesProform);
	return found != links.end() ? *found : nullptr;
}

CControlChecker::CLinkList CControlChecker::GetControllingChain(const CPreciseConstituent& proform) const
{
	CLinkList chain;
	// Goes from proform to controller until there is no further link or one comes up again. If P
	// is controlled by Q through link a, and Q by P through link b, the chain is a, b, and the
	// second a ends the loop.
	for (CPreciseNonTreeLink* link = GetKind1ControllingLink(proform);
	     link != nullptr && std::ranges::find(chain, link) == chain.end();
	     link = GetKind1ControllingLink(*link->Controller))
		chain.push_back(link);
	return chain;
}

const CPreciseConstituent& CControlChecker::GetControllingEnd(const CPreciseConstituent& proform) const
{
	const CLinkList chain = GetControllingChain(proform);
	// Without a chain the proform is its own end, so callers get a constituent in either case.
	return chain.empty() ? proform : *chain.back()->Controller;
}

bool CControlChecker::HasCompatibleControllerLink(const CControlHypothesis& hypothesis) const
{
	// Being required has to match as well: an optional link does not stand in for a required one,
	// nor the other way round.
	return std::ranges::any_of(linksOf(linksByController, *hypothesis.Controller), [&](const auto* link) {
		return link->IsRequired == hypothesis.IsRequired &&
		       hypothesis.Model->IsCompatibleWith(*link->Model, CNonTreeLinkModel::TCompatibility::ByRule);
	});
}

// --- Places in the tree

bool CControlChecker::IsSelfOrAncestor(const CPreciseConstituent& start, const CPreciseConstituent& other) const
{
	const CPreciseConstituent* constituent = &start;
	// The comparison comes before the lookup, so a constituent without a place still counts as
	// itself. Running out of places means that the top was reached without meeting the other one.
	for (std::size_t height = 0; constituent != &other; ++height) {
		const auto place = places.find(constituent);
		if (place == places.end())
			return false;
		// A path without a loop finds no more places than there are. With 3 places, the lookups at
		// heights 0, 1 and 2 may succeed, and a success at height 3 proves a loop.
		Verify(height < places.size(), "proforms are parents of each other");
		constituent = place->second.Parent;
	}
	return true;
}

const CPreciseConstituent* CControlChecker::findOvertSelfOrAncestor(const CPreciseConstituent& start) const
{
	const CPreciseConstituent* constituent = &start;
	for (std::size_t height = 0; constituent != nullptr && !constituent->IsOvert(); ++height) {
		// The bound is one looser than in IsSelfOrAncestor, because it is tested before the
		// lookup: with 3 places, height 3 may still be a top constituent that has no place.
		Verify(height <= places.size(), "proforms are parents of each other");
		const auto place = places.find(constituent);
		constituent = place != places.end() ? place->second.Parent : nullptr;
	}
	return constituent;
}

std::optional<CControlChecker::CChildIndex> CControlChecker::findAmongSiblings(const CPreciseConstituent& child) const
{
	// The result is empty without a recorded place or parent, and also when that parent does not
	// have the constituent among its children.
	const auto place = places.find(&child);
	CPreciseConstituent* const parent = place != places.end() ? place->second.Parent : nullptr;
	for (int index = 0; parent != nullptr && index < parent->ChildCount(); ++index) {
		if (&parent->GetChild(index) == &child)
			return CChildIndex{*parent, index};
	}
	return std::nullopt;
}

// --- Conjuncts

bool CControlChecker::continuesConjunctRun(const CPreciseConstituent& parent, int index) const
{
	// Being in the set ties a child to the one on its left. An index past the last child ends the
	// run, so callers may ask for the next one without a check.
	return index < parent.ChildCount() && homogeneousRightConjuncts.contains(&parent.GetChild(index));
}

bool CControlChecker::IsHomogeneousRightConjunct(const CPreciseConstituent& conjunct) const
{
	// This asks three other sets than homogeneousRightConjuncts, by which the runs go, so the two
	// tests are not interchangeable.
	return sameModelRightConjuncts.contains(&conjunct) && closedRightConjuncts.contains(&conjunct) &&
	       !heterogeneousRightConjuncts.contains(&conjunct);
}

CPreciseConstituent* CControlChecker::FirstOfConjunctRun(const CPreciseConstituent& conjunct) const
{
	const auto place = findAmongSiblings(conjunct);
	if (!place)
		return nullptr;
	// Take children A, B, C, D with B and C in the set. From C the index goes 2, 1, 0, and since B
	// continues the run, A is returned. From D it stays 3, index 4 is past the end, and the result
	// is null.
	int first = place->Index;
	while (first > 0 && continuesConjunctRun(place->Parent, first))
		--first;
	return continuesConjunctRun(place->Parent, first + 1) ? &place->Parent.GetChild(first) : nullptr;
}

CPreciseConstituents CControlChecker::GetConjunctRun(const CPreciseConstituent& conjunct) const
{
	CPreciseConstituent* const first = FirstOfConjunctRun(conjunct);
	if (first == nullptr)
		return {};
	const CChildIndex place = findAmongSiblings(*first).value();
	CPreciseConstituents run = {first};
	// FirstOfConjunctRun has made sure that the next child belongs to the run, so a run that is
	// not empty has at least two members.
	for (int index = place.Index + 1; continuesConjunctRun(place.Parent, index); ++index)
		run.push_back(&place.Parent.GetChild(index));
	return run;
}

CPreciseNonTreeLink* CControlChecker::FindEllipsedConjunctLink(const CPreciseConstituent* controller,
                                                               const CSlotControlRuleVariant& variant,
                                                               const CPreciseConstituent& conjunct) const
{
	if (variant.GetProformType() != CSlotControlRuleVariant::TProformType::Proform)
		return nullptr;
	// Goes from the conjunct to the common children shared into it, from there to the original
	// child, and then to the links that control that child. An overt original is passed over, as
	// it is no proform.
	for (const CPreciseNonTreeLink* const sharing : linksOf(linksByProformParent, conjunct)) {
		if (!sharing->SharesCommonChild())
			continue;
		const CPreciseConstituent& shared = sharing->FindOriginalCommonChild();
		if (shared.IsOvert())
			continue;
		for (CPreciseNonTreeLink* const link : linksOf(linksByProform, shared)) {
			// A null controller means that a link from whichever controller will do.
			if (isLinkOfRuleVariant(*link, variant) && (controller == nullptr || link->Controller == controller))
				return link;
		}
	}
	return nullptr;
}

CPreciseNonTreeLink* CControlChecker::FindRunNeighbourLink(const CPreciseConstituent& conjunct,
                                                           const CPreciseConstituent& ruleOwner,
                                                           const CSurfaceSlotInstance& ruleSlot,
                                                           const CSlotControlRuleVariant& variant) const
{
	const auto place = findAmongSiblings(conjunct);
	// Without a place the index starts at 0 and the loop is skipped. Otherwise it goes left,
	// passing over neighbours from which searchFromFiller makes no search, until the run ends.
	for (int index = place ? place->Index : 0; index > 0 && continuesConjunctRun(place->Parent, index); --index) {
		const CPreciseConstituent& neighbour = place->Parent.GetChild(index - 1);
		if (IsHomogeneousRightConjunct(neighbour))
			continue;
		for (CPreciseNonTreeLink* const link : linksOf(linksByController, neighbour)) {
			const auto* const model = link->Model->As<CSlotControlModel>();
			// The test for the variant must come first: it is what proves that the model is not
			// null.
			if (isLinkOfRuleVariant(*link, variant) && model->RuleOwnerIdentity == ruleOwner.OriginalConstituent &&
			    model->RuleSlot == &ruleSlot)
				return link;
		}
	}
	return nullptr;
}
