#pragma once

#include "semantics/rules/RuleInterpreter.h"

// The nodes of variables by their numbers, null for one that is unbound. The last is bound. A binding never changes,
// and lives as long as the application of its rule.
using CVariableBinding = std::span<CConstituent* const>;
using CBindingPool = CShortArray<CVariableBinding, 8>;
using CVariableValues = CShortArray<CConstituent*, 8>;

enum class TBindingComparison { SecondAddsNothing, SecondExtendsFirst, BothAdd, Conflict };
TBindingComparison CompareBindings(CVariableBinding first, CVariableBinding second);

// An item that is at work, with the variables that it sees. It is the current call of its production from its making to
// its end. Its alternatives use this one record in turn, since nothing of one is needed once it is settled.
class CRuleInterpreter::CRuleCall {
public:
	~CRuleCall();
	CRuleCall(const CRuleCall&) = delete;
	CRuleCall& operator=(const CRuleCall&) = delete;

private:
	friend CProduction;
	enum class TSide { Condition, Action };

	CProduction& production;
	CRuleCall* const parent;
	const TSide side;
	struct CAlternative {
		int PoolPosition = 0;
		CVariableBinding Binding = {}; // that of the parent, until it binds
		bool Binds = false;
		bool ChildrenBind = false;
		std::optional<bool> Result = {};
	} alternative;

	CRuleCall(CProduction& production, TSide side);
	void beginAlternative();
};

// The variables of one production. Each way in which a part of its condition holds leaves a partial binding in a pool;
// ResolvePool combines them to the complete ones that the actions see.
class CRuleInterpreter::CProduction {
public:
	// The memory is for bindings, which are never freed.
	CProduction(CConstituent& node, IMemoryManager& memory) : This(&node), Current(&node), memory(memory) {}
	CProduction(const CProduction&) = delete;
	CProduction& operator=(const CProduction&) = delete;

	CConstituent* const This;
	CConstituent* Current;
	CBindingPool VariablesPool;
	CBindingPool ResolvedPool;

	// ---- Calls:
	//     CRuleCall call = production.OpenConditionCall();
	//     return production.CloseRuleCall(evaluate(…));
	// The call of an action just ends.

	[[nodiscard]] CRuleCall OpenConditionCall() { return {*this, CRuleCall::TSide::Condition}; }
	[[nodiscard]] CRuleCall OpenActionCall() { return {*this, CRuleCall::TSide::Action}; }
	// Records the result and settles the current call. Answers the result as it was given.
	bool CloseRuleCall(bool result);
	// Of the current alternative. The first one stays; without any it has failed.
	void RecordResult(bool result);
	// Settles the current alternative and begins another. The outermost call of a condition can't have any.
	void OpenAlternative();
	// In the current call; in a new alternative if that has bound one already.
	void BindVariable(int variable, CConstituent& node);

	// ---- Variables

	// The nodes that a variable can stand for beside what the current call has bound, each once: for conditions …
	CVariableValues GetVariableValues(int variable) const { return getValues(variable, VariablesPool); }
	// … and for actions.
	CVariableValues GetResolvedVariableValues(int variable) const { return getValues(variable, ResolvedPool); }
	bool IsBoundConstituent(const CConstituent& node) const;

	// Unless a binding in the pool says as much.
	void AddToPool(CVariableBinding binding);
	// False if the partial bindings contradict each other, so that none is complete.
	bool ResolvePool();

private:
	friend CRuleCall;

	IMemoryManager& memory;
	CRuleCall* currentCall = nullptr;

	CRuleCall& openCall() const;
	CVariableBinding currentBinding() const;
	void settle();
	CVariableValues getValues(int variable, const CBindingPool& pool) const;
};

inline CRuleInterpreter::CRuleCall::~CRuleCall() { production.currentCall = parent; }
