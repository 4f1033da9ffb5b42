/*
 * Checks how precise roots are handed out: best first from one graph, rebuilt into a final tree or
 * rejected, and grouped by a builder into graphs along a path of cores. The roots are either bare
 * nodes with a quality set by hand or small phrases with real children. A graph hands out the very
 * nodes it was given or their split parts, so the tests compare pointers.
 */
#include "HandMadeTrees.h"
#include "syntax/intermediate/IntermediateConstituentsGraph.h"
#include "syntax/precise/PreciseConstituentsGraphBuilder.h"

namespace {

class PreciseGraph : public CHandMadeTreeTest {
protected:
	CConstituent* root(int begin, int end, int quality)
	{
		CConstituent& made = phrase("cat", 2, 3);
		made.Begin = made.CoreBegin = static_cast<std::int16_t>(begin);
		made.End = made.CoreEnd = static_cast<std::int16_t>(end);
		made.BestSubtreeQuality = CQuality(quality);
		return &made;
	}
};

TEST_F(PreciseGraph, RootsComeBestFirstPastThoseThatPromiseTooMuch)
{
	read();
	const CPreciseConstituents roots = {root(0, 4, -1), root(0, 4, -5), root(0, 4, -5), root(0, 4, -9),
	                                    root(0, 4, -20)};
	roots[0]->NextSubtreeQuality = CQuality(-2); // but it has no second tree
	CConstituent *const rest = root(0, 4, -9), *const changed = root(0, 4, -12), *const last = root(0, 4, -30);
	// Presets the outcome of a split. Without a difference the best part repeats a tree already
	// drawn, so the whole promises only the quality of the next part; with one, the best part is
	// new and its quality is the promise.
	const auto willSplit = [&](CConstituent& whole, CConstituent* best, CConstituent* next, bool differ) {
		whole.NextSubtreeQuality = differ ? best->BestSubtreeQuality : next->BestSubtreeQuality;
		whole.BestVariant = best;
		whole.NextVariant = next;
		whole.VariantsDiffer = differ;
	};
	// roots[1] yields -5, then -9 through rest; rest yields -9, then splits into -12 and -30.
	willSplit(*roots[1], root(0, 4, -5), rest, false);
	willSplit(*rest, changed, last, true);

	CSyntacticPreciseConstituentsGraph graph(roots);
	CChildren order;
	for (CQuality bound = graph.GetBestQuality(); CConstituent* const next = graph.GetNextRoot();
	     bound = graph.GetBestQuality()) {
		// The bound was read before this root was drawn: after roots[0] it is -2, though the next
		// root has only -5.
		EXPECT_LE(next->BestSubtreeQuality, bound);
		order.push_back(next);
	}
	EXPECT_EQ(order, (CChildren{roots[0], roots[2], roots[1], roots[3], rest, changed, roots[4], last}));
	EXPECT_TRUE(graph.IsFinished());
	EXPECT_EQ(graph.GetBestQuality(), ImpossibleQuality);
}

TEST_F(PreciseGraph, TreeIsRebuiltWithWhatItsPlaceSaysAboutEachWord)
{
	read();
	CConstituent& cat = fill(fill(phrase("cat", 0, 3), u"Determiner", {&word("the")}), u"Attribute", {&word("old")});
	CConstituent& sleeps = fill(phrase("sleeps", 0, 4), u"Subject", {&cat});
	sleeps.UpdateStateRecursively();
	CSyntacticPreciseConstituentsGraph graph(CPreciseConstituents{&sleeps});
	const CConstituent* const tree = graph.GetNextTree();
	ASSERT_NE(tree, nullptr);
	const TGrammeme leftEdge = sentence->Dictionary().Header().LeftEdgeGrammeme;
	const CConstituent& subject = tree->GetChild(0);
	// "the" opens the phrase and keeps only the left-edge value, and "old" loses it. The hand-made
	// node still allows it, so the tree is a copy.
	EXPECT_FALSE(subject.GetChild(0).GrammarValue.HasOtherValuesInCategory(leftEdge));
	EXPECT_FALSE(subject.GetChild(1).GrammarValue.AllowsGrammeme(leftEdge));
	EXPECT_TRUE(cat.GetChild(1).GrammarValue.AllowsGrammeme(leftEdge));
	EXPECT_EQ(graph.GetNextTree(), nullptr);
}

TEST_F(PreciseGraph, WrongOrderIsRejectedAndServesAsEmergencyTree)
{
	read(u"old the cat.");
	CConstituent& cat = fill(fill(phrase("cat", 0, 3), u"Attribute", {&word("old")}), u"Determiner", {&word("the")});
	cat.UpdateStateRecursively();
	CSyntacticPreciseConstituentsGraph graph(CPreciseConstituents{&cat});
	EXPECT_EQ(graph.GetNextTree(), nullptr);
	// The rejected root is kept, and the emergency tree made from it still has both children.
	ASSERT_EQ(graph.RejectedRoots, CPreciseConstituents{&cat});
	EXPECT_EQ(graph.BuildEmergencyTree(cat)->ChildCount(), 2);
}

TEST_F(PreciseGraph, BuilderGivesAGraphForEachCoreOfAPath)
{
	read();
	const CIntermediateConstituentsGraph intermediate(sentence->InitialGraph());
	CPreciseConstituentsGraphBuilder builder(intermediate);
	EXPECT_FALSE(builder.Build());
	EXPECT_FALSE(builder.HasNextPath());

	const CPreciseConstituents roots = {root(0, 4, -10), root(0, 2, -50), root(2, 4, -4), root(0, 2, -3)};
	builder.BuildSegmentGraph(roots);
	CPreciseConstituentsGraphBuilder::CGraphs graphs;
	ASSERT_TRUE(builder.GetNextGraphs(graphs));
	ASSERT_EQ(graphs.size(), 2u);
	// The halves lose 3 and 4, together less than the 10 of the whole, so their path comes first;
	// the root with -50 stays in its graph.
	EXPECT_EQ(graphs[0]->OpenRoots, (CPreciseConstituents{roots[1], roots[3]}));
	EXPECT_EQ(graphs[1]->OpenRoots, CPreciseConstituents{roots[2]});
	EXPECT_FALSE(graphs[0]->IsPermissive());
	ASSERT_TRUE(builder.GetNextGraphs(graphs));
	ASSERT_EQ(graphs.size(), 1u);
	EXPECT_EQ(graphs[0]->OpenRoots, CPreciseConstituents{roots[0]});
	EXPECT_FALSE(builder.HasNextPath());
}

} // namespace
