/*
 * Checks how COrderSynthesizer places the children of a verb by an order rule written as text. The
 * fixture builds a tiny grammar around that rule and installs it, Make then sets up a tree with
 * its source text, and Rate or Arrange runs the synthesizer on the root. Translate, Control and
 * the tree's own links add constraints between those steps. Rate leaves the tree as it is, but
 * Arrange changes it, so a later call in the same test starts from the arranged tree.
 */
#include "synthesis/word_order/OrderSynthesizer.h"

#include "semantics/translations/Translation.h"
#include "support/InstalledDictionary.h"
#include "support/Languages.h"
#include "support/MeaningTree.h"
#include "support/SentenceHeap.h"
#include "synthesis/models/SynthesisModel.h"

#include <gtest/gtest.h>

namespace {

using TKind = CCollocation::TKind;
using TSearch = COrderSynthesizer::TSearch;
using TOutcome = COrderSynthesizer::TOutcome;
using TSharedChildren = COrderSynthesizer::TSharedChildren;

// "Sleep" under an order rule. It has the slots A, B and C for nouns, one inside its brackets, and stands in a
// collocation with an A and a B.
class COrderedClause {
public:
	// Empty until Make is called. Each Make replaces the tree, so references to nodes,
	// translations and links of the former one must not be kept.
	std::optional<CMeaningTree> Tree;

	explicit COrderedClause(const std::u16string& order, TKind kind = TKind::Collocation)
	{
		// The spare order names Question, while Make selects Telling on the root, so that the
		// order under test is the one that applies.
		grammar.Grammar.AddCategory({u"Mood", TGrammarCategoryKind::UniversalSyntactic, {u"Telling", u"Question"}});
		grammar.SurfaceSlots.AddClass({.Name = u"Hidden", .IsInternal = true});
		std::vector<DictionaryWriter::CParadigmLevel> levels;
		// The names are copied into strings, so that the comparison with Inner below compares
		// characters and not pointers.
		for (const std::u16string name : {u"A", u"B", u"C", u"Inner"}) {
			grammar.SurfaceSlots.Add({.Name = name,
			                          .Class = name == u"Inner" ? u"Hidden" : u"",
			                          .SemanticSlots = {u"Agent"},
			                          .AllowsMultipleFilling = true});
			// Every slot is an optional level of its own, so a tree may fill just some of them.
			levels.push_back(grammar.SyntParadigms.AddOptional({{name, u"Noun"}}));
		}
		grammar.SyntParadigms.Add({.Name = u"Clauses",
		                           .Categories = {u"PartOfSpeech", u"Number", u"Mood"},
		                           .Condition = u"Verb",
		                           .UniversalLevels = levels,
		                           .Order = {{u"Tested", order}, {u"Spare", u"{A, B, C}, core", u"Question"}}});
		grammar.Collocations.AddSource({.Name = u"Phrases"});
		// The order of the children matters: A is item 0 and B is item 1, and Translate relies on
		// these numbers.
		phrase =
			grammar.Collocations.Add(*std::ranges::find(grammar.Classes.All(), u"sleep", &CTinyGrammar::CClass::Name),
		                             {.Name = u"phrase",
		                              .Root = {.Children = {{.SurfaceSlots = {u"A"}}, {.SurfaceSlots = {u"B"}}}},
		                              .Kind = kind,
		                              .Source = u"Phrases"});
		control = grammar.ControlRules.Add(u"FromTheLeft", {{.Path = u"A", .ControllerCanBeRight = false}});
		// The grammar must be complete here, as this builds the dictionary that SetLanguages and
		// the lookups by label work with. The sentence heap is made last, once languages and
		// settings are in place.
		installed.emplace(grammar);
		context.SetLanguages(English, English);
		context.LoadSettings({});
		sentenceHeap.emplace();
	}
	// Members die in reverse order of declaration, so the tree, declared first, would outlive the
	// heap, the context and the dictionary whose classes its nodes point to. Resetting it here
	// makes it go first.
	~COrderedClause() { Tree.reset(); }

	// The words are those of the source text.
	COrderedClause& Make(std::string_view notation, std::initializer_list<std::string_view> words)
	{
		Tree.emplace(dictionary(), notation);
		// A word that is left out gets no place in the source text, which is how a test takes away
		// the source order.
		Tree->PlaceInText(words);
		// Only the root is a clause. All other nodes, even an attribute deeper down, are nouns.
		Tree->Root->ForEachInSubtree([&](CConstituent& node) {
			const CSyntParadigm& paradigm = findParadigm(&node == Tree->Root ? "Clauses" : "Nouns");
			using enum CSynthesisModel::TProform;
			node.SetModel(CSynthesisModel::CreateForClass(*node.Class, paradigm, Never, CSynthesisModel::TEmergency::No)
			                  .release());
		});
		Tree->Root->GrammarValue.SelectGrammeme(dictionary().FindGrammemeByName(u"Telling"));
		return *this;
	}
	// The verb stands for the whole collocation, these nodes for its items.
	void Translate(std::initializer_list<std::string_view> items)
	{
		// Needs the tree of the last Make. Items are matched by position: with cat1 and cat2, cat1
		// gets number 0, the A of the phrase, and cat2 number 1, its B. More than two items would
		// run past the children of the phrase.
		const CCollocationItem& root = resolve<CCollocation>(phrase).GetRootItem();
		auto* const whole = new CTranslation(Tree->Root->ID, *Tree->Root->Class);
		whole->SetTargetItem(root);
		Tree->Root->Translations.push_back(whole);
		int number = 0;
		for (const std::string_view item : items) {
			(*Tree)[item].Translations.push_back(
				whole->DeriveForTargetItem(root.GetChildren()[number], number).release());
			++number;
		}
	}
	// The controller may only stand before its proform.
	void Control(std::string_view proform, std::string_view controller)
	{
		// The rule was added with a single slot description, hence the index 0.
		Tree->Link(proform, controller).Model =
			new CSlotControlModel(CNonTreeLinkModel::TOrigin::Synthesis, NoConstituentIdentity, nullptr,
		                          *resolve<CSlotControlRule>(control)[0]);
	}

	// The result is a sum of penalties in units: 0 when nothing is wrong, and below it when the
	// rule charges for a place. A new synthesizer is made for each call, so links added in between
	// are taken into account.
	int Rate(TSearch search = TSearch::Thorough, TSharedChildren sharedChildren = TSharedChildren::MayMove)
	{
		return COrderSynthesizer(*Tree->Root, *Tree, sharedChildren)
		    .SynthesizeOrder(TOutcome::OnlyRated, search)
		    .Units();
	}
	std::string Arrange(TSearch search = TSearch::Thorough)
	{
		COrderSynthesizer(*Tree->Root, *Tree, TSharedChildren::MayMove).SynthesizeOrder(TOutcome::Arranged, search);
		return Tree->Text();
	}

private:
	// Kept after installation because its image turns labels into the identifiers that resolve
	// looks up.
	CTinyGrammar grammar;
	DictionaryWriter::CLabel phrase, control;
	std::optional<CInstalledDictionary> installed;
	CEngineContext context;
	// Must stand after the context, which it refers to, and before the heap: the heap is then
	// destroyed while the context is still in scope.
	const CEngineContextScope contextScope{context};
	std::optional<CSentenceHeap> sentenceHeap;

	const CSemanticDictionary& dictionary() const { return context.GetDictionary(English); }
	template <class T>
	const T& resolve(DictionaryWriter::CLabel label) const
	{
		return *ResolveObjectId<T>(&dictionary().Header(), grammar.Image.GetId(label));
	}
	const CSyntParadigm& findParadigm(std::string_view name) const
	{
		for (const CSyntParadigm* const paradigm : dictionary().SyntParadigms()) {
			if (Utf8Str(GetDebugInfoOf(paradigm).Name()) == name)
				return *paradigm;
		}
		// Has to leave the function by itself, for there is no paradigm to return.
		GenerateInternalError("no such paradigm");
	}
};

TEST(OrderSynthesizer, ArrangesChildrenWithTheirConjuncts)
{
	// In the written tree, < marks a child to the left of the verb and > one to the right. Inner
	// gets neither, and although the rule doesn't mention it, that costs nothing.
	COrderedClause clause(u"A, core, B, C");
	const char* const notation = "sleep(/B:cat, /Inner:cat1, /A:cat2, /A:cat3, /C:cat4)";
	clause.Make(notation, {"cat4", "cat", "cat1", "sleep", "cat2", "cat3"}).Tree->Conjoin({"cat2", "cat3"});
	EXPECT_EQ(clause.Rate(), 0);
	EXPECT_EQ(clause.Tree->Text(), notation);
	EXPECT_EQ(clause.Arrange(), "sleep(</A:cat2, </A:cat3, /Inner:cat1, >/B:cat, >/C:cat4)");

	// A conjunct in between hangs on another word.
	clause.Make("sleep(/A:cat2, /B:cat(/Attribute:cat5), /A:cat3)", {"cat2", "cat3", "sleep", "cat", "cat5"})
		.Tree->Conjoin({"cat2", "cat5", "cat3"});
	EXPECT_EQ(clause.Arrange(), "sleep(</A:cat2, </A:cat3, >/B:cat(/Attribute:cat5))");

	// What isn't written needs no place.
	clause.Make("sleep(/B:cat, /A:cat2)", {"cat", "sleep", "cat2"});
	(*clause.Tree)["cat2"].IsSubstitutedProform = true;
	EXPECT_EQ(clause.Arrange(), "sleep(/A:cat2, >/B:cat)");
}

TEST(OrderSynthesizer, FollowsTheSourceTextWhereNoRuleFits)
{
	// The exclamation mark demands that A be filled. This tree has no A, so a thorough search
	// fails and each child goes to the side it had in the text: cat2 before the verb, cat after
	// it.
	COrderedClause clause(u"A!, core, B, C");
	clause.Make("sleep(/B:cat, /C:cat2)", {"cat2", "sleep", "cat"});
	EXPECT_EQ(clause.Rate(), FailureQuality.Units());
	EXPECT_EQ(clause.Arrange(), "sleep(</C:cat2, >/B:cat)");
	// A quick search doesn't mind the empty place.
	EXPECT_EQ(clause.Rate(TSearch::Quick), 0);
	// Here the rule decides after all: B and C both follow the core, although cat2 came before the
	// verb in the text.
	EXPECT_EQ(clause.Arrange(TSearch::Quick), "sleep(>/B:cat, >/C:cat2)");
	// Without children there is nothing to arrange, so even the unfilled A does no harm.
	EXPECT_EQ(clause.Make("sleep", {"sleep"}).Rate(), 0);
}

TEST(OrderSynthesizer, HeedsLinksBetweenChildren)
{
	// Braces leave the order of their members open, so the text can choose: cat2 comes before cat.
	// An A behind the verb costs 100.
	COrderedClause clause(u"{A, B}, core, {A -100, B}");
	clause.Make("sleep(/A:cat, /B:cat2(/Attribute:cat3))", {"cat2", "cat3", "cat", "sleep"});
	EXPECT_EQ(clause.Arrange(), "sleep(</B:cat2(/Attribute:cat3), </A:cat)");
	clause.Control("cat3", "cat");
	// The controller cat must now precede cat3, which sits inside cat2, so the whole of cat2 has
	// to follow cat.
	EXPECT_EQ(clause.Arrange(), "sleep(</A:cat, </B:cat2(/Attribute:cat3))");

	// The child is put on the right by hand. If it may move, it returns to the left for free; if
	// it must keep its side, A stands behind the verb and the rule charges 100.
	clause.Tree->Share("cat3", "cat");
	(*clause.Tree)["cat"].GetEntryInParent().IsLeft = false;
	(*clause.Tree)["cat"].GetEntryInParent().IsRight = true;
	EXPECT_EQ(clause.Rate(), 0);
	EXPECT_EQ(clause.Rate(TSearch::Thorough, TSharedChildren::KeepSide), -100);
}

TEST(OrderSynthesizer, DoesNotChargeHypothesesForWhatMayStayUnsaid)
{
	// Any A costs 500. A link from cat to cat2 makes cat something that may stay unsaid, which
	// lifts the charge, but an improper link doesn't count and brings it back.
	COrderedClause clause(u"A -500, B, core");
	clause.Make("sleep(/A:cat, /B:cat2)", {"cat", "cat2", "sleep"});
	EXPECT_EQ(clause.Rate(), -500);
	clause.Tree->Link("cat", "cat2");
	EXPECT_EQ(clause.Rate(), 0);
	clause.Tree->NonTreeLinks[0].IsImproperLink = true;
	EXPECT_EQ(clause.Rate(), -500);
}

// A term keeps its own order, and nothing comes between its words. Another collocation yields to the source text.
TEST(OrderSynthesizer, KeepsCollocationsTogether)
{
	struct CCase {
		TKind Kind;
		std::initializer_list<std::string_view> Words;
		const char* Arranged;
	};
	// The rule leaves all three free on the left. In the last case only the verb has a place in
	// the text, so there is no source order to yield to and the phrase's own order, A before B,
	// shows again.
	const CCase cases[] = {
		{TKind::Collocation, {"cat2", "cat1", "cat3", "sleep"}, "sleep(</B:cat2, </A:cat1, </C:cat3)"},
		{TKind::Term, {"cat2", "cat1", "cat3", "sleep"}, "sleep(</C:cat3, </A:cat1, </B:cat2)"},
		{TKind::Collocation, {"sleep"}, "sleep(</C:cat3, </A:cat1, </B:cat2)"}};
	for (const CCase& test : cases) {
		// The kind is part of the dictionary, so each case needs a clause of its own.
		COrderedClause clause(u"{C, B, A}, core", test.Kind);
		clause.Make("sleep(/A:cat1, /B:cat2, /C:cat3)", test.Words).Translate({"cat1", "cat2"});
		EXPECT_EQ(clause.Arrange(), test.Arranged);
	}
}

} // namespace
