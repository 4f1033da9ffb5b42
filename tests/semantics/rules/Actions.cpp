/*
 * Runs rule actions on small trees written as text and compares the resulting text or the failure
 * code. Whole rules go through expectRules; actions whose work is completed by later steps go
 * through expectUnfinished, which binds X, Y and Z itself and shows the notes left in the
 * interpreter state. For these, runUnfinished also takes the changes back and compares the tree
 * with an imprint made before. The constructor extends the shared grammar, and the slots, cases
 * and semantemes expected in the tables depend on what it adds.
 */
#include "dictionary/forms/SyntParadigm.h"
#include "support/InstalledDictionary.h"
#include "support/RuleCases.h"

using namespace DictionaryWriter::Rules;

class RuleActions : public CRuleTest {
protected:
	using enum TRuleFailure;
	using TTreeCheck = std::function<void(CRuleTree&, CRuleInterpreter&, CQuality)>;

	RuleActions()
	{
		grammar.Semantemes.AddCategory(u"Tense", {{u"Past"}, {u"Present"}});
		grammar.Semantemes.AddCategory(u"Mood", {{u"Real"}, {u"Unreal"}});
		std::vector<std::u16string> cases;
		// Two digits each, so 7 gives Case07 and 39 gives Case39. Forty values need more than one
		// 32-bit word of flags.
		for (int i = 0; i < 40; ++i)
			cases.push_back(u"Case" + std::u16string(1, u'0' + i / 10) + std::u16string(1, u'0' + i % 10));
		grammar.Grammar.AddCategory({u"Case", TGrammarCategoryKind::Morphological, cases});

		// A glass is a shell for what it holds. A cat fits two places equally well, and a third one worse.
		const auto& glass = grammar.Classes.Add({.Name = u"glass", .Parent = &grammar.Anything});
		const auto& milk = grammar.Classes.Add({.Name = u"milk", .Parent = &grammar.Anything});
		grammar.SemanticSlots.Add({.Name = u"Substance"});
		grammar.SemanticSlots.AddClass(
			{.Name = u"Place",
		     .Slots = {
				 {u"Closed"}, {u"Near"}, {u"On"}, {.Name = u"Under", .IsRestrictedByLexicalCore = true}, {u"In"}}});
		using enum CSemanticSlot::TStatus;
		auto& slots = grammar.ClassSlots;
		// Substance is both transit and lexical core, so what a glass holds counts for the slots
		// that the glass itself can fill. That is why glass(Substance:milk) goes into In below,
		// though only milk is listed for In.
		slots.Add(glass, {.Slot = u"Substance",
		                  .Fillings = {{{&grammar.Being}}},
		                  .ListedFillings = {{{&grammar.Being}}},
		                  .IsTransit = true,
		                  .IsLexicalCore = true});
		// Near is only Allowed, while On and Under are Preferred, so the cases below never end in
		// Near. A lone cat comes to On, and a glass whose milk has no slot yet comes to Under.
		slots.Add(grammar.Process, {.Slot = u"Near", .Fillings = {{{&grammar.Being}}}, .Status = Allowed});
		slots.Add(grammar.Process, {.Slot = u"On", .Fillings = {{{&grammar.Being}}}, .Status = Preferred});
		slots.Add(grammar.Process, {.Slot = u"Under", .Fillings = {{{&grammar.Being}}}, .Status = Preferred});
		slots.Add(grammar.Process,
		          {.Slot = u"In", .Fillings = {{{&milk}}}, .ListedFillings = {{{&milk}}}, .Status = Preferred});
	}

	// Compares the class, not the node's name, so in "sleep(cat, old, cat2)" the variable gets
	// both cat and cat2, and an action on it runs for both.
	static CCondition child(CVariable variable, std::u16string_view name, const CCondition& condition = {})
	{
		return CheckChild(variable, {CheckSemanticClass(name), condition});
	}
	// Rules for a node whose cats are "cat" and whose other child is "old".
	static CRule withCats(const CAction& action) { return Production(child("cat", u"cat"), action); }
	static CRule withBoth(const CAction& action)
	{
		return Production({child("cat", u"cat"), child("old", u"old")}, action);
	}
	static CRule always(const CAction& action) { return Production({}, action); }

	static void giveValues(CRuleTree& tree, CRuleInterpreter&)
	{
		// Begins with nothing and then opens every category in full, so an action that sets a
		// grammeme has something to narrow. On a node without a value it fails with
		// NoGrammarValue.
		tree.Root->ForEachInSubtree([](CConstituent& node) {
			node.GrammarValue = CGrammarValueSet::CreateUniversal(*node.Dictionary, CGrammarValueSet::TValues::None);
			for (const TGrammarCategory category : node.GrammarValue.GetCategoryTable().GetCategories())
				node.GrammarValue.SetCategoryFull(category);
		});
	}
	TTreeCheck hasGrammemes(std::string node, std::u16string category, std::string expected)
	{
		return [=, this](CRuleTree& tree, CRuleInterpreter&, CQuality) {
			EXPECT_EQ(Utf8Str(tree[node].GrammarValue.GetCategoryText(grammar.Grammar.Category(category))), expected);
		};
	}
	// And no others.
	TTreeCheck hasSemantemes(std::string node, std::vector<std::u16string> names)
	{
		return [=, this](CRuleTree& tree, CRuleInterpreter&, CQuality) {
			// The expected value starts undefined and gets just the named semantemes, and the two
			// are compared as wholes. An empty list therefore asks for a value with nothing set.
			CSemanticValue expected = CSemanticValue::CreateUndefined(dictionary());
			for (const std::u16string& name : names)
				expected.SetSemanteme(grammar.Semantemes.Semanteme(name));
			EXPECT_EQ(tree[node].SemanticValue, expected);
		};
	}

	// What actions leave to the finishing steps, with the variables X, Y and Z bound by hand.
	static constexpr CVariable X{1}, Y{2}, Z{3};
	// One action, run without a rule around it. Prepare sets up the tree or state before the
	// imprint is taken; Check looks at them after the action but before it is undone, and isn't
	// called when the action fails.
	struct CUnfinishedCase {
		CAction Action;
		// The first list is bound to X, the second to Y, the third to Z.
		std::vector<std::vector<std::string>> Variables;
		// A star marks the node where the action starts, and a slot is written semantic/surface
		// before the name, so "/Subject:cat" has just the surface one. Links follow the bar, with
		// + for conjunctions. In results a prime marks a node that was made on the way.
		std::string Before;
		std::variant<std::string, TRuleFailure> After; // with the notes on replaced nodes and copies
		std::function<void(CRuleTree&, CRuleInterpreterState&)> Prepare = {};
		std::function<void(CRuleTree&, CRuleInterpreterState&)> Check = {};
	};

	void expectUnfinished(const std::vector<CUnfinishedCase>& cases)
	{
		// Called for its effect, before the switcher in the loop replaces the memory manager, so
		// the dictionary isn't made on the heap of a single case.
		dictionary();
		for (std::size_t i = 0; i < cases.size(); ++i) {
			SCOPED_TRACE("case " + std::to_string(i) + ": " + cases[i].Before);
			const std::vector<std::int32_t> words = Assemble(cases[i].Action, grammar);
			CFastStackManager<16> heap;
			const CMemoryManagerSwitcher switcher(&heap);
			// Failures of the interpreter come back as codes to compare. Another kind of exception
			// is reported for this case, and the loop goes on with the next.
			EXPECT_NO_THROW(EXPECT_EQ(runUnfinished(cases[i], words), cases[i].After));
		}
	}

	std::variant<std::string, TRuleFailure> runUnfinished(const CUnfinishedCase& c, std::span<const std::int32_t> words)
	{
		CRuleTree tree(dictionary(), c.Before);
		CRuleInterpreterState state(CRuleInterpreter(u"Test"), CRuleStream(words, dictionary()),
		                            TTransformationRuleKind::Analysis, tree, nullptr);
		CRuleInterpreter::CProduction production(*tree.Start, state.StackMemory);
		state.CurrentProduction = &production;
		// A deque leaves its elements in place as it grows, so the vectors already given to the
		// pool don't move.
		std::deque<std::vector<CConstituent*>> bindings;
		for (std::size_t variable = 1; variable <= c.Variables.size(); ++variable) {
			for (const std::string& name : c.Variables[variable - 1]) {
				// Each name becomes a binding of its own, with places up to its variable: for Y,
				// number 2, that is three places, null in 0 and 1 and the node in the last. Place
				// 0 belongs to none of X, Y and Z.
				bindings.emplace_back(variable + 1).back() = &tree[name];
				production.AddToPool(bindings.back());
			}
		}
		production.ResolvePool();
		if (c.Prepare)
			c.Prepare(tree, state);

		// Made after Prepare, whose own changes are part of what has to come back.
		const CStructureImprint before(tree);
		state.TakeSnapshots();
		state.SaveStructure();
		try {
			state.ExecuteAction(*tree.Start);
		} catch (const CInterpreterException& failure) {
			// The action may have got halfway, so the undo is checked here too before the code is
			// returned.
			state.RestoreStructure();
			EXPECT_EQ(CStructureImprint(tree), before);
			return failure.Code;
		}
		// Written down before the undo, which takes back the changes that the text shows.
		const std::string after = tree.Describe() + notesOf(tree, state);
		if (c.Check)
			c.Check(tree, state);
		// A later step may still fail.
		state.RestoreStructure();
		EXPECT_EQ(CStructureImprint(tree), before);
		return after;
	}

	// Replacements come first, then splits, then copied masters, so an expected text has to list
	// them in this order. A state without such notes adds nothing, and a node copied twice is
	// listed twice.
	static std::string notesOf(const CRuleTree& tree, const CRuleInterpreterState& state)
	{
		std::string text;
		for (const auto& [node, replacements] : state.PendingAttachments)
			text += " | " + tree.NameOf(node) + " replaced by " + tree.NamesOf(replacements);
		for (const auto& [node, parents] : state.ParentCopies)
			text += " | " + tree.NameOf(node) + " split into " + tree.NamesOf(parents);
		for (const auto& [master, copy] : state.MasterCopies)
			text += " | " + tree.NameOf(master) + " copied";
		return text;
	}
};

// A row gives the rule, the tree before, the tree after or the failure, and optionally a
// preparation and a further check for what the text of a tree doesn't show.
TEST_F(RuleActions, ChangeTheTreeOrFailWithoutATrace)
{
	// Only for its quality calculator.
	CTinyGrammar language;
	const CInstalledDictionary installed(language);
	context.SetLanguages(1033, 1033);
	context.LoadSettings({});

	const auto onCats = [](const CAction& action) { return withCats(ModifyVariable("cat", action)); };
	// Keeps the other sentences alive and in place until the test ends, since x gets a link to a
	// node in one of them.
	std::deque<CRuleTree> earlierSentences;
	const auto linkToEarlierCat = [&](CRuleTree& tree, CRuleInterpreter&) {
		const CMemoryManagerSwitcher defaultManager;
		tree.LinkOut("x", *earlierSentences.emplace_back(dictionary(), "sleep(cat)").Root);
	};
	const auto giveModel = [](CRuleTree& tree, CRuleInterpreter&) {
		// The address of the tree is no model. It only has to differ from null to make the node
		// look as if its model were chosen, and the cases expect the action to fail on that.
		tree.Root->Model = reinterpret_cast<CSynthesisModel*>(&tree);
	};
	const auto giveNounValue = [](CRuleTree& tree, CRuleInterpreter&) {
		// Only the root gets a value, from the categories of the first paradigm. Case01 isn't
		// among them, which gives CategoryNotInValue on a root cat. In "sleep(cat)" the cat stays
		// without a value, so copying from it gives NoGrammarValue.
		tree.Root->GrammarValue = CGrammarValueSet::Create(
			tree.Root->Dictionary->SyntParadigms()[0]->GetCategoryTable(), CGrammarValueSet::TValues::Defaults);
	};
	const auto giveValuesAndTense = [&](CRuleTree& tree, CRuleInterpreter& interpreter) {
		giveValues(tree, interpreter);
		// Only the cat is narrowed, to Plural, and gets Past and Real. So Number copied to sleep
		// becomes Plural, and Singular on the cat leaves nothing of the category.
		tree["cat"].GrammarValue.SelectGrammeme(grammar.Grammar.Grammeme(u"Plural"));
		tree["cat"].SemanticValue.SetSemantemes(grammar.Semantemes.Semantemes({u"Past", u"Real"}));
	};
	const auto giveWord = [](CRuleTree& tree, CRuleInterpreter&) {
		tree.PlaceInText({"cat"});
		tree["cat"].TextInfo->Word.Text = u"cat";
	};
	const TTreeCheck hasProperties = [](CRuleTree& tree, CRuleInterpreter&, CQuality quality) {
		// Seen is added twice and counts once, and See is a property of its own although Seen
		// begins with it. The second quality replaces the first: a sum of 1 and -5 would be -4.
		EXPECT_EQ(tree.Root->NamedProperties.size(), 2u);
		EXPECT_EQ(tree.Root->NamedProperties.back(), std::u16string_view(u"See"));
		EXPECT_EQ(quality, CQuality(-5));
	};
	const TTreeCheck hasAssignments = [](CRuleTree& tree, CRuleInterpreter& interpreter, CQuality) {
		using enum TDictionaryObjectType;
		const auto id = DictionaryWriter::CDebugInformation::IdOfName;
		std::vector<std::int64_t> words;
		// Flattens the assignments in their order: kind, value, then the words of the mask if
		// there is one. 33 flags make two words, 0xFFFF'FFFF for the first 32 and 1 for the last.
		for (const CDstLangAssignment& assignment : interpreter.DstLangAssignments) {
			EXPECT_EQ(assignment.ConstituentID, tree["cat"].ID);
			words.insert(words.end(), {static_cast<int>(assignment.Kind), assignment.Value});
			words.insert(words.end(), assignment.Mask.begin(), assignment.Mask.end());
		}
		EXPECT_EQ(words, (std::vector<std::int64_t>{'2', id(SemanticClass, u"кошка"), '6', id(GrammemeInfo, u"Dual"),
		                                            '8', id(GrammarCategoryInfo, u"Case"), 0xFFFF'FFFF, 1, 'D',
		                                            id(SurfaceSlotInfo, u"Owner")}));
	};
	// The invariant belongs to the cat's entry in its parent, and a later SetSlot that moves the
	// cat to On has to carry it along.
	const TTreeCheck keepsInvariant = [](CRuleTree& tree, CRuleInterpreter&, CQuality) {
		EXPECT_EQ(tree["cat"].GetEntryInParent().SurfaceSlotInvariant, 3);
	};
	const TTreeCheck standsForTheWord = [](CRuleTree& tree, CRuleInterpreter&, CQuality) {
		const CConstituent& made = *tree["cat"].Parent;
		EXPECT_EQ(made.NamedProperties.at(0), std::u16string_view(u"SubstitutedByRuleOrCollocation"));
		EXPECT_EQ(made.TextInfo->Word.End, 2);
		EXPECT_EQ(Utf8Str(made.TextInfo->Word.Text + u"/" + tree["cat"].TextInfo->Word.Text), "/cat");
	};

	// Two sets of cases are intersected, so {01, 02, 39} and {02, 38, 39} leave 02 and 39. Slots
	// and semantemes are copied as they were before the rule: when Agent and On are exchanged, old
	// gets Agent although the cat has moved to On by then, and sleep gets the cat's Past although
	// Present was set first. The last row sets Plural early and Singular at the end, so much has
	// been changed by the time it fails.
	expectRules({
		{always({AddProperty(u"Seen"), SetQuality(CQuality(1)), AddProperty(u"See"), AddProperty(u"Seen"),
	             SetQuality(CQuality(-5))}),
	     "cat",
	     "cat",
	     {},
	     hasProperties},
		// A slot of the other language excuses one that isn't allowed here.
		{onCats({SetSemanticClassDstLang(u"кошка"), SetGrammemeDstLang(u"Dual"),
	             SetGrammarCategoryDstLang(u"Case", std::vector(33, true)), SetSurfaceSlotDstLang(u"Owner"),
	             SetSlot(u"Quality")}),
	     "Text(*sleep(cat))",
	     "Text(sleep(Quality:cat))",
	     {},
	     hasAssignments},

		// Classes
		{onCats(SetSemanticClass(u"Being")), "sleep(cat, old, cat2)", "sleep(cat, old, cat2) | cat=Being; cat2=Being"},
		{withCats(CopySemanticClass("cat")), "sleep(cat)", "sleep(cat) | sleep=Being"},
		{withCats({ModifyVariable("cat", SetSemanticClass(u"Text")), CopyExactClass("cat")}), "sleep(cat)",
	     "sleep(cat) | sleep=cat; cat=Text"},
		{always(SetSemanticClass(u"cat")), "sleep(Agent:cat)", SlotNotAllowed},
		{always(SetSemanticClass(u"cat")), "sleep", ModelAlreadyChosen, giveModel},
		{withCats(Pro("cat")), "sleep(cat)", ModelAlreadyChosen, giveModel},

		// Grammemes
		{always({SetGrammeme(u"Plural"), SetGrammeme(u"Plural")}), "cat", "cat", giveValues,
	     hasGrammemes("cat", u"Number", "Plural")},
		{always({SetGrammarCategory({u"Case01", u"Case02", u"Case39"}),
	             SetGrammarCategory({u"Case02", u"Case38", u"Case39"})}),
	     "cat", "cat", giveValues, hasGrammemes("cat", u"Case", "Case02 | Case39")},
		{withCats(CopyGrammarCategory("cat", u"Number")), "sleep(cat)", "sleep(cat)", giveValuesAndTense,
	     hasGrammemes("sleep", u"Number", "Plural")},
		{always(SetGrammeme(u"Plural")), "cat", NoGrammarValue},
		{always(SetGrammeme(u"Case01")), "cat", CategoryNotInValue, giveNounValue},
		{withCats(CopyGrammarCategory("cat", u"Number")), "sleep(cat)", NoGrammarValue, giveNounValue},
		{always({SetGrammeme(u"Plural"), SetGrammeme(u"Singular")}), "cat", NothingLeftOfCategory, giveValues},
		{always({SetGrammeme(u"Plural"), SetGrammarCategory({u"Singular"})}), "cat", NothingLeftOfCategory, giveValues},
		// The source must agree as it is now, but gives what it had.
		{withCats({ModifyVariable("cat", SetGrammeme(u"Case01")), SetGrammarCategory({u"Case01", u"Case02"}),
	               CopyGrammarCategory("cat", u"Case")}),
	     "sleep(cat)", "sleep(cat)", giveValues, hasGrammemes("sleep", u"Case", "Case01 | Case02")},
		{withCats({ModifyVariable("cat", SetGrammeme(u"Case01")), SetGrammeme(u"Case02"),
	               CopyGrammarCategory("cat", u"Case")}),
	     "sleep(cat)", NothingLeftOfCategory, giveValues},

		// Semantemes
		{withCats({ModifyVariable("cat", SetSemanteme(u"Present")), SetSemanteme(u"Unreal"),
	               CopySemanticCategory("cat", u"Tense")}),
	     "sleep(cat)", "sleep(cat)", giveValuesAndTense, hasSemantemes("sleep", {u"Past", u"Unreal"})},
		{always(Default({u"Tense"})), "cat", "cat", giveValuesAndTense, hasSemantemes("cat", {u"Real"})},
		{always(Default({u"Tense", u"Mood"})), "cat", "cat", giveValuesAndTense, hasSemantemes("cat", {})},
		{always({Default({u"Tense"}), SetGrammeme(u"Singular")}), "cat", NothingLeftOfCategory, giveValuesAndTense},

		// Slots
		{onCats(SetSlot(u"Agent")), "sleep(Agent/Subject:cat, old)", "sleep(Agent/Subject:cat, old)"},
		{onCats({SetSurfaceSlotInvariant(3), SetSlot(u"On")}),
	     "sleep(Agent/Subject:cat, old)",
	     "sleep(old, On:cat)",
	     {},
	     keepsInvariant},
		{onCats(SetSurfaceSlotInvariant(3)), "sleep(Agent:cat, old)", "sleep(Agent:cat, old)", {}, keepsInvariant},
		{onCats(SetSurfaceSlot(u"Subject")), "sleep(Agent:cat, old)", "sleep(old, /Subject:cat)"},
		{withBoth({ModifyVariable("cat", SetSlotOfVariable("old")), ModifyVariable("old", SetSlotOfVariable("cat"))}),
	     "sleep(Agent:cat, On:old)", "sleep(On:cat, Agent:old)"},
		{onCats(SetSlot(u"Quality")), "Text(*sleep(Agent:cat))", SlotNotAllowed},
		{onCats(SetSlot(u"")), "sleep(Agent/Subject:cat)", NoSlotLeft},
		{always(SetSlot(u"Agent")), "cat", NoSlotLeft},
		{always(SetSurfaceSlot(u"Subject")), "cat", NoSlotLeft},
		{always(SetSlotFromSlotClass(u"Place")), "cat", NoSlotLeft},
		{always(SetSlotFromSlotClass(u"Place")), "sleep(*cat)", "sleep(On:cat)"},
		{always(SetSlotFromSlotClass(u"Place")), "sleep(*glass(milk))", "sleep(Under:glass(milk))"},
		{always(SetSlotFromSlotClass(u"Place")), "sleep(*glass(Substance:milk))", "sleep(In:glass(Substance:milk))"},
		{always(SetSlotFromSlotClass(u"Place")), "sleep(*old)", SlotNotAllowed},
		{withBoth(ModifyVariable("cat", SetSlotFromSlotClassOfVariable("old"))), "sleep(cat, In:old)",
	     "sleep(In:old, On:cat)"},
		{withBoth(ModifyVariable("cat", SetSlotFromSlotClassOfVariable("old"))), "sleep(cat, Agent:old)",
	     SlotNotAllowed},
		{withBoth(ModifyVariable("cat", SetSlotFromSlotClassOfVariable("old"))), "sleep(cat, old)", SlotNotAllowed},

		// The tree
		{withBoth(ModifyVariable("cat", AttachChild("old"))), "sleep(Quality/Attribute:old(the), cat(a))",
	     "sleep(cat(a, Quality/Attribute:old(the)))"},
		{withCats(AttachChild("cat", SetSemanticClass(u"Being"))), "sleep(cat, old)", "sleep(cat, old) | cat=Being"},
		{withBoth(ModifyVariable("cat", AttachChild("old"))), "sleep(cat, Agent:old)", SlotNotAllowed},
		{onCats(AttachChild(This)), "Text(*sleep(cat))", OwnAncestor},
		{Production(CheckController(NoVariable, child("cat", u"cat")), AttachChild("cat")), "Text(*x)",
	     ModificationNotAllowed, linkToEarlierCat},
		{Production(CheckController(NoVariable, child("cat", u"cat")),
	                ModifyVariable("cat", SetSemanticClass(u"Being"))),
	     "Text(*x)", ModificationNotAllowed, linkToEarlierCat},
		{always(NewChild(SetSemanticClass(u"old"), SetSlot(u"Quality"))), "cat(the)", "cat(the, Quality:old')"},
		{always(NewChild(SetSlot(u"Quality"), SetSemanticClass(u"old"))), "cat", NewNodeWithoutClass},
		{withCats(DeleteVariable("cat")), "sleep(cat(the), old, cat2)", "sleep(old)"},
		{always(DeleteVariable(This)), "cat", NoParent},
		{always(ReplaceCurrentConstituentWithNew(SetSemanticClass(u"glass"), AttachChild(This, SetSlot(u"Substance")))),
	     "sleep(Agent/Subject:*cat(the), old)", "sleep(Agent/Subject:glass'(Substance:cat(the)), old)", giveWord,
	     standsForTheWord},
		{always(ReplaceCurrentConstituentWithNew(SetSemanticClass(u"Being"))), "sleep(*cat(the), old)",
	     "sleep(Being', old)"},
		{always(ReplaceCurrentConstituentWithNew({})), "sleep(*cat)", NewNodeWithoutClass},
		{always(ReplaceCurrentConstituentWithNew(SetSemanticClass(u"Being"))), "cat", NoParent},
		{withCats(ReplaceCurrentConstituent("cat")), "sleep(On/Subject:*glass(Substance:cat(the)), old)",
	     "sleep(On/Subject:cat(the), old)"},
		{withCats(ReplaceCurrentConstituent("cat", AttachChild(This))), "sleep(Quality:*old(cat))",
	     "sleep(Quality:cat(Quality:old))"},
		{withCats(ReplaceCurrentConstituent("cat")), "glass(cat)", NoParent},
		{withCats(ReplaceCurrentConstituent("cat")), "sleep(*glass(cat, cat2))", NotOneChain},
		{onCats(ReplaceCurrentConstituent(This)), "Text(*sleep(cat))", OwnAncestor},

		// Every family of actions has done something when the last one fails.
		{withBoth({SetSemanteme(u"Present"), AddProperty(u"Seen"), SetGrammeme(u"Plural"),
	               ModifyVariable("cat", {Default({u"Mood"}), AttachChild("old", SetSlot(u"Quality"))}),
	               NewChild(SetSemanticClass(u"the"), Pro("cat")), SplitConjunctionParent("cat"),
	               ReplaceCurrentConstituentWithNew(SetSemanticClass(u"glass"), AttachChild("cat")),
	               DeleteVariable("old"), SetGrammeme(u"Singular")}),
	     "Text(Content/Clause:*sleep(Agent:cat(the), Agent:cat2, old(a))) | cat+cat2", NothingLeftOfCategory,
	     giveValuesAndTense},
	});
}

TEST_F(RuleActions, NoteWhatWasReplacedAndCopied)
{
	// Nested in another replacement, it acts on the node just made, and the note leads from the
	// first node to the last: t is replaced by Being', with no word of the Text in between.
	const CAction makeBeing = ReplaceCurrentConstituentWithNew(SetSemanticClass(u"Being"));
	// c is the bound conjunct and keeps the original parent, while b and d move to copies of it.
	// The child old is shared by the three conjuncts, so it stays with c and is copied for the
	// other two.
	const auto sharesOld = [](CRuleTree& tree, CRuleInterpreterState& state) {
		EXPECT_EQ(tree.NamesOf(*state.SharedChildConjuncts.Find(&tree["old"])), "b c d");
		EXPECT_EQ(tree.NamesOf(state.SplitConjuncts), "b d");
		EXPECT_EQ(tree.NamesOf(state.CopiedMasters), "old");
	};
	// The chain decides the order: X is bound to d, then b, and with b+c; c+d they rise as b, d,
	// passing over c. Links in a circle, as in b+c; c+b, or links that don't connect the nodes
	// give NotOneChain. When old is attached to b, c and d, the first takes the original with its
	// child and the others take copies without it.
	expectUnfinished({
		// What moves again is copied, and the nested action is for the copy.
		{ModifyVariable(X, AttachChild(Y, SetSurfaceSlot(u"Attribute"))),
	     {{"b", "c", "d"}, {"old"}},
	     "r(b, c, d, old(the))",
	     "r(b(/Attribute:old(the)), c(/Attribute:old'), d(/Attribute:old')) | old copied | old copied"},
		{{ModifyVariable(X, AttachChild(Y)), DeleteVariable(Y)}, {{"b", "c"}, {"old"}}, "r(b, c, old)", "r(b, c)"},
		// Here it is for the original.
		{{ModifyVariable(X, AttachChild(Y)), ReplaceCurrentConstituent(Y, SetSemanticClass(u"Text"))},
	     {{"b"}, {"old"}},
	     "r(b, *t, old)",
	     "r(b(old), old') | old=Text | t replaced by old' | old copied"},
		{ReplaceCurrentConstituentWithNew(SetSemanticClass(u"Text"), makeBeing),
	     {},
	     "r(*t)",
	     "r(Being') | t replaced by Being'"},
		{{ReplaceCurrentConstituent(X), DeleteVariable(X)}, {{"b"}}, "r(*t(b))", "r"},
		{{makeBeing, AttachChild(X)}, {{"r"}}, "r(*t)", OwnAncestor},

		// Members of a chain rise in its order.
		{ReplaceCurrentConstituent(X),
	     {{"d", "b"}},
	     "r(Agent/Subject:*t(u(b, c, d)), v) | b+c; c+d",
	     "r(v, Agent:b, Agent:d) | b+c; c+d | t replaced by b d"},
		{ReplaceCurrentConstituent(X), {{"b", "c"}}, "r(b(*t), c) | b+c", OwnAncestor},
		{ReplaceCurrentConstituent(X), {{"b", "d"}}, "r(*t(u(b, c, d))) | b+c", NotOneChain},
		{ReplaceCurrentConstituent(X), {{"d", "b"}}, "r(*t(u(b, c, d))) | b+c; c+b", NotOneChain},
		{ReplaceCurrentConstituent(X),
	     {{"c", "b"}},
	     "r(On:*glass(b, c)) | b+c",
	     "r(On:b, On:c) | glass+glass' | glass replaced by b | glass' replaced by c | glass split into b c"},

		// Splitting
		{SplitConjunctionParent(X), {{"b"}}, "cat(b, c) | b+c", "cat(b, c) | b+c"},
		{SplitConjunctionParent(X), {{"b"}}, "r(cat(b, c))", "r(cat(b, c))"},
		{SplitConjunctionParent(X), {{"b"}}, "r(cat(b), c) | b+c", ConjunctsNotSiblings},
		{SplitConjunctionParent(X),
	     {{"c"}},
	     "r(u, Agent/Subject:cat(On:b, c, Quality:old(the), d), v) | u+cat; cat+v; b+c; c+d",
	     "r(u, Agent/Subject:cat(c, Quality:old(the)), v, Agent/Subject:cat'(On:b, Quality:old'), "
	     "Agent/Subject:cat'(d, Quality:old')) | u+cat'; cat'+v; cat'+cat; cat+cat' | cat split into cat' cat cat' | "
	     "old copied | old copied",
	     {},
	     sharesOld},
		// Links into a conjunct go with it; the others are for every parent.
		{SplitConjunctionParent(X),
	     {{"b"}},
	     "r(u, cat(b(p), c(q, s), old(t))) | cat->u; p->cat; q->cat; cat->c free; t->cat; s->old; old->c free; b+c",
	     "r(u, cat(b(p), old(t)), cat'(c(q, s), old')) | cat->u; p->cat; q->cat'; cat'->c free; t->cat; s->old'; "
	     "old->c free; cat'->u; t->cat' improper; cat+cat' | cat split into cat cat' | old copied"},
		// A proform has its class from one of the parents only.
		{SplitConjunctionParent(X),
	     {{"b"}},
	     "r(cat(b(p), c(q, s))) | p->cat; q->cat; s->p; s->q; q=>p; b+c",
	     "r(cat(b(p)), cat'(c(q, s))) | p->cat; q->cat'; s->q; cat+cat' | cat split into cat cat'"},
	});
}

TEST_F(RuleActions, AddAndDeleteLinks)
{
	const std::string chain = "r(*t, b, c, d) | b+c; c+d";
	// p and q each have a -> link to b and to c and a => link to c, so a deletion that picks the
	// wrong kind or the wrong end shows in the text. The link p->c is free, which
	// DeleteNontreeLink passes over and DeleteFullConstituentsNontreelink takes.
	const std::string linked = "r(b, c, p, q) | p->b; q->b; p->c free; q->c; p=>c; q=>c; b+c; p+q";
	// Run as a nested action, it leaves "=Text" on the nodes it reached. With ChainHeads and c, b,
	// d bound, that is b alone.
	const CAction mark = SetSemanticClass(u"Text");
	// These are p->b and q->b, the first two links of linked. Deleting q->b then removes p->b too.
	const auto groupFirstTwo = [](CRuleTree& tree, CRuleInterpreterState& state) {
		state.NonTreeLinkGroups.push_back({tree.NonTreeLinks[0], tree.NonTreeLinks[1]});
	};
	const auto notesRemoved = [](CRuleTree&, CRuleInterpreterState& state) {
		EXPECT_EQ(state.RemovedNonTreeLinks.size(), 2u);
	};
	// The antecedent is b although c is bound first, because b heads the chain. The class and
	// semantemes that the same rule has just given b reach t as well.
	const auto isProform = [](CRuleTree& tree, CRuleInterpreterState& state) {
		EXPECT_TRUE(tree["t"].IsSubstitutedProform && tree["t"].WasEverSubstitutedAsProform);
		EXPECT_EQ(tree["t"].SemanticValue, tree["b"].SemanticValue);
		EXPECT_EQ(state.ProformSubstitutions.at(0).Antecedent, &tree["b"]);
		EXPECT_EQ(state.AddedNonTreeLinks, tree.NonTreeLinks);
		EXPECT_EQ(state.SetSemantemes[&tree["b"]].size(), 2u);
	};
	// b+t is there already, so AddConjunctionHead changes its type to 5 instead of adding a second
	// link. Nothing is noted as added, and there is no requirement to check later.
	const auto onlyRetyped = [](CRuleTree& tree, CRuleInterpreterState& state) {
		EXPECT_EQ(tree.ConjunctionLinks[0].Type, 5);
		EXPECT_TRUE(state.AddedConjunctionLinks.empty() && state.DeferredRequirements.empty());
	};
	const auto notesLeft = [](CRuleTree& tree, CRuleInterpreterState& state) {
		EXPECT_EQ(tree.NamesOf(state.LeaveNonTreeLinksNodes), "b c");
		EXPECT_EQ(tree.NamesOf(state.LeaveConjunctionLinksNodes), "t");
	};
	// AddConjunct puts t before the bound node: with c bound, b+c; c+d turns into b+t; t+c; c+d.
	// AddConjunctionHead puts t after it, so with b bound the chain comes out the same. A deletion
	// whose second variable has no nodes does nothing and doesn't fail, while bound nodes without
	// a fitting link give NoLinkToDelete.
	expectUnfinished({
		{AddController(X), {{"c", "b"}}, chain, "r(t, b, c, d) | t->c; t->b; b+c; c+d"},
		{AddController(X, mark, TAddedControllers::ChainHeads),
	     {{"c", "b", "d"}},
	     chain,
	     "r(t, b, c, d) | t->b; b+c; c+d | b=Text"},
		{{AddProform(X), AddProformDifferentClasses(X), AddControllerDifferentClasses(X)},
	     {{"b"}},
	     "t(b)",
	     "t(b) | b->t; b->t free; t->b free"},
		{AddCommonChildController(X, mark),
	     {{"d", "c"}},
	     chain,
	     "r(t, b, c, d) | t=>c; t=>d improper; b+c; c+d | c=Text; d=Text"},
		{AddCommonChildProform(X, mark), {{"b", "c"}}, "t(b, c)", "t(b, c) | b=>t; c=>t | b=Text; c=Text"},
		{AddCommonChildController(X), {{"b", "c"}}, "t(b, c)", NotOneChain},
		{{ModifyVariable(Y, {mark, SetSemanteme(u"Past"), SetSemanteme(u"Real")}), Pro(X)},
	     {{"c", "b"}, {"b"}},
	     chain,
	     "r(t, b, c, d) | t->b; t->c improper; b+c; c+d | t=Text; b=Text",
	     {},
	     isProform},
		{Pro(X), {}, "t", "t"},
		{{LeaveNonTreeLinks(X), LeaveConjunctionLinks(This)}, {{"b", "c"}}, "t(b, c)", "t(b, c)", {}, notesLeft},

		{AddConjunct(X, 0, mark), {{"b"}}, chain, "r(t, b, c, d) | b+c; c+d; t+b | b=Text"},
		{AddConjunct(X, 0), {{"c"}}, chain, "r(t, b, c, d) | b+t; c+d; t+c"},
		{AddConjunctionHead(X, 0), {{"b"}}, chain, "r(t, b, c, d) | t+c; c+d; b+t"},
		{AddConjunctionHead(X, 5), {{"b"}}, "r(b, *t) | b+t", "r(b, t) | b+t", {}, onlyRetyped},
		{AddConjunct(This, 0), {}, chain, SelfConjunction},

		{DeleteNontreeLink(X, NoVariable),
	     {{"b"}},
	     linked,
	     "r(b, c, p, q) | p->c free; q->c; p=>c; q=>c; b+c; p+q",
	     {},
	     notesRemoved},
		{{DeleteNontreeLink(NoVariable, X), DeleteCommonChildLink(Y, X), DeleteConjunctionLink(X, NoVariable)},
	     {{"p"}, {"c"}},
	     linked,
	     "r(b, c, p, q) | q->b; p->c free; q->c; q=>c; b+c"},
		{{DeleteFullConstituentsNontreelink(X, Y), DeleteConjunctionLink(Z, X)},
	     {{"c"}, {"p", "q"}, {"b"}},
	     linked,
	     "r(b, c, p, q) | p->b; q->b; q->c; p=>c; q=>c; p+q"},
		{DeleteNontreeLink(X, Y), {{"b"}}, "r(b, p) | p->b", "r(b, p) | p->b"},
		{DeleteNontreeLink(X, Y), {{"b", "c"}, {"p"}}, linked, NoLinkToDelete},
		// A group goes as a whole, so its next member finds no link.
		{DeleteNontreeLink(X, Y),
	     {{"b"}, {"q"}},
	     linked,
	     "r(b, c, p, q) | p->c free; q->c; p=>c; q=>c; b+c; p+q",
	     groupFirstTwo,
	     notesRemoved},
		{DeleteNontreeLink(NoVariable, X), {{"q", "p"}}, linked, NoLinkToDelete, groupFirstTwo},
	});
}

TEST_F(RuleActions, WhatIsNoActionIsAnInternalError)
{
	using enum TRuleItemKind;
	// Built from kind and operands directly. Some are kinds that aren't actions, such as CheckAnd;
	// others lack an operand or have one that doesn't fit, such as a deletion with no variable at
	// either end.
	const CAction broken[] = {
		CAction(DeleteSlot, {}),
		CAction(CheckAnd, {}),
		CAction(UpdateFunction, {TRuleFunction::ExactClass, COperand::Unread(), This}),
		CAction(UpdateFunction, {TRuleFunction::Default, COperand::Word(0)}),
		CAction(UpdateFunction, {TRuleFunction::Default, COperand::Word(2), COperand::SemantemeCategory(u"Mood")}),
		CAction(CopyExactClass, {X}),
		CAction(SetSurfaceSlotInvariant, {COperand::Word(0)}),
		CAction(DeleteNontreeLink, {NoVariable, NoVariable}),
	};
	// Made ahead of the loop, so an exception while the dictionary is built can't pass for the
	// expected one.
	dictionary();
	// runUnfinished catches CInterpreterException alone, so the internal error comes through. An
	// ordinary failure would be returned as a code, and the expectation would not be met.
	for (const CAction& action : broken)
		EXPECT_THROW(runUnfinished({action, {}, "cat", ""}, Assemble(action, grammar)), CInternalException);
}
