// Which links stay: those that the final pass has confirmed, that lose nothing they build on, and that are not far
// worse than a rival.

#include "syntax/control/ControlChecker.h"

namespace {

// Decides which links survive and takes the others out of the lists and indexes.
// MergeCommonChildLinks records which sharing links need each other, and it has to run before
// PruneLinks if those ties are to count. PruneLinks drops unconfirmed links and those with an
// unusable end, then the far worse of rival links, then far worse variants. CLinkRemoval first
// marks a link with all that depends on it, and changes the containers when Apply is called. A
// result of false means that a loss couldn't be borne.
bool HasDeadEnd(const CPreciseNonTreeLink& link)
{
	return std::ranges::any_of(std::array{link.Proform, link.ProformParent, link.Controller, link.ControllerParent},
	                           [](const CPreciseConstituent* end) { return end != nullptr && !end->IsUsable(); });
}

bool hasLinkEndAt(const CPreciseNonTreeLink& link, const CPreciseConstituent* end)
{
	return link.Proform == end || link.ProformParent == end || link.Controller == end || link.ControllerParent == end;
}

// The variants of a link come and go with it.
bool dependsOnControlLink(const CPreciseNonTreeLink& dependent, const CPreciseNonTreeLink& link)
{
	// A dependent may point to a variant, while removal deals with owners, so a variant counts as
	// the owner of its group.
	const auto isThatLink = [&link](const CBaseNonTreeLink* other) {
		return other != nullptr && (other == &link || other->AsPrecise()->VariantGroup == &link);
	};
	return isThatLink(dependent.BaseLink) || std::ranges::any_of(dependent.AdditionalDependencies, isThatLink) ||
	       std::ranges::any_of(dependent.GoesThrough, isThatLink);
}

bool joinSameConjuncts(const CPreciseNonTreeLink& a, const CPreciseNonTreeLink& b)
{
	// The direction doesn't matter: a link from conjunct A to B and one from B to A join the same
	// pair.
	return (a.ControllerParent == b.ControllerParent && a.ProformParent == b.ProformParent) ||
	       (a.ControllerParent == b.ProformParent && a.ProformParent == b.ControllerParent);
}

bool isFarWorseLink(const CPreciseNonTreeLink& link, CQuality best)
{
	// If the margin were 5 and the best 20, a link of 15 would go and one of 16 would stay.
	return link.Quality.Total() <= best - CControlChecker::PruningMargin;
}

} // namespace

// The links that are to go.
class CControlChecker::CLinkRemoval {
public:
	explicit CLinkRemoval(CControlChecker& checker) : checker(checker) {}

	// False when a link is among them that the tree can't do without.
	bool RemoveWithDependents(CPreciseNonTreeLink& link)
	{
		// The mark is set before the dependents are visited, so links that depend on each other in
		// a circle don't recurse without end.
		if (!removed.insert(&link).second)
			return true;
		// A loss that can't be borne doesn't stop the marking; the results are joined with &= so
		// that the rest is still visited.
		bool isBearable = removeAll([&](const auto& other) { return dependsOnControlLink(other, link); });
		if (link.IsRequired)
			isBearable &= removeBaseUnlessReplaced(link);
		if (link.AttachesProform())
			isBearable &= removeProformUnlessAttached(link.Proform);
		return isBearable;
	}

	template <class TRivals>
	bool RemoveFarWorseOf(TRivals&& rivals)
	{
		// An empty list passes, since no link in it can be far worse.
		CQuality best = ImpossibleQuality;
		for (const CPreciseNonTreeLink* const link : rivals)
			best = std::max(best, link->Quality.Total());
		return std::ranges::all_of(rivals, [&](CPreciseNonTreeLink* link) {
			return !isFarWorseLink(*link, best) || RemoveWithDependents(*link);
		});
	}

	void Apply()
	{
		if (removed.empty())
			return;
		const auto isRemoved = [this](const CPreciseNonTreeLink* link) { return removed.contains(link); };
		for (auto& [position, links] : checker.linksByControlledPosition)
			std::erase_if(links, isRemoved);
		// The indexes are cleared while the lists still hold the links, because these views read
		// the lists. The erasing below must come after both loops.
		for (CPreciseNonTreeLink* const link : std::views::filter(checker.CreatedLinks, isRemoved))
			checker.UnregisterLink(*link);
		for (CPreciseNonTreeLink* const link : std::views::filter(checker.InputLinks, isRemoved)) {
			if (!link->Proform->IsOvert())
				checker.UnregisterLink(*link);
		}
		std::erase_if(checker.CreatedLinks, isRemoved);
		std::erase_if(checker.InputLinks, isRemoved);
		// Lets the same object be used for the next round, as PruneLinks does.
		removed.clear();
	}

private:
	CControlChecker& checker;
	CHashSet<const CPreciseNonTreeLink*> removed;

	template <class TTest>
	bool removeAll(TTest test)
	{
		bool isBearable = true;
		// Marking leaves CreatedLinks unchanged, which allows the nested calls to go over the same
		// list.
		for (CPreciseNonTreeLink* const link : checker.CreatedLinks) {
			if (test(*link))
				isBearable &= RemoveWithDependents(*link);
		}
		return isBearable;
	}

	template <class TTest>
	bool isAnyLeft(TTest test) const
	{
		return std::ranges::any_of(checker.CreatedLinks,
		                           [&](const auto* link) { return test(*link) && !removed.contains(link); });
	}

	// What requires a link can't stay without it.
	bool removeBaseUnlessReplaced(const CPreciseNonTreeLink& link)
	{
		// Another link on the same base with an equal model does the work of the lost one. The
		// lost link isn't counted, since it is already marked.
		if (isAnyLeft([&](const auto& other) {
				return other.BaseLink == link.BaseLink && link.Model->IsEqual(*other.Model);
			}))
			return true;
		// Without a base it is the tree itself that requires the link, so the loss can't be borne.
		if (link.BaseLink == nullptr)
			return false;
		CPreciseNonTreeLink& base = *link.BaseLink->AsPrecise();
		// If the base is a variant, its owner goes, and the whole group with it.
		return RemoveWithDependents(base.VariantGroup != nullptr ? *base.VariantGroup : base);
	}

	bool removeProformUnlessAttached(const CPreciseConstituent* proform)
	{
		Verify(proform != nullptr, "a link has no proform");
		// As long as another remaining link attaches the proform, it keeps its place. Otherwise
		// every created link that has it at one of its ends must go too.
		return isAnyLeft([&](const auto& other) { return other.Proform == proform && other.AttachesProform(); }) ||
		       removeAll([&](const auto& other) { return hasLinkEndAt(other, proform); });
	}
};

// Some rules let conjuncts share a child only together with another one.
void CControlChecker::MergeCommonChildLinks()
{
	const auto isConfirmedSharing = [this](const CPreciseNonTreeLink* link) {
		return link->SharesCommonChild() && confirmedLinks.contains(link);
	};
	for (CPreciseNonTreeLink* const link : CreatedLinks) {
		if (!isConfirmedSharing(link) || !link->Model->As<CCommonChildModel>()->Rule.NeedsPartnerLink())
			continue;
		CLinkList partners;
		for (CPreciseNonTreeLink* const other : CreatedLinks) {
			if (other != link && isConfirmedSharing(other) && joinSameConjuncts(*link, *other))
				partners.push_back(other);
		}
		// A link without a partner loses its confirmation, and PruneLinks will remove it.
		if (partners.empty())
			confirmedLinks.erase(link);
		else if (partners.size() == 1 && link->BaseLink != nullptr && link->BaseLink == partners[0]->BaseLink)
			link->BaseLink = partners[0];
		else if (partners.size() == 1)
			link->AdditionalDependencies.push_back(partners[0]);
	}
}

bool CControlChecker::PruneLinks()
{
	CLinkRemoval removal(*this);
	for (CPreciseNonTreeLink* const link : droppedLinks)
		removal.RemoveWithDependents(*link);
	for (CPreciseNonTreeLink* const link : CreatedLinks) {
		const bool isKept = confirmedLinks.contains(link) && !HasDeadEnd(*link);
		// In this first round a loss that can't be borne ends the work in strict mode alone; in
		// the rounds below it does so in any mode.
		if (!isKept && !removal.RemoveWithDependents(*link) && mode == TCheckMode::Strict)
			return false;
	}
	// Applied before rivals are compared, so that a link already dropped can't set the standard
	// for the others.
	removal.Apply();

	for (const auto& [proform, links] : linksByProform) {
		// Removal only marks here, so the index isn't changed while the loop runs over it.
		if (!removal.RemoveFarWorseOf(std::views::filter(links, &CPreciseNonTreeLink::SharesCommonChild)))
			return false;
	}
	for (const auto& [position, links] : linksByControlledPosition) {
		if (!removal.RemoveFarWorseOf(links))
			return false;
	}
	removal.Apply();

	for (CPreciseNonTreeLink* const link : CreatedLinks) {
		// The worst variant stands last, so cutting from the end can stop at the first one that is
		// good enough.
		while (!link->VariantList.empty() && isFarWorseLink(*link->VariantList.back(), link->Quality.Total()))
			link->VariantList.pop_back();
	}
	return true;
}

void CControlChecker::UnregisterLink(const CPreciseNonTreeLink& link)
{
	// A key whose list becomes empty is erased, so an entry in these indexes isn't left behind
	// without links.
	const auto removeFrom = [&link](CLinkIndex& index, const CPreciseConstituent* key) {
		CPreciseNonTreeLinks* const links = index.Find(key);
		const bool wasThere = links != nullptr && std::erase(*links, &link) != 0;
		Verify(wasThere, "a link is missing from an index");
		if (links->empty())
			index.erase(key);
	};
	removeFrom(linksByProform, link.Proform);
	removeFrom(linksByController, link.Controller);
	// A link without a proform parent has no entry in this index, and looking for one would fail
	// the check above.
	if (link.ProformParent != nullptr)
		removeFrom(linksByProformParent, link.ProformParent);
}
