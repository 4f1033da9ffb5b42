/*
 * Checks how the nodes of a small fixed tree are split by meaning, what links between nodes do to
 * the outcome, and how classes are chosen for the chains left open. A test gives each node a set
 * of letters, the splitter turns the structure into a graph of fragments, and the fixture writes
 * the combinations that the graph allows as strings. Chains that splitting can't settle stay open;
 * later tests merge their fragments, list their class choices by quality and narrow these for one
 * tree. A splitter has to be prepared, just once, before it splits.
 */
#include "semantics/analysis/SemanticGraphSplitter.h"

#include "ToneTrees.h"
#include "semantics/analysis/ChainFragments.h"
#include "semantics/analysis/FinalStructureSteps.h"
#include "semantics/analysis/SemanticGraphGenerator.h"
#include "semantics/structure/Constituent.h"
#include "syntax/trees/SyntacticStructure.h"

namespace {

// The tree is 0(1(2(3)) 4(5)), and a meaning is one of the letters c, x and y.
class SemanticGraphSplitter : public CToneTreeTest {
protected:
	using CLinks = std::vector<std::pair<int, int>>; // controller, proform
	using CReadings = std::set<std::string>;

	std::vector<CConstituent*> nodes;

	SemanticGraphSplitter()
	{
		otherMeaningsOfCat = {u"x", u"y"};
		start(
			{.ControlOfClause = {{.Path = u"Subject", .ProformType = CBaseNonTreeLink::TControllerKind::Constituent}}});
	}

	static char letterOf(const CSemanticClass& meaning)
	{
		return static_cast<char>(GetDebugInfoOf(&meaning).Name()[0]);
	}

	// Entry i holds the letters that node i keeps: "xy" takes c away from it. The list of nodes is
	// filled anew, so helpers that take node numbers work on the structure built last.
	CSyntacticStructure& build(const std::array<std::string, 6>& meanings, const CLinks& links = {})
	{
		nodes.clear();
		for (const std::string& letters : meanings) {
			CConstituent& made = *nodes.emplace_back(&node());
			for (int index = 0; index < 3; ++index) {
				if (letters.find(letterOf(made.GetGenericModel().GetClass(index))) == letters.npos)
					made.LexicalClasses.Remove(index);
			}
		}
		// A call of hang gives back the node just hung, so each outer call goes one level deeper:
		// 1 below 0, 2 below 1, 3 below 2.
		hang(hang(hang(*nodes[0], u"Subject", *nodes[1]), u"Attribute", *nodes[2]), u"Attribute", *nodes[3]);
		hang(hang(*nodes[0], u"Object", *nodes[4]), u"Attribute", *nodes[5]);

		CSyntacticStructure& structure = *new CSyntacticStructure(*nodes[0]);
		for (const auto& [controller, proform] : links)
			addLink(structure, controller, proform, *new CAnaphoricEntityModel(sentence->Dictionary(), 1));
		return structure;
	}
	void addLink(CSyntacticStructure& structure, int controller, int proform, const CNonTreeLinkModel& model)
	{
		CPreciseNonTreeLink& link = *structure.NonTreeLinks.emplace_back(new CPreciseNonTreeLink);
		link.Controller = nodes[controller];
		link.Proform = nodes[proform];
		link.Model = &model;
	}

	// A letter for each node of each tree; "*" for a node with several classes.
	static CReadings readingsOf(const CConstituent& root)
	{
		// Letters come depth first, which is the order of the node numbers: "cxccyc" has x for
		// node 1 and y for node 4. Each slot multiplies the strings so far by those of its
		// fillers, so two fillers in each of two slots give four strings, and a slot without
		// fillers would leave none.
		CReadings readings = {{root.LexicalClasses.Count() > 1 ? '*' : letterOf(root.GetFirstLexicalClass())}};
		for (const CPreciseChildSlot& slot : root.Children) {
			CReadings longer;
			for (const CPreciseFillerLink& link : slot.Fillers()) {
				for (const std::string& ofChild : readingsOf(*link.Child)) {
					for (const std::string& start : readings)
						longer.insert(start + ofChild);
				}
			}
			readings = longer;
		}
		return readings;
	}
	static std::string readingsOf(const CSemanticGraphSplitter& splitter)
	{
		CReadings all;
		for (const CConstituent* const root : splitter.ResultRoots)
			all.merge(readingsOf(*root));
		std::string text;
		for (const std::string& reading : all)
			text += (text.empty() ? "" : " ") + reading;
		return text + (splitter.Chains.empty() ? "" : ", open");
	}
	static bool run(CSemanticGraphSplitter& splitter, const CSyntacticStructure& structure)
	{
		if (!splitter.Prepare())
			return false;
		// The roots are stored before the cache is pruned, and readingsOf takes them from there.
		splitter.ResultRoots = splitter.Split(*structure.Root);
		splitter.PruneCache();
		return true;
	}
	static std::string split(const CSyntacticStructure& structure, TCheckMode mode = TCheckMode::Strict)
	{
		CSemanticGraphSplitter splitter(structure, mode);
		const std::string readings = run(splitter, structure) ? readingsOf(splitter) : "refused";
		splitter.Clear();
		return readings;
	}
};

TEST_F(SemanticGraphSplitter, KeepsLinkedWordsToOneClass)
{
	// Linked nodes keep the classes that they share. For "cxy" and "xy" on nodes 3 and 5 these are
	// x and y: node 3 loses c, but the two are not yet kept in step, so 2 x 2 = 4 readings remain
	// and the chain is open. For "cx" and "xy" only x is left, which settles the chain. For "x"
	// and "y" nothing is left, and Prepare refuses.
	const struct {
		std::array<std::string, 6> Meanings;
		CLinks Links;
		std::string Readings;
	} cases[] = {
		{{"c", "xy", "c", "c", "xy", "c"}, {}, "cxccxc cxccyc cyccxc cyccyc"},
		// Siblings, and a word with its grandchild, are kept in step.
		{{"c", "xy", "c", "c", "cxy", "c"}, {{1, 4}}, "cxccxc cyccyc"},
		{{"c", "xy", "c", "xy", "c", "c"}, {{1, 3}}, "cxcxcc cycycc"},
		{{"c", "xy", "c", "xy", "xy", "c"}, {{1, 3}, {4, 1}}, "cxcxxc cycyyc"},
		// Others get the only class that they have in common, or are left with those that they have.
		{{"c", "c", "c", "cx", "c", "xy"}, {{3, 5}}, "cccxcx"},
		{{"c", "c", "c", "cx", "c", "xy"}, {{3, 5}, {5, 3}}, "cccxcx"},
		{{"c", "c", "cxy", "xy", "c", "cy"}, {{3, 5}, {2, 3}}, "ccyycy"},
		{{"c", "c", "c", "cxy", "c", "xy"}, {{3, 5}}, "cccxcx cccxcy cccycx cccycy, open"},
		{{"c", "xy", "c", "c", "xy", "xy"},
	     {{1, 4}, {1, 5}},
	     "cxccxx cxccxy cxccyx cxccyy cyccxx cyccxy cyccyx cyccyy, open"},
		{{"c", "x", "c", "c", "y", "c"}, {{1, 4}}, "refused"},
	};
	for (const auto& [meanings, links, readings] : cases)
		EXPECT_EQ(split(build(meanings, links)), readings);
}

TEST_F(SemanticGraphSplitter, PassesOverConflictsInEmergenciesAndImproperLinks)
{
	// Nodes 1 and 4 share no class, which a strict split refuses for a proper link. In both checks
	// here node 4 keeps c and y as if it were not linked.
	CSyntacticStructure& structure = build({"c", "x", "c", "c", "cy", "c"}, {{1, 4}});
	EXPECT_EQ(split(structure, TCheckMode::Tolerant), "cxcccc cxccyc");
	structure.NonTreeLinks[0]->IsImproperLink = true;
	EXPECT_EQ(split(structure), "cxcccc cxccyc");
}

TEST_F(SemanticGraphSplitter, TakesTheClassOfAnEarlierSentence)
{
	// The controller lies outside the tree and brings a single class, found by its letter in the
	// family of the proform. The body reads nodes[5] only after the argument has been built.
	const auto referToX = [&](CSyntacticStructure& structure) -> CSyntacticStructure& {
		const auto& classes = nodes[5]->GetGenericModel().Family->Classes;
		CPreciseExternalNonTreeLink& link =
			*structure.ExternalNonTreeLinks.emplace_back(new CPreciseExternalNonTreeLink);
		link.Proform = nodes[5];
		link.Controller = ::CConstituent::ConstructWithClass(
			*std::ranges::find(classes, 'x', [](const CSemanticClass* one) { return letterOf(*one); }));
		return structure;
	};
	EXPECT_EQ(split(referToX(build({"c", "c", "c", "c", "c", "xy"}))), "cccccx");
	// The link inside the tree hands x on from node 5 to node 3.
	EXPECT_EQ(split(referToX(build({"c", "c", "c", "xy", "c", "xy"}, {{5, 3}}))), "cccxcx");
	const CSyntacticStructure& unfit = referToX(build({"c", "c", "c", "c", "c", "cy"}));
	EXPECT_EQ(split(unfit), "refused");
	EXPECT_EQ(split(unfit, TCheckMode::Tolerant), "cccccc cccccy");
}

TEST_F(SemanticGraphSplitter, LeavesTheClassOfAControllerOpen)
{
	// A control rule doesn't hold the proform to the class of its controller: node 5 has only c,
	// yet node 1 keeps x and y. The chain has the controller as its member and lists the proform
	// apart.
	CSyntacticStructure& structure = build({"c", "xy", "c", "c", "c", "c"});
	const CSurfaceSlotInstance& clause = slot(*nodes[0], u"Clause");
	addLink(structure, 1, 5,
	        *new CSlotControlModel(CNonTreeLinkModel::TOrigin::Analysis, 1, &clause,
	                               *(*clause.GetSlot().GetControlRule())[0]));
	CSemanticGraphSplitter splitter(structure, TCheckMode::Strict);
	ASSERT_TRUE(run(splitter, structure));
	ASSERT_EQ(readingsOf(splitter), "cxcccc cycccc, open");
	EXPECT_TRUE(std::ranges::equal(splitter.Chains[0].Members, std::array{nodes[1]}));
	EXPECT_TRUE(std::ranges::equal(splitter.Chains[0].ControlledProforms, std::array{nodes[5]}));
	// The fragments of a node are made once, so a second Split gives the same object.
	EXPECT_EQ(&splitter.Split(*nodes[1]), &splitter.Split(*nodes[1]));
	EXPECT_ANY_THROW(splitter.Prepare());
}

TEST_F(SemanticGraphSplitter, MergesTheFragmentsOfAnOpenChain)
{
	const CSyntacticStructure& structure = build({"c", "c", "xy", "cx", "c", "xy"}, {{2, 5}});
	CSemanticGraphSplitter splitter(structure, TCheckMode::Strict);
	ASSERT_TRUE(run(splitter, structure));
	const CConstituent& root = *splitter.ResultRoots.at(0);
	const CQuality before = root.BestSubtreeQuality;

	// Nodes 2, 3 and 5 have two classes each, which makes eight readings. Merging joins the
	// fragments of the members 2 and 5 into nodes with both classes, shown as "*", and leaves node
	// 3 its choice, so two readings remain.
	MergeChainFragments(splitter, *structure.Root, splitter.Chains);
	EXPECT_EQ(readingsOf(splitter), "cc*cc* cc*xc*, open");
	EXPECT_EQ(root.BestSubtreeQuality, before);
	// One filler is left for node 2, and the links to it and below it have no semantic slot. The
	// link from the root leads to a node outside the chain and keeps its slot.
	const CPreciseChildSlot& ofMember = root.GetChild(0).Children[0];
	EXPECT_EQ(ofMember.Head().Next, nullptr);
	EXPECT_EQ(ofMember.Head().SemanticSlot, nullptr);
	EXPECT_EQ(ofMember.Child().Children[0].Head().SemanticSlot, nullptr);
	EXPECT_NE(root.Children[0].Head().SemanticSlot, nullptr);
}

TEST_F(SemanticGraphSplitter, EachOpenChainGetsOneClassInEveryTree)
{
	// A multiset would show a tree given twice. In the second row node 3 is outside the chain and
	// doubles its two classes to four trees; in the last row two chains choose independently,
	// again 2 x 2.
	const struct {
		std::array<std::string, 6> Meanings;
		CLinks Links;
		std::multiset<std::string> Readings;
	} cases[] = {
		{{"c", "c", "c", "cxy", "c", "xy"}, {{3, 5}}, {"cccxcx", "cccycy"}},
		{{"c", "c", "xy", "cx", "c", "xy"}, {{2, 5}}, {"ccxccx", "ccxxcx", "ccyccy", "ccyxcy"}},
		{{"c", "xy", "c", "c", "xy", "xy"}, {{1, 4}, {1, 5}}, {"cxccxx", "cyccyy"}},
		{{"c", "c", "cx", "xy", "cx", "xy"}, {{2, 4}, {3, 5}}, {"cccxcx", "cccycy", "ccxxxx", "ccxyxy"}},
	};
	for (const auto& [meanings, links, expected] : cases) {
		CSemanticGraphGenerator generator(std::array{&build(meanings, links)}, TCheckMode::Strict);
		ASSERT_TRUE(generator.Build());
		std::multiset<std::string> readings;
		while (const CSemanticTree tree = generator.GetNextTree()) {
			EXPECT_TRUE(tree.Root->IsSuccessfullyChecked);
			readings.merge(readingsOf(*tree.Root));
		}
		generator.Clear();
		EXPECT_EQ(readings, expected);
	}
}

TEST_F(SemanticGraphSplitter, AChainIsRatedByAllItsMembers)
{
	const CSyntacticStructure& structure = build({"c", "c", "c", "xy", "c", "xy"}, {{3, 5}});
	CSemanticGraphSplitter splitter(structure, TCheckMode::Strict);
	ASSERT_TRUE(run(splitter, structure));
	const auto fragment = [&](int node, char letter) -> CConstituent& {
		return **std::ranges::find(splitter.GetFragments(*nodes[node]), letter,
		                           [](const CConstituent* one) { return letterOf(one->GetFirstLexicalClass()); });
	};
	// Taken before the bonuses are added. The +100 for x lies on node 3 and the +300 for y on node
	// 5, so y can come first with plain + 300 only if the proform counts as well as the
	// controller.
	const CQuality plain = splitter.ResultRoots.at(0)->BestSubtreeQuality;
	fragment(3, 'x').ProperQuality.Add(TProperComponent::Ellipsis, CQuality(100));
	fragment(5, 'y').ProperQuality.Add(TProperComponent::Ellipsis, CQuality(300));

	CControlChainsGenerator generator;
	ASSERT_TRUE(generator.BuildVariants(*structure.Root, splitter.ResultRoots, splitter.Chains));
	CArray<const CSemanticClass*> classes;
	for (const auto& [letter, bonus] : {std::pair('y', 300), std::pair('x', 100)}) {
		EXPECT_EQ(generator.NextSetQuality(), plain + CQuality(bonus));
		ASSERT_TRUE(generator.GetNextChainSet(classes));
		EXPECT_EQ(letterOf(*classes.at(0)), letter);
	}
	EXPECT_FALSE(generator.GetNextChainSet(classes));

	// Now both fragments of node 3 mean y and both of node 5 mean x, so chain 0 has no class in
	// common.
	fragment(3, 'x').LexicalClasses = fragment(3, 'y').LexicalClasses;
	fragment(5, 'y').LexicalClasses = fragment(5, 'x').LexicalClasses;
	CControlChainsGenerator hopeless;
	EXPECT_FALSE(hopeless.BuildVariants(*structure.Root, splitter.ResultRoots, splitter.Chains));
	EXPECT_EQ(hopeless.FailingChain, 0);
}

TEST_F(SemanticGraphSplitter, ATreeKeepsTheClassesThatItsNeighboursHaveMet)
{
	// Node 2 lies above one member, or below it.
	for (const int member : {3, 1}) {
		std::array<std::string, 6> meanings = {"c", "c", "xy", "c", "c", "xy"};
		meanings[member] = "xy";
		const CSyntacticStructure& structure = build(meanings, {{member, 5}});
		CSemanticGraphSplitter splitter(structure, TCheckMode::Strict);
		ASSERT_TRUE(run(splitter, structure));
		// Ties node 2 to the member by keeping only children of the same class as the fragment
		// above them. For member 3 the upper node is 2; for member 1 it is the member itself, with
		// node 2 below.
		for (CConstituent* const upper : splitter.GetFragments(*nodes[std::min(member, 2)])) {
			upper->FilterSlotFillers(
				0, [&](const CPreciseFillerLink& link) { return link.Child->LexicalClasses == upper->LexicalClasses; });
		}
		CControlChainsGenerator ofGraph;
		ASSERT_TRUE(ofGraph.BuildVariants(*structure.Root, splitter.ResultRoots, splitter.Chains));
		ASSERT_EQ(ofGraph.Variants.at(0).size(), 2u);

		CConstituent& tree = *splitter.ResultRoots.at(0)->CloneSubtree();
		CConstituent& neighbour = tree.GetChild(0).GetChild(0);
		CControlChainsGenerator ofTree;
		ASSERT_TRUE(ofTree.RestrictToTree(ofGraph, splitter.Chains, tree));
		ASSERT_EQ(ofTree.Variants.at(0).size(), 1u);
		// Node 2 is not in the chain, but the class it has in this tree allows only one of the two
		// variants for the member next to it.
		EXPECT_EQ(ofTree.Variants[0][0].Class, &neighbour.GetFirstLexicalClass());
		// The root has c, which no fragment of node 2 has, so neither variant fits the tree any
		// more.
		neighbour.LexicalClasses = tree.LexicalClasses;
		EXPECT_FALSE(CControlChainsGenerator().RestrictToTree(ofGraph, splitter.Chains, tree));
	}
}

TEST_F(SemanticGraphSplitter, ProformsOfASharedChildTakeItsPosition)
{
	CSyntacticStructure& structure = build({"c", "c", "c", "c", "c", "c"});
	const CCommonChildModel shared(CNonTreeLinkModel::TOrigin::Analysis,
	                               *ResolveObjectId<CConjunctionCommonSlotRule>(&sentence->Dictionary().Header(),
	                                                                            tones.Image.GetId(sharedSubject)),
	                               1, 2, 0);
	// The links are added against their direction, 3 to 5 before 1 to 3. Node 5 still gets the
	// value of node 1, by way of node 3, whose own value is replaced.
	addLink(structure, 3, 5, shared);
	addLink(structure, 1, 3, shared);
	const CMainHeader& header = sentence->Dictionary().Header();
	ASSERT_TRUE(nodes[1]->GrammarValue.SelectGrammeme(header.LeftChildGrammeme));
	ASSERT_TRUE(nodes[3]->GrammarValue.SelectGrammeme(header.RightChildGrammeme));

	PropagateCommonChildCategory(structure);
	for (const int proform : {3, 5})
		EXPECT_EQ(nodes[proform]->GrammarValue, nodes[1]->GrammarValue);
	// This closes the circle 1, 3, 5, 1, where no node is left that is not itself a proform and
	// could supply the value.
	addLink(structure, 5, 1, shared);
	EXPECT_ANY_THROW(PropagateCommonChildCategory(structure));
}

} // namespace
