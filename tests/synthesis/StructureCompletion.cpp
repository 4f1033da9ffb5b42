/*
 * Completes small target trees and checks the result: the grammatical values of words, joined
 * conjuncts, words left unsaid and a pronoun that is refused. The fixture builds a tiny grammar
 * with its own verb, pronoun and conjunction. Each test writes a tree as text, complete() narrows
 * some of its nodes and runs CStructureCompletion, and the helpers then read the outcome. They
 * look at the last completion, so complete() must come first.
 */
#include "synthesis/StructureCompletion.h"

#include "coordination/TargetTreeTest.h"
#include "dictionary/rules/ReferentialControlRule.h"
#include "dictionary_writer/RequiredFillingRules.h"
#include "dictionary_writer/RuleActions.h"
#include "dictionary_writer/RuleConditions.h"

namespace {

// Each case leaves one step something to do. Toms need not be named, and nouns and adjectives can be joined.
class StructureCompletion : public CTargetTreeTest {
protected:
	StructureCompletion() : CTargetTreeTest(CTinyGrammar::TVerbs::None)
	{
		const CClass* const tom = grammar.AddWord(u"tom", u"Noun", grammar.Being).LexicalVariants[0];
		grammar.AddWord(u"news", u"Noun", grammar.Being);
		grammar.AddWord(u"young", u"Adjective", grammar.Property);
		// The verbs come first, because they add the Subject slot that the links of the pronoun's
		// rule name.
		describeVerbs(*tom);
		describePronoun();
		const std::int32_t comma = grammar.Punctuators.Add({.Name = u"Comma", .Forms = {u","}}).Number;
		// The condition admits both nouns and adjectives, so a conjunction between two nouns can
		// pass to their attributes.
		grammar.ConjunctionRules.Add(
			{.Name = u"And", .Type = u"Addition", .CommonCondition = u"Noun | Adjective", .Punctuators = {{comma}}});
	}

	// Whether all went well. Each selection is a node and a grammeme that its model is narrowed to.
	bool complete(const std::string& notation,
	              const std::vector<std::pair<std::string, std::u16string>>& selections = {})
	{
		CConstituentHypothesis& chosen = finish(notation);
		// The links of the notation get the general type, which leaves open which conjunction
		// joins the words.
		for (CSemanticStructureConjunctionLink& link : tree->ConjunctionLinks)
			link.Type = dictionary().Header().AnyConjunctionType;
		// The models have to be narrowed before the completion starts, as it works from them.
		for (const auto& [node, grammeme] : selections)
			select((*tree)[node], grammeme);
		return complete(chosen);
	}
	// Each call replaces the former completion, and references into its structure must not be kept
	// across calls.
	bool complete(CConstituentHypothesis& chosen) { return completion.emplace(chosen).Complete(); }
	void select(CConstituent& node, std::u16string_view grammeme) const
	{
		CGrammarValueSet value = node.GrammarValue;
		EXPECT_TRUE(value.SelectGrammeme(dictionary().FindGrammemeByName(grammeme)));
		// Restricts a copy of the model and hands it to the node. The selection fails the test if
		// the word's value or its model can't take the grammeme.
		auto model = std::make_unique<CSynthesisModel>(*node.Model);
		EXPECT_TRUE(model->RestrictGrammarValue(value));
		node.SetModel(model.release());
	}

	// The completed structure has nodes of its own, so a name is first resolved in the source tree
	// and then looked up by ID. This suits nodes that are still there after completion, not those
	// that were merged away.
	const CConstituent& find(std::string_view name) const
	{
		CConstituentIdMap nodes;
		completion->GetStructure().Root->AddSubtreeToIdMap(nodes);
		return *nodes.at((*tree)[name].ID);
	}
	std::string valueOf(std::string_view node, std::u16string_view category) const
	{
		return Utf8Str(find(node).GrammarValue.GetCategoryText(grammar.Grammar.Category(category)));
	}
	// The omitted words are kept as pointers to nodes of the completed structure, so a node of the
	// source tree would never be found among them.
	bool isSaid(std::string_view node) const { return !completion->GetOmittedConstituents().contains(&find(node)); }

	std::optional<CStructureCompletion> completion;

private:
	// "Man" may stand for anything that was named before. "News" can't be old, as a rule says that knows in which
	// slots words stand.
	void describePronoun()
	{
		using namespace DictionaryWriter::Rules;
		CClass& pronoun = *grammar.AddWord(u"man", u"Noun", grammar.Reference).LexicalVariants[0];
		pronoun.CanBeReferentiallyControlled = true;
		grammar.ReferentialRules.Add(
			u"Pronoun",
			{{.Name = u"Man", .ProformClasses = {&pronoun}, .Links = {{u"Subject", u"Subject"}}, .MayPrecede = true}});
		// The rule applies to "news" with the child "old" and removes that child. The check of
		// #DefaultFiller makes it depend on the slot in which the word stands.
		const CCondition areOld = {CheckSemanticClass(u"news"), CheckNot(CheckGrammeme(u"#DefaultFiller")),
		                           CheckChild("old", CheckSemanticClass(u"old"))};
		grammar.TransformationRules.AddSynthesisRule(
			{.Name = u"No old news",
		     .Body = grammar.TransformationRules.Body(Production(areOld, DeleteVariable("old"))),
		     .IsCalledAfterSyntaxStructureCreation = true});
	}

	void describeVerbs(const CClass& understoodSubject)
	{
		grammar.AddWord(u"sleep", u"Verb", grammar.Process);
		// Two subjects can fill the role at once, which the trees with cat and cat2 need before
		// their conjuncts are joined.
		grammar.SemanticSlots.Add({.Name = u"Agent", .AllowsMultipleFilling = true});
		grammar.ClassSlots.Add(grammar.Process, {.Slot = u"Agent", .Fillings = {{.Classes = {&grammar.Being}}}});
		// Names tom as the filler that is understood when the subject isn't said.
		const DictionaryWriter::CRequiredFillingDescription fillings[] = {{.FillerClass = &understoodSubject}};
		// Agreement in Number ties the subject to its verb, so a plural verb asks for a plural
		// subject.
		grammar.SurfaceSlots.Add(
			{.Name = u"Subject",
		     .AgreementRule = grammar.AgreementRules.Add(u"Number", {{{.Categories = {u"Number"}}}}),
		     .RequiredFillingRule = AddRequiredFillingRule(grammar, u"Understood subject", fillings)});
		grammar.Grammar.AddCategory(
			{u"Government", TGrammarCategoryKind::LexicalSyntactic, {u"Intransitive", u"Transitive"}});
		// Slots are given for Intransitive alone, where the Agent becomes the Subject. Transitive
		// exists as a grammeme but has no slots here.
		const auto government = grammar.SyntParadigms.AddLevel(
			u"Government",
			{{.Grammeme = u"Intransitive", .Slots = {{u"Subject", u"Noun"}}, .Diatheses = {{u"Agent", {u"Subject"}}}}});
		// The order puts the subject before the verb, so the first word of the subject is also the
		// first of the sentence.
		grammar.SyntParadigms.Add({.Name = u"Verbs",
		                           .Categories = {u"PartOfSpeech", u"Number"},
		                           .Condition = u"Verb",
		                           .LexicalLevels = {government},
		                           .Order = {{u"Statement", u"Subject, core"}}});
	}
};

TEST_F(StructureCompletion, EachWordGetsTheValuesOfItsFormAndPlace)
{
	const struct {
		std::string Tree;
		std::vector<std::pair<std::string, std::u16string>> Selections;
		std::string Node;
		std::u16string Category;
		std::string Value;
	} cases[] = {
		// Only the outermost words stand at an edge.
		{"sleep(Agent/Subject:cat(Quality/Attribute:old, Quality/Attribute:young))",
	     {},
	     "old",
	     u"#LeftEdge",
	     "#AtLeftEdge"},
		{"sleep(Agent/Subject:cat(Quality/Attribute:old, Quality/Attribute:young))",
	     {},
	     "young",
	     u"#LeftEdge",
	     "#NotAtLeftEdge"},
		// Its forms are written with a small letter.
		{"sleep(Agent/Subject:cat)", {}, "cat", u"#Capitalization", "#Lowercase"},
		// The verb has the last word, though "news" has no plural.
		{"sleep(Agent/Subject:news)", {{"sleep", u"Plural"}}, "news", u"Number", "Plural"},
		// One of the forms that are left.
		{"sleep(Agent/Subject:cat)", {}, "cat", u"Attribute?", "NoAttribute"},
	};
	// The tree is part of each message, since several cases differ just in the node or category
	// they look at.
	for (const auto& c : cases) {
		EXPECT_TRUE(complete(c.Tree, c.Selections)) << c.Tree;
		EXPECT_EQ(valueOf(c.Node, c.Category), c.Value) << c.Tree;
	}
}

TEST_F(StructureCompletion, ConjunctsAreJoinedWhereTheyCanBe)
{
	EXPECT_TRUE(complete(
		"sleep(Agent/Subject:cat(Quality/Attribute:old), Agent/Subject:cat2(Quality/Attribute:young)) | cat+cat2"));
	// The two cats become one word that takes both attributes, and the conjunction moves down to
	// join old and young.
	EXPECT_EQ(tree->Text(*completion->GetStructure().Root),
	          "sleep(<Agent/Subject:cat(<Quality/Attribute:old, <Quality/Attribute:young))");
	EXPECT_EQ(tree->LinksText(completion->GetStructure()), "old+young");

	// No rule has chosen a conjunction.
	EXPECT_TRUE(complete("sleep(Agent/Subject:cat, Agent/Subject:cat2) | cat+cat2"));
	// Without attributes there is nothing lower to join. No link is left, and the completion still
	// counts as a success.
	EXPECT_EQ(tree->LinksText(completion->GetStructure()), "");
}

TEST_F(StructureCompletion, UnderstoodWordsStayUnsaid)
{
	EXPECT_TRUE(complete("sleep(Agent/Subject:tom)"));
	EXPECT_FALSE(isSaid("tom"));
	// With an attribute of its own the same word has to be said, as the understood subject is tom
	// alone.
	EXPECT_TRUE(complete("sleep(Agent/Subject:tom(Quality/Attribute:old))"));
	EXPECT_TRUE(isSaid("tom"));
}

// A rule wants something else in the place of the pronoun that was chosen.
TEST_F(StructureCompletion, PronounThatDoesNotSuitItsPlaceIsReported)
{
	// The second round completes the same tree with its link unchanged, which shows that the
	// failure comes from the pronoun and not from the tree.
	for (const bool isPronoun : {true, false}) {
		CConstituentHypothesis& chosen =
			finish("sleep(Agent/Subject:cat, Agent/Subject:news(Quality/Attribute:old)) | news->cat");
		// The first rule of the first group, which is the one that describePronoun() has added.
		const auto& rule = *(*dictionary().ReferentialControlRules()[0])[0];
		if (isPronoun) {
			// The model and the type are changed together, so that the link from news to cat is a
			// pronoun chosen by synthesis under this rule.
			tree->NonTreeLinks[0].Model =
				new CAnaphoricModel(CNonTreeLinkModel::TOrigin::Synthesis, {}, CAnaphoricModel::TProform::InText, rule);
			tree->NonTreeLinks[0].Type = TNonTreeLinkType::Anaphoric;
		}
		EXPECT_EQ(complete(chosen), !isPronoun);
	}
}

} // namespace
