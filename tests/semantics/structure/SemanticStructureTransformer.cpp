/*
 * Checks how links stay valid when a semantic structure is edited: links removed, subtrees
 * deleted, detached or substituted, dependents shared and coordinations split. Most tests go
 * through expectCases(), which reads a tree and its links from text, runs one change and compares
 * the printed results. Links are printed by kind (plain, shared, out of the text, conjunctions),
 * so expected strings may be ordered otherwise than the input. The fixture tracks the nodes it
 * reads and deletes those that a change has unlinked before the next tree is read.
 */
#include "semantics/structure/SemanticStructureTransformer.h"

#include "dictionary/rules/ConjunctionRule.h"
#include "semantics/structure/CommonChildLinkCleaner.h"
#include "support/MeaningTree.h"
#include "syntax/links/StructureLinksEraser.h"

#include <regex>

namespace {

// Links are given as CMeaningTree prints them, proform first; "a~>b" is a movement.
class CTransformerTest : public CMeaningTreeTest {
protected:
	using CTransformer = CSemanticStructureTransformer;
	using CNodes = CTransformer::CNodes;

	struct CCase {
		const char* Tree;
		const char* Links;
		const char* LinksAfter;
		const char* TreeAfter = nullptr; // the same
	};

	// Links enter their arrays in the order written, which fixes the indexes the tests use: in
	// "p->k; q->k; q=>p" the last is CommonChildLinks[0]. Without " free" a link replicates the
	// class.
	CMeaningTree& read(std::string_view notation, const std::string& links)
	{
		forget();
		tree.emplace(dictionary(), notation);
		tree->Root->ForEachInSubtree([&](CConstituent& made) { nodes.push_back(&made); });
		// "->>" precedes "->" because the first alternative that fits is taken; otherwise "q->>"
		// would match as "->" with an empty target.
		const std::regex link(R"((\w+)(->>|->|~>|=>|\+)(\w*)( free)?( improper)?)");
		for (std::sregex_iterator found(links.begin(), links.end(), link), end; found != end; ++found) {
			const std::string from = (*found)[1], sign = (*found)[2], to = (*found)[3];
			if (sign == "+") {
				tree->Conjoin({from, to});
			} else if (sign == "->>") {
				tree->LinkOut(from, *earlier);
			} else {
				const auto type = sign == "~>" ? TNonTreeLinkType::Movement : TNonTreeLinkType::StructControl;
				CSemanticStructureNonTreeLink& made = sign == "=>" ? tree->Share(from, to) : tree->Link(from, to, type);
				made.IsClassReplicating = !(*found)[4].matched;
				made.IsImproperLink = (*found)[5].matched;
			}
		}
		return *tree;
	}
	CConstituent& node(std::string_view name) { return (*tree)[name]; }
	CTransformer transformer() { return CTransformer(*tree); }

	// Each case has its own tree, so the change must look its nodes up when called and not hold
	// pointers from an earlier case.
	void expectCases(std::initializer_list<CCase> cases, const std::function<void()>& change)
	{
		for (const CCase& one : cases) {
			SCOPED_TRACE(std::string(one.Tree) + " with " + one.Links);
			read(one.Tree, one.Links);
			change();
			EXPECT_EQ(tree->LinksText(), one.LinksAfter);
			EXPECT_EQ(tree->Text(), one.TreeAfter != nullptr ? one.TreeAfter : one.Tree);
			EXPECT_TRUE(tree->AreLinksValid());
		}
	}

	void TearDown() override { forget(); }

	std::optional<CMeaningTree> tree;

private:
	std::vector<CConstituent*> nodes;
	const std::unique_ptr<CConstituent> earlier{CConstituent::ConstructWithClass(nullptr)};

	// There is no heap here that would take the deleted subtrees along.
	void forget()
	{
		// A node with a parent goes with that parent and the root with the tree, which leaves the
		// tops of unlinked subtrees. This reads nodes of the tree, so it must precede the reset.
		// On the first call the list is empty and the missing tree is not touched.
		std::erase_if(nodes, [&](const CConstituent* made) { return made->Parent != nullptr || made == tree->Root; });
		for (const CConstituent* const unlinked : std::exchange(nodes, {}))
			delete unlinked;
		tree.reset();
	}
};

TEST_F(CTransformerTest, ACopyThatLosesItsProperLinkGetsAnother)
{
	// Link 0 is removed. In the second case it was the proper x=>a, so x=>b loses its improper
	// flag; in the third b gets the role and d stays improper. Where c->b gives c the class of b,
	// the links to both are proper.
	expectCases({{"r(a, b, x)", "x=>a improper; x=>b improper", "x=>b improper"},
	             {"r(a, b, x)", "x=>a; x=>b improper", "x=>b"},
	             {"r(a, b, c, d, x)", "x=>a; x=>b improper; x=>d improper; b+c", "x=>b; x=>d improper; b+c"},
	             {"r(a, b, c, x)", "c->b; x=>a; x=>b improper; x=>c improper; b+c", "c->b; x=>b; x=>c; b+c"},
	             {"r(a, b, c, x)", "x->c; x=>a; x=>b improper", "x->c improper; x=>b"},
	             {"r(a, b, c, x)", "x->c; c->b; x=>a; x=>b improper", "x->c; c->b; x=>b"}},
	            [&] { transformer().RemoveCommonChildLink(0); });

	read("r(a, b, x)", "x->a; x=>b");
	CSemanticStructureNonTreeLink link = tree->CommonChildLinks[0];
	link.Controller = &node("a");
	EXPECT_THROW(transformer().RemoveLinkLike(link), CInternalException);
	link.Controller = &node("b");
	transformer().RemoveLinkLike(link);
	transformer().RemoveLinkLike(link);
	EXPECT_EQ(tree->LinksText(), "x->a");
}

TEST_F(CTransformerTest, ChainsOfConjunctsComeWithTheirLinks)
{
	read("r(a, b, c, d, e)", "b+c; d+e; a+b");
	CArray<CNodes> chains;
	CArray<CArray<int>> indexes;
	transformer().CollectAllConjunctionChains(chains, indexes);
	ASSERT_EQ(chains.size(), 2u);
	EXPECT_EQ(tree->NamesOf(chains[0]) + "; " + tree->NamesOf(chains[1]), "a b c; d e");
	// In chain order: a+b is link 2 and b+c link 0.
	EXPECT_EQ(indexes, (CArray<CArray<int>>{{2, 0}, {1}}));
	transformer().CollectConjunctionChain(node("r"), chains[0], indexes[0]);
	EXPECT_EQ(tree->NamesOf(chains[0]), "r");
	EXPECT_TRUE(indexes[0].empty());
}

TEST_F(CTransformerTest, LinksThatRunInACircleAreAnErrorAndNoEndlessWalk)
{
	// a and b follow each other endlessly, and b+x crosses the border of s, so both walks would go
	// round.
	read("r(a, b, s(x))", "b+x; a+b; b+a");
	CNodes chain;
	CArray<int> indexes;
	EXPECT_THROW(transformer().CollectConjunctionChain(node("a"), chain, indexes), CInternalException);
	EXPECT_THROW(transformer().DetachLinksLeavingSubtree(node("s")), CInternalException);

	read("r(a, b, c, x)", "x->a; a=>c; a=>b; b=>a");
	EXPECT_THROW(transformer().ReplaceCommonChildController(node("c"), node("x")), CInternalException);
	// The shared links lead from a to b and back, so neither a controller outside the two nor a
	// class source for x can be reached.
	read("r(a, b, x)", "x->a; a=>b; b=>a");
	EXPECT_THROW(transformer().RerouteControllersOutOfNodes({&node("a"), &node("b")}), CInternalException);
	EXPECT_THROW(CTransformer::HasSingleClassSource(node("x"), transformer().CollectClassSources()),
	             CInternalException);
	read("r(v(a), w(b))", "a=>b; b=>a; v+w");
	EXPECT_THROW(transformer().ResolveCommonChildLinks(), CInternalException);
}

TEST_F(CTransformerTest, LinksThroughADeletedSubtreeAreBridged)
{
	// Links to k are joined with those leading out of it: p->k and k->c give p->c, also through m
	// inside the subtree. With two upper links the lower ones are doubled; k->d improper makes
	// p->d improper, and the free q->k gives free links. A link of c to itself or a second p->c is
	// dropped.
	expectCases({{"r(c, k, p)", "k->c; p->k", "p->c", "r(c, p)"},
	             {"r(c, k(m), p, q)", "k->c; m->k; p->m; q->>; m->>; k+q", "p->c; q->>", "r(c, p, q)"},
	             {"r(c, d, k, p, q)", "k->c; k->d improper; p->k; q->k free",
	              "p->c; q->c free; p->d improper; q->d free", "r(c, d, p, q)"},
	             {"r(c, k)", "k->c free; c->k", "", "r(c)"},
	             {"r(c, k, p)", "p->c; k->c; p->k", "p->c", "r(c, p)"},
	             {"r(c, k, p)", "k=>c; p=>k", "p=>c", "r(c, p)"},
	             {"r(k, p)", "p->k", "", "r(p)"}},
	            [&] { transformer().DeleteSubtree(node("k")); });

	using enum TNonTreeLinkType;
	for (const auto& [links, type] :
	     {std::pair{"k=>c; p~>k", Movement}, {"k~>c; p=>k", Movement}, {"k~>c; p~>k", Unknown}}) {
		read("r(c, k, p)", links);
		// Copied, as the deletion changes the array; the bridging link must carry the ID of the
		// upper one, which is the link from k.
		const auto upper = (links[1] == '=' ? tree->CommonChildLinks : tree->NonTreeLinks)[0];
		transformer().DeleteSubtree(node("k"));
		ASSERT_EQ(tree->LinksText(), "p->c");
		EXPECT_EQ(tree->NonTreeLinks[0].Type, type) << links;
		EXPECT_EQ(tree->NonTreeLinks[0].ID, upper.ID);
	}
}

TEST_F(CTransformerTest, WithAnEraserLinksKeepTheirPlaces)
{
	read("r(c, k, p, q, s(t))", "k->c; p->k; q->k; t->c; t->>; k+s; q=>p; q=>c improper");
	{
		CStructureLinksEraser eraser(*tree);
		CTransformer deferred(*tree, &eraser);
		// q->k is marked before k is deleted, so p->k is bridged to p->c but no q->c appears.
		deferred.RemoveNonTreeLink(2);
		deferred.RemoveCommonChildLink(0);
		deferred.DeleteSubtree(node("k"));
		deferred.RemoveLinksOfSubtree(node("s"));
		EXPECT_THROW(deferred.DetachLinksLeavingSubtree(node("s")), CInternalException);
		EXPECT_EQ(tree->LinksText(), "k->c; p->k; q->k; t->c; p->c; q=>p; q=>c improper; t->>; k+s");
		CSemanticStructure other;
		EXPECT_THROW(CTransformer(other, &eraser), CInternalException);
	}
	// The eraser's destructor has taken out the marked links. q=>c stays improper although q=>p is
	// gone, unlike after a removal without an eraser.
	EXPECT_EQ(tree->LinksText(), "p->c; q=>c improper");
}

TEST_F(CTransformerTest, ASubtreeKeepsTheLinksThatCanStayInside)
{
	// A link across the border of s survives if an inner node can stand for the outer one. x->a
	// becomes x->b, since b is a copy of a; z->y and y->x give z->x; and a+b, b+c, c+d with b and
	// c outside shrink to a+d.
	expectCases({{"r(a, s(b, x))", "x->a; b=>a", "x->b"},
	             {"r(a, s(b, x))", "x->a; a=>b", "x->b"},
	             {"r(y, s(x, z, w))", "y->x; z->y; w->y free", "w->x free; z->x"},
	             {"r(b, s(a, c))", "b=>a; c=>b", "c=>a"},
	             {"r(a, s(b, c))", "a+b; b+c", "b+c"},
	             {"r(b, c, s(a, d))", "a+b; b+c; c+d", "a+d"},
	             {"r(a, s(b))", "b->a; a->>; b->>", "b->>"}},
	            [&] { transformer().DetachLinksLeavingSubtree(node("s")); });
}

TEST_F(CTransformerTest, MovedWordsTakeThePlaceOfTheirProform)
{
	// a takes the slot and children of x, and y->x becomes y->a. If a stands above x, it cannot
	// move below itself, so x is just removed. Another proform z of a is led on to c, the
	// controller of a.
	expectCases({{"r(a, v(Agent:x(q), y))", "x~>a; y->x", "y->a", "r(v(Agent:a(q), y))"},
	             {"r(a(v(x)))", "x~>a", "", "r(a(v))"},
	             {"r(c, a, v(x), w(z))", "a->c; x~>a; z~>a", "a->c; z->c", "r(c, v(a), w(z))"},
	             {"r(a, v(x, y))", "x~>a; x->a free; y->x; y->a", "y->a", "r(v(a, y))"}},
	            [&] { transformer().SubstituteNode(node("x"), CNodes{&node("a")}, {}); });

	read("r(a, b, e, v(x(Quality:old), y, z))", "x~>a; x~>b; x~>e; y->x; z->e; a+b");
	EXPECT_THROW(transformer().SubstituteNode(node("x"), CNodes{&node("a"), &node("y")}, {}), CInternalException);
	// a and b move in, e is given up, and z->e turns into z->a with an improper z->b. The child
	// old goes to a; b gets the copy old', linked to it.
	transformer().SubstituteNode(node("x"), CNodes{&node("a"), &node("b")}, CNodes{&node("e")});
	EXPECT_EQ(tree->Text(), "r(v(a(Quality:old), b(Quality:old'), y, z))");
	EXPECT_EQ(tree->LinksText(), "y->a; z->a; y->b improper; z->b improper; old'=>old; a+b");
	EXPECT_TRUE(node("b").GetChild(0).IsSubstitutedProform);
	EXPECT_EQ(tree->CommonChildLinks[0].Type, TNonTreeLinkType::Unknown);
	EXPECT_TRUE(tree->AreLinksValid());
	EXPECT_THROW(transformer().DeleteNodeMovingLinks(node("b"), CNodes{&node("y")}), CInternalException);
}

TEST_F(CTransformerTest, ASharedDependentGoesToTheFirstConjunct)
{
	// The shared node must stand in the first conjunct: with v(p), w(a(q)) and p=>a the two change
	// places, and q goes along. The chain s=>q=>p=>a over t+u+v+w is turned round, leaving a in t
	// and s in w. Without a conjunction nothing moves.
	expectCases(
		{{"r(v(a), w(p))", "p=>a; v+w", "p=>a; v+w"},
	     {"r(v(Agent:p), w(a(q)))", "p=>a; v+w", "p=>a; v+w", "r(v(Agent:a(q)), w(p))"},
	     {"r(v(p), w(a))", "p=>a", "p=>a"},
	     {"r(t(s), u(q), v(p), w(a))", "q=>p; s=>q; p=>a; t+u; u+v; v+w", "p=>a; q=>p; s=>q; t+u; u+v; v+w",
	      "r(t(a), u(p), v(q), w(s))"},
	     // From the middle to both sides.
	     {"r(u(p), v(a), w(q))", "q=>a; p=>a; u+v; v+w", "q=>a; p=>q; u+v; v+w", "r(u(a), v(q), w(p))"},
	     {"r(u(a, b), v(p), w(q))", "p=>a; q=>a; q=>b improper; p=>b improper", "p=>a; q=>p; p=>b improper"},
	     // A shared coordination goes as a whole.
	     {"r(v(p), w(a, b))", "p=>b improper; p=>a; v+w; a+b", "p=>a; p=>b improper; v+w; a+b", "r(v(b, a), w(p))"},
	     // The group nearest to the root comes first.
	     {"r(v(a(b)), w(p(q)))", "q=>b; p=>a", "p=>a; q=>b"},
	     // Links and children that belong to a conjunct stay in it.
	     {"r(v(p, x), w(a, y))", "x->p; y->a; p=>a; v+w", "x->a; y->p; p=>a; v+w", "r(v(a, x), w(p, y))"},
	     {"r(v(p, x), w(a, y))", "p->x free; a->y free; p=>a; v+w", "a->x free; p->y free; p=>a; v+w",
	      "r(v(a, x), w(p, y))"},
	     {"r(v(p, x), w(a, y))", "a->y free; p=>a; v+w", "a->y free; p=>a; v+w", "r(v(a, x), w(p, y))"},
	     {"r(v(p, x), w(a, y))", "y->x; p->x; a->y; p=>a; v+w", "y->x; a->x; p->y; p=>a; v+w", "r(v(a, x), w(p, y))"},
	     {"r(v(p), w(a(k), y, z))", "k->y; k->z free; p=>a; v+w", "k->y; k->z free; p=>a; v+w",
	      "r(v(a), w(p(k), y, z))"},
	     {"r(v(p, x), w(a(k), y))", "k->y; k->x improper; p=>a; v+w", "k->y; k->x improper; p=>a; v+w",
	      "r(v(a(k), x), w(p, y))"}},
		[&] { transformer().ResolveCommonChildLinks(); });

	read("r(v(a), w(p))", "p=>a improper");
	EXPECT_THROW(transformer().ResolveCommonChildLinks(), CInternalException);
}

TEST_F(CTransformerTest, SynthesisChangesWhatIsShared)
{
	CConstituentSet children;
	const auto lift = [&] { LiftCommonChildLink(*tree, tree->CommonChildLinks[0].ID, children); };
	// Nothing is lifted: p and a have one parent, or v or w already takes part in another shared
	// link, or they have different controllers.
	expectCases({{"r(a, p)", "p=>a", "p=>a"},
	             {"r(v(a), w(p), x)", "p=>a; x=>v", "p=>a; x=>v"},
	             {"r(v(a), w(p), x)", "p=>a; w=>x", "p=>a; w=>x"},
	             {"r(v(a), w(p), x, y)", "v->x; w->y; p=>a", "v->x; w->y; p=>a"}},
	            lift);
	EXPECT_TRUE(children.empty());
	expectCases({{"r(v(a), w(p), x)", "p=>a improper; w=>x", "w=>v improper; w=>x"},
	             {"r(v(a), w(p), x)", "v->x; w->x; p=>a", "v->x; w->x; w=>v"}},
	            lift);
	EXPECT_TRUE(children.contains(&node("p")));

	read("r(a, b, c, p, q)", "p~>a; p->b improper; q->b improper; p->c improper");
	// The improper links are handed over apart from the structure. Those of p become shared links,
	// while q->b has another proform and stays in the array, hence the size of 1.
	CTransformer::CLinks improper(tree->NonTreeLinks.begin() + 1, tree->NonTreeLinks.end());
	tree->NonTreeLinks.resize(1);
	transformer().ConvertToCommonChildLink(0, improper);
	EXPECT_EQ(tree->LinksText(), "p=>a; p=>c improper; p=>b improper");
	EXPECT_EQ(tree->CommonChildLinks[0].Type, TNonTreeLinkType::Movement);
	EXPECT_EQ(improper.size(), 1u);

	read("r(a, b, k, p, x)", "a->x; b->x; k->x; a=>p; b=>a");
	EXPECT_FALSE(transformer().ReplaceCommonChildController(node("b"), node("k")));
	EXPECT_TRUE(transformer().ReplaceCommonChildController(node("p"), node("k")));
	// a->x and b->x are dropped, since a and b now reach x through k.
	EXPECT_EQ(tree->LinksText(), "k->x; a=>k; b=>a");

	read("r(v(a(b), c), w)", "");
	EXPECT_EQ(FindCommonAncestor(CNodes{&node("b"), &node("a"), &node("c")}), &node("v"));
	EXPECT_EQ(FindCommonAncestor({}), nullptr);
}

TEST_F(CTransformerTest, TheCleanerFindsWhatIsSharedWithoutConjuncts)
{
	read("r(v(a, b, c), w(p), u(q), s, m, n)", "m~>q; n->q; p=>a; p=>b improper; p=>c improper; q=>p; s=>q; v+w; a+b");
	const CCommonChildLinkCleaner cleaner(*tree);
	std::string joining;
	for (const CSemanticStructureNonTreeLink& link : tree->CommonChildLinks)
		joining += cleaner.IsJoiningConjuncts(link) ? '+' : '-';
	EXPECT_EQ(joining, "++---");
	CNodes copies;
	// The walk goes from controller to proform: s by sharing, m by movement. The control link n->q
	// does not count, and p, which q itself copies, is not taken.
	cleaner.CollectCopies(node("q"), copies);
	EXPECT_EQ(tree->NamesOf(copies), "q s m");
}

TEST_F(CTransformerTest, AProformHasItsClassFromOneSource)
{
	grammar.IsDraft = true;
	grammar.ConjunctionRules.Add({.Name = u"And"});
	grammar.ConjunctionRules.Add({.Name = u"Mixed", .IsHomogeneous = false});
	// The old flags do not matter. Among conjuncts the first gives the class, even if its link
	// comes last, as x->a in a+b+c; without a conjunction b wins over a, and a shared link over a
	// plain one. If b->a makes the classes the same, both links are proper.
	expectCases({{"r(v(a), w(b), x)", "x->a; x->b; v+w", "x->a; x->b improper; v+w"},
	             {"r(v(a), w(b), x)", "x->b; x->a improper; v+w", "x->b improper; x->a; v+w"},
	             {"r(a, b, c, x)", "x->b; x->c; x->a; a+b; b+c", "x->b improper; x->c improper; x->a; a+b; b+c"},
	             {"r(a, b, x)", "x->a; x->b", "x->a improper; x->b"},
	             {"r(a, b, c, x)", "x->a; x->b improper; x->c free; b->a", "x->a; x->b; x->c free; b->a"},
	             {"r(a, b, x)", "x->a; x=>b improper", "x->a improper; x=>b"},
	             {"r(a, b, x)", "x->a; b->a; x=>b", "x->a; b->a; x=>b"}},
	            [&] { CCommonChildLinkCleaner(*tree).ComputeImproperFlags(); });

	// Only the first of the conjuncts that fill one slot hands its class on. Models and their rules may be missing.
	read("r(a, b, c, d, e, f, p, q, s, t)", "p=>a; p=>b; q=>c; q=>d; s=>e; t=>f; a+b; b+c; c+d; d+e; e+f");
	CConjunctionLinkModel same(dictionary().ConjunctionRules()[grammar.ConjunctionRules.Rule(u"And")]),
		mixed(dictionary().ConjunctionRules()[grammar.ConjunctionRules.Rule(u"Mixed")]), withoutRule;
	CSemanticStructure::CConjunctionLinks& links = tree->ConjunctionLinks;
	links[0].Model = links[2].Model = &same;
	links[1].Model = &mixed;
	links[3].Model = &withoutRule;
	CCommonChildLinkCleaner(*tree).ComputeImproperFlags();
	// The models are locals of this test, so the links that point to them must go before it ends.
	links.clear();
	EXPECT_EQ(tree->LinksText(), "p=>a; p=>b improper; q=>c; q=>d improper; s=>e; t=>f");
}

TEST_F(CTransformerTest, SplitsTheParentOfACoordination)
{
	CTransformer::CCopyIds ids;
	const auto split = [&] {
		ids.clear();
		transformer().SplitConjunctionParent(node("b"), &ids);
	};
	// The conjuncts after the first get copies of cat and of its shared children: cat(b, c, d,
	// old) gives cat, cat', cat', and the former cat+v now starts from the last copy. p->cat
	// becomes p->cat' because p stands under c, while q under old gets links to both.
	expectCases(
		{{"r(cat(b, old))", "", ""},
	     {"r(cat(b, c, d, old), v(p))", "p=>old; b+c; c+d; cat+v",
	      "p=>old'; old'=>old; old'=>old'; cat+cat'; cat'+cat'; cat'+v",
	      "r(cat(b, old), v(p), cat'(c, old'), cat'(d, old'))"},
	     {"r(cat(b, c(p), old(q)))", "p->cat; q->cat; b+c", "p->cat'; q->cat; q->cat' improper; old'=>old; cat+cat'",
	      "r(cat(b, old(q)), cat'(c(p), old'))"},
	     // A further conjunct among the shared children needs copies only in another slot.
	     {"r(cat(b, c, old, the), p)", "p=>old; p=>the improper; b+c; old+the",
	      "p=>old'; old'=>old; old'=>the improper; cat+cat'; old+the", "r(cat(b, old, the), p, cat'(c, old'))"},
	     {"r(cat(b, c, /Attribute:old, /Subject:the))", "b+c; old+the", "old'=>old; the'=>the; cat+cat'; old+the",
	      "r(cat(b, /Attribute:old, /Subject:the), cat'(c, /Attribute:old', /Subject:the'))"},
	     {"r(cat(b, c), p)", "p=>b; p=>c improper; b+c", "p=>b; cat+cat'", "r(cat(b), p, cat'(c))"},
	     // Proforms below a shared child follow their conjuncts.
	     {"r(cat(b, sleep, old(Agent:p, q, s(t))))", "p->b; p->sleep improper; q->sleep; s->sleep; b+sleep",
	      "p->b; sleep'->sleep; q->sleep; s->sleep; old'=>old; cat+cat'",
	      "r(cat(b, old(Agent:p, s(t))), cat'(sleep, old'(Agent:sleep', q)))"}},
		split);

	read("r(cat(a, b, old))", "a+b").PlaceInText({"cat"});
	split();
	const CConstituent& copy = tree->Root->GetChild(1);
	EXPECT_EQ(tree->Text(), "r(cat(a, old), cat'(b, old'))");
	EXPECT_FALSE(copy.TextInfo);
	EXPECT_EQ(ids[node("cat").ID], copy.ID);
	EXPECT_EQ(ids[node("old").ID], copy.GetChild(1).ID);

	read("cat(b, c)", "b+c");
	EXPECT_THROW(split(), CInternalException);
	// Two proper links into the coordination are refused; with an improper second one the split
	// worked above.
	read("r(cat(b, c), p)", "p=>b; p=>c; b+c");
	EXPECT_THROW(split(), CInternalException);
}

} // namespace
