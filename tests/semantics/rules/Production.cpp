/*
 * Tests how one production collects, combines and hands out the nodes bound to its rule variables.
 * Condition calls nest: a call binds a node, records whether the test held, and its closing
 * decides which bindings stay in VariablesPool. ResolvePool then merges the bindings that go
 * together into ResolvedPool, from which action calls read. On random pools its answer is compared
 * with that of a slow reference merge, and the last test bounds the size and memory of the result.
 */
#include "support/RuleCases.h"

#include <random>

class RuleVariables : public CRuleTest {
protected:
	using CProduction = CRuleInterpreter::CProduction;
	using TBinding = std::vector<CConstituent*>;

	CMeaningTree tree = make("top(a, b, c, d)");
	CFastStackManager<64> memory;
	// Must stay behind tree and memory: members are built in this order, and the production is
	// constructed from both.
	CProduction production{*tree.Root, memory};

	// As a condition that tries nodes for a variable does.
	bool tryNodes(int variable, std::string_view names, const std::function<bool(char)>& test)
	{
		CRuleInterpreter::CRuleCall call = production.OpenConditionCall();
		bool holds = false;
		for (const char name : names) {
			production.BindVariable(variable, tree[{&name, 1}]);
			const bool result = test(name);
			// Failures are recorded too, and the loop goes on after a success, so that several
			// nodes can end up bound to one variable.
			production.RecordResult(result);
			holds |= result;
		}
		return production.CloseRuleCall(holds);
	}
	static bool any(char) { return true; }

	std::string textOf(const CBindingPool& pool) const
	{
		std::string text;
		// Index 0 is skipped, so the text starts with the node of variable 1.
		for (const CVariableBinding binding : pool)
			text += (text.empty() ? "" : "; ") + tree.NamesOf(binding.subspan(1));
		return text;
	}

	// The plain way, over all subsets: what ResolvePool must answer, and in this order.
	static std::vector<TBinding> mergeAllSubsets(const CBindingPool& pool)
	{
		std::vector<TBinding> all;
		std::set<std::size_t> variables;
		for (const CVariableBinding binding : pool) {
			all.emplace_back(binding.begin(), binding.end());
			for (std::size_t v = 0; v < binding.size(); ++v) {
				if (binding[v] != nullptr)
					variables.insert(v);
			}
		}
		// Each round covers just the bindings that the round before has added. With three parts
		// that give two merged ones, begin and end go from 0 and 3 to 3 and 5; a round that adds
		// nothing makes them equal and ends the loop.
		for (std::size_t begin = 0, end = all.size(); begin < end; begin = std::exchange(end, all.size())) {
			for (std::size_t k = 0; std::cmp_less(k, pool.size()); ++k) {
				// In the first round k + 1 keeps a pair from being tried twice; later begin is
				// already past all the parts.
				for (std::size_t d = std::max(begin, k + 1); d < end; ++d) {
					if (CompareBindings(all[k], all[d]) != TBindingComparison::BothAdd)
						continue;
					TBinding merged = all[k];
					merged.resize(std::max(merged.size(), all[d].size()));
					for (std::size_t v = 0; v < all[d].size(); ++v)
						merged[v] = merged[v] != nullptr ? merged[v] : all[d][v];
					// The same union can be reached by several routes, such as ab + c and ac + b,
					// but may be listed once.
					if (std::ranges::count(all, merged) == 0)
						all.push_back(merged);
				}
			}
		}
		// Bindings that lack a variable used anywhere in the pool are dropped. With variables 1
		// and 2 in use, {null, a} has one node and goes.
		std::erase_if(all,
		              [&](const TBinding& b) { return b.size() - std::ranges::count(b, nullptr) < variables.size(); });
		return all;
	}
};

TEST_F(RuleVariables, OnlyBranchesThatHoldLeaveBindings)
{
	{
		CRuleInterpreter::CRuleCall all = production.OpenConditionCall();
		// The inner call sees the outer variable, and its bindings stand for both.
		EXPECT_TRUE(tryNodes(1, "abc", [&](char outer) {
			EXPECT_EQ(tree.NamesOf(production.GetVariableValues(1)), std::string(1, outer));
			return tryNodes(2, "d", any) && outer != 'b';
		}));
		EXPECT_EQ(textOf(production.VariablesPool), "a d; c d");
		EXPECT_EQ(tree.NamesOf(production.GetVariableValues(2)), "d");
		EXPECT_TRUE(production.IsBoundConstituent(tree["top"]));
		EXPECT_TRUE(production.IsBoundConstituent(tree["c"]));
		EXPECT_FALSE(production.IsBoundConstituent(tree["b"]));

		EXPECT_TRUE(tryNodes(1, "a", any)); // says nothing new
		{
			CRuleInterpreter::CRuleCall failing = production.OpenConditionCall();
			tryNodes(3, "b", any);
			// Two bindings from before and one for variable 3. Closing with false takes the third
			// away again, as the resolved text below shows.
			EXPECT_EQ(production.VariablesPool.size(), 3);
			production.CloseRuleCall(false);
		}
		production.CloseRuleCall(true);
	}
	ASSERT_TRUE(production.ResolvePool());
	EXPECT_EQ(textOf(production.ResolvedPool), "a d; c d");
}

TEST_F(RuleVariables, ActionsSeeTheNodesThatGoWithTheirOwn)
{
	const TBinding first{nullptr, &tree["a"], &tree["b"]}, second{nullptr, &tree["c"], &tree["d"]};
	production.AddToPool(first);
	production.AddToPool(second);
	production.ResolvePool();
	CRuleInterpreter::CRuleCall action = production.OpenActionCall();
	EXPECT_EQ(tree.NamesOf(production.GetResolvedVariableValues(2)), "b d");
	production.BindVariable(1, tree["a"]);
	// Once variable 1 is a, the second binding contradicts it, and its d is no longer offered for
	// variable 2.
	EXPECT_EQ(tree.NamesOf(production.GetResolvedVariableValues(2)), "b");
	production.BindVariable(1, tree["c"]);
	EXPECT_EQ(tree.NamesOf(production.GetResolvedVariableValues(2)), "d");
	EXPECT_EQ(tree.NamesOf(production.GetResolvedVariableValues(ThisRuleVariable)), "top");
	EXPECT_TRUE(production.GetResolvedVariableValues(3).empty());
}

TEST_F(RuleVariables, RefusesImpossibleBindings)
{
	// This is why the other tests open an enclosing call before they use tryNodes.
	EXPECT_THROW(tryNodes(1, "ab", any), CInternalException); // as the outermost call
	CRuleInterpreter::CRuleCall all = production.OpenConditionCall();
	for (const int variable : {ThisRuleVariable, CurrentRuleVariable, NoRuleVariable, MaxRuleVariable + 1})
		EXPECT_THROW(tryNodes(variable, "a", any), CInternalException) << variable;
	EXPECT_THROW(tryNodes(1, "a", [&](char) { return tryNodes(1, "b", any); }), CInternalException);
	EXPECT_TRUE(tryNodes(1, "b", any)); // the errors have closed their calls
}

TEST_F(RuleVariables, ResolvesAsMergingAllSubsetsWould)
{
	// The fixed seed makes a failing round repeatable.
	std::mt19937 random(1);
	int contradictions = 0;
	for (int round = 0; round < 1500; ++round) {
		CProduction tried(*tree.Root, memory);
		std::vector<TBinding> parts(1 + random() % 7);
		for (TBinding& part : parts) {
			for (int i = 1 + random() % 3; i > 0; --i) {
				const std::size_t variable = random() % 5;
				part.resize(std::max(part.size(), variable + 1));
				// With two nodes to choose from, parts often contradict each other, which the
				// count below relies on.
				part[variable] = &tree.Root->GetChild(random() % 2);
			}
			tried.AddToPool(part);
		}
		const std::vector<TBinding> expected = mergeAllSubsets(tried.VariablesPool);
		contradictions += expected.empty();
		ASSERT_EQ(tried.ResolvePool(), !expected.empty()) << round;
		ASSERT_TRUE(std::ranges::equal(tried.ResolvedPool, expected, std::ranges::equal)) << round;
	}
	EXPECT_GT(contradictions, 0);
}

TEST_F(RuleVariables, VariablesThatWereBoundApartDoNotExplode)
{
	CRuleInterpreter::CRuleCall all = production.OpenConditionCall();
	// Variables 20 and 40 get two nodes and the other 38 get one, so 2 * 2 = 4 complete bindings
	// are left.
	for (int variable = 1; variable <= 40; ++variable)
		tryNodes(variable, variable % 20 == 0 ? "ab" : "c", any);
	ASSERT_TRUE(production.ResolvePool());
	EXPECT_EQ(production.ResolvedPool.size(), 4);
	EXPECT_LT(memory.AllocatedSize(), 40'000u);
}
