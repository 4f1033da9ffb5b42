/*
 * Walks a compiled automaton of surface slots with a set of states, so that alternative paths are
 * followed at the same time. uniteNextStates supplies the raw transitions, and passSlot cuts them
 * down to the steps of one slot whose condition fits the constituent. GetInitialStateSet and
 * ApplyEmptyTransitions use the steps under EmptySymbol to settle the conditions at the two ends
 * of a walk. A walk leaves nothing in the record: the caller holds the state set and hands it to
 * the next call.
 */
#include "dictionary/rules/ControlPath.h"

#include "dictionary/file/ObjectLog.h"

// Each state is an index into the table of next states, so the set may hold only states that have
// an entry there.
CStateSet CControlPath::uniteNextStates(const CStateSet& states) const
{
	CStateSet united;
	states.ForEach([&, next = getNextStates()](int state) { united |= next[state]; });
	return united;
}

bool CControlPath::conditionHolds(const CSteps& steps, const CGrammarValueSet& constituent, TCondition condition) const
{
	const auto* const expression = ResolveObjectId<CGrammarValueExpression>(this, steps.Condition);
	// EveryValueFits is asked the other way round: it holds when the negated test is false. A step
	// without a condition is let through before the expression is used.
	return condition == TCondition::SomeValueFits
	           ? CGrammarValueExpression::IsSatisfied(expression, constituent)
	           : expression == nullptr || !expression->EvaluateNegatedTest(constituent);
}

// Takes the steps of the slot that are allowed; asks only about those that lead somewhere.
template <class TAllows>
CStateSet CControlPath::passSlot(const CStateSet& states, std::uint16_t slot, TAllows allows) const
{
	CStateSet passed;
	for (const CSlotEntry& entry : slotMap().FindAll(slot)) {
		const CSteps& steps = getSteps()[entry.Steps];
		// PrevStates and NextStates are two sets, not pairs, so the transition table has to say
		// which state leads to which. With PrevStates {1, 2}, NextStates {4, 5} and transitions 1
		// to 4 and 2 to 5, a walk in state 1 gets only 4.
		const CStateSet next = uniteNextStates(states & steps.PrevStates) & steps.NextStates;
		if (!next.IsEmpty() && allows(steps))
			passed |= next;
	}
	return passed;
}

CStateSet CControlPath::PassSlot(const CStateSet& states, std::uint16_t slot, const CGrammarValueSet& constituent,
                                 TCondition condition) const
{
	return passSlot(states, slot, [&](const CSteps& steps) { return conditionHolds(steps, constituent, condition); });
}

CStateSet CControlPath::PassSlotUnconditionally(const CStateSet& states, std::uint16_t slot) const
{
	return passSlot(states, slot, [](const CSteps&) { return true; });
}

// A state behind an empty step is an initial one only where the step's condition holds.
CStateSet CControlPath::GetInitialStateSet(const CGrammarValueSet& constituent, TCondition condition) const
{
	const CStateSet start = emptyStartStates;
	if (start.IsEmpty())
		return initialStates;
	// initialStates takes no account of conditions, so the states behind empty steps are taken out
	// and come back only through PassSlot. With an empty step from 0 to 1 and initialStates {1,
	// 2}, a condition that fails leaves {2}, and one that holds gives {1, 2}.
	CStateSet behindEmptySteps;
	for (const CSlotEntry& entry : slotMap().FindAll(EmptySymbol))
		behindEmptySteps |= getSteps()[entry.Steps].NextStates;
	return PassSlot(start, EmptySymbol, constituent, condition) | (initialStates - behindEmptySteps);
}

// A final state before an empty step gives way to the state behind it.
CStateSet CControlPath::ApplyEmptyTransitions(const CStateSet& states, const CGrammarValueSet& constituent,
                                              TCondition condition) const
{
	const CStateSet reached = states & finalStates;
	// This set answers for empty steps at the end too, so a path that has them only there still
	// needs it filled; otherwise their conditions would be passed over.
	if (CStateSet(emptyStartStates).IsEmpty())
		return reached;
	// With final states {3, 4} and an empty step from 3 to 4, a walk in 3 ends in 4 if the
	// condition holds and nowhere if it fails, while a walk in 4 stays there.
	CStateSet beforeEmptySteps;
	for (const CSlotEntry& entry : slotMap().FindAll(EmptySymbol))
		beforeEmptySteps |= getSteps()[entry.Steps].PrevStates;
	return PassSlot(reached, EmptySymbol, constituent, condition) | (reached - beforeEmptySteps);
}

bool CControlPath::CanEndWithSlot(std::uint16_t slot) const
{
	for (const CSlotEntry& entry : slotMap().FindAll(slot)) {
		if (GetFinalStates().Intersects(getSteps()[entry.Steps].NextStates))
			return true;
	}
	return false;
}

CQuality CControlPath::GetBestQualityOfStates(const CStateSet& states) const
{
	CQuality best = ImpossibleQuality;
	for (const CStateQuality& entry : ResolveList<CStateQuality>(this, stateQualities)) {
		// One common state is enough for an entry to count, and several entries may match, so the
		// search can't stop at the first.
		if (states.Intersects(entry.States))
			best = std::max(best, CQuality(entry.Quality));
	}
	return best;
}

void CControlPath::CollectTransitionTargets(const CStateSet& states,
                                            CArray<const CGrammarValueExpression*>& conditions) const
{
	conditions.clear();
	for (const CSteps& steps : getSteps()) {
		if (!states.Intersects(steps.NextStates))
			continue;
		const auto* const expression = ResolveObjectId<CGrammarValueExpression>(this, steps.Condition);
		// A step without a condition lets any constituent through, so the conditions gathered so
		// far no longer limit anything. The list is empty too where no step leads to the states.
		if (expression == nullptr) {
			conditions.clear();
			return;
		}
		AddOnce(conditions, expression);
	}
}

// A walk of more steps than there are states goes in a circle.
int CControlPath::GetRemainingLength(CStateSet states) const
{
	for (int length = 0; length < CStateSet::MaxStateCount; ++length) {
		const CStateSet next = uniteNextStates(states);
		// This test comes first, since an empty set is its own successor and would otherwise pass
		// for a circle. With steps 0 to 1 and 1 to 2, the set {0} gives {1}, {2} and then nothing,
		// so the length is 2.
		if (next.IsEmpty())
			return length;
		if (next == states)
			break;
		states = next;
	}
	return INT32_MAX;
}

bool CControlPath::HasInitialSlotIn(std::span<const std::uint32_t> slots) const
{
	return std::ranges::any_of(GetInitialSlots(), [&](std::uint16_t slot) { return HasNumber(slots, slot); });
}

bool CControlPath::HasFinalSlotIn(std::span<const std::uint32_t> slots) const
{
	return std::ranges::any_of(GetFinalSlots(), [&](std::uint16_t slot) { return HasNumber(slots, slot); });
}

void CControlPath::CollectReachableFinalSlots(std::span<const std::uint32_t> slots, const CGrammarValueSet& constituent,
                                              CDynamicBitSet& reachable) const
{
	const auto isAllowed = [&](const CSteps& steps) {
		return conditionHolds(steps, constituent, TCondition::SomeValueFits);
	};
	// The constituent's value is the same along the whole path, so the conditions can be settled
	// here, before any state is followed.
	CStateSet before, behind;
	for (int i = 0; i < slotMap().EntryArrayCount(); ++i) {
		for (const CSlotEntry& entry : slotMap().EntryArray(i)) {
			const CSteps& steps = getSteps()[entry.Steps];
			if (!HasNumber(slots, entry.Key) || !isAllowed(steps))
				continue;
			before |= steps.PrevStates;
			behind |= steps.NextStates;
		}
	}

	CStateSet reached = initialStates;
	// The first pass drops initial states that no allowed step leads to; from then on the set only
	// grows, so the loop ends. With allowed steps 0 to 1 and 1 to 2 and 0 initial, the passes give
	// {1}, {1, 2} and {1, 2} again.
	for (CStateSet last; reached != last;) {
		last = reached;
		reached = (reached | uniteNextStates(reached & before)) & behind;
	}
	// The initial states are added again, as the loop may have dropped one that is final too.
	const CStateSet end = (reached | initialStates) & finalStates;

	for (const std::uint16_t slot : GetFinalSlots()) {
		if (slot == UndefinedSurfaceSlot)
			continue;
		for (const CSlotEntry& entry : slotMap().FindAll(slot)) {
			const CSteps& steps = getSteps()[entry.Steps];
			if (before.Intersects(steps.PrevStates) && end.Intersects(steps.NextStates) && isAllowed(steps))
				reachable.Add(slot);
		}
	}
}

// The debug log.

void WriteControlPath(CXmlLog& log, const CControlPath* path, std::u16string_view title)
{
	if (path == nullptr || !log.IsEnabled())
		return;
	const CSemanticDictionary& dictionary = CSemanticDictionary::Of(path);
	const auto writeStates = [&log](std::u16string_view name, const CStateSet& states) {
		WriteBitSetAttribute(log, states.Words(), name);
	};

	log.OpenNode(u"Path", title);
	if (const auto nextStates = path->getNextStates(); !nextStates.empty()) {
		log.OpenGenericNode(u"Transitions");
		log.AddIntAttribute(u"Size", static_cast<std::int32_t>(nextStates.size()));
		for (const CStoredStateSet& next : nextStates) {
			log.OpenNode(u"StateTransition");
			writeStates(u"NextStates", next);
			log.CloseNode();
		}
		log.CloseNode();
	}
	writeStates(u"InitialStates", path->initialStates);
	writeStates(u"FinalStates", path->finalStates);
	WriteObjectList(log, dictionary, u"InitialSlots", TDictionaryObjectType::SurfaceSlotInfo, path->GetInitialSlots());
	WriteObjectList(log, dictionary, u"FinalSlots", TDictionaryObjectType::SurfaceSlotInfo, path->GetFinalSlots());
	const auto qualities = ResolveList<CControlPath::CStateQuality>(path, path->stateQualities);
	WriteObjectNodes(log, u"BestQualityOfStates", qualities, [&](const CControlPath::CStateQuality& entry) {
		log.OpenNode(u"BestQualityOfStates");
		writeStates(u"States", entry.States);
		log.AddStringAttribute(u"Quality", FixedPointToString(entry.Quality));
		log.CloseNode();
	});

	// The map leads from slots to steps, but the log lists slots under their step. Once the pairs
	// are sorted, one cursor can run along with the steps: (0, 7), (0, 9), (1, 7) puts slots 7 and
	// 9 under step 0 and slot 7 under step 1.
	CArray<std::pair<int, std::uint16_t>> slotsOfSteps;
	for (int i = 0; i < path->slotMap().EntryArrayCount(); ++i) {
		for (const CControlPath::CSlotEntry& entry : path->slotMap().EntryArray(i))
			slotsOfSteps.emplace_back(entry.Steps, entry.Key);
	}
	std::ranges::sort(slotsOfSteps);
	log.OpenNode(u"SlotStates");
	auto next = slotsOfSteps.begin();
	int number = 0;
	for (const CControlPath::CSteps& steps : path->getSteps()) {
		log.OpenNode(u"SlotStates");
		writeStates(u"PrevStates", steps.PrevStates);
		writeStates(u"NextStates", steps.NextStates);
		WriteGrammarValueExpression(log, ResolveObjectId<CGrammarValueExpression>(path, steps.Condition),
		                            u"GrammarValueExpression");
		for (; next != slotsOfSteps.end() && next->first == number; ++next) {
			if (next->second != CControlPath::EmptySymbol)
				WriteSurfaceSlotAttributeByIndex(log, dictionary, next->second);
		}
		log.CloseNode();
		++number;
	}
	log.CloseNode();
	log.CloseNode();
}
