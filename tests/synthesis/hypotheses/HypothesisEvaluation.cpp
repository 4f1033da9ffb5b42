/*
 * Runs the search for surface slots from a meaning to a finished tree, on a small grammar with
 * four kinds of government. Every path starts with begin, which sets up the dictionary once and
 * makes a new tree and synthesizer for each meaning. From there say tries the choices for the root
 * until one can be said, findProblem stops at the children of the settled root to ask why they
 * don't fit, and the last test lets the synthesizer do everything, including its emergency
 * solution.
 */
#include "foundation/FastStackManager.h"
#include "support/InstalledDictionary.h"
#include "support/Languages.h"
#include "support/MeaningTree.h"
#include "synthesis/SourceSentenceInfo.h"
#include "synthesis/Synthesizer.h"
#include "synthesis/hypotheses/ChildDiathesesGenerator.h"

namespace {

// Somebody sleeps, reads something or about something, or is read.
class CReadingGrammar : public CTinyGrammar {
public:
	CReadingGrammar() : CTinyGrammar(TVerbs::None)
	{
		for (const char16_t* const verb : {u"sleep", u"read"})
			AddWord(verb, u"Verb", Process);
		// Both verbs have both roles through Process. Which role reaches the surface, and in which
		// slot, is left to the government.
		for (const char16_t* const role : {u"Agent", u"Patient"}) {
			SemanticSlots.Add({.Name = role});
			ClassSlots.Add(Process, {.Slot = role, .Fillings = {{.Classes = {&Being}}}});
		}
		SurfaceSlots.Add({.Name = u"Subject"});
		SurfaceSlots.Add({.Name = u"Object"});
		SurfaceSlots.Add({.Name = u"Topic"});
		Grammar.AddCategory({u"Government",
		                     TGrammarCategoryKind::LexicalSyntactic,
		                     {u"Intransitive", u"Transitive", u"About", u"Passive"}});
		// Agent and Patient together fit Transitive as well as About, and the -100 decides for
		// Transitive. A Patient alone still gets the subject of Passive, because a lower quality
		// makes a government less welcome without forbidding it.
		const auto level = SyntParadigms.AddLevel(
			u"Government",
			{{.Grammeme = u"Intransitive", .Slots = {{u"Subject", u"Noun"}}, .Diatheses = {{u"Agent", {u"Subject"}}}},
		     {.Grammeme = u"Transitive",
		      .Slots = {{u"Subject", u"Noun"}, {u"Object", u"Noun"}},
		      .Diatheses = {{u"Agent", {u"Subject"}}, {u"Patient", {u"Object"}}}},
		     {.Grammeme = u"About",
		      .Slots = {{u"Subject", u"Noun"}, {u"Topic", u"Noun"}},
		      .Diatheses = {{u"Agent", {u"Subject"}}, {u"Patient", {u"Topic"}}},
		      .Quality = -100},
		     {.Grammeme = u"Passive",
		      .Slots = {{u"Subject", u"Noun"}},
		      .Diatheses = {{u"Patient", {u"Subject"}}},
		      .Quality = -100}});
		SyntParadigms.Add({.Name = u"Verbs",
		                   .Categories = {u"PartOfSpeech", u"Number"},
		                   .Condition = u"Verb",
		                   .LexicalLevels = {level},
		                   .Order = {{u"Statement", u"Subject, core, Object, Topic"}}});
	}
};

// The search, on trees of meanings that are made by hand.
class CDiathesisSearchTest : public testing::Test {
protected:
	CReadingGrammar grammar;
	std::optional<CInstalledDictionary> installed;
	CEngineContext context;
	const CEngineContextScope contextScope{context};
	// Members are destroyed in reverse order, so the synthesizer and the tree go first, then the
	// switcher, and the heap outlives them all. Keep this order when adding members.
	CFastStackManager<16> sentenceHeap;
	std::optional<CMemoryManagerSwitcher> switcher;
	std::optional<CMeaningTree> tree;
	const CSourceSentenceInfo source{context.LeftContext()};
	std::optional<CSynthesizer> synthesizer;

	void begin(const std::string& meaning)
	{
		// Only for the first meaning of a test. The dictionary and the settings must be there
		// before allocation switches to the sentence heap, and the set switcher marks that this is
		// done.
		if (!switcher) {
			installed.emplace(grammar);
			context.SetLanguages(English, English);
			context.LoadSettings({});
			switcher.emplace(&sentenceHeap);
		}
		tree.emplace(context.GetDictionary(English), meaning);
		synthesizer.emplace(*tree, source, context.GetGrammarValueConvertor(English));
	}

	// The best tree with its surface slots, or nothing. An option may prefer one for a node.
	std::string say(const std::string& meaning, const char* boostedNode = nullptr, std::u16string_view boostedSlot = {})
	{
		begin(meaning);
		if (boostedNode != nullptr) {
			const CMemoryManagerSwitcher atHome(nullptr); // the context outlives the sentence
			context.Options.SetValue(u"Synthesis", u"BoostConstituentID", UnicodeStr((*tree)[boostedNode].ID));
			context.Options.SetValue(u"Synthesis", u"BoostSurfaceSlot", boostedSlot);
		}
		const CConstituentHypothesis root(*tree->Root, *tree, nullptr, *synthesizer);
		CConstituentHypotheses choices, results;
		root.GenerateHypotheses(CConstituentHypothesis::TPass::First, choices);
		// The first choice with any result ends the search. Until then `results` is empty, so one
		// list will do for all of them.
		for (const CConstituentHypothesis* const choice : choices) {
			synthesizer->SynthesizeConstituent(*choice, results);
			if (!results.empty())
				return tree->Text(*results[0]->Constituent);
		}
		return "";
	}

	// What the generator says of the children, once the root has its model.
	std::string findProblem(const std::string& meaning)
	{
		begin(meaning);
		const CConstituentHypothesis root(*tree->Root, *tree, nullptr, *synthesizer);
		CConstituentHypotheses choices, paradigms;
		root.GenerateHypotheses(CConstituentHypothesis::TPass::First, choices);
		choices.at(0)->GenerateParadigmHypotheses(paradigms);
		bool isReshaped = false;
		// The generator needs a root with a model. If rules had reshaped the tree, its children
		// would no longer be those of the meaning, hence the check that follows.
		const CConstituentHypothesis* const settled = paradigms.at(0)->ApplyModelAndRules(isReshaped);
		Verify(settled != nullptr && !isReshaped, "the root has no model");
		CChildDiathesesGenerator generator(*settled);
		const bool isPossible = generator.Initialize();
		// A failure always has a text and a success never has one.
		EXPECT_EQ(isPossible, generator.GetFailureText().empty());
		return Utf8Str(generator.GetFailureText());
	}
};

TEST_F(CDiathesisSearchTest, GivesEveryChildItsSlot)
{
	EXPECT_EQ(say("cat"), "cat");
	EXPECT_EQ(say("cat(Quality:old)"), "cat(Quality/Attribute:old)");
	EXPECT_EQ(say("sleep(Agent:cat)"), "sleep(Agent/Subject:cat)");
	EXPECT_EQ(say("sleep(Agent:cat(Quality:old))"), "sleep(Agent/Subject:cat(Quality/Attribute:old))");
	EXPECT_EQ(say("read(Agent:cat, Patient:cat2)"), "read(Agent/Subject:cat, Patient/Object:cat2)");
	// The role decides the slot, not the position: the children stay in the order of the meaning,
	// and their slots go with them.
	EXPECT_EQ(say("read(Patient:cat2, Agent:cat)"), "read(Patient/Object:cat2, Agent/Subject:cat)");
	EXPECT_EQ(say("read(Patient:cat)"), "read(Patient/Subject:cat)") << "in the passive";
}

TEST_F(CDiathesisSearchTest, PrefersTheSlotThatAnOptionNames)
{
	const char* const meaning = "read(Agent:cat, Patient:cat2)";
	// The usual tree has to be found first, because the options stay set in the context for every
	// later call in the test.
	const std::string about = "read(Agent/Subject:cat, Patient/Topic:cat2)", usual = say(meaning);
	EXPECT_NE(usual, about);
	// The boost outweighs the -100 of About. A slot that the node can't have, or that doesn't
	// exist, changes nothing.
	EXPECT_EQ(say(meaning, "cat2", u" Topic "), about);
	EXPECT_EQ(say(meaning, "cat", u"Topic"), usual);
	EXPECT_EQ(say(meaning, "cat2", u"Nowhere"), usual);
}

TEST_F(CDiathesisSearchTest, TellsWhyAChildHasNoSlot)
{
	EXPECT_EQ(findProblem("sleep(Agent:cat)"), "");
	EXPECT_EQ(findProblem("sleep"), "") << "there are no children";
	EXPECT_EQ(findProblem("sleep(Quality:old)"), "Can't create lexico-syntactic hypotheses") << "no such role";
	EXPECT_EQ(findProblem("sleep(Agent:old)"), "Can't create lexico-syntactic hypotheses") << "a subject is a noun";
	// Each of the two would fit the subject alone. That is why the failure shows up only when
	// their places are combined, and with another text than for a child that has no place at all.
	EXPECT_EQ(findProblem("sleep(Agent:cat, Agent:cat2)"), "Incompatible diathesis") << "there is one subject";
	EXPECT_EQ(say("sleep(Agent:old)"), "");
}

TEST_F(CDiathesisSearchTest, InAnEmergencyEveryChildGetsASlot)
{
	// A child with a role that has a slot keeps both, even if it is the wrong part of speech or
	// the slot is already taken. Otherwise it becomes a Fragment and loses its role.
	const std::pair<const char*, const char*> cases[] = {
		{"sleep(Agent:old)", "sleep(<Agent/Subject:old)"},
		{"sleep(Agent:cat, Agent:cat2)", "sleep(<Agent/Subject:cat, <Agent/Subject:cat2)"},
		{"sleep(Quality:old)", "sleep(/Fragment:old)"},
		{"the(Agent:cat)", "the(/Fragment:cat)"},
	};
	for (const auto& [meaning, expected] : cases) {
		begin(meaning);
		// A forced tree is delivered like any other, so the return value alone doesn't tell that
		// the grammar had no way to say it.
		ASSERT_TRUE(synthesizer->Synthesize()) << meaning;
		EXPECT_TRUE(synthesizer->HasFailed()) << meaning;
		EXPECT_EQ(tree->Text(*synthesizer->GetStructure()->Root), expected);
	}
}

} // namespace
