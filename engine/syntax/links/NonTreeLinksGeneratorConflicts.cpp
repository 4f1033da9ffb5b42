// Which candidate links exclude each other, since the words that they supply compete for a slot.

#include "syntax/links/NonTreeLinksGenerator.h"

namespace {

bool isSuppliedByFillingRule(const CPreciseConstituent& constituent)
{
	// Only constituents that come from a rule of required filling carry its variants, so the
	// pointer serves as the mark.
	return constituent.RequiredFillingRuleVariants != nullptr;
}

// An empty controller stands for its own controller. None when that is in another sentence.
const CPreciseConstituent* findFirstControllerOfChain(const CBaseNonTreeLink& last)
{
	const CPreciseNonTreeLink* link = last.AsPrecise();
	// Goes on to the base only while the controller is empty and the base hands on a class. If a
	// link leads to an empty controller and its base leads from there to an overt word, that word
	// is the result. An external base link gives null and ends the walk without a controller.
	while (link != nullptr && link->BaseLink != nullptr && !link->Controller->IsOvert() &&
	       link->BaseLink->Model->IsClassReplicating())
		link = link->BaseLink->AsPrecise();
	return link != nullptr ? link->Controller : nullptr;
}

// The last pair is not asked about: neighbours always pass.
bool mayStandInOneCoordination(const CPreciseConstituent& parent, const CPreciseConstituent& one,
                               const CPreciseConstituent& other)
{
	const auto isEither = [&](const CPreciseChildSlot& slot) {
		return &slot.Child() == &one || &slot.Child() == &other;
	};
	const auto end = parent.Children.end();
	// left is whichever of the two comes first, so they may be given in either order. If one is
	// not among the chosen children, right stays at the end and the answer is no.
	const auto left = std::find_if(parent.Children.begin(), end, isEither);
	const auto right = left != end ? std::find_if(left + 1, end, isEither) : end;
	return right != end && std::all_of(left, right - 1, std::mem_fn(&CPreciseChildSlot::HasConjunctionWithNext));
}

bool HaveCoordinatedControllers(const CNonTreeLinkTreeIndex& tree, const CBaseNonTreeLink& first,
                                const CBaseNonTreeLink& second)
{
	const CPreciseConstituent* const one = findFirstControllerOfChain(first);
	const CPreciseConstituent* const other = findFirstControllerOfChain(second);
	if (one == nullptr || other == nullptr)
		return false;
	// Comes before the test for overt words, since one shared controller is enough even when it is
	// empty.
	if (one == other)
		return true;
	if (!one->IsOvert() || !other->IsOvert())
		return false;
	const CPreciseConstituent* const parent = tree.GetParent(*one);
	return parent != nullptr && parent == tree.GetParent(*other) && mayStandInOneCoordination(*parent, *one, *other);
}

// Whether a single word could be the proform of both.
bool canHaveOneProformValue(const CBaseNonTreeLink& first, const CBaseNonTreeLink& second)
{
	const bool isSameProform = first.Proform == second.Proform;
	const CGrammarValueSet& otherValue = second.Proform->GrammarValue;
	// Different proforms have to agree before anything is narrowed; a proform agrees with itself,
	// so that case skips the test.
	if (!isSameProform && !first.Proform->GrammarValue.Agrees(otherValue))
		return false;
	// A copy, because the steps below narrow it: first to what the first model allows, then to
	// what the other proform has. The constituents keep their values, and the second model is
	// asked about what is left.
	CGrammarValueSet value = first.Proform->GrammarValue;
	const CGrammarValueSet& controller = first.GetControllerGrammarValue();
	return first.Model->RestrictProformGrammarValue(value, controller) &&
	       (isSameProform || value.IntersectCategories(value.GetCategoryTable().GetCategories(), otherValue)) &&
	       second.Model->CheckGrammarValuePair(value, controller);
}

// Both attach their proforms to the same parent.
bool CanShareParent(const CNonTreeLinkTreeIndex& tree, const CBaseNonTreeLink& first, const CBaseNonTreeLink& second)
{
	// Slots are compared by address: two instances are different slots even if they are of one
	// class, and then only their coexistence counts.
	if (first.ProformSlot != second.ProformSlot)
		return first.ProformSlot->CanCoexistWith(*second.ProformSlot);
	// In one and the same slot a filler from a rule tolerates no second one, not even where the
	// slot may be filled several times.
	if (isSuppliedByFillingRule(*first.Proform) || isSuppliedByFillingRule(*second.Proform))
		return false;
	// One reason is enough: the slot takes several fillers, the controllers are coordinated, or a
	// single word could serve both links.
	return first.ProformSlot->GetSlot().AllowsMultipleFilling() || HaveCoordinatedControllers(tree, first, second) ||
	       canHaveOneProformValue(first, second);
}

bool CanFillBothSlots(const CSurfaceSlotInstance& one, const CSurfaceSlotInstance& other)
{
	// Two slots of one class are one position, so they can't both be filled even if the slots
	// themselves would coexist.
	return !FillsSamePosition(one, other) && one.CanCoexistWith(other);
}

bool doProformsCompete(const CNonTreeLinksGenerator::CProformPairs& conflicts, const CPreciseNonTreeLink& one,
                       const CPreciseNonTreeLink& other)
{
	// A proform doesn't compete with itself, and overt words have their places already. Comparing
	// parents presupposes that those missing from the links have been completed.
	if (one.Proform == other.Proform || one.ProformParent != other.ProformParent || one.Proform->IsOvert() ||
	    other.Proform->IsOvert())
		return false;
	// The conflicts cover only proforms that links attach, so for a filler from a rule the slots
	// are compared directly.
	if (isSuppliedByFillingRule(*one.Proform) || isSuppliedByFillingRule(*other.Proform))
		return !CanFillBothSlots(*one.ProformSlot, *other.ProformSlot);
	// Conflicts are stored in both orders, so one lookup will do.
	return one.AttachesProform() && other.AttachesProform() && conflicts.contains({one.Proform, other.Proform});
}

bool doControllersCompete(const CPreciseNonTreeLink& one, const CPreciseNonTreeLink& other)
{
	// Controllers compete only when rules supplied both; otherwise at least one of them is in the
	// tree regardless of the links.
	return one.Controller != other.Controller && one.ControllerParent == other.ControllerParent &&
	       isSuppliedByFillingRule(*one.Controller) && isSuppliedByFillingRule(*other.Controller) &&
	       !CanFillBothSlots(*one.ControllerSlot, *other.ControllerSlot);
}

bool doesControllerCompeteWithProform(const CPreciseNonTreeLink& ofController, const CPreciseNonTreeLink& ofProform)
{
	const CPreciseConstituent& proform = *ofProform.Proform;
	// A controller that is the very proform of the other link makes the two a chain and not
	// rivals.
	return ofController.Controller != &proform && ofController.ControllerParent == ofProform.ProformParent &&
	       isSuppliedByFillingRule(*ofController.Controller) && !proform.IsOvert() &&
	       (isSuppliedByFillingRule(proform) || ofProform.AttachesProform()) &&
	       !CanFillBothSlots(*ofController.ControllerSlot, *ofProform.ProformSlot);
}

bool AreLinksCompatible(const CNonTreeLinksGenerator::CProformPairs& conflicts, const CPreciseNonTreeLink& one,
                        const CPreciseNonTreeLink& other)
{
	// The last question is not symmetric, so it is put with the links in both roles.
	return !doProformsCompete(conflicts, one, other) && !doControllersCompete(one, other) &&
	       !doesControllerCompeteWithProform(one, other) && !doesControllerCompeteWithProform(other, one);
}

// The pairs of links that exclude each other, to be taken out in groups.
class CIncompatibleLinkPairs {
public:
	CIncompatibleLinkPairs(const CPreciseNonTreeLinks& links, const CNonTreeLinksGenerator::CProformPairs& conflicts)
		: links(links), count(static_cast<int>(links.size()))
	{
		for (int i = 0; i < count; ++i) {
			// Such a link can't conflict with any other: each of the tests wants an empty proform
			// or a controller from a rule on its side. Passing over it loses no pair.
			if (links[i]->Proform->IsOvert() && !isSuppliedByFillingRule(*links[i]->Controller))
				continue;
			for (int j = i + 1; j < count; ++j) {
				if (!AreLinksCompatible(conflicts, *links[i], *links[j]))
					pairs.Add(pairOf(i, j));
			}
		}
	}

	// The first pair that is left, and the later links that are paired with all before them. Empty at the end.
	CGroupLinks TakeGroup()
	{
		// The lowest number belongs to the earliest link that still has a pair; a negative one
		// means that none is left.
		const int firstPair = pairs.FindNext(0);
		if (firstPair < 0)
			return {};
		CShortArray<int, 8> members;
		// Undoes pairOf. With 5 links the pair of 1 and 3 has the number 1 * 5 + 3 = 8, and 8 / 5
		// = 1 and 8 % 5 = 3 give the links back.
		members.push_back(firstPair / count);
		// Starts at the partner, which always passes, so each call takes out at least one pair and
		// the calls come to an end. With the pairs 1-3, 1-4 and 3-4 the group is 1, 3, 4; without
		// 3-4 it is 1, 3, and 1-4 waits for the next call.
		for (int next = firstPair % count; next < count; ++next) {
			if (!std::ranges::all_of(members, [&](int member) { return pairs.Contains(pairOf(member, next)); }))
				continue;
			// Members are added in rising order, so the earlier link always comes first, as pairOf
			// expects.
			for (const int member : members)
				pairs.Remove(pairOf(member, next));
			members.push_back(next);
		}
		CGroupLinks group;
		for (const int member : members)
			group.push_back(links[member]);
		return group;
	}

private:
	// Held by reference, and pair numbers are positions in it, so the list must neither change nor
	// go away meanwhile.
	const CPreciseNonTreeLinks& links;
	const int count;
	CDynamicBitSet pairs;

	int pairOf(int earlier, int later) const { return earlier * count + later; }
};

} // namespace

void CNonTreeLinksGenerator::FindSlotConflicts(CProformPairs& conflicts) const
{
	for (const auto& [parent, links] : Attachments) {
		for (auto first = links.begin(); first != links.end(); ++first) {
			for (auto second = first + 1; second != links.end(); ++second) {
				// Two links may attach the same proform to one parent, and it may then be entered
				// as conflicting with itself; doProformsCompete never asks about such a pair.
				if (!CanShareParent(TreeIndex, **first, **second)) {
					conflicts.emplace((*first)->Proform, (*second)->Proform);
					conflicts.emplace((*second)->Proform, (*first)->Proform);
				}
			}
		}
	}
}

void CNonTreeLinksGenerator::BuildIncompatibleLinkSets(const CProformPairs& conflicts)
{
	// External links have had their say in the conflicts but get into no exclusive group, as only
	// Links is paired here.
	CIncompatibleLinkPairs pairs(Links, conflicts);
	for (CGroupLinks links = pairs.TakeGroup(); !links.empty(); links = pairs.TakeGroup()) {
		auto* const group = new CLinkGroup{{}, std::move(links)};
		group->IsActive = true;
		// Some link of the group is indispensable if it contains a whole required group, so
		// RequiredGroups has to be complete by now.
		group->IsRequired =
			std::ranges::any_of(RequiredGroups, [&](const auto& required) { return group->ContainsAll(required); });
		ExclusiveGroups.push_back(group);
	}
}
