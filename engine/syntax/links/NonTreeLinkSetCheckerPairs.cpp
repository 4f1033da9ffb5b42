// Links of one set that contradict each other.

#include "dictionary/rules/EllipsisTemplate.h"
#include "syntax/links/NonTreeLinkSetChecker.h"

bool CNonTreeLinkSetChecker::HasCycle() const
{
	CShortArray<const CPreciseNonTreeLink*, 32> left;
	// Improper links take part here as well; only links into other sentences and those that don't
	// replicate a class are left out.
	for (const CBaseNonTreeLink* const link : Links) {
		if (link->AsPrecise() != nullptr && link->Model->IsClassReplicating())
			left.push_back(link->AsPrecise());
	}
	// A link whose proform controls nothing is in no cycle.
	for (int countBefore = 0; countBefore != left.size();) {
		countBefore = left.size();
		// Going backwards, an erasure shifts only links that this pass has already visited.
		for (int i = left.size() - 1; i >= 0; --i) {
			if (std::ranges::find(left, left[i]->Proform, &CPreciseNonTreeLink::Controller) == left.end())
				left.erase(&left[i]);
		}
	}
	return !left.empty();
}

namespace {

// The rules for two links of one set.
class CLinkPairRules {
public:
	CLinkPairRules(const CNonTreeLinkTreeIndex& tree, const CBaseNonTreeLink& first, const CBaseNonTreeLink& second)
		: tree(tree),
		  first(first),
		  second(second),
		  firstController(first.AsPrecise() != nullptr ? first.AsPrecise()->Controller : nullptr),
		  secondController(second.AsPrecise() != nullptr ? second.AsPrecise()->Controller : nullptr)
	{
		// The rules below compare one link with another; a link set against itself would count as
		// its own rival or as a second claim on its proform.
		Verify(&first != &second, "a set has one link twice");
	}

	bool AreLinksCompatible() const
	{
		// The rules are tried from left to right, and the first one broken settles the answer. The
		// caller logs the pair, not which rule it broke.
		return !areRivals() && canAllEndsBeAttached() && !attachControllerTwice() && canShareProform() &&
		       doEllipsesRunInParallel() && agreeOnSharedEnd() && agreeOnExternalController();
	}

private:
	const CNonTreeLinkTreeIndex& tree;
	const CBaseNonTreeLink& first;
	const CBaseNonTreeLink& second;
	// Missing for a link into another sentence.
	const CPreciseConstituent* const firstController;
	const CPreciseConstituent* const secondController;

	bool areBothInner() const { return firstController != nullptr && secondController != nullptr; }
	bool haveSameController() const { return areBothInner() && firstController == secondController; }

	// Only one rule of a slot may be applied several times to the same position.
	bool areRivals() const
	{
		// Links with equal models exclude each other unless they are slot control links that
		// follow the same rule.
		return first.Model->IsEqual(*second.Model) &&
		       (first.Model->As<CSlotControlModel>() == nullptr || !FollowSameRule(first, second));
	}

	bool canAllEndsBeAttached() const
	{
		// Each end of one link is compared with each end of the other. A missing controller has no
		// path to climb, so its comparisons pass.
		return AreSubstitutedPathsCompatible(first.Proform, second.Proform) &&
		       AreSubstitutedPathsCompatible(firstController, second.Proform) &&
		       AreSubstitutedPathsCompatible(secondController, first.Proform) &&
		       AreSubstitutedPathsCompatible(firstController, secondController);
	}

	// An end without text needs all its ancestors without text, and those of two ends may compete for a slot.
	bool AreSubstitutedPathsCompatible(const CPreciseConstituent* oneEnd, const CPreciseConstituent* otherEnd) const
	{
		const auto isSubstituted = [](const CPreciseConstituent* end) { return end != nullptr && !end->IsOvert(); };
		// Both climbs go up through constituents without text until they meet. If X is in P, Y is
		// in R, and P and R are both in Q, then P and R are the ones compared as siblings, not X
		// and Y. Q itself may have text, since only its children compete for its slots.
		for (const CPreciseConstituent* one = oneEnd; isSubstituted(one); one = tree.GetParent(*one)) {
			for (const CPreciseConstituent* other = otherEnd; isSubstituted(other); other = tree.GetParent(*other)) {
				// One end is the other or lies inside it, or the paths have merged, so above this
				// point they make the same demands.
				if (one == other)
					return true;
				if (tree.GetParent(*one) == tree.GetParent(*other))
					return canBeSiblings(*one, *other);
			}
		}
		return true;
	}

	bool canBeSiblings(const CPreciseConstituent& one, const CPreciseConstituent& other) const
	{
		const CSurfaceSlotInstance &oneSlot = *tree.GetSlot(one), &otherSlot = *tree.GetSlot(other);
		// Two constituents may share a slot number only if both need an attaching link. One that
		// doesn't need it is there in any case and leaves no room for another filler of that slot.
		const bool isAnyRequiredFiller = !NeedsAttachingLink(one) || !NeedsAttachingLink(other);
		return oneSlot.CanCoexistWith(otherSlot) && !(isAnyRequiredFiller && HaveSameSlotNumber(&oneSlot, &otherSlot));
	}

	bool attachControllerTwice() const
	{
		// One controller may serve proforms in different places, but it can't be attached twice to
		// the same place through two different proforms.
		return haveSameController() && first.Proform != second.Proform && first.ProformParent != nullptr &&
		       first.AttachesProform() && second.AttachesProform() && HaveSameProformPlace(first, second);
	}

	bool canShareProform() const
	{
		if (first.Proform != second.Proform)
			return true;
		// A shared proform must hang in the same slot instance for both links. Anaphora is tested
		// in both directions, because either link may be the anaphoric one.
		return first.ProformSlot == second.ProformSlot && !isAnaphoraExcludedBy(first, second) &&
		       !isAnaphoraExcludedBy(second, first) && !(hasItemWithMemberList(first) && hasItemWithMemberList(second));
	}

	// For links of the same proform.
	bool isAnaphoraExcludedBy(const CBaseNonTreeLink& link, const CBaseNonTreeLink& other) const
	{
		if (!link.IsOfType(TNonTreeLinkType::Anaphoric))
			return false;
		// An anaphoric link tolerates no other link that replicates a class to its proform. It
		// also refuses structural control for ellipsis from the same controller, unless the
		// proform has ellipsis items.
		return other.Model->IsClassReplicating() || (haveSameController() && !link.Proform->HasEllipsisItems() &&
		                                             other.IsOfType(TNonTreeLinkType::StructControlForEllipsis));
	}

	static bool hasItemWithMemberList(const CBaseNonTreeLink& link)
	{
		const auto* const model = link.Model->As<CEllipsisControlModel>();
		// At most one link of a proform may have such an item.
		return model != nullptr && (model->ProformItem.IsGroup() || model->ProformItem.IsEllipted());
	}

	// "She drinks tea and he coffee": what is left of a clause repeats its partners one by one, in their order.
	bool doEllipsesRunInParallel() const
	{
		constexpr TNonTreeLinkType ForEllipsis = TNonTreeLinkType::StructControlForEllipsis;
		// The order matters only among partners under the same base link. Coordinated controllers
		// are exempt, since they aren't separate partners.
		if (!areBothInner() || !first.IsOfType(ForEllipsis) || !second.IsOfType(ForEllipsis) ||
		    first.BaseLink != second.BaseLink || tree.AreCoordinated(*firstController, *secondController))
			return true;
		if (first.Proform == second.Proform)
			return false;
		if (!first.Proform->IsOvert() || !second.Proform->IsOvert() || !firstController->IsOvert() ||
		    !secondController->IsOvert())
			return true;
		// In the example above, counting words from 0, "he" (4) precedes "coffee" (5) just as
		// "She" (0) precedes "tea" (2). Pairing "he" with "tea" and "coffee" with "She" would
		// reverse the controllers, and the pair would be refused.
		if ((first.Proform->Begin < second.Proform->Begin) != (firstController->Begin < secondController->Begin))
			return false;
		// The spans take in the whole coordination of each proform, so a partner that lies inside
		// the coordination of the other is refused too.
		const CNonTreeLinkTreeIndex::CSpan one = tree.GetCoordinationSpan(*first.Proform);
		const CNonTreeLinkTreeIndex::CSpan other = tree.GetCoordinationSpan(*second.Proform);
		return !one.Contains(other) && !other.Contains(one);
	}

	const CPreciseConstituent* findSharedEnd() const
	{
		// The shared proform is looked for before the shared controller, so if both ends coincide,
		// it is the proform that gets compared.
		if (first.Proform == second.Proform || firstController == second.Proform)
			return second.Proform;
		if (first.Proform == secondController)
			return first.Proform;
		return haveSameController() ? firstController : nullptr;
	}

	bool agreeOnSharedEnd() const
	{
		const CPreciseConstituent* const shared = findSharedEnd();
		// A link and its own base link are not compared.
		if (shared == nullptr || first.BaseLink == &second || second.BaseLink == &first)
			return true;
		// The work is done on a local value: the first link narrows it for its side of the shared
		// end, and the second link must accept what is left. Testing both against the full value
		// would let through links that each fit, but with different grammemes.
		CGrammarValueSet value = shared->GrammarValue;
		const bool fitsFirst = shared == first.Proform
		                           ? first.Model->RestrictProformGrammarValue(value, first.GetControllerGrammarValue())
		                           : first.Model->RestrictControllerGrammarValue(first.Proform->GrammarValue, value);
		if (!fitsFirst)
			return false;
		return shared == second.Proform ? second.Model->CheckGrammarValuePair(value, second.GetControllerGrammarValue())
		                                : second.Model->CheckGrammarValuePair(second.Proform->GrammarValue, value);
	}

	bool agreeOnExternalController() const
	{
		const CPreciseExternalNonTreeLink *const one = first.AsExternal(), *const other = second.AsExternal();
		if (one == nullptr || other == nullptr || one->Controller != other->Controller)
			return true;
		// As with a shared inner end, the second link gets the value already narrowed by the
		// first, so some value must suit both.
		CGrammarValueSet value = first.GetControllerGrammarValue();
		return first.Model->RestrictControllerGrammarValue(first.Proform->GrammarValue, value) &&
		       second.Model->RestrictControllerGrammarValue(second.Proform->GrammarValue, value);
	}
};

// An end without text, where the first link that has it says it hangs.
struct CSubstitutedLinkEnd {
	const CPreciseConstituent* Constituent;
	const CPreciseConstituent* Parent;
	const CSurfaceSlotInstance* Slot;
	const CBaseNonTreeLink* Link;
};
using CSubstitutedLinkEnds = CShortArray<CSubstitutedLinkEnd, 20>;

CSubstitutedLinkEnds collectSubstitutedLinkEnds(const CBaseNonTreeLinks& links)
{
	CSubstitutedLinkEnds ends;
	const auto add = [&](const CSubstitutedLinkEnd& end) {
		// An end with text or without a stated parent makes no claim to a slot here. A constituent
		// seen before is not added again, otherwise it would compete with itself.
		if (end.Constituent->IsOvert() || end.Parent == nullptr ||
		    std::ranges::find(ends, end.Constituent, &CSubstitutedLinkEnd::Constituent) != ends.end())
			return;
		Verify(end.Slot != nullptr, "an end of a link has a parent but no slot");
		ends.push_back(end);
	};
	for (const CBaseNonTreeLink* const link : links) {
		add({link->Proform, link->ProformParent, link->ProformSlot, link});
		if (const CPreciseNonTreeLink* const inner = link->AsPrecise())
			add({inner->Controller, inner->ControllerParent, inner->ControllerSlot, link});
	}
	return ends;
}

bool canSubstitutedLinkEndsCoexist(const CBaseNonTreeLinks& links)
{
	const CSubstitutedLinkEnds ends = collectSubstitutedLinkEnds(links);
	for (int i = 0; i < ends.size(); ++i) {
		for (int j = i + 1; j < ends.size(); ++j) {
			// Parents are taken from the links rather than from the tree. The two ends may also
			// belong to one link, a pair that CLinkPairRules doesn't compare.
			if (ends[i].Parent == ends[j].Parent && !ends[i].Slot->CanCoexistWith(*ends[j].Slot)) {
				LogIncompatibleLinks(*ends[i].Link, *ends[j].Link);
				return false;
			}
		}
	}
	return true;
}

} // namespace

bool CNonTreeLinkSetChecker::CheckLinkPairs() const
{
	// Cycles are excluded before any pairs are compared, and this refusal is not logged here.
	if (HasCycle())
		return false;
	for (std::size_t i = 0; i < Links.size(); ++i) {
		for (std::size_t j = i + 1; j < Links.size(); ++j) {
			if (!CLinkPairRules(tree, *Links[i], *Links[j]).AreLinksCompatible()) {
				LogIncompatibleLinks(*Links[i], *Links[j]);
				return false;
			}
		}
	}
	return canSubstitutedLinkEndsCoexist(Links);
}
