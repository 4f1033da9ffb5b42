/*
 * Runs group items as nondeterministic automata over the children on one side of a constituent,
 * with the states of all items in one bit set. A caller fills a set through one of the Initialize
 * methods, passes each child through Step, which reads one set and writes another, and then asks
 * which items are live or complete. State numbers follow from the list of items and the side, so a
 * set makes sense only to a checker with the same ones.
 */
#include "syntax/ellipsis/EllipsisItemChecker.h"

#include "dictionary/rules/EllipsisTemplate.h"

namespace {

// One side of a group item. In its state k the first k members, counted from the core outwards, are done.
class CGroupSideAutomaton {
public:
	using CChild = CEllipsisItemChecker::CChild;

	CGroupSideAutomaton(const CEllipsisTemplateItem& group, CSurfaceSlot::TSide side, int firstState)
		: group(group), isLeft(side == CSurfaceSlot::TSide::Left), firstState(firstState), memberCount(countMembers())
	{
	}

	int GetFinalState() const { return firstState + memberCount; }
	bool IsComplete(const CDynamicBitSet& states) const { return states.Contains(GetFinalState()); }
	bool IsLive(const CDynamicBitSet& states) const
	{
		// The first state found from here on decides: if it lies beyond the final state, it
		// belongs to a later item.
		const int state = states.FindNext(firstState);
		return state >= 0 && state <= GetFinalState();
	}

	void AddInitialStates(CDynamicBitSet& states) const
	{
		states.Add(firstState);
		// Leading members that may be missing from the text are skipped in advance. With an
		// optional member before a required one, the states are firstState and firstState + 1.
		for (int k = 0; k < memberCount && !getMember(k).IsRequiredInText(); ++k)
			states.Add(firstState + k + 1);
	}

	bool Step(const CDynamicBitSet& states, const CChild& child, CDynamicBitSet& next,
	          CArray<const CEllipsisTemplateItem*>* matchedMembers) const
	{
		// Without a centre there is a single state, which is first and final at once; a child
		// leaves it as it is and no member is reported.
		if (!hasCentre() && states.Contains(firstState)) {
			next.Add(firstState);
			return true;
		}
		bool isMatched = false;
		// The order must rise, because skipping a member reads what this pass has just added to
		// next. Take A required, B optional, C required and state 0: a child that fills A gives 1,
		// and since B may be missing also 2, so B or C can come next.
		for (int k = 0; k < memberCount; ++k) {
			const CEllipsisTemplateItem& member = getMember(k);
			const int before = firstState + k;
			if (states.Contains(before) && canFill(member, child)) {
				isMatched = true;
				next.Add(before + 1);
				// Keeping the old state as well lets the next child fill the same member again.
				if (member.IsRepeatable() || mayConjunctFollow(child))
					next.Add(before);
				if (matchedMembers != nullptr)
					matchedMembers->push_back(&member);
			} else if (!member.IsRequiredInText() && next.Contains(before)) {
				next.Add(before + 1);
			}
		}
		return isMatched;
	}

private:
	const CEllipsisTemplateItem& group;
	const bool isLeft;
	const int firstState;
	const int memberCount;

	bool hasCentre() const { return group.GetCentre() >= 0; }
	int countMembers() const
	{
		if (!hasCentre())
			return 0;
		// The centre is the index of the first member on the right. With 5 members and centre 2,
		// the left side has members 1 and 0, in this order, and the right side 2, 3 and 4.
		return isLeft ? group.GetCentre() : group.GetMembers().Count() - group.GetCentre();
	}
	const CEllipsisTemplateItem& getMember(int k) const
	{
		return *group.GetMembers()[isLeft ? group.GetCentre() - 1 - k : group.GetCentre() + k];
	}

	bool mayConjunctFollow(const CChild& child) const
	{
		return (isLeft ? child.MayRepeatOnLeft : child.MayRepeatOnRight) && group.HasSlotWithKindBits();
	}

	static bool canFill(const CEllipsisTemplateItem& member, const CChild& child)
	{
		// Text on one side of the child's core needs a member with a part on that side; without
		// such text, the member must have no ellipsed item there.
		return (child.HasTextBeforeCore ? member.HasLeftPart() : !member.HasEllipsedItemBefore()) &&
		       (child.HasTextAfterCore ? member.HasRightPart() : !member.HasEllipsedItemAfter()) &&
		       member.AcceptsGrammarValueInSlot(child.SurfaceSlot, child.GrammarValue) &&
		       member.CheckGrammarValue(child.GrammarValue);
	}
};

} // namespace

// Calls visit(index of the item, its automaton).
template <class TVisit>
void CEllipsisItemChecker::forEachAutomaton(TVisit visit) const
{
	// An item with n members on this side takes n + 1 numbers. Items with 2 and 0 members get 0 to
	// 2 and 3.
	int firstState = 0;
	for (int index = 0; index < std::ssize(items); ++index) {
		const CGroupSideAutomaton automaton(*items[index], side, firstState);
		visit(index, automaton);
		firstState = automaton.GetFinalState() + 1;
	}
}

void CEllipsisItemChecker::InitializeAll(CDynamicBitSet& states) const
{
	forEachAutomaton([&](int, const CGroupSideAutomaton& automaton) { automaton.AddInitialStates(states); });
}

bool CEllipsisItemChecker::InitializeForGrammarValue(const CGrammarValueSet& value, CDynamicBitSet& states) const
{
	bool isAccepted = false;
	forEachAutomaton([&](int index, const CGroupSideAutomaton& automaton) {
		// A rejected item keeps its range of numbers, so those of later items don't shift.
		if (items[index]->CheckGrammarValue(value)) {
			automaton.AddInitialStates(states);
			isAccepted = true;
		}
	});
	return isAccepted;
}

bool CEllipsisItemChecker::Step(const CDynamicBitSet& states, const CChild& child, CDynamicBitSet& nextStates,
                                CArray<const CEllipsisTemplateItem*>* matchedMembers) const
{
	Verify(&states != &nextStates, "a step would overwrite the states that it reads");
	nextStates.Clear();
	bool isTaken = false;
	forEachAutomaton([&](int, const CGroupSideAutomaton& automaton) {
		// No short circuit here: each automaton has to move on, even when an earlier one has taken
		// the child.
		isTaken |= automaton.Step(states, child, nextStates, matchedMembers);
	});
	return isTaken;
}

bool CEllipsisItemChecker::IsAnyItemComplete(const CDynamicBitSet& states) const
{
	bool isAnyComplete = false;
	forEachAutomaton([&](int, const CGroupSideAutomaton& automaton) { isAnyComplete |= automaton.IsComplete(states); });
	return isAnyComplete;
}

void CEllipsisItemChecker::GetLiveItems(const CDynamicBitSet& states, CDynamicBitSet& live) const
{
	forEachAutomaton([&](int index, const CGroupSideAutomaton& automaton) {
		// An item that could not take the last child has no state left after Step and drops out
		// here.
		if (automaton.IsLive(states))
			live.Add(index);
	});
}

void CEllipsisItemChecker::GetCompleteItems(const CDynamicBitSet& states, CDynamicBitSet& complete) const
{
	forEachAutomaton([&](int index, const CGroupSideAutomaton& automaton) {
		if (automaton.IsComplete(states))
			complete.Add(index);
	});
}
