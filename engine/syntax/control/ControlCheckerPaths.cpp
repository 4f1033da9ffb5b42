// Descendant rules in a tree: what all words along a path must be, and what must exist below or above a word.

#include "syntax/control/ControlChecker.h"
#include "syntax/control/DescendantRulePath.h"

// The walks of one rule, for one question.
class CControlChecker::CPathWalk : public CDescendantRulePath {
public:
	// The checker is held by reference and must outlive the walk. Each walk has its own memo,
	// because the stored answers hold for one rule.
	CPathWalk(const CControlChecker& checker, const CSlotCheckDescendantRule& rule)
		: CDescendantRulePath(rule), checker(checker)
	{
	}

	bool CheckEveryOnPath(const CPreciseConstituent& constituent, const CStateSet& states) const
	{
		// An empty set means that the path of the rule doesn't lead into this branch, so nothing
		// is demanded of it.
		if (states.IsEmpty())
			return true;
		Verify(!Rule.ShouldTraceNonTreeLinks(), "a rule about all children can't follow links");
		// A word where the path can't end yet is passed without a test; its children are still
		// visited with their own states.
		if (CanEndIn(states) && !IsMetBy(constituent.GrammarValue))
			return false;
		return std::ranges::all_of(constituent.Children, [&](const CPreciseChildSlot& slot) {
			return CheckEveryOnPath(slot.Child(), Enter(states, *slot.SurfaceSlot, slot.Child()));
		});
	}

	// Tells whether the states already include the step through the slot of the constituent. At
	// the start of a walk they don't, so the constituent can't be exchanged for its controller
	// there.
	enum class TArrival : bool { AtStart, ThroughSlot };
	bool FindTargetBelow(const CPreciseConstituent& constituent, const CStateSet& states, TArrival arrival,
	                     int linkCount = 0)
	{
		// The count grows when the walk passes from a link to its controller, not on steps down
		// the tree. With 13 links passed the search still goes on, with 14 it gives up. This is
		// what ends a circle of links, since a visit enters the memo only once it is finished.
		if (states.IsEmpty() || linkCount > MaxLinkCount)
			return false;
		// Without links no constituent is reached twice.
		if (!Rule.ShouldTraceNonTreeLinks())
			return findHereOrInChildren(constituent, states, linkCount);

		// The same constituent may be reached with other states and then has to be searched again,
		// so the states belong to the key.
		const CVisit visit = {&constituent, states};
		if (const auto known = memo.find(visit); known != memo.end())
			return known->second;
		const bool isFound = findHereOrInChildren(constituent, states, linkCount) ||
		                     findInSharedChildren(constituent, states, arrival, linkCount);
		memo[visit] = isFound;
		return isFound;
	}

	// The start is tested as well, before any step up. Each step passes the slot that the lower
	// constituent fills and enters its parent.
	bool FindTargetAbove(const CPreciseConstituent& start, CStateSet states) const
	{
		Verify(!Rule.ShouldTraceNonTreeLinks(), "a rule about parents can't follow links");
		const CPreciseConstituent* constituent = &start;
		for (std::size_t height = 0; !states.IsEmpty(); ++height) {
			if (isTarget(*constituent, states))
				return true;
			const auto place = checker.places.find(constituent);
			// A constituent without a place or without a parent is the top of the tree, and the
			// search ends unsuccessfully.
			if (place == checker.places.end() || place->second.Parent == nullptr)
				break;
			// Without a circle each height has its own entry in places: with 3 entries the heights
			// 0, 1 and 2 are possible. A greater height means that the parents form a ring, which
			// would otherwise keep the loop running.
			Verify(height < checker.places.size(), "proforms are parents of each other");
			constituent = place->second.Parent;
			// The place still belongs to the lower constituent, while constituent is already the
			// parent; the step needs both.
			states = Enter(states, *place->second.Slot, *constituent);
		}
		return false;
	}

	// The entered constituent is the child on the way down and the parent on the way up; the slot
	// between them is the same.
	CStateSet Enter(const CStateSet& states, const CSurfaceSlotInstance& slot, const CPreciseConstituent& entered) const
	{
		return PassSlot(states, slot.GetSlotNumber(), entered.GrammarValue);
	}

private:
	static constexpr int MaxLinkCount = 13;

	using CVisit = std::pair<const CPreciseConstituent*, CStateSet>;
	struct CVisitHash {
		std::size_t operator()(const CVisit& visit) const
		{
			// For the state words 1 and 2 this gives 0 * 33 + 1 = 1 and then 1 * 33 + 2 = 35, to
			// which the address times 32 is added. Equal hashes of different visits do no harm, as
			// the map compares the keys.
			std::size_t hash = 0;
			for (const std::uint32_t word : visit.second.Words())
				hash = hash * 33 + word;
			return reinterpret_cast<std::size_t>(visit.first) * 32 + hash;
		}
	};

	const CControlChecker& checker;
	CHashMap<CVisit, bool, CVisitHash> memo;

	bool isTarget(const CPreciseConstituent& constituent, const CStateSet& states) const
	{
		return CanEndIn(states) && IsMetBy(constituent.GrammarValue);
	}

	bool findHereOrInChildren(const CPreciseConstituent& constituent, const CStateSet& states, int linkCount)
	{
		// The word itself is tested before its children, and the search stops at the first one
		// found.
		return isTarget(constituent, states) ||
		       std::ranges::any_of(constituent.Children, [&](const CPreciseChildSlot& slot) {
				   const CStateSet atChild = Enter(states, *slot.SurfaceSlot, slot.Child());
				   return FindTargetBelow(slot.Child(), atChild, TArrival::ThroughSlot, linkCount);
			   });
	}

	// A shared child counts as if it stood in the place of its proform.
	bool findInSharedChildren(const CPreciseConstituent& constituent, const CStateSet& states, TArrival arrival,
	                          int linkCount)
	{
		const auto findInController = [&](const CPreciseNonTreeLink& link, const CStateSet& atController) {
			return FindTargetBelow(*link.Controller, atController, TArrival::ThroughSlot, linkCount + 1);
		};
		// The constituent is itself the proform, so its slot has been passed already and the
		// states go over to the controller unchanged.
		const auto findInItsPlace = [&](const CPreciseNonTreeLink& link) { return findInController(link, states); };
		// Here the constituent is the parent of the proform, so the slot has yet to be passed,
		// with the grammar value of the controller and not that of the proform.
		const auto findInItsSlot = [&](const CPreciseNonTreeLink& link) {
			return findInController(link, Enter(states, *link.ProformSlot, *link.Controller));
		};
		return (arrival == TArrival::ThroughSlot && anySharing(checker.linksByProform, constituent, findInItsPlace)) ||
		       anySharing(checker.linksByProformParent, constituent, findInItsSlot);
	}

	template <class TTest>
	static bool anySharing(const CLinkIndex& index, const CPreciseConstituent& key, TTest test)
	{
		// Links of other kinds are skipped: a controller counts as a child here only if it is
		// shared.
		return std::ranges::any_of(linksOf(index, key), [&](const CPreciseNonTreeLink* link) {
			return link->SharesCommonChild() && test(*link);
		});
	}
};

bool CControlChecker::CheckControlPaths(const CPreciseConstituent& parent) const
{
	return checkRulesOfSlots(parent) && checkRulesOfForms(parent);
}

bool CControlChecker::IsCoordinated(const CPreciseConstituent& constituent) const
{
	return commonSlotRules.contains(&constituent) || homogeneousRightConjuncts.contains(&constituent);
}

bool CControlChecker::checkRulesOfSlots(const CPreciseConstituent& parent) const
{
	// Goes from group to group, where a group is usually a single child. If children 0 and 1 are
	// conjuncts in one slot, start is 0 and next becomes 2; one of the two has to pass, and then
	// child 2 is looked at.
	for (int start = 0, next = 0; start < parent.ChildCount(); start = next) {
		// Set before the rule is looked up, so that a slot without a rule still moves the loop on.
		next = start + 1;
		const CSurfaceSlotInstance& slot = *parent.Children[start].SurfaceSlot;
		const CSlotCheckDescendantRule* const rule = slot.GetSlot().GetCheckDescendantRule();
		if (rule == nullptr)
			continue;

		// Until children are shared, it is enough that one conjunct has the descendant.
		TPathSearch search = isFinalPass ? TPathSearch::Full : TPathSearch::Postponed;
		// In the final pass this is skipped, so conjuncts are no longer grouped and each of them
		// must pass by itself.
		if (!isFinalPass && rule->GetCheckType() == CPathWalk::TCheckType::ChildExistence &&
		    IsCoordinated(parent.GetChild(start))) {
			search = TPathSearch::Full;
			while (parent.AreInOneConjunctionGroup(start, next) && parent.Children[next].SurfaceSlot == &slot)
				++next;
		}
		if (std::ranges::none_of(std::views::iota(start, next), [&](int index) {
				return CheckSlotPathRestriction(parent, slot, parent.GetChild(index), search);
			}))
			return false;
	}
	return true;
}

bool CControlChecker::checkRulesOfForms(const CPreciseConstituent& parent) const
{
	CPreciseModel::CDescendantRules rules;
	CDynamicBitSet uncertain;
	parent.PreciseModel->GetDiathesisRestrictions(rules, uncertain);
	if (rules.empty())
		return true;

	const auto isConjunct = [this](const CPreciseChildSlot& slot) { return IsCoordinated(slot.Child()); };
	// Sharing may still bring a missing descendant to a conjunct, so before the final pass the
	// existence rules are put off if the parent or one of its children is coordinated.
	const bool mustWait = !isFinalPass && (IsCoordinated(parent) || std::ranges::any_of(parent.Children, isConjunct));
	const TPathSearch search = mustWait ? TPathSearch::Postponed : TPathSearch::Full;
	// Afterwards the list holds the rules that are met. With three rules and one failure, the
	// remaining two decide which forms may stay.
	const auto failedCount =
		std::erase_if(rules, [&](const auto* rule) { return !CheckDiathesisRestriction(parent, *rule, search); });
	// The filter works on a copy, since this is a mere test and the model of the parent must not
	// change.
	return failedCount == 0 || CPreciseModel(*parent.PreciseModel).FilterByDiathesisRestrictions(rules);
}

bool CControlChecker::CheckSlotPathRestriction(const CPreciseConstituent& owner, const CSurfaceSlotInstance& slot,
                                               const CPreciseConstituent& filler, TPathSearch search) const
{
	CPathWalk walk(*this, *slot.GetSlot().GetCheckDescendantRule());
	const CStateSet atOwner = walk.Start(owner.GrammarValue);
	// If the path can't even begin at the owner, a rule about all children has nothing to forbid,
	// while a rule that wants a word to exist can't be met.
	if (atOwner.IsEmpty())
		return walk.IsAboutAllChildren();

	switch (walk.Rule.GetCheckType()) {
	case CPathWalk::TCheckType::AllChildren:
		// A path that may be empty ends at the owner too, so the owner must meet the condition
		// along with the words below.
		return (!walk.MayBeEmpty() || walk.IsMetBy(owner.GrammarValue)) &&
		       walk.CheckEveryOnPath(filler, walk.Enter(atOwner, slot, filler));
	case CPathWalk::TCheckType::ChildExistence: {
		if (walk.MayBeEmpty() && walk.IsMetBy(owner.GrammarValue))
			return true;
		const CStateSet atFiller = walk.Enter(atOwner, slot, filler);
		// A postponed search asks only that the path can enter the filler. The target itself is
		// sought when the search is full.
		return search == TPathSearch::Postponed
		           ? !atFiller.IsEmpty()
		           : walk.FindTargetBelow(filler, atFiller, CPathWalk::TArrival::ThroughSlot);
	}
	case CPathWalk::TCheckType::ParentExistence:
		return search == TPathSearch::Postponed || walk.FindTargetAbove(owner, atOwner);
	}
	GenerateInternalError("a descendant rule of an unknown type");
}

bool CControlChecker::CheckDiathesisRestriction(const CPreciseConstituent& owner, const CSlotCheckDescendantRule& rule,
                                                TPathSearch search) const
{
	CPathWalk walk(*this, rule);
	const CStateSet states = walk.Start(owner.GrammarValue);
	if (states.IsEmpty())
		return walk.IsAboutAllChildren();

	switch (rule.GetCheckType()) {
	case CPathWalk::TCheckType::AllChildren:
		// No slot has been passed here, so the walk starts at the owner and takes in its children,
		// unlike the check of a single slot and its filler.
		return walk.CheckEveryOnPath(owner, states);
	case CPathWalk::TCheckType::ChildExistence:
		return search == TPathSearch::Postponed || walk.FindTargetBelow(owner, states, CPathWalk::TArrival::AtStart);
	case CPathWalk::TCheckType::ParentExistence:
		return search == TPathSearch::Postponed || walk.FindTargetAbove(owner, states);
	}
	return false;
}
