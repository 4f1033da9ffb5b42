/*
 * Runs single rule conditions on small trees and compares the nodes they bind with an expected
 * text. A row of expectConditions gives the condition, the tree with its links, the expected
 * result and, where needed, a function that prepares the tree first. The fixture adds classes,
 * semantemes and two wide grammar categories to the shared grammar, and its helpers build
 * conditions and preparations for the rows. The last test runs malformed conditions directly and
 * expects an exception.
 */
#include "dictionary/forms/SyntParadigm.h"
#include "support/RuleCases.h"

using namespace DictionaryWriter::Rules;

// In a tree, brackets hold children, a number after a name makes another node of the same class,
// and an asterisk marks the node where the rule starts. A result lists the nodes of the variables,
// with semicolons between solutions and @ before a current node that has changed. So "old; the
// @sleep" means that x is old or the, and that sleep is now current.
class RuleConditions : public CRuleTest {
protected:
	using TPrepare = std::function<void(CRuleTree&)>;
	static constexpr const char* Holds = "";

	RuleConditions()
	{
		using enum CTinyGrammar::CClass::TType;
		// Newborn lies below Young, so a node with Newborn also passes a check for Young, while a
		// check for Aged must fail.
		grammar.Semantemes.AddCategory(u"Age", {{u"Young", {{u"Newborn"}}}, {u"Aged"}});
		// Here the semanteme belongs to the class, not to a node, so it counts as classifying and
		// not as analytical.
		auto& kitten = grammar.Classes.Add({.Name = u"kitten",
		                                    .Parent = &grammar.Being,
		                                    .Type = Lexical,
		                                    .Semantemes = grammar.Semantemes.Semantemes({u"Newborn"})});
		grammar.Classes.Add({.Name = u"kitty", .Parent = &kitten, .Type = Derivate});
		grammar.SemanticSlots.AddClass({.Name = u"Places", .Slots = {{u"From"}, {u"To"}}});
		// With its undefined value the first needs a second word, but its mask doesn't.
		addWideCategory(u"Full", 32);
		// The 33 grammemes run from Wide00 to Wide32, so a mask of them needs more than 32 bits.
		addWideCategory(u"Wide", 33);
	}

	static CCondition is(std::u16string_view name) { return CheckSemanticClass(name); }
	static CCondition child(CVariable variable, std::u16string_view name) { return CheckChild(variable, is(name)); }
	static CCondition children(CVariable variable) { return CheckChild(variable); }

	// These nodes get all categories, and in that of the grammeme this value alone.
	TPrepare with(std::vector<std::pair<std::string, std::u16string>> grammemes)
	{
		return [=, this](CRuleTree& tree) {
			for (const auto& [node, grammeme] : grammemes) {
				CGrammarValueSet& value = tree[node].GrammarValue;
				// The universal value brings categories that a noun doesn't have, such as Wide. It
				// also replaces what was there, so of two entries for one node the last wins.
				value = CGrammarValueSet::CreateUniversal(dictionary(), CGrammarValueSet::TValues::Defaults);
				// On failure ASSERT_TRUE leaves just this lambda, so the remaining nodes stay
				// unprepared while the test goes on.
				ASSERT_TRUE(value.SelectGrammeme(grammar.Grammar.Grammeme(grammeme)));
			}
		};
	}
	// The root gets the categories of its paradigm, which for nouns include the number.
	TPrepare asNoun()
	{
		return [this](CRuleTree& tree) {
			// This relies on the paradigm of the nouns being the first one in the dictionary.
			tree.Root->GrammarValue = CGrammarValueSet::Create(dictionary().SyntParadigms()[0]->GetCategoryTable(),
			                                                   CGrammarValueSet::TValues::Defaults);
		};
	}
	TPrepare meaning(std::vector<std::pair<std::string, std::u16string>> semantemes)
	{
		return [=, this](CRuleTree& tree) {
			for (const auto& [node, semanteme] : semantemes) {
				// The reset drops earlier semantemes, so a node listed twice keeps the last one.
				tree[node].SemanticValue = CSemanticValue::CreateUndefined(dictionary());
				tree[node].SemanticValue.SetSemanteme(grammar.Semantemes.Semanteme(semanteme));
			}
		};
	}
	// A root without class makes most questions fail, but asking for the undefined class or
	// comparing the node with itself still holds.
	static void bare(CRuleTree& tree)
	{
		tree.Root->Class = nullptr;
		tree.Root->SemanticValue = {};
	}

private:
	void addWideCategory(const std::u16string& name, int count)
	{
		std::vector<std::u16string> values;
		for (int i = 0; i < count; ++i)
			values.push_back(name + char16_t(u'0' + i / 10) + char16_t(u'0' + i % 10));
		grammar.Grammar.AddCategory({name, TGrammarCategoryKind::Morphological, values});
	}
};

// A braced list holds if each member holds, while CheckOr fails only if each alternative fails. So
// one row with CheckOr and NotApplied proves several conditions false at once.
TEST_F(RuleConditions, LookAtOneNode)
{
	const CCondition classless(TRuleItemKind::CheckSemanticClass, {COperand::Word(UndefinedClass)});
	const TPrepare plural = with({{"cat", u"Plural"}}), newborn = meaning({{"cat", u"Newborn"}});
	// The rows ask for abc, ab and ABC, as a property must match in full and in case. The
	// invariant sits on the entry in the parent, so cat needs a parent here.
	const auto marked = [](CRuleTree& tree) {
		tree["cat"].NamedProperties = {u"x", u"abc"};
		tree["cat"].GetEntryInParent().SurfaceSlotInvariant = 3;
	};
	// A class check looks upwards: kitty passes for kitten, Being and Anything, but kitten doesn't
	// pass for kitty. ExactClass is narrower and refuses kitten and Anything for kitty.
	expectConditions({
		{{is(u"kitty"), is(u"kitten"), is(u"Being"), is(u"Anything")}, "kitty", Holds},
		{CheckOr({is(u"kitty"), is(u"cat"), is(u"Process"), classless}), "kitten", NotApplied},
		{{ExactClass(u"Being"), CheckNot(ExactClass(u"Anything")), CheckNot(ExactClass(u"kitten"))}, "kitty", Holds},
		{{ExactClass(u"cat"), ExactClass(u"Being")}, "cat", Holds},

		{{CheckGrammeme(u"Plural"), CheckGrammemeComplement(u"Singular"), IsGrammarCategoryDefined(u"Number")},
	     "cat",
	     Holds,
	     plural},
		{CheckOr({CheckGrammeme(u"Singular"), CheckGrammemeComplement(u"Plural"), IsGrammarCategoryDefined(u"Wide"),
	              CheckGrammarCategoryUndefined(u"Wide")}),
	     "cat", NotApplied, plural},
		{{CheckGrammarCategoryUndefined(u"Wide"), CheckNot(CheckGrammeme(u"Wide00"))}, "cat", Holds, asNoun()},

		{{CheckSemanteme(u"Young"), CheckAnalyticalSemanteme(u"Young")}, "cat", Holds, newborn},
		{CheckOr({CheckSemanteme(u"Aged"), CheckClassifingSemanteme(u"Young")}), "cat", NotApplied, newborn},
		{{CheckSemanteme(u"Young"), CheckClassifingSemanteme(u"Young"), CheckNot(CheckAnalyticalSemanteme(u"Young"))},
	     "kitten",
	     Holds},

		{{CheckSlot(u"To"), CheckSlotClass(u"Places"), CheckSurfaceSlot(u"Clause"), CheckSurfaceSlotClass(u"Inside")},
	     "Text(x, To/Clause:*cat)",
	     Holds},
		{CheckOr(
			 {CheckSlot(u"To"), CheckSlotClass(u"Places"), CheckSurfaceSlot(u""), CheckSurfaceSlotClass(u"Inside")}),
	     "Text(To/Clause:x, Agent/Subject:*cat)", NotApplied},
		{{CheckSlot(u""), CheckSurfaceSlot(u""), CheckSurfaceSlotInvariant(-1), CheckNot(CheckSlotClass(u"Places"))},
	     "cat",
	     Holds},
		{{CheckSlotOfSemanticClass(u"Agent"), CheckNot(CheckSlotOfSemanticClass(u"Quality"))}, "sleep", Holds},
		{{CheckProperty(u"abc"), CheckSurfaceSlotInvariant(3)}, "sleep(*cat)", Holds, marked},
		{CheckOr({CheckProperty(u"ab"), CheckProperty(u"ABC"), CheckSurfaceSlotInvariant(-1)}), "sleep(*cat)",
	     NotApplied, marked},

		// A node without class and values.
		{{classless, CheckSlotOfSemanticClass(u""), CheckCompareSemanticClass(This)}, "cat", Holds, bare},
		{CheckOr({is(u"Anything"), ExactClass(u"Being"), CheckGrammeme(u"Plural"), CheckGrammemeComplement(u"Plural"),
	              CheckGrammarCategoryUndefined(u"Number"), IsGrammarCategoryDefined(u"Number"),
	              CheckSemanteme(u"Young"), CheckClassifingSemanteme(u"Young"), CheckAnalyticalSemanteme(u"Young"),
	              CheckSlotOfSemanticClass(u"Quality"), CheckGrammarCategory(This, u"Number"),
	              CheckSemanticCategory(This, u"Age"), VerifyGrammeme(This, u"Plural"),
	              VerifyGrammemes(This, {u"Plural"}), VerifyCategoryAgreement(This, This, u"Number"),
	              DstLangHasLexemeWithGrammeme(u"Noun")}),
	     "cat", NotApplied, bare},
	});
}

TEST_F(RuleConditions, AskTheWordsOfTheOtherLanguage)
{
	// The same semantic classes, but other words.
	CTinyGrammar other;
	// Spare and Spare2 take the two places that kitten and kitty have in the fixture's grammar, so
	// Pet is the third class added in both and gets the same number.
	auto& spare = other.Classes.Add({.Name = u"Spare", .Parent = &other.Anything});
	other.Classes.Add({.Name = u"Spare2", .Parent = &spare});
	auto& pet = other.Classes.Add({.Name = u"Pet", .Parent = &other.Being, .IsTranslationViaParentAllowed = true});
	other.Classes.Add({.Name = u"Beast", .Parent = &other.Being});
	// The assertion also adds the class, so it can't be dropped as a mere check.
	ASSERT_EQ(grammar.Classes.Add({.Name = u"Pet", .Parent = &grammar.Being}).Number, pet.Number);
	grammar.Classes.Add({.Name = u"Beast", .Parent = &grammar.Being});

	// A new word puts its class at the end of the list, where back() finds it. Words are added
	// after Pet and Beast so as not to shift their numbers.
	const auto addWord = [&](const char16_t* lemma, const char16_t* partOfSpeech, CTinyGrammar::CClass& parent) {
		other.AddWord(lemma, partOfSpeech, parent);
		return &other.Classes.All().back();
	};
	// Pet and Beast both lie below Being, but only Pet may be translated via its parent. So Pet
	// has this adjective and Beast doesn't.
	addWord(u"alive", u"Adjective", other.Being)->IsRepresentative = true;
	// The verb lies under Process, and Pet gets it through this term, which counts as a
	// translation of the class.
	other.Collocations.Add(pet, {.Name = u"term",
	                             .Root = {.Classes = {addWord(u"purr", u"Verb", other.Process)}},
	                             .Kind = CCollocation::TKind::Term,
	                             .Class = &pet,
	                             .IsTranslationOfClass = true});
	const CCompiledDictionary target(other);
	// This must be set before the rows run, and target must live until they are done, as only its
	// address is kept.
	targetDictionary = &*target;
	expectConditions({
		{{DstLangHasLexemeWithGrammeme(u"Adjective"), DstLangHasLexemeWithNoGrammeme(u"Noun")}, "kitty", Holds},
		{CheckOr({DstLangHasLexemeWithNoGrammeme(u"Adjective"), DstLangHasLexemeWithGrammeme(u"Verb"),
	              DstLangHasLexemeWithGrammeme(u"Wide00")}),
	     "cat", NotApplied},
		{{DstLangHasLexemeWithGrammeme(u"Adjective"), DstLangHasLexemeWithGrammeme(u"Verb")}, "Pet", Holds},
		{DstLangHasLexemeWithGrammeme(u"Adjective"), "Beast", NotApplied},
	});
}

// A node bound to one variable isn't bound to another: in sleep(cat, old, the) with x on old, y
// gets cat and the. Likewise a lone cat is already This and can't become x as the current
// constituent.
TEST_F(RuleConditions, FindNodesInTheTree)
{
	const CCondition nop(TRuleItemKind::NOP, {}), withoutEnd(TRuleItemKind::CheckAnd, {});
	// From Text downwards, a child is found before its parent, so cat2 comes before cat. If the
	// search may not pass old, cat3 below it is left out.
	const char* const deep = "Text(sleep(cat(cat2), old(cat3)), cat4)";
	// CheckOr takes the first alternative that holds, and bindings of a failed alternative are
	// undone. But a Raise inside CheckNot keeps its move when the check after it fails, hence
	// @sleep. An optional child that isn't found lets the condition hold with nothing bound.
	expectConditions({
		// Were an empty sequence to read on, it would take its neighbour for a member.
		{CheckOr({CCondition(), is(u"old")}), "cat", Holds},
		{CheckOr({withoutEnd, is(u"old")}), "cat", Holds},
		{{CheckChild("x", withoutEnd), is(u"sleep")}, "sleep(cat)", "cat"},
		{{nop, is(u"old")}, "cat", NotApplied},
		{CheckOr({child("x", u"a"), child("x", u"old"), child("x", u"cat")}), "sleep(cat, old)", "old"},
		{CheckOr({{child("x", u"cat"), is(u"old")}, child("x", u"old")}), "sleep(cat, old)", "old"},
		{CheckOr({CheckNot(child("x", u"cat")), children("x")}), "sleep(old, cat)", "old; cat"},

		{Raise(), "cat", NotApplied},
		{Raise(is(u"Text")), "Text(sleep(*cat))", NotApplied},
		{RaiseIterative(is(u"Text")), "Text(Text2(sleep(*cat)))", "@Text2"},
		{CheckNot(RaiseIterative(is(u"old"))), "Text(sleep(*cat))", Holds},
		{CheckNot({Raise(), is(u"old")}), "sleep(*cat)", "@sleep"},
		{Raise({CheckChild(This, is(u"cat")), children("x")}), "sleep(old, *cat, the)", "old; the @sleep"},
		{CheckChild(This), "sleep(cat)", NotApplied},

		{child("x", u"cat"), "sleep(cat, old, cat2)", "cat; cat2"},
		{{child("x", u"old"), children("y")}, "sleep(cat, old, the)", "old cat; old the"},
		{{children("x"), children(NoVariable)}, "sleep(cat)", "cat"},
		{CheckChild("x", children("y")), "sleep(cat(old, the), cat2, cat3(a))", "cat old; cat the; cat3 a"},
		{CheckChild("x", is(u"old"), TPresence::Optional), "sleep(cat)", Holds},
		{CheckChild("x", is(u"old"), TPresence::Optional), "sleep(old, cat)", "old"},

		{CheckChildIterative("x", {}, is(u"cat")), deep, "cat2; cat; cat3; cat4"},
		{CheckChildIterative("x", CheckNot(is(u"old")), is(u"cat")), deep, "cat2; cat; cat4"},
		{CheckChildIterative("x", is(u"sleep"), is(u"cat")), deep, NotApplied},
		{{child("x", u"sleep"), CheckChildIterative("y", {}, CheckNot(is(u"cat")))}, deep, "sleep old"},
		{CheckChildIterative("x", children("y"), is(u"a"), TPresence::Optional), deep, Holds},
		{RaiseIterative({is(u"Text"), CheckChildIterative(This, {}, {})}), "Text(sleep(*cat))", "@Text"},

		{Raise(CheckCurrentConstituent("x", is(u"sleep"))), "sleep(*cat)", "sleep @sleep"},
		{Raise(CheckCurrentConstituent(This)), "sleep(*cat)", NotApplied},
		{CheckCurrentConstituent("x"), "cat", NotApplied},
		{CheckChild("x", CheckCurrentConstituent("y")), "sleep(cat)", NotApplied},
	});
}

// The Check conditions compare one node with a variable and so pick pairs. The Verify conditions
// ask the nodes of a variable together: with y on a plural cat and a singular cat2, verifying the
// plural of y fails instead of leaving cat.
TEST_F(RuleConditions, CompareWithTheNodesOfVariables)
{
	// Pairs of an adjective and a being for which a comparison holds.
	const auto paired = [](const CCondition& comparison) -> CCondition {
		return {child("x", u"old"), CheckChild("y", {is(u"Being"), comparison})};
	};
	// After unbound, x is known but has no nodes. Comparing a slot with it fails for want of a
	// node, while verifying it holds, as nothing can fail. For agreement the first variable
	// decides: it holds with x first and fails with x second.
	const CCondition unbound = CheckNot(child("x", u"a")), both = {child("x", u"old"), child("y", u"cat")};
	const char *const four = "sleep(old, old2, cat, cat2)",
					  *const slots =
						  "Text(From/Clause:old, Agent/Subject:old2, To/Fragment:cat, From/Clause:cat2, cat3)";
	// The numbers match crosswise, old with cat2 and old2 with cat, so pairing nodes by their
	// position would give a wrong result.
	const TPrepare mixed = with({{"old", u"Singular"}, {"old2", u"Plural"}, {"cat", u"Plural"}, {"cat2", u"Singular"}});
	const TPrepare plural = with({{"old", u"Plural"}, {"old2", u"Plural"}, {"cat", u"Plural"}, {"cat2", u"Plural"}});
	// Each y hangs on its own x, and agreement is asked within these pairs: cat and old2 are
	// plural, cat2 and old singular.
	const CCondition nested = CheckChild("x", children("y"));
	// A semanteme may be narrower than that of the variable but not wider: Young on old admits
	// Young and Newborn, while Newborn on old2 admits just Newborn. Wide32 lies 32 places after
	// Wide00, so a mask that wrapped round would confuse them.
	expectConditions({
		{CheckChild("x", CheckCompareSemanticClass(This)), "Being(cat, old, Anything)", "cat"},
		{paired(CheckSlotOfVariable("x")), slots, "old cat2"},
		{paired(CheckSurfaceSlotOfVariable("x")), slots, "old cat2"},
		{paired(CheckSlotClassOfVariable("x")), slots, "old cat; old cat2"},
		{paired(CheckSurfaceSlotClassOfVariable("x")), slots, "old cat; old cat2"},
		{{CheckSlotOfVariable(This), CheckNot(CheckSlotClassOfVariable(Current))}, "cat", Holds},
		{paired(CheckGrammarCategory("x", u"Number")), four, "old2 cat; old cat2", mixed},
		{CheckGrammarCategory(This, u"Wide"), "cat", NotApplied, asNoun()},
		{paired(CheckSemanticCategory("x", u"Age")), four, "old cat; old cat2; old2 cat2",
	     meaning({{"old", u"Young"}, {"old2", u"Newborn"}, {"cat", u"Young"}, {"cat2", u"Newborn"}})},
		// A comparison takes no node from a variable.
		{{children("x"), CheckCompareSemanticClass("x")}, "cat(Being, old)", "Being; old"},

		{{both, VerifyGrammeme("x", u"Plural")},
	     "sleep(old, old2, cat)",
	     "old cat; old2 cat",
	     with({{"old", u"Plural"}, {"old2", u"Plural"}})},
		{{both, VerifyGrammeme("y", u"Plural")}, four, NotApplied, mixed},
		{{children("x"), VerifyGrammemes("x", {u"Wide01", u"Wide32"})},
	     "sleep(cat, old)",
	     "cat; old",
	     with({{"cat", u"Wide32"}, {"old", u"Wide01"}})},
		{VerifyGrammemes(This, {u"Wide00", u"Wide31"}), "cat", NotApplied, with({{"cat", u"Wide32"}})},
		{VerifyGrammemes(This, {u"Full00"}), "cat", NotApplied, with({{"cat", u"Full31"}})},
		{{both, VerifyCategoryAgreement("x", "y", u"Number")}, four, NotApplied, mixed},
		{{both, VerifyCategoryAgreement("x", "y", u"Number")}, four, "old cat; old2 cat; old cat2; old2 cat2", plural},
		{{nested, VerifyCategoryAgreement("x", "y", u"Number")},
	     "sleep(cat(old2), cat2(old))",
	     "cat old2; cat2 old",
	     mixed},
		// The node that passed before the failure isn't tied to the other variable.
		{paired(CheckNot(VerifyGrammeme("x", u"Singular"))), "sleep(old, old2, cat)", "old cat; old2 cat",
	     with({{"old", u"Singular"}, {"old2", u"Plural"}})},

		{{unbound, CheckSlotOfVariable("x")}, "cat", NotApplied},
		{{unbound, VerifyGrammeme("x", u"Plural"), VerifyGrammemes("x", {u"Plural"})}, "cat", Holds},
		{{unbound, VerifyCategoryAgreement(This, "x", u"Number")}, "cat", NotApplied},
		{{unbound, VerifyCategoryAgreement("x", This, u"Number")}, "cat", Holds},
	});
}

// The arrow -> leads from a proform to its controller, => from a copy to the original of a common
// child, + from one conjunct to the next, and ->> out of the sentence.
TEST_F(RuleConditions, FollowLinks)
{
	// Pairs of a being at the other end and an adjective that has the link.
	const auto linked = [](const CCondition& link) -> CCondition {
		return {child("x", u"Being"), CheckChild("y", {is(u"old"), link})};
	};
	const auto flat = [](const std::string& links) { return "sleep(old, cat, cat2, cat3, kitten, the) | " + links; };
	// Now back has one being for each kind of check: cat2 by the entity link, cat3 by the free one
	// and kitten by the plain one. The link to cat is both free and an entity, and none of the
	// three finds it.
	const auto entities = [](CRuleTree& tree) {
		tree.NonTreeLinks[0].Type = tree.NonTreeLinks[1].Type = TNonTreeLinkType::AnaphoricEntity;
	};
	const std::string back = flat("old->cat free; old->cat2; old->cat3 free; old->kitten; old->the");
	const std::string forth = flat("cat->old free; cat2->old; cat3->old free; kitten->old");
	const auto outerEntity = [](CRuleTree& tree) {
		tree.ExternalNonTreeLinks[0].Type = TNonTreeLinkType::AnaphoricEntity;
	};
	// This gives old a second controller outside the sentence, which is found only when the
	// condition refuses cat.
	const auto outerKitten = [](CRuleTree& tree) { tree.LinkOut("old", tree["kitten"]); };
	// "Either old, cat or cat2, cat3"; the last link is of another type.
	const auto eitherOr = [](CRuleTree& tree) {
		// These are old+cat and cat+cat2. A walk limited to type 4 therefore reaches cat and cat2
		// but not cat3.
		tree.ConjunctionLinks[0].Type = tree.ConjunctionLinks[1].Type = 4;
		// With this bracket cat2 has old as its head in the double conjunction, and cat between
		// them is passed over.
		tree.ConjunctionLinks[1].LeftBracketPosition = 1;
	};
	const std::string series = flat("old+cat; cat+cat2; cat2+cat3");
	// A controller is also found through the originals: with old=>the, the=>cat and cat->cat2, old
	// gets cat2. A proform isn't found that way. The iterative checks go past nodes that don't
	// fit, such as the.
	expectConditions({
		{linked(CheckController("x")), back, "kitten old", entities},
		{linked(CheckControllerAnaphoricEntity("x")), back, "cat2 old", entities},
		{linked(CheckControllerWithDifferentClasses("x")), back, "cat3 old", entities},
		{linked(CheckProform("x")), forth, "kitten old", entities},
		{linked(CheckProformAnaphoricEntity("x")), forth, "cat2 old", entities},
		{linked(CheckProformWithDifferentClasses("x")), forth, "cat3 old", entities},
		{linked(CheckController("x")), back, "cat2 old; kitten old"},
		{linked(CheckController("x", is(u"cat"))), back, "cat2 old"},
		{CheckController(NoVariable, children("x")), "sleep(*x, cat(old)) | x->cat", "old"},
		{linked(CheckController("x")), flat("old=>the; the=>cat; cat->cat2"), "cat2 old"},
		{linked(CheckProform("x")), flat("old=>the; cat->the"), NotApplied},

		// Links out of the sentence count only if no other fits.
		{{CheckController(NoVariable, is(u"sleep")), CheckNot(CheckControllerWithDifferentClasses(NoVariable))},
	     "sleep(*x, cat) | x->cat; x->>",
	     Holds},
		{{CheckProform(NoVariable, is(u"cat")), CheckNot(CheckProformAnaphoricEntity(NoVariable))},
	     "sleep(cat) | cat->>",
	     Holds},
		{{CheckControllerAnaphoricEntity(NoVariable), CheckNot(CheckController(NoVariable))},
	     "sleep(*x) | x->>",
	     Holds,
	     outerEntity},
		{linked(CheckController("x")), flat("old->cat"), "cat old", outerKitten},
		{linked(CheckController("x", is(u"kitten"))), flat("old->cat"), "kitten old", outerKitten},

		{linked(CheckCommonChildController("x")), flat("old=>cat; cat=>cat2; cat3=>old"), "cat old"},
		{linked(CheckCommonChildProform("x")), flat("old=>cat; cat2=>cat3; cat3=>old"), "cat3 old"},
		{linked(CheckCommonChildControllerIterative("x")), flat("old=>the; the=>cat; cat=>cat2"), "cat2 old; cat old"},
		{linked(CheckCommonChildProformIterative("x")), flat("cat=>old; cat2=>old; cat3=>cat2"),
	     "cat old; cat3 old; cat2 old"},

		{linked(CheckConjunct("x")), series, "cat old"},
		{linked(CheckConjunct("x", {}, 5)), series, NotApplied, eitherOr},
		{linked(CheckConjunctIterative("x")), series, "cat3 old; cat2 old; cat old", eitherOr},
		{linked(CheckConjunctIterative("x", {}, 4)), series, "cat2 old; cat old", eitherOr},
		{linked(CheckConjunctionHead("x")), flat("cat+cat2; cat2+old; old+cat3"), "cat2 old"},
		{linked(CheckConjunctionHeadIterative("x")), flat("cat+cat2; cat2+old; old+cat3"), "cat old; cat2 old"},
		{linked(CheckDoubleConjunctionConjunct("x", 4)), series, "cat2 old", eitherOr},
		{linked(CheckDoubleConjunctionConjunct("x", 5)), series, NotApplied, eitherOr},
		{CheckChild("x", CheckDoubleConjunctionConjunct(NoVariable)), series, "old", eitherOr},
		{CheckChild("x", CheckDoubleConjunctionHead(NoVariable, 4)), series, "cat2", eitherOr},
		{CheckChild("x", CheckDoubleConjunctionHead(NoVariable, 5)), series, NotApplied, eitherOr},
		{{child("x", u"old"), CheckChild("y", CheckDoubleConjunctionHead("x"))}, series, "old cat2", eitherOr},
		{{child("x", u"the"), CheckChild("y", CheckDoubleConjunctionHead("x"))}, series, NotApplied, eitherOr},

		// Circles end, also those that don't lead back to the node.
		{linked(CheckController("x")), flat("old=>cat; cat=>cat2; cat2=>cat; cat2->cat3"), "cat3 old"},
		{linked(CheckCommonChildControllerIterative("x")), flat("old=>cat; cat=>cat2; cat2=>cat"), "cat old; cat2 old"},
		{linked(CheckCommonChildProformIterative("x")), flat("old=>old; cat=>old; old=>cat"), "cat old"},
		{linked(CheckConjunctIterative("x")), flat("old+cat; cat+cat2; cat2+old"), "cat2 old; cat old"},
		{linked(CheckConjunctionHeadIterative("x")), flat("old+cat; cat+cat2; cat2+old"), "cat old; cat2 old"},
		{CheckChild("x", CheckDoubleConjunctionConjunct(NoVariable)), flat("old+cat; cat+old"), "old", eitherOr},
	});
}

TEST_F(RuleConditions, ThatMakeNoSenseAreErrors)
{
	const COperand notAClass = COperand::Item(TRuleItemKind::CheckGrammeme, {COperand::Word(0)});
	const CSemanticDictionary& compiled = dictionary();
	// The list has an action in place of a condition, a CheckNot with nothing to negate, functions
	// with unfit operands, and variables that don't fit, such as x searched for within the search
	// for x.
	for (const CCondition& condition : {
			 CCondition(SetSemanticClass(u"cat")),
			 CCondition(TRuleItemKind::CheckNot, {}),
			 CCondition(TRuleItemKind::CheckFunction, {TRuleFunction::Pro, COperand::Unread(), This}),
			 CCondition(TRuleItemKind::CheckFunction, {TRuleFunction::ExactClass, COperand::Unread(), notAClass}),
			 CheckSlotOfVariable(NoVariable),
			 CheckChild(Current),
			 CheckChild("x", children("x")),
		 }) {
		// The tree has two levels so that the inner search for x has a node to try.
		CMeaningTree tree = make("sleep(cat(old))");
		const std::vector<std::int32_t> words = Assemble(Production(condition, {}), grammar);
		CRuleInterpreterState state(CRuleInterpreter(u"Test"), CRuleStream(words, compiled),
		                            TTransformationRuleKind::Analysis, tree, nullptr);
		// Only the run is expected to throw, so an exception while assembling the rule fails the
		// test. The printed words tell the conditions apart.
		EXPECT_THROW(state.RunRule(*tree.Root), CInternalException) << testing::PrintToString(words);
	}
}
