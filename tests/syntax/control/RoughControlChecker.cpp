/*
 * Tests the checks that decide whether one word may fill the Clause slot of another, on
 * constituents built by hand instead of by a parse. Each case describes a tiny English dictionary
 * with the rules under test, reads a few words of it and links all but the first into a chain. The
 * control checker of the graph is then asked about the missing link, between word 0 and word 1. It
 * can be asked by the parent's model alone, by the two words, by a grandchild or for a quality.
 * The dictionary has to be described and written before the context is set up, and the words are
 * read last.
 */
#include "../rough/SmallText.h"
#include "context/EngineContext.h"
#include "foundation/EngineHeap.h"
#include "support/LanguagePair.h"
#include "syntax/models/QualityCalculator.h"
#include "syntax/rough/GenericConstituentsGraph.h"

#include <gtest/gtest.h>

namespace {

using DictionaryWriter::CCheckDescendantDescription;
using DictionaryWriter::CControlVariantDescription;
using enum CSlotCheckDescendantRule::TCheckType;
using enum CSlotControlRuleVariant::TProformType;

// The rules that a case tries out.
struct CRulesOfClause {
	std::vector<CControlVariantDescription> Control = {};
	// Becomes a second rule of the same slot. When both are given, their qualities add up.
	std::vector<CControlVariantDescription> ControlForEllipsis = {};
	// Hangs on the slot, so it holds for any pair of words, and its path starts at the parent with
	// the step Clause.
	std::optional<CCheckDescendantDescription> OfSlot = {};
	std::optional<CCheckDescendantDescription> OfAskingForm = {}; // the only form of "ask"
};

// Words of one paradigm, each the Object or Attribute of the one before, except for the first two: whether the second
// may be the Clause of the first is the question.
class CClauseLink {
public:
	using TParentRules = CRoughControlChecker::TParentRules;

	CClauseLink(std::u16string_view text, CRulesOfClause rules)
	{
		// The rules are moved away here and can't be used below. The order of the calls matters:
		// the description must be complete before Write, and read takes its dictionary from the
		// context, so it comes after the languages and settings.
		describe(languages.English, std::move(rules));
		languages.Write();
		context.SetLanguages(English, Russian);
		context.LoadSettings({});
		read(text);
	}

	CRoughControlChecker& Checker() { return graph->ControlCheckState; }
	const CQualityCalculator& Calculator() const { return graph->QualityCalculator; }
	CGenericConstituent& Word(int index) { return graph->GetConstituent(index); }
	// Searches the child slots of word 0 by slot number, so that constituent must exist and its
	// model must have the slot. All words share one paradigm, which is why read can also use the
	// result to find slots of the other words.
	const CSurfaceSlotInstance& Slot(std::u16string_view name)
	{
		return *std::ranges::find(Word(0).Model->ChildSlots, languages.English.SurfaceSlots.Slot(name),
		                          &CGenericChildSlot::GetSlotNumber)
		            ->SlotInstance;
	}

	// Without a range, everything from word 1 to the end of the text may be searched. A narrower
	// range hides words on the right from the rules.
	bool Check(std::optional<CRoughControlRange> range = {}, TParentRules parentRules = TParentRules::Check)
	{
		return Checker().CheckControl(Word(0), Word(0).GrammarValue, Slot(u"Clause"), Word(1), Word(1).GrammarValue,
		                              range.value_or(CRoughControlRange{1, graph->GetPositionCount()}), parentRules);
	}
	// No child is passed, so the answer can't depend on which word would become the Clause.
	bool CheckModel() { return Checker().CheckModelControl(*Word(0).Model, Slot(u"Clause")); }
	// Treats word 2 as the Object of word 1, so the text needs at least three words.
	bool CheckGrandchild()
	{
		return Checker().CheckGrandchildRules(Word(0), Slot(u"Clause"), Word(1), Word(2), Slot(u"Object"));
	}
	CQuality Quality(CRoughControlChecker::TEmergencyPenalty penalty = CRoughControlChecker::TEmergencyPenalty::Without)
	{
		return Checker().CalculateControlQuality(Word(0), Word(0).GrammarValue, Slot(u"Clause"), Word(1), penalty);
	}

private:
	CLanguagePair languages;
	CEngineContext context;
	const CEngineContextScope scope{context};
	std::optional<CGenericLexicalStructure> words;
	// Declared before the graph and the switcher so that it outlives both: members are destroyed
	// in reverse order.
	CSembraHeap heap{nullptr};
	std::optional<CGenericConstituentsGraph> graph;
	std::optional<CMemoryManagerSwitcher> sentenceHeap;

	// Takes the rules by value because the variants are completed in place below. All five lexemes
	// get the same three optional slots, and their Kind decides what they may fill: "say" and
	// "ask" a Clause, the others an Object or an Attribute.
	static void describe(DictionaryWriter::CDictionary& language, CRulesOfClause rules)
	{
		using namespace DictionaryWriter;
		using enum TGrammarCategoryKind;
		language.IsDraft = true;
		language.Grammar.AddCategory({u"Kind", ClassifyingForLexeme, {u"Verb", u"Asking", u"Noun", u"Question"}});
		// Separates the form of "ask" from all others, so that a rule can be attached to that form
		// alone.
		language.Grammar.AddCategory({u"Use", UniversalSyntactic, {u"Plain", u"Asks"}});
		CClassDescription& anything = language.Classes.Add({.Name = u"Anything"});
		CClassDescription& pronouns = language.Classes.Add({.Name = u"Pronouns", .Parent = &anything});
		for (const auto& [lemma, kind] : {std::pair{u"say", u"Verb"},
		                                  {u"ask", u"Asking"},
		                                  {u"cat", u"Noun"},
		                                  {u"it", u"Noun"},
		                                  {u"what", u"Question"}}) {
			// "it" lies below Pronouns, which lies below Anything, so it belongs to both classes.
			// The other words are outside Pronouns and can't satisfy a variant that wants one.
			CClassDescription& meaning =
				language.Classes.Add({.Name = lemma,
			                          .Parent = lemma == std::u16string_view(u"it") ? &pronouns : &anything,
			                          .Type = CClassDescription::TType::Lexical});
			language.Lexemes.Add(
				{.Lemma = lemma, .Grammemes = language.Grammar.Grammemes({kind}), .LexicalVariants = {&meaning}});
		}
		// Clause, Object and Attribute all express this one role, so a word that has two of them
		// filled needs it more than once.
		language.SemanticSlots.Add({.Name = u"Role", .AllowsMultipleFilling = true});
		language.ClassSlots.Add(anything, {.Slot = u"Role", .Fillings = {{.Classes = {&anything}}}});

		// A case can't name the class of pronouns, since its rules are written before the
		// dictionary exists, so it is filled in here. With no variants the label stays empty and
		// the slot has no such rule.
		const auto addControl = [&](std::u16string name, std::vector<CControlVariantDescription>& variants) {
			for (CControlVariantDescription& variant : variants)
				variant.ProformClass = variant.ProformType == Pronoun ? &pronouns : nullptr;
			return variants.empty() ? CLabel() : language.ControlRules.Add(name, variants);
		};
		const auto addCheck = [&](std::u16string name, const std::optional<CCheckDescendantDescription>& rule) {
			return rule ? language.ControlRules.AddCheckDescendantRule(name, *rule) : CLabel();
		};
		language.SurfaceSlots.Add({.Name = u"Clause",
		                           .SemanticSlots = {u"Role"},
		                           .FillerCondition = u"Verb | Asking",
		                           .ControlRule = addControl(u"Control", rules.Control),
		                           .ControlForEllipsisRule = addControl(u"Ellipsis", rules.ControlForEllipsis),
		                           .CheckDescendantRule = addCheck(u"Slot", rules.OfSlot)});
		std::vector<CParadigmLevel> levels = {language.SyntParadigms.AddOptional({{u"Clause"}})};
		for (const char16_t* name : {u"Object", u"Attribute"}) {
			language.SurfaceSlots.Add(
				{.Name = name, .SemanticSlots = {u"Role"}, .FillerCondition = u"Noun | Question"});
			levels.push_back(language.SyntParadigms.AddOptional({{name}}));
		}
		levels.push_back(
			language.SyntParadigms.AddLevel(u"Use", {{.Grammeme = u"Plain", .Condition = u"Verb | Noun | Question"},
		                                             {.Grammeme = u"Asks",
		                                              .Condition = u"Asking",
		                                              .CheckDescendantRule = addCheck(u"Form", rules.OfAskingForm)}}));
		language.SyntParadigms.Add({.Name = u"Words", .Categories = {u"Kind"}, .UniversalLevels = levels});
	}

	// Takes the first arc, lexeme and model of each word. That is enough, as each lemma is
	// described once, with one lexical variant and one paradigm.
	void read(std::u16string_view text)
	{
		const CSemanticDictionary& dictionary = context.GetDictionary(English);
		words.emplace(*CSmallText(SmallLanguage(), text).Graph(), dictionary);
		graph.emplace(dictionary, nullptr, *words, words->GetBegin(), words->GetEnd());
		sentenceHeap.emplace(&heap);
		graph->LogCoords = new CLogCoordSystem(*words, dictionary, words->GetBegin(), words->GetEnd());
		graph->SeedGrammarValueSummaries({}, {});

		Checker().IsDisabled = true; // so that the models keep all their slots
		// Constituents are added in the order of the words, starting from 0, so the number given
		// to Word is also the place in the text.
		for (int id = 0; id + 1 < graph->GetPositionCount(); ++id) {
			const CGenericLexicalArc* const arc = words->GetOutgoing(graph->LogCoords->GetEnd(id))[0];
			CArray<const CLexeme*> lexemes;
			dictionary.FindLexemesByText(arc->Text, lexemes);
			CModelVariant variant{arc, {{}}, lexemes};
			GetLexemeGrammarValueForParadigm(nullptr, *lexemes.at(0), *dictionary.SyntParadigms()[0],
			                                 variant.GrammarValues[0]);
			CGenericConstituentsGraph::CModels models;
			graph->CreateModelForBatch({&variant, 1}, lexemes[0]->GetLexicalVariants(), *dictionary.SyntParadigms()[0],
			                           models);
			models.at(0)->ExpandParadigm();
			models[0]->BuildChildSlots();
			graph->AddConstituent(*models[0]).Initialize(id);
		}
		// The summaries were seeded with nothing before there were any words, so they are gathered
		// again now that all constituents are in the graph.
		graph->RecollectGrammarValues();
		Checker().IsDisabled = false;

		// Goes from right to left so that the descendants of a child are complete when its parent
		// copies them. For "say say cat what", word 2 first gets {3} through Attribute, then word
		// 1 gets {3, 2} through Object. The loop stops before word 1, which stays unattached: its
		// link to word 0 is what the tests ask about.
		for (int id = graph->ConstituentCount() - 1; id > 1; --id) {
			CGenericConstituent& parent = Word(id - 1);
			parent.Children.Add(id);
			parent.Descendants = Word(id).Descendants;
			parent.Descendants.Add(id);
			parent.RightFilledSlots.Add(parent.Model->FindChildSlotIndex(Slot(id == 2 ? u"Object" : u"Attribute")));
		}
	}
};

TEST(RoughControl, DescendantRulesLookForAWordAtTheEndOfTheirPath)
{
	// ChildExistence wants a Question at the end of the path. In "say say cat what" the Question
	// is an Attribute of "cat", so this path stops too early and the link fails, while the
	// repeated Attribute of the next rule reaches it.
	const CCheckDescendantDescription object{u"Question", u"Clause Object", ChildExistence};
	const CCheckDescendantDescription deep{u"Question", u"Clause Object Attribute*", ChildExistence};
	// The path of a form's rule starts at the word that has the form, so the step Clause is
	// missing here.
	const CCheckDescendantDescription ownObject{u"Question", u"Object", ChildExistence};
	// AllChildren refuses a link if the word at the end of the path is of another kind: "say" is a
	// Verb and passes, "ask" is Asking and fails.
	const CCheckDescendantDescription onlyVerbs{u"Verb", u"Clause", AllChildren};
	const struct {
		const char16_t* Text;
		CRulesOfClause Rules;
		bool IsAllowed;
	} cases[] = {
		{u"say say what", {.OfSlot = object}, true},
		{u"say say cat", {.OfSlot = object}, false},
		{u"say say cat what", {.OfSlot = object}, false},
		{u"say say cat what", {.OfSlot = deep}, true},
		{u"say say what", {.OfSlot = {{u"Question", u"Clause (Attribute | Clause)", ChildExistence}}}, false},
		{u"say say", {.OfSlot = onlyVerbs}, true},
		{u"say ask", {.OfSlot = onlyVerbs}, false},
		// The rules of the child's forms, and those of the parent's.
		{u"say ask what", {.OfAskingForm = ownObject}, true},
		{u"say ask cat", {.OfAskingForm = ownObject}, false},
		{u"say say cat", {.OfAskingForm = ownObject}, true},
		{u"ask say", {.OfAskingForm = onlyVerbs}, true},
		{u"ask ask", {.OfAskingForm = onlyVerbs}, false},
	};
	for (const auto& test : cases) {
		SCOPED_TRACE(&test - cases);
		CClauseLink link(test.Text, test.Rules);
		EXPECT_EQ(link.Check(), test.IsAllowed);
		EXPECT_EQ(link.Check(), test.IsAllowed) << "with what it has remembered";
		// A disabled checker accepts even the links that it has just refused and remembered.
		link.Checker().IsDisabled = true;
		EXPECT_TRUE(link.Check());
	}
}

TEST(RoughControl, AWordOutOfRangeIsNotRememberedAsFailed)
{
	CClauseLink link(u"say say cat what", {.OfSlot = {{u"Question", u"Clause Object Attribute", ChildExistence}}});
	// The Question is word 3, outside this range, so the rule fails. The same link must pass when
	// the range reaches 4, which it could not do if the failure had been remembered regardless of
	// the range.
	EXPECT_FALSE(link.Check(CRoughControlRange{1, 3}));
	EXPECT_TRUE(link.Check(CRoughControlRange{1, 4}));
}

TEST(RoughControl, OnlyASentenceMustBeTheParentThatIsLookedFor)
{
	for (const bool asks : {false, true}) {
		// The rule belongs to the child "ask" and looks upwards for an Asking parent. Both parents
		// pass at first, even "say"; once word 0 is marked as a sentence, only "ask" does.
		CClauseLink link(asks ? u"ask ask" : u"say ask", {.OfAskingForm = {{u"Asking", u"Clause", ParentExistence}}});
		EXPECT_TRUE(link.Check());
		link.Word(0).IsSentence = true;
		EXPECT_EQ(link.Check(), asks);
	}
}

TEST(RoughControl, RulesAboutAllChildrenReachGrandchildren)
{
	// Both rules lead to word 2, one from the parent by Clause Object, the other from "ask" by
	// Object. "cat" is a Noun and passes, "what" is a Question and fails.
	const CRulesOfClause ofSlot{.OfSlot = {{u"Noun", u"Clause Object", AllChildren}}};
	const CRulesOfClause ofForm{.OfAskingForm = {{u"Noun", u"Object", AllChildren}}};
	for (const CRulesOfClause& rules : {ofSlot, ofForm}) {
		EXPECT_TRUE(CClauseLink(u"say ask cat", rules).CheckGrandchild());
		EXPECT_FALSE(CClauseLink(u"say ask what", rules).CheckGrandchild());
	}
}

TEST(RoughControl, ARequiredRuleNeedsAControllerAndAProform)
{
	// Makes exactly one side the controller: the owner, unless the variant already names the
	// filler.
	const auto required = [](CControlVariantDescription variant) {
		variant.IsRequired = true;
		variant.IsOwnerController = !variant.IsFillerController;
		return variant;
	};
	const auto pronoun = required({.Path = u"Clause Object", .ProformType = Pronoun});
	const auto question =
		required({.Path = u"Clause Object", .ProformType = Constituent, .ProformCondition = u"Question"});
	const auto byAsking = required({.Path = u"Clause Object", .ControllerCondition = u"Asking"});
	// The controller is an Object of the parent, not the parent itself. Word 0 has no children in
	// these texts, yet the rule is expected to pass, so that Object needn't be attached yet.
	const auto byOwnObject =
		required({.Path = u"Clause Object", .PathToController = u"Object", .ControllerCondition = u"Noun"});
	const struct {
		const char16_t* Text;
		std::vector<CControlVariantDescription> Variants;
		// ByModel can be true where ByLink is false. "say say cat it" has a pronoun, but as an
		// Attribute and not at the end of Clause Object. In "ask say" with a controlling filler,
		// only the link shows that the filler is not Asking. One satisfied variant is enough: "say
		// say what" passes by question although pronoun fails.
		bool ByModel, ByLink;
	} cases[] = {
		{u"say say it", {pronoun}, true, true},
		{u"say say cat", {pronoun}, false, false},
		{u"say say cat it", {pronoun}, true, false},
		{u"say say cat", {{.Path = u"Clause Object", .ProformType = Pronoun}}, true, true},
		{u"say say what", {pronoun, question}, true, true},
		{u"say say it", {question}, true, false},
		{u"say say", {byAsking}, false, false},
		{u"ask say", {byAsking}, true, false}, // the proform would repeat a verb in the place of a noun
		{u"cat say", {required({.Path = u"Clause Object"})}, true, true},
		{u"say say", {byOwnObject}, true, true},
		{u"cat say", {required({.Path = u"Object"})}, false, false},
		{u"say ask",
	     {required({.Path = u"Clause", .ControllerCondition = u"Asking", .IsFillerController = true})},
	     true,
	     true},
		{u"ask say",
	     {required({.Path = u"Clause", .ControllerCondition = u"Asking", .IsFillerController = true})},
	     true,
	     false},
	};
	for (const auto& test : cases) {
		SCOPED_TRACE(&test - cases);
		CClauseLink link(test.Text, {.Control = test.Variants});
		EXPECT_EQ(link.CheckModel(), test.ByModel);
		EXPECT_EQ(link.Check(), test.ByLink);
	}
}

TEST(RoughControl, ALoneChildMustHoldAnEmptyProformItself)
{
	for (const bool isDeep : {false, true}) {
		const std::u16string path = isDeep ? u"Clause Object Attribute" : u"Clause Object";
		CClauseLink link(u"cat say", {.Control = {{.Path = path, .IsRequired = true, .IsOwnerController = true}}});
		// The two ranges differ only in the last flag. With it set, both paths are accepted;
		// without it, only the path whose last step is the Object of the child itself, since "say"
		// has no Object that could hold an Attribute.
		EXPECT_TRUE(link.Check(CRoughControlRange{1, 2, false, true}));
		EXPECT_EQ(link.Check(CRoughControlRange{1, 2, false, false}), !isDeep);
	}
}

TEST(RoughControl, TheQualityIsThatOfTheBestAdmissibleVariants)
{
	constexpr auto inEmergency = CRoughControlChecker::TEmergencyPenalty::With;
	// The path costs half a unit of 1024, which is 512, on top of the given quality. An owner
	// condition of "Asking" makes a variant inadmissible here, because the owner is "say".
	const auto variant = [](int quality, std::u16string owner = {},
	                        CSlotControlRuleVariant::TProformType type = Pronoun) {
		return CControlVariantDescription{.Path = u"Clause Object@-0.5",
		                                  .ProformType = type,
		                                  .OwnerCondition = owner,
		                                  .IsRequired = true,
		                                  .Quality = CQuality(quality)};
	};
	const auto quality = [](CRulesOfClause rules) { return CClauseLink(u"say say", rules).Quality().Units(); };
	EXPECT_EQ(quality({}), 0);
	// The best admissible variant counts: -100 - 512 = -612, against -812 for the first. The third
	// would give -512, but its owner condition fails.
	EXPECT_EQ(quality({.Control = {variant(-300), variant(-100), variant(0, u"Asking")}}), -612);
	// 1000 - 512 is positive, and the result is capped at zero: control is never a bonus here.
	EXPECT_EQ(quality({.Control = {variant(1000)}}), 0);
	EXPECT_EQ(quality({.Control = {variant(0, u"Asking")}}), FailureQuality.Units());
	// The best variant of each rule is taken and the two are summed: -100 - 512 and -10 - 512.
	EXPECT_EQ(quality({.Control = {variant(-100)}, .ControlForEllipsis = {variant(-10)}}), -612 - 522);

	CClauseLink link(u"say say", {.Control = {variant(-1000, {}, Proform)}});
	const CQualityParameters& parameters = link.Calculator().Parameters();
	// -1000 - 512 = -1512. A Proform, unlike the Pronoun above, also pays for a constituent
	// without a core and for the kind of slot it stands in.
	EXPECT_EQ(link.Quality(), CQuality(-1512) + parameters.CorelessConstituentQuality +
	                              link.Calculator().GetSlotKindQuality(link.Slot(u"Object").GetSlotNumber()));
	EXPECT_EQ(link.Quality(inEmergency), link.Quality() + parameters.EmergencyNonTreeLinkPenalty);
}

} // namespace
