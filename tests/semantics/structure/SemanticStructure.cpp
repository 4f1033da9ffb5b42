/*
 * Checks CSemanticStructure, a tree with links between its nodes: non-tree links, common children,
 * conjunctions and links to nodes outside. The tests build a tree from text, add links by node
 * name and then validate them, follow their chains, copy the whole structure or write it to a log.
 * Subtrees can also be detached: they move under a separate root and are recorded by the ID of
 * their former parent. Much of the checking concerns what happens to links whose ends are no
 * longer in the main tree.
 */
#include "dictionary/words/SemanticClass.h"
#include "semantics/structure/SemanticStructureLog.h"
#include "support/CountingManager.h"
#include "support/LogText.h"
#include "support/MeaningTree.h"

#include <gmock/gmock.h>

namespace {

class CSemanticStructureTest : public CMeaningTreeTest {
protected:
	// Moves a node with its subtree out of the main tree and returns it, still reachable by name.
	static CConstituent& detach(CMeaningTree& tree, std::string_view name)
	{
		CConstituent& node = tree[name];
		if (tree.DetachedSubtreesRoot == nullptr)
			tree.DetachedSubtreesRoot = CConstituent::ConstructWithClass(nullptr);
		// Must come before the move, which changes node.Parent and would lose the former parent's
		// ID.
		tree.DetachedSubtrees.Add(node.Parent->ID, &node);
		tree.DetachedSubtreesRoot->MoveChildHere(node);
		return node;
	}
};

TEST_F(CSemanticStructureTest, LinksAreValidOrNot)
{
	using CTree = CMeaningTree;
	// Link and Share take the dependent node first and its source second. Two sources are wrong
	// when they end in different nodes, as with a->b and a=>c. They are accepted when the paths
	// meet, as a->b->d->e and a=>c->e do, or when one link doesn't replicate the class.
	const struct {
		const char* Name;
		bool IsValid;
		void (*Prepare)(CTree&);
	} cases[] = {
		{"all kinds", true,
	     [](CTree& t) {
			 // A link of each internal kind together, with a serving as the dependent of one and
			 // the source of another.
			 t.Link("a", "b"), t.Share("c", "a"), t.Conjoin({"a", "b", "c"});
		 }},
		{"a link to itself", false, [](CTree& t) { t.Link("a", "a").IsClassReplicating = false; }},
		{"an end outside", false, [](CTree& t) { t.Link("a", "e"), detach(t, "d"); }},
		{"an end that its parent doesn't know", false,
	     [](CTree& t) { t.Link("a", "e"), detach(t, "d").Parent = t.Root, t.DetachedSubtreesRoot->Children.clear(); }},
		{"a cycle", false, [](CTree& t) { t.Link("d", "a"), t.Link("a", "b"), t.Share("b", "c"), t.Link("c", "a"); }},
		{"an improper cycle", true, [](CTree& t) { t.Link("a", "b"), t.Link("b", "a").IsImproperLink = true; }},
		{"common children alone", true, [](CTree& t) { t.Share("a", "b"), t.Share("b", "a"); }},
		{"two sources", false, [](CTree& t) { t.Link("a", "b"), t.Share("a", "c"); }},
		{"two ways to one source", true,
	     [](CTree& t) { t.Link("d", "e"), t.Link("b", "d"), t.Link("c", "e"), t.Link("a", "b"), t.Share("a", "c"); }},
		{"a second link without class", true,
	     [](CTree& t) { t.Link("a", "b"), t.Link("a", "c").IsClassReplicating = false; }},
		{"one number twice", false, [](CTree& t) { t.Link("a", "b").ID = t.Share("c", "d").ID; }},
		{"an external link", true, [](CTree& t) { t.LinkOut("a", detach(t, "e")); }},
		{"an external proform outside", false, [](CTree& t) { t.LinkOut("d", detach(t, "e")), detach(t, "d"); }},
		{"an external link to itself", false, [](CTree& t) { t.LinkOut("a", t["a"]); }},
		{"one external number twice", false,
	     [](CTree& t) { t.LinkOut("a", t["e"]).ID = 7, t.LinkOut("b", t["e"]).ID = 7; }},
		{"a head twice", false,
	     [](CTree& t) {
			 // a would head two conjunctions at once, so the chain would branch.
			 t.Conjoin({"a", "b"}), t.Conjoin({"a", "c"});
		 }},
		{"a conjunct twice", false,
	     [](CTree& t) {
			 // c would follow both a and b, so it would have no single predecessor.
			 t.Conjoin({"a", "c"}), t.Conjoin({"b", "c"});
		 }},
		{"a conjunct outside", false,
	     [](CTree& t) {
			 // b leaves the main tree after it has been joined, and the conjunction loses its end.
			 t.Conjoin({"a", "b"}), detach(t, "b");
		 }},
	};
	for (const auto& [name, isValid, prepare] : cases) {
		CTree tree = make("r(a, b, c, d(e))");
		prepare(tree);
		EXPECT_EQ(tree.AreLinksValid(), isValid) << name;
		// One case clears the detached root's child list and points d back at the root, which
		// doesn't list it. No parent owns d then, so it is freed here along with e.
		if (tree["d"].Parent == tree.Root && tree.Root->FindChildIndex(tree["d"]) == CConstituent::NoChild)
			delete &tree["d"];
	}
}

TEST_F(CSemanticStructureTest, ChainsAreFollowedInAnyOrderOfLinks)
{
	CMeaningTree tree = make("r(a(x), b(y), c(z), d, alone)");
	// The links are added out of order on purpose: c+d gets ID 1, a+b ID 2 and b+c ID 3. Following
	// the chain from a therefore gives 2, 3, 1, whichever member the search starts from.
	tree.Conjoin({"c", "d"}).LeftBracketPosition = 1;
	tree.Conjoin({"a", "b"}).LeftBracketPosition = 0;
	tree.Conjoin({"b", "c"}).LeftBracketPosition = 2;
	tree.Share("z", "y");
	tree.Share("y", "x");

	CArray<CConstituent*> chain;
	CSemanticStructure::CConjunctionLinks links;
	for (const char* const name : {"a", "c", "d"}) {
		tree.GetConjunctionChain(tree[name], chain);
		EXPECT_EQ(tree.NamesOf(chain), "a b c d");
		EXPECT_EQ(&tree.GetConjunctionChainHead(tree[name]), &tree["a"]);
		tree.GetConjunctionLinkChain(tree[name], links);
		using CLink = CSemanticStructureConjunctionLink;
		EXPECT_THAT(links, testing::ElementsAre(testing::Field(&CLink::ID, 2), testing::Field(&CLink::ID, 3),
		                                        testing::Field(&CLink::ID, 1)));
	}
	// z takes from y and y from x, so the chain runs from its top x downwards.
	tree.GetCommonChildChain(tree["y"], chain);
	EXPECT_EQ(tree.NamesOf(chain), "x y z");
	EXPECT_EQ(&tree.GetCommonChildChainTop(tree["z"]), &tree["x"]);
	tree.GetConjunctionChain(tree["alone"], chain);
	// The earlier contents are cleared when the node is in no conjunction.
	EXPECT_TRUE(chain.empty());

	// The bracket position is an index into the chain a b c d. For d it is 1, which is b, and for
	// b it is 0, which is a. For c it is 2, c itself, so there is no head, and a is not a conjunct
	// of any link.
	for (const auto& [conjunct, bracket] : {std::pair("d", "b"), {"b", "a"}, {"c", "none"}, {"a", "none"}})
		EXPECT_EQ(tree.NameOf(tree.FindLeftBracketHead(tree[conjunct])), bracket) << conjunct;

	tree.Link("x", "alone");
	// An improper link is not followed, so the search from z goes over y and x and stops at alone.
	tree.Link("alone", "d").IsImproperLink = true;
	EXPECT_EQ(&tree.GetUltimateController(tree["z"]), &tree["alone"]);

	CArray<const CSemanticStructureNonTreeLink*> inside;
	// Both ends of this link lie in the subtree of a. The link from x to alone has one end outside
	// and is not listed.
	tree.Link("x", "a").IsClassReplicating = false;
	tree.GetNonTreeLinksOfNode(tree["a"], inside);
	EXPECT_THAT(inside, testing::ElementsAre(&tree.NonTreeLinks.back()));
}

TEST_F(CSemanticStructureTest, WalksInACircleEnd)
{
	CMeaningTree tree = make("r(a, b)");
	// Joins a to b and b back to a, so the chain has no end.
	tree.Conjoin({"a", "b", "a"});
	tree.Share("a", "b");
	tree.Share("b", "a");
	CArray<CConstituent*> chain;
	tree.GetConjunctionChain(tree["a"], chain);
	// Collecting the chain stops after a bounded number of steps and repeats nodes. Searches for a
	// head, top or controller have no answer in a circle and throw instead.
	EXPECT_EQ(chain.size(), 5u);
	EXPECT_THROW(tree.GetConjunctionChainHead(tree["a"]), CInternalException);
	EXPECT_THROW(tree.GetCommonChildChainTop(tree["a"]), CInternalException);
	EXPECT_THROW(tree.GetUltimateController(tree["a"]), CInternalException);
}

TEST_F(CSemanticStructureTest, ACopyHasItsLinksInItsOwnTrees)
{
	CMeaningTree earlier = make("antecedent");
	CMeaningTree tree = make("r(a(the, of), b, c)");
	const CAnaphoricEntityModel model(dictionary(), 1);
	tree.Link("a", "b").Model = &model;
	tree.Share("c", "b");
	tree.LinkOut("c", *earlier.Root);
	tree.Conjoin({"a", "b"});
	const auto* const idiom = reinterpret_cast<const CCollocationItem*>(tree["r"].Class); // never looked into
	tree.NodeCollocationMatches.Add(&tree["a"], idiom);
	// This match belongs to a detached node, and the copy below keeps just the match of a, now
	// keyed by the copied node.
	tree.NodeCollocationMatches.Add(&detach(tree, "of"), idiom);
	detach(tree, "the");

	CSemanticStructure copy = tree;
	EXPECT_EQ(tree.LinksText(copy), "a->b; c=>b; c->>; a+b");
	EXPECT_TRUE(copy.Root != tree.Root && copy.AreLinksValid());
	// The antecedent lies in another tree, so the copied link points to the same node as before.
	EXPECT_EQ(copy.ExternalNonTreeLinks[0].Controller, earlier.Root);
	EXPECT_THAT(copy.NodeCollocationMatches, testing::ElementsAre(testing::Pair(&copy.Root->GetChild(0), idiom)));
	const std::int32_t parent = tree["a"].ID;
	// The detached subtrees are copied too. Node IDs stay the same, so the former parent's ID
	// still fits, and one ID can have several entries.
	EXPECT_THAT(copy.DetachedSubtrees,
	            testing::ElementsAre(testing::Pair(parent, &copy.DetachedSubtreesRoot->GetChild(0)),
	                                 testing::Pair(parent, &copy.DetachedSubtreesRoot->GetChild(1))));

	EXPECT_TRUE(copy.NonTreeLinks[0].IsEqual(tree.NonTreeLinks[0]));
	EXPECT_FALSE(copy.CommonChildLinks[0].IsEqual(tree.NonTreeLinks[0]));
	// The model takes part in the comparison, so clearing it makes equal links differ.
	copy.NonTreeLinks[0].Model = nullptr;
	EXPECT_FALSE(copy.NonTreeLinks[0].IsEqual(tree.NonTreeLinks[0]));
}

TEST_F(CSemanticStructureTest, ADetachedCopyOutlivesItsSentence)
{
	// Values so long that plain copies share their bits.
	std::vector<std::u16string> grammemes;
	for (int i = 0; i < 300; ++i) {
		grammemes.emplace_back(u"Place" + UnicodeStr(i));
		grammar.Semantemes.AddCategory(std::u16string(u"Kind" + UnicodeStr(i)),
		                               {{std::u16string(u"Of" + UnicodeStr(i))}});
	}
	grammar.Grammar.AddCategory({u"Place", TGrammarCategoryKind::Morphological, grammemes});
	CMeaningTree earlier = make("antecedent");
	const auto allValues = [&] {
		return CGrammarValueSet::CreateUniversal(dictionary(), CGrammarValueSet::TValues::Defaults);
	};

	// Two counting heaps separate the sentence's memory from the copy's. A block left in the first
	// would mean that the copy still holds on to the sentence.
	CCountingManager sentenceHeap, keeper;
	std::unique_ptr<CSemanticStructure> copy;
	{
		const CMemoryManagerSwitcher inSentence(&sentenceHeap);
		CMeaningTree tree = make("r(a, b, gone)");
		tree.PlaceInText({"r"});
		// A short text could lie inside the string object and would not show whether the copy has
		// its own memory.
		tree.Root->TextInfo->Word.Text = u"a word that is too long to lie in its string";
		tree.Root->GrammarValue = allValues();
		const CAnaphoricEntityModel model(dictionary(), 7);
		tree.Link("a", "b").Model = tree.LinkOut("b", *earlier.Root).Model = &model;
		// gone is detached next, so this link has an end outside the main tree. The detached copy
		// leaves it out, as its links text shows.
		tree.Share("a", "gone");
		detach(tree, "gone");
		using enum CSemanticStructure::TExternalModels;
		EXPECT_EQ(tree.CreateDetachedCopy(Dropped)->ExternalNonTreeLinks[0].Model, nullptr);
		{
			// The heap is switched for this one call, so the copy's blocks are counted in keeper.
			const CMemoryManagerSwitcher outside(&keeper);
			copy = tree.CreateDetachedCopy(Kept);
		}
		EXPECT_EQ(tree.LinksText(*copy), "a->b; b->>");
		// The kept model must be a copy, since the local one ends with this scope.
		EXPECT_NE(copy->ExternalNonTreeLinks[0].Model, &model);
	}
	EXPECT_EQ(sentenceHeap.Blocks, 0);
	EXPECT_TRUE(copy->AreLinksValid());
	EXPECT_EQ(copy->Root->GrammarValue, allValues());
	// An internal link loses its model even with Kept, which applies to external links.
	EXPECT_EQ(copy->NonTreeLinks[0].Model, nullptr);
	EXPECT_EQ(copy->ExternalNonTreeLinks[0].Model->As<CAnaphoricEntityModel>()->ProformIdentity, 7u);
	// The copy has to go before its heap is counted.
	copy.reset();
	EXPECT_EQ(keeper.Blocks, 0);
}

TEST_F(CSemanticStructureTest, TheLogShowsLinksAndWhoIsInThem)
{
	const std::int32_t both = grammar.ConjunctionRules.AddType(u"Both");
	CMeaningTree tree = make("sleep(Agent:cat, Agent:cat2(/Determiner:the))");
	tree.Link("cat2", "cat", TNonTreeLinkType::Anaphoric);
	tree.Conjoin({"cat", "cat2"}).Type = both;
	// An external link with no ends set, to see that the log leaves them out and writes the number
	// alone.
	tree.ExternalNonTreeLinks.emplace_back();
	detach(tree, "the");

	const CLogElement log = WriteToLog([&](CXmlLog& to) {
		WriteSemanticStructure(to, tree, u"Result");
		WriteConstituent(to, *tree.DetachedSubtreesRoot);
	});
	ASSERT_NE(log.Find("Result"), nullptr);
	// cat2 is logged as cat, so the IDs tell the two nodes apart: sleep is 1, cat 2 and cat2 3.
	// Links of different kinds share one sequence of numbers, here 1 to 3.
	EXPECT_EQ(log.Find("NonTreeLinks")->Summary(),
	          "Size=1; NonTreeLink { Proform=\"cat\"(ID=3); Controller=\"cat\"(ID=2); IsCommonChildLink=no; "
	          "Type=Anaphoric; IsClassReplicating=yes; IsImproperLink=no; ID=1 }");
	EXPECT_EQ(log.Find("ConjunctionLink")->Summary(),
	          "Head=\"cat\"(ID=2); Conjunct=\"cat\"(ID=3); LeftBracketPosition=-1; Type=Both; ID=2");
	EXPECT_EQ(log.Find("ExternalNonTreeLink")->Summary(), "ID=3");
	// An empty list of links writes no element.
	EXPECT_EQ(log.Find("CommonChildLinks"), nullptr);
	EXPECT_THAT(log.Find("\"cat\"(ID=3)")->Summary(),
	            testing::EndsWith("Is proform of non-tree link=Link 1; Is conjunct=Conjunction link"));
	EXPECT_THAT(log.Find("\"Fake root\"(ID=5)")->Summary(), testing::HasSubstr("SurfaceSlotName=Determiner"));
}

} // namespace
