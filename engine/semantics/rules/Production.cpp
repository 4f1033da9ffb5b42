/*
 * Keeps track of which nodes the variables of a rule are bound to while its items are tried, and
 * combines the findings at the end. Calls form a stack through their parents, and an alternative
 * starts from the binding of the call above. When it succeeds, its binding goes to the pool; when
 * it fails, the pool is cut back to where it began. Once the items are done, ResolvePool joins the
 * partial bindings to complete ones. Bindings are views of memory that several holders share, so a
 * change is made in a fresh copy.
 */
#include "semantics/rules/Production.h"

namespace {

CConstituent* boundNode(CVariableBinding binding, int variable)
{
	// A binding is only as long as its highest variable requires, so a variable beyond its end
	// counts as unbound.
	return variable >= 0 && variable < std::ssize(binding) ? binding[variable] : nullptr;
}

bool bindingsAgree(CVariableBinding first, CVariableBinding second)
{
	return CompareBindings(first, second) != TBindingComparison::Conflict;
}

// With room for at least so many variables.
std::span<CConstituent*> copyBinding(CVariableBinding binding, std::size_t size, IMemoryManager& memory)
{
	// The memory comes uninitialised, so the places behind the copied part must be set to null,
	// which means unbound.
	size = std::max(size, binding.size());
	const std::span copy(static_cast<CConstituent**>(memory.Alloc(size * sizeof(CConstituent*))), size);
	std::fill(std::ranges::copy(binding, copy.begin()).out, copy.end(), nullptr);
	return copy;
}

// Combines the bindings of a pool to those that bind every variable that any of them does. The results come in the
// order of the fewest parts that make them, and then of the places that these parts have in the pool.
//
// A combination grows only by parts that bind its first missing variable. That reaches every complete one by its best
// parts, without the detour over all subsets: variables that were bound apart cost no more than the results they have.
class CPoolResolver {
public:
	CPoolResolver(const CBindingPool& pool, IMemoryManager& memory) : pool(pool), memory(memory)
	{
		// Collects the variables that a complete binding must have, in the order in which the pool
		// first mentions them. Growth fills them in that order.
		for (const CVariableBinding binding : pool) {
			for (int variable = 0; variable < std::ssize(binding); ++variable) {
				if (binding[variable] != nullptr)
					AddOnce(variables, variable);
			}
		}
	}

	CBindingPool Resolve() const
	{
		// Nothing needs combining if all bindings are complete. This also covers an empty pool, so
		// that further on at least one variable is missing from the empty combination.
		if (std::ranges::all_of(pool, [&](CVariableBinding binding) { return !findMissingVariable(binding); }))
			return pool;
		CBindingPool complete;
		CSortedSet<CVariableBinding, CBindingLess> known;
		// Starts from one combination without parts, and every round adds one part. If the pool
		// binds 1 to A, 1 to B and 2 to C, the first round gives A and B, the second A with C and
		// B with C. Parts that agree with nothing lead to an empty result.
		for (CArray<CCombination> open(1); !open.empty();) {
			CArray<CCombination> grown = growByOnePart(open);
			open.clear();
			for (CCombination& combination : grown) {
				// The first arrival of a binding stays. Rounds go by the number of parts and are
				// sorted within, so that is the one made of the fewest and earliest parts.
				if (!known.insert(combination.Binding).second)
					continue;
				if (findMissingVariable(combination.Binding))
					open.push_back(std::move(combination));
				else
					complete.push_back(combination.Binding);
			}
		}
		return complete;
	}

private:
	struct CCombination {
		CVariableBinding Binding;
		CShortArray<int, 8> Parts; // ascending
	};
	// Compares node addresses. That serves only to recognise duplicates and has no influence on
	// the order of the results.
	struct CBindingLess {
		bool operator()(CVariableBinding first, CVariableBinding second) const
		{
			return std::ranges::lexicographical_compare(first, second);
		}
	};

	const CBindingPool& pool;
	IMemoryManager& memory;
	CShortArray<int, 8> variables;

	std::optional<int> findMissingVariable(CVariableBinding binding) const
	{
		for (const int variable : variables) {
			if (boundNode(binding, variable) == nullptr)
				return variable;
		}
		return std::nullopt;
	}

	CArray<CCombination> growByOnePart(const CArray<CCombination>& combinations) const
	{
		CArray<CCombination> grown;
		for (const CCombination& combination : combinations) {
			// There is a missing variable, because only incomplete combinations are kept open. A
			// part that binds it can't be in the combination yet, so no part is used twice.
			const int missing = *findMissingVariable(combination.Binding);
			for (int part = 0; part < pool.size(); ++part) {
				if (boundNode(pool[part], missing) != nullptr && bindingsAgree(combination.Binding, pool[part]))
					grown.push_back(withPart(combination, part));
			}
		}
		std::ranges::sort(grown, std::ranges::lexicographical_compare, &CCombination::Parts);
		return grown;
	}

	CCombination withPart(CCombination combination, int part) const
	{
		const CVariableBinding added = pool[part];
		// Other combinations may have grown from the same binding, so the merge needs its own
		// copy. Where both bind a variable they have the same node, as growByOnePart has checked.
		const std::span<CConstituent*> merged = copyBinding(combination.Binding, added.size(), memory);
		for (std::size_t variable = 0; variable < added.size(); ++variable) {
			if (added[variable] != nullptr)
				merged[variable] = added[variable];
		}
		combination.Binding = merged;
		combination.Parts.insert(std::ranges::lower_bound(combination.Parts, part), part);
		return combination;
	}
};

} // namespace

TBindingComparison CompareBindings(CVariableBinding first, CVariableBinding second)
{
	using enum TBindingComparison;
	// The longer binding is taken to say more, which relies on its last place being bound. A
	// against A and B gives SecondExtendsFirst, equal bindings give SecondAddsNothing, and
	// bindings of different variables give BothAdd. Two different nodes for one variable are a
	// conflict, whatever the rest says.
	bool firstHasMore = first.size() > second.size();
	bool secondHasMore = second.size() > first.size();
	for (std::size_t variable = 0; variable < std::min(first.size(), second.size()); ++variable) {
		if (first[variable] == second[variable])
			continue;
		if (first[variable] != nullptr && second[variable] != nullptr)
			return Conflict;
		(first[variable] != nullptr ? firstHasMore : secondHasMore) = true;
	}
	return !secondHasMore ? SecondAddsNothing : firstHasMore ? BothAdd : SecondExtendsFirst;
}

// Calls.

CRuleInterpreter::CRuleCall::CRuleCall(CProduction& production, TSide side)
	: production(production), parent(std::exchange(production.currentCall, this)), side(side)
{
	// Comes after the parent is set, since the new alternative takes over its binding.
	beginAlternative();
}

void CRuleInterpreter::CRuleCall::beginAlternative()
{
	// The pool size is the mark to which settle returns on failure. Members not named here go back
	// to their defaults, so no result or binding is left from the alternative before.
	alternative = {.PoolPosition = production.VariablesPool.size(),
	               .Binding = parent != nullptr ? parent->alternative.Binding : CVariableBinding()};
}

CRuleInterpreter::CRuleCall& CRuleInterpreter::CProduction::openCall() const
{
	Verify(currentCall != nullptr, "no item of the production is at work");
	return *currentCall;
}

CVariableBinding CRuleInterpreter::CProduction::currentBinding() const
{
	return currentCall != nullptr ? currentCall->alternative.Binding : CVariableBinding();
}

bool CRuleInterpreter::CProduction::CloseRuleCall(bool result)
{
	RecordResult(result);
	settle();
	return result;
}

void CRuleInterpreter::CProduction::RecordResult(bool result)
{
	std::optional<bool>& recorded = openCall().alternative.Result;
	// The first result recorded for an alternative stands; later ones are ignored.
	recorded = recorded.value_or(result);
}

void CRuleInterpreter::CProduction::settle()
{
	const CRuleCall& call = openCall();
	const CRuleCall::CAlternative& alternative = call.alternative;
	// An alternative without a result counts as failed. If the pool had 3 bindings at its start
	// and has 5 now, the last 2 go, with all that calls below have added. The check keeps resize
	// from filling a shorter pool with empty bindings.
	if (!alternative.Result.value_or(false)) {
		Verify(VariablesPool.size() >= alternative.PoolPosition, "bindings have vanished from the pool");
		VariablesPool.resize(alternative.PoolPosition);
		return;
	}
	// What calls below have bound includes this binding.
	if (alternative.Binds && !alternative.ChildrenBind)
		AddToPool(alternative.Binding);
	// Tells the call above that the pool already has a fuller binding than its own, so that it
	// doesn't add the poorer one.
	if (call.parent != nullptr && (alternative.Binds || alternative.ChildrenBind))
		call.parent->alternative.ChildrenBind = true;
}

void CRuleInterpreter::CProduction::OpenAlternative()
{
	CRuleCall& call = openCall();
	Verify(call.parent != nullptr || call.side == CRuleCall::TSide::Action,
	       "the outermost item of a condition tries several nodes");
	// The old alternative must be settled first, because beginAlternative overwrites its mark and
	// its result. A result has to be recorded by then, or its bindings are lost.
	settle();
	call.beginAlternative();
}

// Variables.

void CRuleInterpreter::CProduction::BindVariable(int variable, CConstituent& node)
{
	if (variable == CurrentRuleVariable) {
		Verify(&node == Current, "a rule takes another node for the current one");
		return;
	}
	Verify(variable >= 0 && variable <= MaxRuleVariable, "a rule binds what is no variable");
	Verify(variable != ThisRuleVariable || &node == This, "a rule takes another node for its own");
	CRuleCall::CAlternative& alternative = openCall().alternative;
	// An alternative binds once. A further call means that the item tries another node, which
	// starts again from the binding of the call above.
	if (alternative.Binds)
		OpenAlternative();

	const CConstituent* const bound = boundNode(alternative.Binding, variable);
	Verify(bound == nullptr || bound == &node, "a rule binds a variable to two nodes at once");
	if (bound == nullptr) {
		// The binding may still be shared with the call above, so it is copied before the node is
		// entered.
		const std::span<CConstituent*> binding = copyBinding(alternative.Binding, variable + 1, memory);
		binding[variable] = &node;
		alternative.Binding = binding;
	}
	alternative.Binds = true;
}

CVariableValues CRuleInterpreter::CProduction::getValues(int variable, const CBindingPool& pool) const
{
	Verify(variable != NoRuleVariable, "a rule names no variable where it needs one");
	CVariableValues values;
	const CVariableBinding own = currentBinding();
	CConstituent* const settled = variable == ThisRuleVariable      ? This
	                              : variable == CurrentRuleVariable ? Current
	                                                                : boundNode(own, variable);
	// A variable that is settled here has one value, whatever the pool says.
	if (settled != nullptr) {
		values.push_back(settled);
		return values;
	}
	for (const CVariableBinding binding : pool) {
		CConstituent* const node = boundNode(binding, variable);
		// Only bindings that agree with the current one count. If 1 is bound to A here, and the
		// pool has 1 as A with 2 as X and 1 as B with 2 as Y, the only value of 2 is X.
		if (node != nullptr && std::ranges::count(values, node) == 0 && bindingsAgree(own, binding))
			values.push_back(node);
	}
	return values;
}

bool CRuleInterpreter::CProduction::IsBoundConstituent(const CConstituent& node) const
{
	const auto hasNode = [&](CVariableBinding binding) { return std::ranges::find(binding, &node) != binding.end(); };
	return &node == This || hasNode(currentBinding()) || std::ranges::any_of(VariablesPool, hasNode);
}

void CRuleInterpreter::CProduction::AddToPool(CVariableBinding binding)
{
	Verify(!binding.empty(), "an empty binding");
	const auto saysAsMuch = [&](CVariableBinding known) {
		return CompareBindings(known, binding) == TBindingComparison::SecondAddsNothing;
	};
	// Poorer bindings that came earlier are left in the pool: taking them out would shift the
	// positions to which open alternatives return.
	if (std::ranges::none_of(VariablesPool, saysAsMuch))
		VariablesPool.push_back(binding);
}

bool CRuleInterpreter::CProduction::ResolvePool()
{
	ResolvedPool = CPoolResolver(VariablesPool, memory).Resolve();
	// Fails only if there are bindings but no complete one. With 1 as A and 2 as B in one, and 2
	// as C and 3 as D in the other, they clash over 2 and nothing binds all three. A rule that
	// binds nothing succeeds.
	return VariablesPool.empty() || !ResolvedPool.empty();
}
