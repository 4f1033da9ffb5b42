/*
 * Checks how PruneToBestTrees thins a list of hand-built trees. Each tree is a verb with
 * alternative subjects in one slot, and a test reads back the subjects left after pruning to a
 * limit. Roots over one core share that limit, while a root over another core is judged apart.
 */
#include "syntax/precise/BestTrees.h"

#include "syntax/precise/HandMadeTrees.h"

namespace {

class CBestTreesTest : public CHandMadeTreeTest {
protected:
	// "sleeps" with subjects of these qualities.
	CConstituent& clause(std::initializer_list<int> subjects)
	{
		std::vector<CConstituent*> cats;
		for (const int quality : subjects) {
			cats.push_back(&word("cat", quality));
			cats.back()->ProperQuality.Set(TProperComponent::GenericModel, CQuality(quality));
		}
		CConstituent& root = fill(phrase("sleeps", 2, 4), u"Subject", cats);
		// The first subject stands for the best one, so the list must not be empty and has to
		// begin with its highest quality.
		root.BestSubtreeQuality = CQuality(*subjects.begin());
		return root;
	}

	static std::vector<std::vector<int>> treeQualitiesOf(const CPreciseConstituents& roots)
	{
		std::vector<std::vector<int>> qualities;
		for (const CConstituent* const root : roots) {
			qualities.emplace_back();
			for (const CConstituent* const subject : fillers(*root))
				qualities.back().push_back(subject->BestSubtreeQuality.Units());
		}
		return qualities;
	}
};

TEST_F(CBestTreesTest, RootsWithOneCoreCompeteForTheBestQualities)
{
	read();
	const CPreciseConstituents originals = {&clause({-10, -10, -30, -50}), &clause({-40}), &clause({-20, -60})};
	const std::pair<int, std::vector<std::vector<int>>> cases[] = {
		{0, {{-10, -10}}},
		{1, {{-10, -10}}},
		{3, {{-10, -10, -30}, {-20}}},
		{4, {{-10, -10, -30}, {-40}, {-20}}},
		{100, {{-10, -10, -30, -50}, {-40}, {-20, -60}}},
	};
	// The expected rows fit a limit on distinct qualities: 3 admits -10, -20 and -30, which makes
	// four subjects because -10 occurs twice. A limit of 0 still leaves the best.
	for (const auto& [limit, expected] : cases) {
		CPreciseConstituents roots = originals;
		PruneToBestTrees(roots, limit);
		EXPECT_EQ(treeQualitiesOf(roots), expected) << limit;
		// The list copies only pointers, so the pruned root must have new children, or the next,
		// larger limit would find the originals already thinned.
		EXPECT_NE(&roots[0]->GetChild(0), &originals[0]->GetChild(0));
	}
}

TEST_F(CBestTreesTest, EachCoreKeepsItsOwnBest)
{
	read();
	CConstituent& other = word("old");
	// So poor a root would be lost at limit 1 if it competed with the clause.
	other.ProperQuality.Set(TProperComponent::GenericModel, other.BestSubtreeQuality = CQuality(-9000));
	CPreciseConstituents roots = {&other, &clause({-10, -20})};
	PruneToBestTrees(roots, 1);
	ASSERT_EQ(roots.size(), 2u);
	EXPECT_EQ(fillers(*roots[1]).size(), 1u);
}

} // namespace
