#pragma once

#include "base/DynamicBitSet.h"
#include "dictionary/file/HashTables.h"
#include "dictionary/grammar_values/GrammarValueExpression.h"
#include "dictionary/rules/StateSet.h"
#include "foundation/FixedPoint.h"

// Where in a syntactic tree the controller of a position may be found: the surface slots to pass on the way, compiled
// to an automaton. A step may put a condition on the constituent that is passed. A walk begins with GetInitialStateSet,
// takes PassSlot for each link, and has arrived where ApplyEmptyTransitions leaves a state. No step allocates.
class CControlPath : public CDictionaryRecord {
public:
	// Steps that pass no slot, only a condition, are possible at the start and at the end of a path.
	static constexpr std::uint16_t EmptySymbol = UndefinedSurfaceSlot;
	// What a condition asks of a constituent whose grammar value isn't settled yet.
	enum class TCondition { SomeValueFits, EveryValueFits };

	// Where every walk begins and where it may end, whatever the conditions say.
	CStateSet GetInitialStates() const { return initialStates; }
	CStateSet GetFinalStates() const { return finalStates; }
	// Whether a walk may end in these states, and one step behind them; and whether it may end where it begins.
	bool CanEndIn(const CStateSet& states) const { return states.Intersects(finalStates); }
	bool CanEndAfterOneStep(const CStateSet& states) const { return CanEndIn(uniteNextStates(states)); }
	bool MayBeEmpty() const { return CanEndIn(initialStates); }

	CStateSet GetInitialStateSet(const CGrammarValueSet& constituent, TCondition condition) const;
	CStateSet PassSlot(const CStateSet& states, std::uint16_t slot, const CGrammarValueSet& constituent,
	                   TCondition condition) const;
	CStateSet PassSlotUnconditionally(const CStateSet& states, std::uint16_t slot) const;
	// The states in which the path may end.
	CStateSet ApplyEmptyTransitions(const CStateSet& states, const CGrammarValueSet& constituent,
	                                TCondition condition) const;

	bool CanPassSlot(const CStateSet& states, std::uint16_t slot) const
	{
		return !PassSlotUnconditionally(states, slot).IsEmpty();
	}
	bool CanPassSlotWithGrammarValue(const CStateSet& states, std::uint16_t slot,
	                                 const CGrammarValueSet& constituent) const
	{
		return !PassSlot(states, slot, constituent, TCondition::SomeValueFits).IsEmpty();
	}
	// Whether the slot may be the last one of a walk, whatever the conditions say.
	bool CanEndWithSlot(std::uint16_t slot) const;

	// Impossible where no state of the set has a quality.
	CQuality GetBestQualityOfStates(const CStateSet& states) const;
	// The conditions of the steps that lead to these states; none when some step has no condition.
	void CollectTransitionTargets(const CStateSet& states, CArray<const CGrammarValueExpression*>& conditions) const;
	// How many steps are possible at most; INT32_MAX where there is no end.
	int GetRemainingLength(CStateSet states) const;

	// The slots with which a path may begin and end; some may be undefined.
	std::span<const std::uint16_t> GetInitialSlots() const { return ResolveList<std::uint16_t>(this, initialSlots); }
	std::span<const std::uint16_t> GetFinalSlots() const { return ResolveList<std::uint16_t>(this, finalSlots); }
	bool HasInitialSlotIn(std::span<const std::uint32_t> slots) const;
	bool HasFinalSlotIn(std::span<const std::uint32_t> slots) const;
	// Adds the final slots of all paths that pass only the given slots, through constituents of one grammar value.
	void CollectReachableFinalSlots(std::span<const std::uint32_t> slots, const CGrammarValueSet& constituent,
	                                CDynamicBitSet& reachable) const;

private:
	friend void WriteControlPath(CXmlLog& log, const CControlPath* path, std::u16string_view title);

	// A step from a state to the next is one of these steps if it begins and ends in their states.
	struct CSteps {
		CStoredStateSet PrevStates;
		CStoredStateSet NextStates;
		TObjectId Condition;
	};
	struct CStateQuality {
		std::int32_t Quality;
		CStoredStateSet States;
	};
	struct CSlotEntry {
		std::uint16_t Key;
		std::uint16_t Unused;
		std::int32_t Steps; // an index
	};
	using CSlotMap = CCompiledHashMap<CSlotEntry>;
	static_assert(sizeof(CSteps) == 36 && sizeof(CStateQuality) == 20 && sizeof(CSlotEntry) == 8);

	std::uint16_t nextStates; // of each state
	std::uint16_t steps;
	std::uint16_t stepsOfSlots;
	std::uint16_t stateQualities;
	std::uint16_t initialSlots;
	std::uint16_t finalSlots;
	CStoredStateSet initialStates;
	CStoredStateSet finalStates;
	CStoredStateSet emptyStartStates; // none: the path has no empty steps

	std::span<const CStoredStateSet> getNextStates() const { return ResolveList<CStoredStateSet>(this, nextStates); }
	std::span<const CSteps> getSteps() const { return ResolveList<CSteps>(this, steps); }
	const CSlotMap& slotMap() const { return TableOrEmpty(ResolveOptionalReference<CSlotMap>(this, stepsOfSlots)); }

	CStateSet uniteNextStates(const CStateSet& states) const;
	bool conditionHolds(const CSteps& steps, const CGrammarValueSet& constituent, TCondition condition) const;
	template <class TAllows>
	CStateSet passSlot(const CStateSet& states, std::uint16_t slot, TAllows allows) const;
};
static_assert(sizeof(CControlPath) == 60);

void WriteControlPath(CXmlLog& log, const CControlPath* path, std::u16string_view title = u"Path");
