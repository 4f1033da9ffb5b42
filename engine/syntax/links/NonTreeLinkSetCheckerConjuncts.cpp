// Conjuncts that fill one slot together take part in the same links. So links tell how two neighbours may be
// coordinated, and once that is settled, a conjunct passes its links on to the next.

#include "dictionary/rules/ControlPath.h"
#include "syntax/links/NonTreeLinkSetChecker.h"

// --- Passing links on

static bool searchIndirectController(std::span<CPreciseNonTreeLink* const> links, const CPreciseConstituent& controller,
                                     const CPreciseConstituent& proform, CPreciseConstituentSet& visited)
{
	// A constituent counts as its own indirect controller, so callers that look for cycles also
	// catch a link that would join a constituent to itself. Otherwise the search climbs from the
	// proform through class replicating links. Controllers are noted before the recursion, which
	// keeps it finite even when the links already form a ring.
	return &proform == &controller || std::ranges::any_of(links, [&](const CPreciseNonTreeLink* link) {
		return link->Proform == &proform && link->Model->IsClassReplicating() && visited.Add(*link->Controller) &&
		       searchIndirectController(links, controller, *link->Controller, visited);
	});
}

bool IsIndirectController(std::span<CPreciseNonTreeLink* const> links, const CPreciseConstituent& controller,
                          const CPreciseConstituent& proform)
{
	CPreciseConstituentSet visited;
	return searchIndirectController(links, controller, proform, visited);
}

namespace {

// The link must have its new end before it comes here, because the grammar values of both ends are
// compared. A refused link isn't added to the set.
bool appendConjunctLinkIfItAgrees(CPreciseNonTreeLink& link, std::u16string_view failure, CPreciseNonTreeLinks& links)
{
	if (!link.Model->CheckGrammarValuePair(link.Proform->GrammarValue, link.Controller->GrammarValue))
		return RefuseLink(failure, link);
	links.push_back(&link);
	return true;
}

// Makes the next conjunct a second controller of the same proform. The copy is improper, so the
// link from the first conjunct remains the proper one.
bool repeatLinkFromConjunct(const CPreciseNonTreeLink& link, CPreciseConstituent& next, CPreciseNonTreeLinks& links)
{
	// The new link would run from next to the proform. If the proform already controls next,
	// directly or through others, that would close a ring.
	if (link.Model->IsClassReplicating() && IsIndirectController(links, *link.Proform, next))
		return RefuseLink(u"Non-tree link from conjunct will create cycle", link);
	CPreciseNonTreeLink& copy = *link.Clone();
	copy.Controller = &next;
	copy.MakeImproper();
	return appendConjunctLinkIfItAgrees(copy, u"Non-tree link from conjunct failure", links);
}

// The mirror case: the controller stays, and the next conjunct becomes one more proform of it.
// Here a ring would arise if next already controlled that controller.
bool repeatLinkToConjunct(const CPreciseNonTreeLink& link, CPreciseConstituent& next, CPreciseNonTreeLinks& links)
{
	if (link.Model->IsClassReplicating()) {
		if (IsIndirectController(links, next, *link.Controller))
			return RefuseLink(u"Non-tree link to conjunct will create cycle", link);
		const auto isAnaphoraOfNext = [&](const CPreciseNonTreeLink* other) {
			return other->Proform == &next && other->IsOfType(TNonTreeLinkType::Anaphoric);
		};
		// A class replicating link can't be added for a conjunct that is already the proform of an
		// anaphoric link.
		if (std::ranges::any_of(links, isAnaphoraOfNext))
			return RefuseLink(u"Conflict with anaphoric link", link);
	}
	CPreciseNonTreeLink& copy = *link.Clone();
	copy.Proform = &next;
	// The copy starts with an empty quality, so that what the link has cost isn't counted again
	// for each conjunct.
	copy.Quality = {};
	return appendConjunctLinkIfItAgrees(copy, u"Non-tree link to conjunct failure", links);
}

// A rule that the conjunct itself owns is its own affair and isn't passed on, and neither is
// movement.
bool isConjunctControlledFromOutside(const CPreciseNonTreeLink& link, const CPreciseConstituent& conjunct)
{
	const auto* const model = link.Model->As<CSlotControlModel>();
	return link.Proform == &conjunct && model != nullptr && !model->IsMovementLike() &&
	       model->RuleOwnerIdentity != conjunct.OriginalConstituent;
}

} // namespace

// Expects that the two may be coordinated. When a copy is refused the answer is false, but copies
// added before it remain in the links.
bool PropagateLinksToConjunct(CPreciseConstituent& conjunct, CPreciseConstituent& next, CPreciseNonTreeLinks& links)
{
	// The list grows inside the loop, so it is walked by index, and copies are examined as well.
	// The reference below is to the link itself and not to its place in the list, so it outlives a
	// reallocation.
	for (std::size_t i = 0; i < links.size(); ++i) {
		const CPreciseNonTreeLink& link = *links[i];
		if (link.Controller == &conjunct && link.Model->IsRuleFlag28Clear() &&
		    !repeatLinkFromConjunct(link, next, links))
			return false;
		if (isConjunctControlledFromOutside(link, conjunct) && !repeatLinkToConjunct(link, next, links))
			return false;
	}
	return true;
}

// --- What links say about a pair

namespace {

// Two neighbours among the links of their tree. A proform need not be in the index: its link tells where it hangs.
class CConjunctPairLinks {
public:
	CConjunctPairLinks(const CNonTreeLinkSetChecker& checker, const CNonTreeLinkTreeIndex& tree,
	                   const CPreciseConstituent& parent, int pair)
		: tree(tree), parent(parent), pair(pair), left(parent.GetChild(pair)), right(parent.GetChild(pair + 1))
	{
		checker.GetPreciseLinks(links);
	}

	bool ShareChild() const
	{
		return std::ranges::any_of(links, [&](const CPreciseNonTreeLink* link) { return isSharingOfPair(*link); });
	}

	// The first of like conjuncts stands for all: a later one is no end of a link in its own right.
	bool IsRightLinkedOnItsOwn() const
	{
		// Ends are compared by original constituent here, so a link still counts when it points to
		// another copy of the right conjunct. Slot control from inside the right conjunct doesn't
		// count.
		return std::ranges::any_of(links, [&](const CPreciseNonTreeLink* link) {
			return (isSame(link->Controller, right) && link->Model->IsRuleFlag28Clear()) ||
			       (isSame(link->Proform, right) && link->Model->As<CSlotControlModel>() != nullptr &&
			        !tree.IsAncestorOrSelf(right, *link->Controller));
		});
	}

	// Its slot wants the filler to control something, and it doesn't: so the left one must do that for both.
	bool DoesRightRelyOnLeft() const
	{
		// The requirement is read from the first variant only, after it is known that the filler
		// is the controller in all of them.
		const CSlotControlRule* const rule = parent.Children[pair + 1].GetSlot().GetControlRule();
		return rule != nullptr && std::ranges::all_of(*rule, &CSlotControlRuleVariant::IsFillerController) &&
		       (*rule)[0]->IsControlRequired(parent.GrammarValue, right.GrammarValue) &&
		       std::ranges::none_of(links, [&](const CPreciseNonTreeLink* link) { return servesRightSlot(*link); });
	}

	// Control from outside goes into both conjuncts, or into neither.
	bool AreEnteredAlike() const
	{
		if (left.GetGenericModel().Paradigm != right.GetGenericModel().Paradigm)
			return true;
		CLinks intoLeft, intoRight;
		for (const CPreciseNonTreeLink* const link : links) {
			const CEntrance entrance = findEntrance(*link);
			if (entrance.Conjunct == nullptr)
				continue;
			// A link that comes in by the common child goes into both lists and there matches
			// itself: its proform can't hang directly from both conjuncts, so enterAlike has
			// nothing more to ask of it.
			const bool entersBoth = entersByCommonChild(*link, *entrance.Child);
			if (entersBoth || entrance.Conjunct == &left)
				intoLeft.push_back(link);
			if (entersBoth || entrance.Conjunct == &right)
				intoRight.push_back(link);
		}
		const auto hasMatchOnRight = [&](const CPreciseNonTreeLink* link) {
			return std::ranges::any_of(intoRight, [&](const auto* other) { return enterAlike(*link, *other); });
		};
		const auto hasMatchOnLeft = [&](const CPreciseNonTreeLink* link) {
			// The arguments change places, because enterAlike expects the link into the left
			// conjunct first.
			return std::ranges::any_of(intoLeft, [&](const auto* other) { return enterAlike(*other, *link); });
		};
		return std::ranges::all_of(intoLeft, hasMatchOnRight) && std::ranges::all_of(intoRight, hasMatchOnLeft);
	}

	// Compares each link that leaves the left side with each that leaves the right. They must
	// agree in the kind of controller and in the parent of the proform. When either side has none,
	// there is nothing to contradict and the answer is true.
	bool ControlInParallel() const
	{
		// The left one may be the last of like conjuncts, whose links start at the first.
		int first = pair;
		// Goes back to the first of the like conjuncts: if pair is 2 and the rules of slots 0 and
		// 1 are marked, first becomes 0. At child 0 the question is put for slot -1, so the loop
		// counts on a negative slot being unmarked.
		while (parent.AreAllConjunctionRulesMarked(first - 1))
			--first;
		for (const CPreciseNonTreeLink* const fromLeft : links) {
			if (!leaves(*fromLeft, left) && !leaves(*fromLeft, parent.GetChild(first)))
				continue;
			for (const CPreciseNonTreeLink* const fromRight : links) {
				if (leaves(*fromRight, right) &&
				    (fromLeft->Model->GetControllerKind() != fromRight->Model->GetControllerKind() ||
				     parentOfProform(*fromLeft) != parentOfProform(*fromRight)))
					return false;
			}
		}
		return true;
	}

private:
	using CLinks = CShortArray<const CPreciseNonTreeLink*, 8>;
	// The conjunct that a proform lies in, and its child on the way down there.
	struct CEntrance {
		const CPreciseConstituent* Conjunct = nullptr;
		const CPreciseConstituent* Child = nullptr;
	};

	const CNonTreeLinkTreeIndex& tree;
	const CPreciseConstituent& parent;
	const int pair;
	const CPreciseConstituent& left;
	const CPreciseConstituent& right;
	CPreciseNonTreeLinks links;

	// Compares originals, not addresses. A missing end is the same as nothing.
	static bool isSame(const CPreciseConstituent* end, const CPreciseConstituent& constituent)
	{
		return end != nullptr && end->OriginalConstituent == constituent.OriginalConstituent;
	}

	// The place in the tree has precedence, and the link's own parent serves for a proform that
	// isn't there. The result may still be null, which callers have to allow for.
	const CPreciseConstituent* parentOfProform(const CPreciseNonTreeLink& link) const
	{
		const CNonTreeLinkTreeIndex::CPlace* const place = tree.FindPlace(*link.Proform);
		return place != nullptr ? place->Parent : link.ProformParent;
	}

	// The direction is free: a left common child is handed from left to right, a right one from
	// right to left. A sharing link is taken to be a precise one, as its ControllerParent is read
	// unchecked.
	bool isSharingOfPair(const CBaseNonTreeLink& link) const
	{
		if (!link.SharesCommonChild())
			return false;
		const CPreciseConstituent *const from = link.AsPrecise()->ControllerParent, *const to = link.ProformParent;
		return (isSame(from, left) && isSame(to, right)) || (isSame(from, right) && isSame(to, left));
	}

	bool servesRightSlot(const CPreciseNonTreeLink& link) const
	{
		const auto* const model = link.Model->As<CSlotControlModel>();
		if (model == nullptr || model->RuleSlot != parent.Children[pair + 1].SurfaceSlot ||
		    !model->RuleVariant.IsFillerController())
			return false;
		// The controller is the filler, or lies below it.
		const CControlPath* const path = model->RuleVariant.GetPathToController();
		// Without a path, the right conjunct itself must be the controller. With a path that has
		// initial states, the controller may lie deeper, so it is enough that the rule was applied
		// for this filler.
		return isSame(link.Controller, right) || (path != nullptr && !path->GetInitialStates().IsEmpty() &&
		                                          model->RuleSlotFillerIdentity == right.OriginalConstituent);
	}

	// A rule that is applied for one conjunct says nothing about another.
	bool isAppliedForOneConjunct(const CSlotControlModel& model) const
	{
		// A rule owned by the parent is applied for the filler of a slot, unless it is movement;
		// other rules are applied for their owner. If that constituent is the right child or in
		// one conjunction group with the left, the link belongs to one conjunct. If it is no child
		// of the parent, the link does not.
		const bool goesByFiller =
			model.RuleOwnerIdentity == parent.OriginalConstituent && !model.RuleVariant.IsMovement();
		const TConstituentIdentity start = goesByFiller ? model.RuleSlotFillerIdentity : model.RuleOwnerIdentity;
		for (int slot = 0; slot < parent.ChildCount(); ++slot) {
			if (parent.GetChild(slot).OriginalConstituent == start)
				return slot == pair + 1 || parent.AreInOneConjunctionGroup(pair, slot);
		}
		return false;
	}

	// Empty unless the link is one of control from outside the pair.
	CEntrance findEntrance(const CPreciseNonTreeLink& link) const
	{
		const auto* const model = link.Model->As<CSlotControlModel>();
		if (model == nullptr || model->RuleVariant.IsForEllipsis() || isAppliedForOneConjunct(*model) ||
		    tree.IsAncestorOrSelf(left, *link.Controller) || tree.IsAncestorOrSelf(right, *link.Controller))
			return {};
		// Climbs from the parent of the proform, not from the proform, which may be missing in the
		// index. If the proform hangs from X and X from the left conjunct, the pair goes from {X,
		// proform} to {left, X}. Above the root Conjunct becomes null, which means no entrance,
		// though Child is still set.
		CEntrance entrance = {link.ProformParent, link.Proform};
		while (entrance.Conjunct != nullptr && entrance.Conjunct != &left && entrance.Conjunct != &right) {
			const CNonTreeLinkTreeIndex::CPlace* const place = tree.FindPlace(*entrance.Conjunct);
			entrance = {place != nullptr ? place->Parent : nullptr, entrance.Conjunct};
		}
		return entrance;
	}

	bool entersByCommonChild(const CPreciseNonTreeLink& link, const CPreciseConstituent& child) const
	{
		const auto isSharing = [&](const CBaseNonTreeLink* passed) { return isSharingOfPair(*passed); };
		const auto sharesChild = [&](const CPreciseNonTreeLink* other) {
			return isSharingOfPair(*other) && (other->Proform == &child || other->Controller == &child);
		};
		// There are two signs of this: the path of the link passes through a sharing link of the
		// pair, or the child it goes down by is itself one end of such a link.
		return std::ranges::any_of(link.GoesThrough, isSharing) || std::ranges::any_of(links, sharesChild);
	}

	bool enterAlike(const CPreciseNonTreeLink& intoLeft, const CPreciseNonTreeLink& intoRight) const
	{
		// Both models can be used without a check, because findEntrance lets only slot control
		// links through.
		if (intoLeft.Controller != intoRight.Controller ||
		    intoLeft.Model->As<CSlotControlModel>()->RuleSlot != intoRight.Model->As<CSlotControlModel>()->RuleSlot)
			return false;
		// The stricter test below is only for two proforms that are both attached directly to
		// their conjuncts. Anything deeper is alike once the controller and the slot agree.
		if (!intoLeft.AttachesProform() || !intoRight.AttachesProform() || intoLeft.ProformParent != &left ||
		    intoRight.ProformParent != &right)
			return true;
		// What is attached to the conjuncts themselves has to be their common child.
		return std::ranges::any_of(links, [&](const CPreciseNonTreeLink* link) {
			return isSharingOfPair(*link) &&
			       ((link->Controller == intoLeft.Proform && link->Proform == intoRight.Proform) ||
			        (link->Controller == intoRight.Proform && link->Proform == intoLeft.Proform));
		});
	}

	// Whether it is plain control by the conjunct, of something outside it.
	bool leaves(const CPreciseNonTreeLink& link, const CPreciseConstituent& conjunct) const
	{
		if (link.Controller != &conjunct || !link.IsOfType(TNonTreeLinkType::StructControl))
			return false;
		const CPreciseConstituent* const above = parentOfProform(link);
		// A proform without a known parent counts as lying outside the conjunct.
		return link.Proform != &conjunct && (above == nullptr || !tree.IsAncestorOrSelf(conjunct, *above));
	}
};

bool isPairOfSlotsCoordinated(const CPreciseConstituent& parent, int pair)
{
	return pair >= 0 && parent.Children[pair].HasConjunctionWithNext();
}

} // namespace

// The two answers are found independently, so a pair may need to be homogeneous and yet not be
// allowed to be; it is for the caller to deal with that.
CNonTreeLinkSetChecker::CHomogeneity CNonTreeLinkSetChecker::CheckConjunctPairLinks(const CPreciseConstituent& parent,
                                                                                    int pair) const
{
	const bool isCoordinated = isPairOfSlotsCoordinated(parent, pair);
	// With no links, coordination alone decides, and IsNeeded keeps its default. This must come
	// before the pair is examined, as a negative one has no left child.
	if (Links.empty() || pair < 0)
		return {.IsAllowed = isCoordinated};
	Verify(pair + 1 < parent.ChildCount(), "the last child has no neighbour");
	const CConjunctPairLinks conjuncts(*this, tree, parent, pair);
	return {.IsAllowed = isCoordinated && !conjuncts.IsRightLinkedOnItsOwn() && conjuncts.AreEnteredAlike(),
	        .IsNeeded = conjuncts.ShareChild() || conjuncts.DoesRightRelyOnLeft()};
}

bool CNonTreeLinkSetChecker::AreConjunctLinksParallel(const CPreciseConstituent& parent, int pair) const
{
	// The order matters: the first test turns a negative pair away before the class takes the two
	// children from the parent. Slots whose rules are all marked are not asked about their links.
	return isPairOfSlotsCoordinated(parent, pair) && !parent.AreAllConjunctionRulesMarked(pair) &&
	       CConjunctPairLinks(*this, tree, parent, pair).ControlInParallel();
}
