/*
 * Tests how links between pairs are joined into chains: conjuncts in a row, copies of a shared
 * dependent, and bare numbers in a CConjunctRow. The order in which links are given must not
 * change the chain. A branch is refused when it is joined, a circle only when the chain is
 * collected.
 */
#include "synthesis/coordination/ConjunctionChains.h"

#include "support/RuleCases.h"

// Texts of a structure's chains, each once, in the order in which their nodes stand in the tree.
class ConjunctionChains : public CMeaningTreeTest {
protected:
	std::string conjunctionsOf(const std::string& notation)
	{
		const CRuleTree tree(dictionary(), notation);
		const CConjunctionChains chains(tree);
		std::string text;
		// Every word of a chain finds the same chain, so without this set a chain of three would
		// be printed three times.
		std::set<const void*> seen;
		tree.Root->ForEachInSubtree([&](const CConstituent& node) {
			const CConjunctionChains::CChain* const chain = chains.Find(node);
			if (chain == nullptr || !seen.insert(chain).second)
				return;
			EXPECT_FALSE(chains.IsConjunct(*chain->front()));
			text += (text.empty() ? "" : "; ") + tree.NamesOf(*chain);
		});
		return text;
	}
};

TEST_F(ConjunctionChains, LinksJoinInAnyOrder)
{
	const std::string nodes = "sleep(Agent:cat, Agent:cat2, Agent:cat3, Agent:cat4) | ";
	EXPECT_EQ(conjunctionsOf(nodes + "cat+cat2; cat2+cat3"), "cat cat2 cat3");
	EXPECT_EQ(conjunctionsOf(nodes + "cat2+cat3; cat+cat2"), "cat cat2 cat3");
	// The last link joins two chains that are already complete.
	EXPECT_EQ(conjunctionsOf(nodes + "cat+cat2; cat3+cat4; cat2+cat3"), "cat cat2 cat3 cat4");
	EXPECT_EQ(conjunctionsOf(nodes + "cat+cat2; cat3+cat4"), "cat cat2; cat3 cat4");
	// Without a rule they must stand in one slot.
	EXPECT_EQ(conjunctionsOf("sleep(Agent/Subject:cat, Agent:cat2, Agent:cat3) | cat+cat2; cat2+cat3"), "cat2 cat3");
}

TEST_F(ConjunctionChains, SharedDependentsAreFoundByEachCopy)
{
	const CRuleTree tree(dictionary(), "sleep(cat(old, old4), cat2(old2), cat3(old3)) | old3=>old2; old2=>old; "
	                                   "old2=>old4 improper");
	const CCommonChildChains chains(tree);
	const CCommonChildLinkGroup* const chain = chains.Find(tree["old"]);
	// old3 reaches old only through old2, and yet all four are in one group, with old as its first
	// controller.
	ASSERT_NE(chain, nullptr);
	EXPECT_EQ(chain->ChainLinks.front().Controller, &tree["old"]);
	for (const std::string_view copy : {"old2", "old3", "old4"})
		EXPECT_EQ(chains.Find(tree[copy]), chain);
	EXPECT_EQ(chains.Find(tree["cat"]), nullptr);
}

TEST_F(ConjunctionChains, RowsRefuseBranchesAndCircles)
{
	CConjunctRow row(4);
	// The arguments are a conjunct, the one after it and the number of their link. The third call
	// fails because 3 already follows 0.
	EXPECT_TRUE(row.Join(2, 0, 7));
	EXPECT_TRUE(row.Join(0, 3, 5));
	EXPECT_FALSE(row.Join(0, 1, 6));
	CConjunctRow::CChain chain;
	ASSERT_TRUE(row.CollectChain(2, chain));
	EXPECT_EQ(chain.Conjuncts, (CArray<int>{2, 0, 3}));
	EXPECT_EQ(chain.Links, (CArray<int>{7, 5}));
	// Join takes this although 0 already follows 2, since 3 had no successor. The row now runs 2,
	// 0, 3, 0 and never ends, which CollectChain notices.
	EXPECT_TRUE(row.Join(3, 0, 8));
	EXPECT_FALSE(row.CollectChain(2, chain));
}
