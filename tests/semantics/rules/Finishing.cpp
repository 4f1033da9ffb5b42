/*
 * Checks how the links of a tree are put in order once a rule has carried out its actions. A row
 * of expectRules gives the rule, the tree before it and either the tree after it or the failure,
 * optionally followed by a preparation, a further check and the kind of rule. The fixture builds a
 * few rules that replace, wrap, raise, move or split nodes, and the tests run them on different
 * links. They cover coordinations, links of replaced nodes, copies shared by conjuncts, needless
 * links and the flow of semantemes.
 */
#include "support/RuleCases.h"

using namespace DictionaryWriter::Rules;

// A prime marks a node that the rule has made, by copying or anew. When one link turns into
// several, the first stays plain and the others are marked improper.
class RuleFinishing : public CRuleTest {
protected:
	using enum TRuleFailure;

	RuleFinishing()
	{
		for (const char16_t name : std::u16string_view(u"bcdnpqtuvxy"))
			grammar.Classes.Add({.Name = std::u16string(1, name), .Parent = &grammar.Anything});
		grammar.Semantemes.AddCategory(u"Tense", {{u"Past", {{u"Remote"}}}, {u"Present"}});
		grammar.Semantemes.AddCategory(u"Mood", {{u"Real"}, {u"Unreal"}});
		grammar.Semantemes.AddCategory(u"Focus", {{u"Stressed"}, {u"Plain"}}, {.StaysWithOriginal = true});
	}

	// Each variable has all nodes of the class that is called like it.
	static CRule with(std::vector<const char*> variables, const CAction& action)
	{
		CRule rule = Production({}, action);
		// The first letter names the class, so "x" binds x, x2 and x3 together. Each condition is
		// wrapped round the rule so far, which makes the last variable listed the outermost one.
		for (const char* const name : variables)
			rule = Provided(CheckChildIterative(name, {}, CheckSemanticClass(std::u16string(1, *name))), rule);
		return rule;
	}
	static CAction on(CVariable variable, const CAction& action) { return ModifyVariable(variable, action); }
	static CAction replaceByNew(const CAction& action = {})
	{
		return ReplaceCurrentConstituentWithNew(SetSemanticClass(u"n"), action);
	}

	// Leaves the links of a tree to the finishing alone.
	const CRule idle = Production({}, {});
	const CRule renew = with({"t"}, on("t", replaceByNew()));
	// The new node goes above the old one.
	const CRule wrap = with({"t"}, on("t", replaceByNew(AttachChild("t"))));
	// The nodes of x take the place of t, and what else was below t goes: r(t(v(x, x2))) becomes
	// r(x, x2).
	const CRule raise = with({"t", "x"}, on("t", ReplaceCurrentConstituent("x")));
	const CRule move = with({"u", "x"}, on("u", AttachChild("x")));
	const CRule split = with({"b"}, SplitConjunctionParent("b"));

	static auto typed(TNonTreeLinkType type)
	{
		return [=](CRuleTree& tree, CRuleInterpreter&) { tree.NonTreeLinks[0].Type = type; };
	}
	using CSemantemesOfNodes = std::map<std::string, std::vector<std::u16string>>;
	CSemanticValue valueOf(const std::vector<std::u16string>& names)
	{
		// An empty list leaves the value undefined, which is how a row demands that nothing has
		// reached a node.
		CSemanticValue value = CSemanticValue::CreateUndefined(dictionary());
		for (const std::u16string& name : names)
			value.SetSemanteme(grammar.Semantemes.Semanteme(name));
		return value;
	}
	auto give(CSemantemesOfNodes values)
	{
		return [=, this](CRuleTree& tree, CRuleInterpreter&) {
			for (const auto& [node, names] : values)
				tree[node].SemanticValue = valueOf(names);
		};
	}
	auto have(CSemantemesOfNodes values)
	{
		return [=, this](CRuleTree& tree, CRuleInterpreter&, CQuality) {
			// The whole values are compared, so a semanteme too many fails as well as one too few.
			for (const auto& [node, names] : values)
				EXPECT_EQ(tree[node].SemanticValue, valueOf(names)) << node;
		};
	}
};

TEST_F(RuleFinishing, KeepsCoordinationsWhole)
{
	// The subtree of "v" is no part of the structure.
	const auto narrow = [](CRuleTree& tree, CRuleInterpreter&) {
		// Only the subtree is taken out. Links to it remain, as the result r(u(x)) | u+v shows.
		CConstituent& outside = tree["v"];
		outside.Parent->RemoveChildAt(outside.GetIndexInParent());
	};
	// After a move the chain is lifted to nodes under one parent: with x+c and c+d, x goes below u
	// and c is below b, which gives u+b and b+d. If two members end up below the same node, as c
	// and d in b(c, d), the chain is broken. When several nodes replace a member, the first takes
	// the link before it and the last the link after it.
	expectRules({
		{idle, "r(b, c, d) | b+c; b+d", ChainForks},
		{idle, "r(b, c, d) | b+d; c+d", ChainForks},
		{idle, "r(b, c, d) | b+c; c+d; d+b", ChainBroken},
		{with({"b", "d"}, on("d", AddConjunct("b", 0))), "r(b, c, d) | b+c; c+d", ChainBroken},
		{move, "r(u, x, b) | x+b; b+x", ChainBroken},

		// Replacements
		{renew, "r(b, t, c) | b+t; t+c", "r(b, n', c) | b+n'; n'+c"},
		{raise, "r(b, t(v(x, x2, x3)), c) | b+t; t+c; x+x2; x2+x3", "r(b, c, x, x2, x3) | b+x; x3+c; x+x2; x2+x3"},
		{with({"t"}, {on("t", replaceByNew()), LeaveConjunctionLinks("t")}), "r(b, t) | b+t", "r(b, n')"},

		// Moved members
		{move, "r(u, x, b(c), d) | x+c; c+d", "r(u(x), b(c), d) | u+b; b+d"},
		{move, "r(u, x, b, c(d)) | x+b; b+d", "r(u(x), b, c(d)) | u+b; b+c"},
		{move, "r(u, x) | u+x", ChainBroken},
		{move, "r(u, x, b(c, d)) | x+c; c+d", ChainBroken},
		{move, "r(t(u, b, x), c) | x+b; b+c", ChainBroken},
		{with({"u", "x"}, {on("u", AttachChild("x")), DeleteVariable("u")}), "r(u, x, b) | x+b", ChainPartlyRemoved},
		{with({"u", "x"}, {on("u", AttachChild("x")), DeleteVariable("u")}), "r(u, x, x2) | x+x2", "r"},

		// The rest of the chain lies outside the tree.
		{move, "r(u, x, v) | x+v", "r(u(x)) | u+v", narrow},
		{move, "r(u, x, v(b, c)) | b+x; x+c", "r(u(x)) | b+u; u+c", narrow},
		{move, "r(u, x, b, v) | b+x; x+v", ChainBroken, narrow},
	});
}

TEST_F(RuleFinishing, HandsLinksToReplacements)
{
	using enum TNonTreeLinkType;
	const CRule renewLeavingLinks = with({"t"}, {on("t", replaceByNew()), LeaveNonTreeLinks("t")});
	// The new proform takes the place of x first, and then x itself goes below u.
	const CRule leaveProforms = with({"u", "x"}, on("x", {replaceByNew(Pro("x")), on("u", AttachChild("x"))}));
	// The conjunction link is there from the start, so its ID divides the old from the new: the
	// first link is reused, and the one added for x2 gets a later ID.
	const auto keepsFirstId = [](CRuleTree& tree, CRuleInterpreter&, CQuality) {
		EXPECT_LT(tree.NonTreeLinks[0].ID, tree.ConjunctionLinks[0].ID);
		EXPECT_GT(tree.NonTreeLinks[1].ID, tree.ConjunctionLinks[0].ID);
	};
	// When the old node stays below the new one, its plain links stay with it and its free ones go
	// to the new node. Links from outside go to the new node, those from within its subtree don't.
	// If c->b and p->c lose c, p gets b, whereas q loses its link, as t had no controller to pass
	// on.
	expectRules({
		{renew, "r(t, b, p) | t->b; p->t; t->>", "r(n', b, p) | n'->b; p->n'; n'->>"},
		{raise,
	     "r(t(v(x, x2)), b, p) | t->b free; p->t; x+x2",
	     "r(b, p, x, x2) | x->b free; x2->b free; p->x; p->x2 improper; x+x2",
	     {},
	     keepsFirstId},
		{raise, "r(t(x)) | x->t; t->x free", "r(x)"},
		{renewLeavingLinks, "r(t, p) | p->t; t->>", "r(n', p) | p->n'"},
		{renewLeavingLinks, "r(t, p) | p->t", "r(n', p)", typed(Anaphoric)},

		// What stays in the tree keeps its class, and the links that have come along.
		{wrap, "r(t, b, c) | t->b; t->c free; t->>", "r(n'(t), b, c) | t->b; n'->c free; t->>"},
		{wrap, "r(t(q), p) | p->t; q->t", "r(n'(t(q)), p) | p->n'; q->t"},
		{wrap, "r(t, p) | p->t", "r(n'(t), p) | p->t", typed(Elliptic)},
		{with({"t", "p"}, on("t", replaceByNew({AttachChild("t"), AttachChild("p")}))), "r(t, p) | p->t",
	     "r(n'(t, p)) | p->t"},
		{with({"t", "p"}, {on("t", replaceByNew({AttachChild("t"), AttachChild("p")})), LeaveConjunctionLinks("t")}),
	     "r(t, v(p)) | p->t; t+p", "r(n'(t, p), v) | p->t; t+p"},

		// A removed controller is bridged.
		{with({"t"}, DeleteVariable("t")), "r(b, t(c), p, q) | c->b; p->c; q->t", "r(b, p, q) | p->b"},
		// A coordination leaves one proform behind.
		{leaveProforms, "r(u, x, x2) | x+x2", "r(u(x, x2), x') | x'->x; x'->x2 improper; x+x2"},
		{leaveProforms, "r(u, x, x2)", "r(u(x, x2), x', x') | x'->x; x'->x2"},

		// Common children
		{renew, "r(b, t, p) | t=>b; p=>t", "r(b, n', p) | n'=>b; p=>n'"},
		{raise, "r(t(v(x, x2)), p) | p=>t; x+x2", "r(p, x, x2) | p=>x; p=>x2 improper; x+x2"},
		{raise, "r(t(x), p, q) | p=>t; q=>x", "r(x, p, q) | q=>x"},
		{wrap, "r(t, p) | p=>t", "r(n'(t), p) | p=>n'"},
		{wrap, "r(t, p, b) | t->b; p=>t", "r(n'(t), p, b) | t->b; p=>t"},
	});
}

// If x goes to several conjuncts, one gets the original and the others get copies linked to it.
// The order of the chain decides, not that of the tree: with u2+u the original goes to u2. Without
// a coordination there is no order, and the rule fails.
TEST_F(RuleFinishing, SharesCopiesAmongConjuncts)
{
	// The copies count as former proforms in either case, but in synthesis they aren't substituted
	// ones at the end. The original must remain unmarked.
	const auto areProforms = [](bool haveNoWords) {
		return [=](CRuleTree& tree, CRuleInterpreter&, CQuality) {
			for (const auto& link : tree.CommonChildLinks) {
				EXPECT_TRUE(link.Proform->WasEverSubstitutedAsProform);
				EXPECT_EQ(link.Proform->IsSubstitutedProform, haveNoWords);
			}
			EXPECT_FALSE(tree["x"].WasEverSubstitutedAsProform);
		};
	};
	// The marks are set before the rule runs, so that p and q go with the conjuncts they refer to
	// when x is divided.
	const auto markLeaves = [](CRuleTree& tree, CRuleInterpreter&) {
		tree["p"].WasEverSubstitutedAsProform = tree["q"].WasEverSubstitutedAsProform = true;
	};
	expectRules({
		{move,
	     "r(u, u2, u3, x(b)) | u+u2; u2+u3",
	     "r(u(x(b)), u2(x'), u3(x')) | x'=>x; x'=>x'; u+u2; u2+u3",
	     {},
	     areProforms(true)},
		{move,
	     "r(u, u2, x) | u+u2",
	     "r(u(x), u2(x')) | x'=>x; u+u2",
	     {},
	     areProforms(false),
	     TTransformationRuleKind::Synthesis},
		{move, "r(u, u2, x)", UnorderedCopies},
		{move, "r(u(u2), x)", UnorderedCopies},
		{move, "r(u, u2, x, b, p) | x->b; p=>x; u+u2", "r(u(x), u2(x'), b, p) | x->b; x'->b; p=>x'; x'=>x; u+u2"},
		{move, "r(u, u2, x, x2) | u+u2; x+x2", "r(u(x, x2), u2(x')) | x'=>x; x'=>x2 improper; u+u2; x+x2"},
		{with({"u", "x"}, on("u", AttachChild("x", NewChild(SetSemanticClass(u"n"))))), "r(u, u2, x) | u+u2",
	     "r(u(x(n')), u2(x')) | x'=>x; u+u2"},

		// The original goes to the first conjunct; links stay within theirs.
		{move, "r(u(p), u2(q), x(b, c)) | p->x free; b->u free; c->u2 free; u2+u",
	     "r(u(p, x'), u2(q, x(b, c))) | p->x' free; b->u2 free; c->u free; x'=>x; u2+u"},
		{move, "r(u, u2, x(b), p, q) | p->q; q->p; u2+u", NoFinalController},

		// Proforms below a shared child follow their conjuncts.
		{split, "r(t(b, c, x(p, q))) | p->b; p->c improper; q->c; b+c",
	     "r(t(b, x(p)), t'(c, x'(c', q))) | p->b; c'->c; q->c; x'=>x; t+t'", markLeaves},
		{with({"c"}, SplitConjunctionParent("c")), "r(t(b, c, x(p, q))) | p->b; q->c; b+c",
	     "r(t(c, x'(q)), t'(b, x(p))) | p->b; q->c; x'=>x; t'+t", markLeaves},

		// Copies under one parent become one again.
		{move, "r(u, x(Agent:b), x2(Agent:c, d), x3(Agent:t), p) | p->x2; x2=>x; x3=>x2; x+x2; x2+x3",
	     "r(u(x(Agent:b, Agent:c, d, Agent:t)), p) | p->x; b+c; c+t"},
		{move, "r(u, x(b, c), x2(d)) | x2=>x; x+x2", "r(u(x(b, c, d)))"},
		{move, "r(u, x(b), x2(c), p, q) | p->q; q->p; x2=>x; x+x2", NoFinalController},
		{move, "r(u(p), x) | p=>x", "r(u(p, x)) | p=>x"},
		{move, "r(u, x, x2) | x2=>x; x=>x2", NoFinalController},
	});
}

TEST_F(RuleFinishing, DropsWhatIsNeedless)
{
	const CRule unlink = with({"b", "p"}, DeleteNontreeLink("b", "p"));
	// A node marked like this goes when its last link is deleted. It stays if another link holds
	// it, or if the rule has given it a semanteme.
	const auto markProforms = [](CRuleTree& tree, CRuleInterpreter&) {
		for (const auto& link : tree.NonTreeLinks)
			link.Proform->IsSubstitutedProform = true;
	};
	// In the second row d->b goes, because d already leads to b through d=>c and c=>b.
	expectRules({
		{idle, "r(b, c, d) | b->d; c=>b; d=>c", "r(b, c, d) | b->d; c=>b"},
		{idle, "r(b, c, d) | d->b; d->c free; c=>b; d=>c", "r(b, c, d) | d->c free; c=>b; d=>c"},
		{idle, "r(b(p), c(q)) | q=>b; p=>c; b+c", "r(b(p), c(q)) | b+c"},
		{idle, "r(b, c, d) | b->d free; c=>b free; b=>c free", "r(b, c, d) | b->d free; c=>b free; b=>c free"},

		{unlink, "r(b, p) | p->b", "r(b)", markProforms},
		{unlink, "r(b, p) | p->b", "r(b, p)"},
		{unlink, "r(b, p, c) | p->b; c->p free", "r(b, p, c) | c->p free", markProforms},
		{unlink, "r(b, p) | p->b; p->>", "r(b, p) | p->>", markProforms},
		{with({"b", "p"}, {DeleteNontreeLink("b", "p"), on("p", SetSemanteme(u"Past"))}), "r(b, p) | p->b", "r(b, p)",
	     markProforms},
		// The copies of a shared proform lose their links together.
		{unlink, "r(b, p, q, x) | p->b; q->b; x->b; q=>p", "r(b, x) | x->b", markProforms},
		{unlink, "r(b, p, p2) | p->b; p2->b; p+p2", "r(b)", markProforms},
		{unlink, "r(b, p, c, v(q)) | p->b; q=>p; p+c", "r(b, p, c, v(q)) | q=>p; p+c", markProforms},
	});
}

TEST_F(RuleFinishing, LetsMeaningsFlowAlongLinks)
{
	// Remote can flow along links, while Stressed belongs to Focus, which stays with the original.
	const CAction setAll = {SetSemanteme(u"Remote"), SetSemanteme(u"Stressed")};
	// A semanteme flows where none contradicts it: p takes Remote from b but keeps its own Unreal
	// against Real. Past becomes the narrower Remote, while Present on q stays, and x beyond q
	// still gets Remote. An improper link becomes plain if it is the sole one or if a coordination
	// shows which comes first: with u+v that is b below u, although the link to c is listed before
	// it.
	expectRules({
		{idle, "r(b, p) | p->b", "r(b, p) | p->b"},
		{idle, "r(b, p, q) | p->b improper; q=>p improper", "r(b, p, q) | p->b; q=>p | p=b; q=b"},
		{idle, "r(u(b), v(c), p) | p->c improper; p->b improper; u+v",
	     "r(u(b), v(c), p) | p->c improper; p->b; u+v | p=b"},
		{idle, "r(b, c, p) | p->b improper; p->c improper", "r(b, c, p) | p->b improper; p->c improper"},
		{idle, "r(b, c, p) | p->b; p->c improper", UnorderedClassSources},
		{idle, "r(b) | b->b free", SelfLink},
		{idle, "r(b) | b=>b", SelfLink},
		{idle, "r(b, c, p) | p->b improper; b->c; c->b", NoFinalController},
		{idle, "r(b, c, p) | p->b; p=>c", SeveralFinalControllers},

		{with({"b", "p"}, {on("p", {SetSemanteme(u"Unreal"), Pro("b")}), on("b", {setAll, SetSemanteme(u"Real")})}),
	     "r(b, p)", "r(b, p) | p->b | p=b", give({{"b", {u"Plain"}}}), have({{"p", {u"Remote", u"Unreal"}}})},
		// Both ways, and to all conjuncts of the original, where nothing else is said.
		{with({"p"}, on("p", setAll)), "r(b, c, p, q, x) | p=>b; p=>c improper; q=>p; x=>q; b+c",
	     "r(b, c, p, q, x) | p=>b; p=>c improper; q=>p; x=>q; b+c", give({{"b", {u"Past"}}, {"q", {u"Present"}}}),
	     have({{"b", {u"Remote"}}, {"c", {u"Remote"}}, {"q", {u"Present"}}, {"x", {u"Remote"}}})},
		{with({"b"}, on("b", setAll)),
	     "r(b, c, p) | p=>b; p=>c improper; b+c",
	     "r(b, c, p) | p=>b; p=>c improper; b+c",
	     {},
	     have({{"p", {u"Remote"}}, {"c", {}}})},
		{with({"b"}, on("b", setAll)),
	     "r(b, c) | b=>c free; c=>b free",
	     "r(b, c) | b=>c free; c=>b free",
	     {},
	     have({{"c", {u"Remote"}}})},
	});
}
