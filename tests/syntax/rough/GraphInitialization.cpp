/*
 * Builds the initial rough graph of short sentences with a tiny grammar and checks what it holds
 * before anything is attached: constituents, neighbours, grammar values, the rules that can apply,
 * brackets and capitals. A test first adds to the grammar, then calls read, then may change the
 * sentence or its builder, and asks for the graph after that. The helpers turn constituents and
 * slots into names, so that results can be compared as text. The last test runs the dispatcher on
 * such a graph until it settles.
 */
#include "dictionary/expressions/Collocation.h"
#include "dictionary_writer/RequiredFillingRules.h"
#include "support/AnalysedSentence.h"
#include "support/TinyGrammar.h"
#include "syntax/rough/BracketCompatibility.h"
#include "syntax/rough/GenericTreeLinkClassifier.h"

#include <gmock/gmock.h>

namespace {

class InitialRoughGraph : public testing::Test {
protected:
	CTinyGrammar grammar;
	std::optional<CInstalledDictionary> dictionary;
	std::optional<CTestSentence> sentence;

	// The grammar is finished then.
	CTestSentence& read(std::u16string_view text, std::string_view options = {})
	{
		// Compiled at the first call and kept for later ones, so the sentences of a test share one
		// dictionary, and what is added to the grammar after the first read doesn't get into it.
		if (!dictionary)
			dictionary.emplace(grammar);
		// Destroys the sentence before it, so references into the earlier graph must not be used
		// after another read.
		return sentence.emplace(text, English, options);
	}
	// Tests set Begin or add markup after read and expect to see the effect in this graph, so
	// nothing may ask for it earlier.
	CGenericConstituentsGraph& graph() { return sentence->InitialGraph(); }
	// Takes the first constituent of that name; at(0) fails if the graph has none, as when a word
	// was dropped.
	CGenericConstituent& word(std::string_view name) { return *CTestSentence::Find(graph(), name).at(0); }

	std::string namesOf(const CDynamicBitSet& ids)
	{
		std::string names;
		for (const int id : ids)
			names += (names.empty() ? "" : " ") + CTestSentence::NameOf(graph().GetConstituent(id));
		return names;
	}
	std::string allNames() { return namesOf(CDynamicBitSet::Full(graph().ConstituentCount())); }
	// The names follow each other with nothing between them, so two slots read as
	// "SubjectComplement".
	std::string slotNames(const CDynamicBitSet& slots)
	{
		std::string names;
		for (const int slot : slots)
			names += Utf8Str(GetDebugInfoOf(sentence->Dictionary().SurfaceSlots()[slot]).Name());
		return names;
	}
	bool allows(const CGrammarValueSet& value, std::u16string_view grammeme)
	{
		return value.AllowsGrammeme(sentence->Dictionary().FindGrammemeByName(grammeme));
	}

	// signs needs two characters, the opening one and then the closing one.
	void addBrackets(const std::u16string& name, std::u16string_view signs, std::u16string content,
	                 SembraEngine::TTextCapitalization capitals = SembraEngine::TC_Normal)
	{
		grammar.Punctuators.Add({.Name = u"Left" + name, .Forms = {{signs[0]}}});
		grammar.Punctuators.Add({.Name = u"Right" + name, .Forms = {{signs[1]}}});
		grammar.BracketedConstructions.Add({.Name = name,
		                                    .Content = std::move(content),
		                                    .LeftBracket = u"Left" + name,
		                                    .RightBracket = u"Right" + name,
		                                    .Lexeme = &grammar.AddWord(u"#" + name, u"Sentence", grammar.Text),
		                                    .Capitalization = capitals});
	}
	// With an exclamation mark.
	void addOutcry(std::u16string content)
	{
		// This construction has no left bracket and is marked by its closing sign alone. Unlike
		// those from addBrackets it is a main sentence, and it wants a capital at its start.
		grammar.Punctuators.Add({.Name = u"Bang", .Forms = {u"!"}, .IsBeforeSpace = true});
		grammar.BracketedConstructions.Add({.Name = u"Outcry",
		                                    .Content = std::move(content),
		                                    .RightBracket = u"Bang",
		                                    .Lexeme = &grammar.AddWord(u"#Outcry", u"Sentence", grammar.Text),
		                                    .Capitalization = SembraEngine::TC_FirstCap,
		                                    .IsMainSentence = true});
	}
};

TEST_F(InitialRoughGraph, HasTheSentenceAndItsWordsWithTheirNeighbours)
{
	read(u"the old cat sleeps.");
	EXPECT_EQ(allNames(), "#Sentence the old cat sleeps");
	EXPECT_EQ(namesOf(word("cat").LeftNeighbours), "old");
	EXPECT_EQ(namesOf(word("cat").RightNeighbours), "sleeps");
	// The sentence lies around its words, so the sides are swapped: the last word is on its left
	// and the first on its right.
	EXPECT_EQ(namesOf(word("#Sentence").LeftNeighbours), "sleeps") << "inside of its closing bracket";
	EXPECT_EQ(namesOf(word("#Sentence").RightNeighbours), "the");
	EXPECT_EQ(graph().Dispatcher->GetOpenPairCount(), 10);

	read(u"the old sleeps.");
	EXPECT_THAT(allNames(), testing::Not(testing::HasSubstr("sleeps"))) << "nothing can be its subject";
}

TEST_F(InitialRoughGraph, TakesAWordThatFitsNoParadigmForAnUnknownOne)
{
	grammar.IsDraft = true;
	grammar.Lexemes.Add({.Lemma = u"dog", .Grammemes = grammar.Grammar.Grammemes({u"Noun"})}); // means nothing
	read(u"the dog sleeps.");
	// The constituent is still found by its text, though its model has the lexeme for unknown
	// words.
	EXPECT_EQ(Utf8Str(word("dog").Model->Lexemes.at(0)->GetLemma()), "#UnknownWord");
}

TEST_F(InitialRoughGraph, HasNoPartOfWhatIsMarkedAsOneWord)
{
	// The stretch from 0 to 7 is "the old", so neither of these two words gets a constituent of
	// its own.
	read(u"the old cat.").Context.TextMarkup().AddItem(std::make_unique<CTextMarkupItem>(0, 7));
	EXPECT_EQ(allNames(), "#Sentence cat");
}

TEST_F(InitialRoughGraph, OfAPieceLiesInACutSentence)
{
	// Offset 8 is where "cat" begins, so the two words before it are outside the piece.
	read(u"the old cat sleeps.").Begin = 8;
	EXPECT_EQ(allNames(), "") << "no sentence begins in it";

	read(u"the old cat sleeps.").Begin = 8;
	// The sentence can't start at 9, behind the beginning of the piece at 8. With 0 it starts
	// before the piece, and the graph has it together with the words from "cat" on.
	EXPECT_THROW(sentence->Builder().SetStartPosition(9), CInternalException);
	sentence->Builder().SetStartPosition(0);
	EXPECT_EQ(allNames(), "#Sentence cat sleeps");
	EXPECT_TRUE(graph().BeginsInCutWord(word("#Sentence")));
}

TEST_F(InitialRoughGraph, KnowsWhatItsWordsCanBe)
{
	read(u"old cats sleep.");
	const CGrammarValueSet& cats = graph().GetGrammarValueByClass(word("cats").Model->GetClass(0).GetNumber());
	EXPECT_TRUE(allows(cats, u"Plural") && !allows(cats, u"Singular"));
	EXPECT_FALSE(allows(graph().SentenceGrammarValue, u"Article"));
	// No word has the class Being itself; "cats" has one below it. So the value by class is null
	// here, while the value by class chain, which takes in the classes below, is not.
	EXPECT_TRUE(graph().GetGrammarValueByClass(grammar.Being.Number).IsNull());
	EXPECT_TRUE(graph().GetGrammarValueByClassChain(grammar.Reference.Number).IsNull());

	const CGrammarValueSet& beings = graph().GetGrammarValueByClassChain(grammar.Being.Number);
	EXPECT_TRUE(allows(beings, u"Singular")) << "an omitted word may repeat it in another form";
	EXPECT_FALSE(allows(beings, u"Verb"));
	const CGrammarValueSet& anything = graph().GetGrammarValueByClassChain(grammar.Anything.Number);
	EXPECT_TRUE(allows(anything, u"Noun") && allows(anything, u"Verb") && allows(anything, u"Adjective"));

	const std::uint16_t subject = word("sleep").Model->ChildSlots.at(0).GetSlotNumber();
	// Compares addresses, not contents: without a class the slot gets the very value of the whole
	// sentence.
	EXPECT_EQ(&graph().GetSlotGrammarValue(subject, UndefinedClass), &graph().SentenceGrammarValue);
	EXPECT_TRUE(allows(graph().GetGrammarValueByExpression(subject), u"Noun"));
	EXPECT_FALSE(allows(graph().GetGrammarValueByExpression(subject), u"Verb"));
	// With the slot among the RuleSlots and a class given, the answer is the value for the chain
	// of that class, again the same object and not an equal one.
	graph().RuleSlots.Add(subject);
	EXPECT_EQ(&graph().GetSlotGrammarValue(subject, grammar.Being.Number), &beings);
}

TEST_F(InitialRoughGraph, KeepsTheConjunctionRulesThatItsWordsAndPunctuatorsAllow)
{
	const std::int32_t comma = grammar.Punctuators.Add({.Name = u"Comma", .Forms = {u","}}).Number;
	addOutcry(u"[Word Comma]+");
	grammar.ConjunctionRules.Add(
		{.Name = u"Nouns", .HeadCondition = u"Noun", .ConjunctCondition = u"Noun", .Punctuators = {{comma}}});
	grammar.ConjunctionRules.Add(
		{.Name = u"Verbs", .HeadCondition = u"Verb", .ConjunctCondition = u"Verb", .Punctuators = {{comma}}});

	read(u"Old cats, cats!");
	// Rules are numbered in the order they were added, so Full(1) holds just 0, the rule for
	// nouns; the sentence has no verbs for the other. The comma is at position 2, behind two
	// words.
	EXPECT_EQ(graph().CandidateConjunctionRules, CDynamicBitSet::Full(1));
	EXPECT_TRUE(graph().ConjunctionPositions.Contains(2) && graph().ConjunctionPositions.Count() == 1);
	// The nouns are still there, but the rule also needs its punctuator.
	read(u"Old cats cats!");
	EXPECT_TRUE(graph().CandidateConjunctionRules.IsEmpty() && graph().ConjunctionPositions.IsEmpty());
}

TEST_F(InitialRoughGraph, TellsAllModelsOfTheCollocationsInIt)
{
	const auto* const big = grammar.AddWord(u"big", u"Adjective", grammar.Property).LexicalVariants[0];
	auto& dog = const_cast<CTinyGrammar::CClass&>(*grammar.AddWord(u"dog", u"Noun", grammar.Being).LexicalVariants[0]);
	// The collocation names classes and not forms, so "dogs" will do for "dog". Both classes have
	// to occur: with "old" in place of "big", the noun alone doesn't bring it into the graph.
	grammar.Collocations.Add(
		dog, {.Name = u"big dog",
	          .Root = {.Classes = {&dog}, .Children = {{.Classes = {big}, .SurfaceSlots = {u"Attribute"}}}}});
	read(u"big dogs sleep.");
	EXPECT_EQ(graph().RuleNodeSet.size(), 1);
	EXPECT_EQ(word("dogs").Model->Collocations.size(), 1u);
	read(u"old dogs sleep.");
	EXPECT_TRUE(graph().RuleNodeSet.empty());
}

TEST_F(InitialRoughGraph, KnowsWhichSlotsControlAndRequiredFillingReach)
{
	grammar.IsDraft = true;
	// Asks for a plural parent, so of the three sentences below only the one with "cats" brings in
	// required filling. The control rule asks for an adjective as the controller, which the first
	// sentence lacks.
	const DictionaryWriter::CRequiredFillingDescription inPlural[] = {{.ParentCondition = u"Noun, Plural"}};
	grammar.SurfaceSlots.Add(
		{.Name = u"Complement",
	     .SemanticSlots = {u"Agent"},
	     .ControlRule = grammar.ControlRules.Add(
			 u"Control",
			 {{.Path = u"Subject", .PossibleControllerSlots = {u"Complement"}, .ControllerCondition = u"Adjective"}}),
	     .RequiredFillingRule = AddRequiredFillingRule(grammar, u"Filling", inPlural)});
	grammar.SyntParadigms.Add({.Name = u"VerbsWithComplement",
	                           .Categories = {u"PartOfSpeech", u"Number"},
	                           .Condition = u"Verb",
	                           .UniversalLevels = {grammar.SyntParadigms.AddOptional({{u"Complement"}})}});

	const char* const options = "[RoughAnalysis]\nDisableControlChecking=1";
	read(u"the cat sleeps.", options);
	EXPECT_EQ(slotNames(graph().RuleSlots), "");
	read(u"the old cat sleeps.", options);
	// The slot shown is the one on the path of the rule, not Complement, which has the rule. It is
	// found although control checking is disabled, but AllRuleSlots stays empty.
	EXPECT_EQ(slotNames(graph().ControlRuleSlots), "Subject");
	EXPECT_EQ(slotNames(graph().AllRuleSlots), "");
	read(u"the old cats sleep.", options);
	EXPECT_EQ(slotNames(graph().RequiredFillingSlots), "Complement");
	EXPECT_EQ(slotNames(graph().RequiredFillingClosure), "Subject");
	EXPECT_EQ(slotNames(graph().AllRuleSlots), "SubjectComplement");
}

TEST_F(InitialRoughGraph, KeepsAControlledSlotOnlyIfSomeWordCanControlIt)
{
	grammar.IsDraft = true;
	std::vector<DictionaryWriter::CParadigmLevel> levels;
	const auto addControlled = [&](const DictionaryWriter::CControlVariantDescription& variant) {
		// The path doubles as the name of the slot, so each rule leads to the slot it belongs to,
		// and the names in ControlRuleSlots tell which rules were kept.
		const std::u16string& name = variant.Path;
		grammar.SurfaceSlots.Add({.Name = name,
		                          .SemanticSlots = {u"Agent"},
		                          .FillerCondition = u"Noun, Plural",
		                          .CanStayEmpty = true,
		                          .ControlRule = grammar.ControlRules.Add(name, {variant})});
		// Each slot gets an optional level of its own, so the four stand side by side in one
		// paradigm.
		levels.push_back(grammar.SyntParadigms.AddOptional({{name}}));
	};
	const auto agreementWith = [&](std::u16string_view head) {
		return grammar.AgreementRules.Add(head, {{{.Categories = {u"PartOfSpeech"}, .HeadCondition = head}}});
	};
	addControlled({.Path = u"Same", .HaveTheSameGrammarValue = true});
	addControlled({.Path = u"Agreeing", .AgreementRule = agreementWith(u"Noun")});
	addControlled({.Path = u"Disagreeing", .AgreementRule = agreementWith(u"Verb")});
	addControlled({.Path = u"Free"});
	grammar.SyntParadigms.Add({.Name = u"VerbsWithControl",
	                           .Categories = {u"PartOfSpeech", u"Number"},
	                           .Condition = u"Verb",
	                           .UniversalLevels = levels});

	const char* const options = "[RoughAnalysis]\nDisableControlChecking=1";
	read(u"the cats sleep.", options);
	EXPECT_EQ(slotNames(graph().ControlRuleSlots), "SameAgreeingDisagreeingFree");
	// The fillers have to be plural, but the only noun is singular. Agreeing compares just the
	// part of speech, which is the same in both numbers, and Free compares nothing, while Same
	// would need the plural itself.
	read(u"the cat sleeps.", options);
	EXPECT_EQ(slotNames(graph().ControlRuleSlots), "AgreeingFree") << "the noun would have to take another form";
}

// --- Brackets

TEST_F(InitialRoughGraph, HasBracketsThatAdmitWhatTheirConstructionsDo)
{
	addBrackets(u"Aside", u"()", u"[Word Label]+");
	addBrackets(u"Label", u"[]", u"Word");
	addOutcry(u"[Word Aside Label]+");
	read(u"Cats (old [cat] sleeps) sleep!");
	// True doesn't mean that two constituents can be linked. "sleep", right behind the aside, is
	// ruled out for it, but "Cats" passes for the label, which it doesn't touch. #Label refuses
	// #Aside because its content is only Word.
	const struct {
		const char* Parent;
		const char* Candidate;
		bool IsCompatible;
	} cases[] = {
		{"#Outcry", "Cats", true},    {"#Outcry", "#Aside", true}, {"#Aside", "old", true},
		{"#Aside", "#Label", true},   {"#Label", "cat", true},     {"#Label", "#Aside", false},
		{"#Aside", "#Outcry", false}, {"#Aside", "sleep", false},  {"#Label", "Cats", true}, // far from it
		{"Cats", "#Outcry", true},
	};
	for (const auto& [parent, candidate, isCompatible] : cases)
		EXPECT_EQ(CheckBracketedParentCompatibility(word(parent), word(candidate)), isCompatible)
			<< parent << " " << candidate;
}

TEST_F(InitialRoughGraph, HasBracketsThatExplainCapitals)
{
	addBrackets(u"Aside", u"()", u"Word+");
	addOutcry(u"[Word Aside]+");
	read(u"Cats (Old cat) sleep!");
	// The outcry explains a capital only at its own start. "Old" comes later, inside the aside, so
	// the outcry gives no reason for its capital.
	EXPECT_EQ(GetBracketCapitalization(word("#Outcry"), &word("Cats")), SembraEngine::TC_FirstCap);
	EXPECT_EQ(GetBracketCapitalization(word("#Outcry"), &word("Old")), SembraEngine::TC_Normal);
	// The row goes by the place in the sentence: "Cats" opens it, while "sleep" stands in the
	// middle.
	EXPECT_EQ(word("Cats").ParadigmRow, TSentencePosition::FirstCapital);
	EXPECT_EQ(word("sleep").ParadigmRow, TSentencePosition::Plain);
}

// --- The dispatcher

TEST_F(InitialRoughGraph, GrowsUntilNothingChanges)
{
	read(u"the old cat sleeps.");
	// The test runs the dispatcher itself instead of calling Build, so it also puts in the
	// classifier and initializes it before the first Run.
	graph().TreeLinkClassifier = new CGenericTreeLinkClassifier;
	graph().TreeLinkClassifier->Initialize(graph(), CGenericTreeLinkClassifier::NoMode);
	graph().Dispatcher->Run();
	// The article becomes a neighbour of the noun only through the adjective.
	EXPECT_THAT(CTestSentence::LinksOf(graph()),
	            testing::IsSupersetOf(
					{"cat Determiner the", "cat Attribute old", "sleeps Subject cat", "#Sentence Clause sleeps"}));

	// PassNumber works as a clock that moves on by one for each pair looked at. After the first
	// Run nothing is left to grow, so the second goes through the open pairs once and stops.
	const std::int32_t clock = graph().PassNumber;
	graph().Dispatcher->Run();
	EXPECT_EQ(graph().PassNumber - clock, graph().Dispatcher->GetOpenPairCount()) << "one look at each open pair";

	CEngineStatistics& statistics = sentence->Context.Statistics;
	// Called with statistics still off, when it must count nothing. If it did count, the number of
	// links below would come out doubled.
	CGenericGraphBuilder::CollectStatistics(graph());
	statistics.IsOn = true;
	CGenericGraphBuilder::CollectStatistics(graph());
	EXPECT_EQ(statistics.GetOrAddNamedCounter(u"GenericGraphLinksCount").Get(),
	          std::ssize(CTestSentence::LinksOf(graph())));
	// Counts the letters of the four words, 3 + 3 + 3 + 6, without the spaces and the full stop.
	EXPECT_EQ(statistics.GetOrAddNamedCounter(u"SourceSymbolsCount").Get(), 15);
}

} // namespace
