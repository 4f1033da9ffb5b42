/*
 * Joins rows of a construction's transition tables for whole sets of states or punctuators. The
 * two state functions do the middle part of StepForward and StepBackward, which mask the set
 * before and the union after.
 */
#include "dictionary/expressions/BracketedConstruction.h"

TConstructionStates CBracketedConstruction::UniteNextStates(TConstructionStates states) const
{
	const CTransitionTable& table = tableAt(stateTable);
	TConstructionStates next = 0;
	// Clearing the lowest set bit visits only the members: 0b1010 reads row 1, then 0b1000 reads
	// row 3.
	for (; states != 0; states &= states - 1)
		next |= CConstructionTransitions(table[std::countr_zero(states)]).NextStates;
	return next;
}

TConstructionStates CBracketedConstruction::UnitePrevStates(TConstructionStates states) const
{
	const CTransitionTable& table = tableAt(stateTable);
	TConstructionStates previous = 0;
	for (; states != 0; states &= states - 1)
		previous |= CConstructionTransitions(table[std::countr_zero(states)]).PrevStates;
	return previous;
}

CConstructionTransitions CBracketedConstruction::GetPunctuatorStates(std::uint32_t punctuators) const
{
	const CTransitionTable& table = tableAt(punctuatorTable);
	CConstructionTransitions transitions;
	// An empty set leaves both sides 0, and a step with that result reaches no state.
	for (; punctuators != 0; punctuators &= punctuators - 1)
		transitions |= table[std::countr_zero(punctuators)];
	return transitions;
}
