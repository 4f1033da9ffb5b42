/*
 * Checks the first ordering of children, made before any order rule is applied.
 * SynthesizeInitialOrder sorts the children at every level of a subtree by the source text, and
 * EnforcePrecedencePairs corrects a row of child indices so that conjuncts and linked words come
 * in the right order. Both read their constraints from the tree, so conjunctions and shared links
 * have to be added before the call.
 */
#include "synthesis/word_order/SourceOrder.h"

#include "support/MeaningTree.h"

#include <gmock/gmock.h>

#include <random>

namespace {

using CSourceOrder = CMeaningTreeTest;

TEST_F(CSourceOrder, FollowsTheTextUnlessLinksForbidIt)
{
	struct CCase {
		const char* Tree;
		// Words that are missing here get no place in the text. They go behind the others in the
		// order of the tree, like x and y in the first case.
		std::vector<std::string_view> Text;
		std::vector<std::vector<std::string_view>> Conjuncts;
		std::vector<std::pair<std::string_view, std::string_view>> Shared; // proform, controller
		const char* Ordered;
	};
	// A controller pulls its whole branch ahead: where d controls b, c(d) overtakes a(b). In the
	// second case old2 opens the text, yet cat2 comes before cat, so the earliest word of a
	// subtree doesn't decide alone. In the last case the link means nothing to the verb's
	// children, but inside a it puts y before x.
	const CCase cases[] = {
		{"sleep(x, cat, cat2, y)", {"cat2", "sleep", "cat"}, {}, {}, "sleep(cat2, cat, x, y)"},
		// The whole subtree counts.
		{"sleep(cat(old, old2), cat2)", {"old2", "cat2", "cat", "old"}, {}, {}, "sleep(cat2, cat(old2, old))"},
		// A head moves to the place of its conjunct, which then follows it.
		{"sleep(a, b, c, d)", {"d", "a", "b", "c"}, {{"c", "d"}}, {}, "sleep(c, d, a, b)"},
		{"sleep(a, b, c, d)", {"d", "c", "b", "a"}, {{"a", "b", "c", "d"}}, {}, "sleep(a, b, c, d)"},
		{"sleep(a(b), c(d))", {"a", "b", "c", "d"}, {}, {{"b", "d"}}, "sleep(c(d), a(b))"},
		// What would contradict a conjunction doesn't count, nor do links inside one child.
		{"sleep(a(x), b, c(y))", {"a", "x", "b", "c", "y"}, {{"a", "b", "c"}}, {{"x", "y"}}, "sleep(a(x), b, c(y))"},
		{"sleep(a(x, y), b)", {"b", "x", "a", "y"}, {}, {{"x", "y"}}, "sleep(b, a(y, x))"}};
	for (const CCase& test : cases) {
		SCOPED_TRACE(test.Tree);
		CMeaningTree tree = make(test.Tree);
		int position = 0;
		for (const std::string_view word : test.Text) {
			tree[word].TextInfo = MakeObject<CConstituentTextInfo>();
			// Each word is two characters long with a gap of one, so they cover 0 to 2, 3 to 5, 6
			// to 8 and so on without touching.
			tree[word].TextInfo->Word.Begin = position;
			tree[word].TextInfo->Word.End = position + 2;
			position += 3;
		}
		for (const auto& conjuncts : test.Conjuncts)
			tree.Conjoin(conjuncts);
		for (const auto& [proform, controller] : test.Shared)
			tree.Share(proform, controller);
		SynthesizeInitialOrder(tree, *tree.Root);
		EXPECT_EQ(tree.Text(), test.Ordered);
	}
}

// Whatever the text and the links, no pair stays in the wrong order.
TEST_F(CSourceOrder, SettlesAnyLinks)
{
	// A fixed seed, so that a failure can be repeated.
	std::mt19937 random(1);
	const std::vector<std::string_view> names = {"a", "b", "c", "d", "e", "f"};
	for (int round = 0; round < 2000; ++round) {
		CMeaningTree tree = make("sleep(a, b, c, d, e, f)");
		std::vector<std::string_view> row = names;
		std::ranges::shuffle(row, random);
		tree.Conjoin({row.begin(), row.begin() + 3});
		// These links may run in circles or go against the conjunction, which is the point. A word
		// can't control itself, so equal numbers are skipped and a round may have fewer than three
		// links.
		for (int i = 0; i < 3; ++i) {
			const auto [proform, controller] = std::pair(random() % 6, random() % 6);
			if (proform != controller)
				tree.Share(names[proform], names[controller]);
		}
		// Holds indices of children, not names: 0 is a and 5 is f.
		CArray<int> order = {0, 1, 2, 3, 4, 5};
		std::ranges::shuffle(order, random);
		EnforcePrecedencePairs(order, tree, *tree.Root);
		const auto placeOf = [&](std::string_view name) {
			return std::ranges::find(order, tree[name].GetIndexInParent()) - order.begin();
		};
		// Only the conjuncts are compared, since the random links may contradict them or each
		// other and can't all be kept.
		EXPECT_LT(placeOf(row[0]), placeOf(row[1]));
		EXPECT_LT(placeOf(row[1]), placeOf(row[2]));
	}
}

} // namespace
