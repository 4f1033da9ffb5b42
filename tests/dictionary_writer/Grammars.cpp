/*
 * These tests fill a small grammar through CTinyGrammar, change it, compile it into a
 * CCompiledDictionary and look at the outcome. One table of broken grammars expects a
 * CInternalException with a telling message, while the other tests read the compiled dictionary
 * back and compare it with its description. Labels and numbers that the description hands out,
 * such as those of slots, classes and categories, serve as indices into the compiled dictionary.
 * So everything must be described before the dictionary is constructed, and later changes to the
 * grammar would not belong to what is checked.
 */
#include "dictionary/expressions/Collocation.h"
#include "dictionary/expressions/CollocationSource.h"
#include "dictionary/forms/SyntParadigm.h"
#include "dictionary/grammar_values/GrammarValueExpression.h"
#include "dictionary/words/Lexeme.h"
#include "dictionary/words/SemanticClass.h"
#include "support/TinyGrammar.h"

namespace {

using namespace DictionaryWriter;
using enum TGrammarCategoryKind;

// Adverbs, with a paradigm for their levels.
void addAdverbs(CTinyGrammar& g, std::vector<CParadigmLevel> levels, CClassDescription* meaning = nullptr)
{
	// Declares the grammeme Adverb, which the word and the condition of the paradigm below both
	// name.
	g.Grammar.AddCategory({u"Kind", ClassifyingForLexeme, {u"Adverb"}});
	// Without a meaning of its own the word hangs below Process. One case passes Reference
	// instead, to get a grammatical word.
	g.AddWord(u"well", u"Adverb", meaning != nullptr ? *meaning : g.Process);
	g.SyntParadigms.Add(
		{.Name = u"Adverbs", .Categories = {u"Kind"}, .Condition = u"Adverb", .UniversalLevels = std::move(levels)});
}

// Adds a slot together with a place where it can stand, since a slot that belongs to no level is
// refused for that alone. The optional level takes its name from the slot: Degree gives level
// "Degree?" with the form WithDegree, and these are the names that the expected messages use.
void addOptionalSlot(CTinyGrammar& g, CSurfaceSlotDescription slot, CClassDescription* owner = nullptr)
{
	g.SurfaceSlots.Add(slot);
	addAdverbs(g, {g.SyntParadigms.AddOptional({{slot.Name}})}, owner);
}

// Each case makes one change to a grammar that is otherwise complete, and names the complaint that
// it must lead to. A change often needs helpers such as a word, a level or a semantic slot, so
// that the grammar isn't refused for another reason first.
TEST(WrittenGrammar, IsRefusedIfAPartCouldNeverWork)
{
	using G = CTinyGrammar;
	const struct {
		const char* Message;
		// A plain function pointer, so the lambdas can't capture anything and reach the grammar
		// through their parameter.
		void (*Spoil)(G&);
	} cases[] = {
		{"slot Object belongs to no level", [](G& g) { g.SurfaceSlots.Add({.Name = u"Object"}); }},
		{"two surface slots are called Subject", [](G& g) { g.SurfaceSlots.Add({.Name = u"Subject"}); }},
		{"slot Subject belongs to level Government and can't stand in Subject? too",
	     [](G& g) { addAdverbs(g, {g.SyntParadigms.AddOptional({{u"Subject"}})}); }},
		{"slot Degree stands in another level than its class Inside",
	     [](G& g) { addOptionalSlot(g, {.Name = u"Degree", .Class = u"Inside", .SemanticSlots = {u"Agent"}}); }},
		{"slot Degree has neither a semantic slot nor a required class",
	     [](G& g) { addOptionalSlot(g, {.Name = u"Degree", .FillerCondition = u"Adjective"}); }},
		{"slot Degree has a semantic slot but is not lexical",
	     [](G& g) {
			 // The type is set by hand here, because a semantic slot contradicts the type Grammar.
			 addOptionalSlot(g, {.Name = u"Degree", .Type = TSurfaceSlotType::Grammar, .SemanticSlots = {u"Agent"}});
		 }},
		{"grammar slot Degree needs a required class",
	     [](G& g) { addOptionalSlot(g, {.Name = u"Degree", .FillerClass = &g.Reference}); }},
		{"no word can fill slot Degree of level Degree?",
	     [](G& g) {
			 // Agent keeps the slot clear of the complaint about having neither a semantic slot
			 // nor a required class, which leaves the filler condition Article to be refused.
			 addOptionalSlot(g, {.Name = u"Degree", .SemanticSlots = {u"Agent"}, .FillerCondition = u"Article"});
		 }},
		{"slot Degree can stand on neither side",
	     [](G& g) {
			 // Each side alone may be forbidden, as far as this message goes; it is the two
			 // together that leave the slot no place.
			 addOptionalSlot(g,
		                     {.Name = u"Degree", .SemanticSlots = {u"Agent"}, .CanBeLeft = false, .CanBeRight = false});
		 }},
		{"no word can take form WithDegree: slot Degree expresses no semantic slot that the word's class has",
	     [](G& g) { addOptionalSlot(g, {.Name = u"Degree", .SemanticSlots = {u"Quality"}}); }},
		{"slot Degree is no grammar slot, and grammatical words have no others",
	     [](G& g) { addOptionalSlot(g, {.Name = u"Degree", .SemanticSlots = {u"Agent"}}, &g.Reference); }},
		{"word well (well) can take no form of level Contents: the condition of Filled never holds in paradigm Adverbs",
	     [](G& g) {
			 // The paradigm takes words that are Adverb, while its one form asks for Plural. No
			 // word of the paradigm can meet that, so the word would be left without a form in
			 // this level.
			 addAdverbs(g, {g.SyntParadigms.AddLevel(u"Contents", {{.Grammeme = u"Filled", .Condition = u"Plural"}})});
		 }},
		{"a form of level Contents has no grammeme",
	     [](G& g) { addAdverbs(g, {g.SyntParadigms.AddLevel(u"Contents", {{.Grammeme = u""}})}); }},
		{"form Plural stands in the level of another category",
	     [](G& g) { g.SyntParadigms.AddLevel(u"Contents", {{u"Plural"}}); }},
		{"level Government has the wrong kind of category for the universal levels of paradigm Adverbs",
	     [](G& g) { addAdverbs(g, {g.SyntParadigms.AddLevel(u"Government", {{u"Transitive"}})}); }},
		{"level Government stands twice among the levels of class Process",
	     [](G& g) {
			 // AddLevel runs once and assign copies its result, so the class gets the very same
			 // level twice and not two levels of one category.
			 g.Process.PrivateParadigmLevels.assign(2, g.SyntParadigms.AddLevel(u"Government", {{u"Transitive"}}));
		 }},
		{"no paradigm has the category of level Attribute2?",
	     [](G& g) {
			 // The slot is there only to give the level something to hold. The level is then
			 // private to the class Being, and no paradigm lists the category "Attribute2?" that
			 // comes with it.
			 g.SurfaceSlots.Add({.Name = u"Attribute2"});
			 g.Being.PrivateParadigmLevels = {g.SyntParadigms.AddOptional({{u"Attribute2"}}, LexicalSyntactic)};
		 }},
		{"word well (well) lacks a level for the category of Degree?, which it has as healthy",
	     [](G& g) {
			 // The word gets two meanings that disagree. As healthy it has a private level for
			 // "Degree?", but in its first meaning, directly below Process, nothing supplies a
			 // form for that category, although the paradigm demands it.
			 g.SurfaceSlots.Add({.Name = u"Degree", .SemanticSlots = {u"Agent"}});
			 CClassDescription& healthy =
				 g.Classes.Add({.Name = u"healthy", .Parent = &g.Process, .Type = CClassDescription::TType::Lexical});
			 // This makes the category "Degree?" that the paradigm below refers to by name.
			 healthy.PrivateParadigmLevels = {g.SyntParadigms.AddOptional({{u"Degree"}}, LexicalSyntactic)};
			 g.Grammar.AddCategory({u"Kind", ClassifyingForLexeme, {u"Adverb"}});
			 // AddWord already gave the word its first meaning, so healthy becomes the second one.
			 CLexemes::AddVariant(g.AddWord(u"well", u"Adverb", g.Process), healthy);
			 g.SyntParadigms.Add({.Name = u"Adverbs", .Categories = {u"Kind", u"Degree?"}, .Condition = u"Adverb"});
		 }},
		{"word well (well) fits no paradigm",
	     [](G& g) {
			 // The same category and word as in addAdverbs, but without the paradigm, which is why
			 // the helper can't be used here.
			 g.Grammar.AddCategory({u"Kind", ClassifyingForLexeme, {u"Adverb"}});
			 g.AddWord(u"well", u"Adverb", g.Process);
		 }},
		{"the word of sentence Heading has no inner slot of an internal class",
	     [](G& g) {
			 // The construction gets a word of its own, an ordinary noun below Being, so that it
			 // is the word's lack of an inner slot that is refused and not a missing word.
			 g.BracketedConstructions.Add({.Name = u"Heading",
		                                   .Content = u"Word+",
		                                   .Lexeme = &g.AddWord(u"#Heading", u"Noun", g.Being),
		                                   .IsMainSentence = true});
		 }},
		{"no word stands for meaning Being in translations",
	     [](G& g) {
			 // The search has to succeed, because its result is dereferenced at once: CTinyGrammar
			 // must hold a lexeme with the lemma #Sentence. Borrowing that word avoids the
			 // complaint about Heading above, and ShouldUseInSynthesis brings in the demand for a
			 // translation.
			 g.BracketedConstructions.Add(
				 {.Name = u"Translation",
		          .Content = u"Word+",
		          .Lexeme = &*std::ranges::find(g.Lexemes.All(), u"#Sentence", &CLexemeDescription::Lemma),
		          .IsMainSentence = true,
		          .ShouldUseInSynthesis = true});
		 }},
		{"conjunction rule And has a separator that never stands in a text",
	     [](G& g) {
			 // The rule does name a separator, but a virtual one. The next case has none at all
			 // and gets a different message.
			 g.ConjunctionRules.Add(
				 {.Name = u"And", .Punctuators = {{g.Punctuators.Add({.Name = u"And", .IsVirtual = true}).Number}}});
		 }},
		{"conjunction rule And has no separator", [](G& g) { g.ConjunctionRules.Add({.Name = u"And"}); }},
		{"template Gap has an ellipted item that is no member of a group",
	     [](G& g) { g.EllipsisTemplates.Add({.Name = u"Gap", .Items = {{.IsEllipted = true}}}); }},
		{"template Gap doesn't name the word that it restores",
	     [](G& g) { g.EllipsisTemplates.Add({.Name = u"Gap", .Items = {{.Members = {{}}}}}); }},
		{"template Gap wants an ordinary link from a word that it has yet to restore",
	     [](G& g) {
			 // Naming the verb answers the complaint of the case before, so what remains is the
			 // member that is to be an ordinary slot child of the restored word.
			 const auto& verb = g.AddWord(u"#Verb", u"Verb", g.Process);
			 g.EllipsisTemplates.Add(
				 {.Name = u"Gap", .Items = {{.Lexeme = &verb, .Members = {{.IsSlotChild = true}}}}});
		 }},
		{"no ellipsis template has level 0",
	     [](G& g) { g.EllipsisTemplates.Add({.Name = u"Gap", .Items = {{}}, .Level = 1}); }},
		{"no word can stand for template item Pair",
	     [](G& g) { g.CollocationTemplates.Add({.Name = u"Pair", .Condition = u"Sentence, Plural"}); }},
		{"no word for template item Pair has a place for Second",
	     [](G& g) {
			 // The same message is reached from both ends. Here the condition on Pair is at fault,
			 // since a noun offers no Subject; in the next case Pair is free, but Second has to be
			 // a verb, while Subject takes nouns.
			 g.CollocationTemplates.Add({.Name = u"Pair",
		                                 .Condition = u"Noun",
		                                 .Children = {{.Name = u"Second", .SurfaceSlots = {u"Subject"}}}});
		 }},
		{"no word for template item Pair has a place for Second",
	     [](G& g) {
			 g.CollocationTemplates.Add(
				 {.Name = u"Pair",
		          .Children = {{.Name = u"Second", .Condition = u"Verb", .SurfaceSlots = {u"Subject"}}}});
		 }},
		{"template item Second follows no other one",
	     [](G& g) {
			 // Second is the first child, so there is no earlier item that it could follow.
			 g.CollocationTemplates.Add({.Name = u"Pair", .Children = {{.Name = u"Second", .FollowsPrevious = true}}});
		 }},
		{"template item Second has nothing behind it to be linked to",
	     [](G& g) {
			 // The mirror image of the case above: Second is also the last child, so no next item
			 // exists.
			 g.CollocationTemplates.Add({.Name = u"Pair", .Children = {{.Name = u"Second", .IsLinkedToNext = true}}});
		 }},
		{"root class Anything has no tree of its own",
	     [](G& g) { g.Header.RootClass = g.Header.TargetRootClass = g.Anything.Number; }},
	};
	for (const auto& [message, spoil] : cases) {
		// Every case starts from a fresh grammar, so no change leaks into the next one. Building,
		// spoiling and compiling all happen inside the checked call, so it doesn't matter which of
		// these steps throws.
		const auto write = [spoil = spoil] {
			CTinyGrammar grammar;
			spoil(grammar);
			// Only the constructor matters here, as it has to refuse the grammar.
			const CCompiledDictionary written(grammar);
		};
		// The expected text may be just a part of the message, so the table can leave out what
		// surrounds it.
		EXPECT_THAT(write, testing::ThrowsMessage<CInternalException>(testing::HasSubstr(message)));
	}
}

// With other numbers everything would run, and "two windows" become «два автобуса».
TEST(WrittenGrammar, NumbersItsMeaningsLikeTheOtherLanguage)
{
	CTinyGrammar one, other;
	other.AddWord(u"feline", u"Noun", other.Being); // words may differ
	EXPECT_NO_THROW(one.Classes.CheckMeanings(other.Classes));
	// From here on the other grammar has a meaning whose number has no counterpart in the first.
	other.Classes.Add({.Name = u"Bus", .Parent = &other.Anything});
	// Checked both ways round, since the surplus meaning may lie in the object that checks or in
	// the one that it is given. Either way the message must name Bus.
	for (const auto& [first, second] : {std::pair(&one, &other), std::pair(&other, &one)}) {
		EXPECT_THAT([&] { first->Classes.CheckMeanings(second->Classes); },
		            testing::ThrowsMessage<CInternalException>(testing::HasSubstr("Bus")));
	}
}

// The engine selects and excludes the grammemes in the header without asking whether a paradigm
// knows them, so every paradigm has to leave them open.
TEST(WrittenGrammar, HasWhatTheEngineSelectsInEveryParadigm)
{
	CTinyGrammar grammar;
	// CTinyGrammar gets this category here, so that the loop below can include it among the
	// categories of the header.
	grammar.Header.OrderPositionCategory =
		grammar.Grammar.AddCategory({u"Position", Predefined, {u"Usual", u"Topic"}, u"Usual"});
	const CLabel phrase = grammar.Collocations.Add(grammar.Being, {.Name = u"Phrase", .Root = {}});
	const CCompiledDictionary dictionary(grammar);
	const CMainHeader& header = dictionary->Header();
	EXPECT_EQ(header.OrderPositionCategory, grammar.Grammar.Category(u"Position"));

	for (const CSyntParadigm* paradigm : dictionary->SyntParadigms()) {
		// Makes a new set from the defaults at each call. Selecting a grammeme changes the set, so
		// the exclusion that is tried next must not start from the same one.
		const auto any = [&] {
			return CGrammarValueSet::Create(paradigm->GetCategoryTable(), CGrammarValueSet::TValues::Defaults);
		};
		std::vector grammemes = {header.AnalysisGrammeme,  header.SynthesisGrammeme,  header.ProformGrammeme,
		                         header.LeftChildGrammeme, header.RightChildGrammeme, header.LeftEdgeGrammeme,
		                         header.RightEdgeGrammeme};
		// Of these categories the default grammeme stands for the whole, looked up separately in
		// each paradigm.
		for (const TGrammarCategory category :
		     {header.PresenceCategory, header.EllipsisCategory, header.ControlledProformCategory,
		      header.OrderPositionCategory, header.ConjunctionHeadCategory, header.NoConjunctionCategory,
		      header.CommonChildCategory, header.DoubleConjunctionCategory, header.CoordinationCategory,
		      header.CapitalizationCategory, header.FilledSlotCategory, header.ClassCapitalizationCategory,
		      header.ControlCategory})
			grammemes.push_back(CGrammarCategory::Get(paradigm, category).GetDefaultGrammeme());
		// Both must succeed from the defaults. A grammeme that was already fixed would fail to be
		// excluded, and one that was ruled out would fail to be selected.
		for (const TGrammeme grammeme : grammemes)
			EXPECT_TRUE(any().SelectGrammeme(grammeme) && any().ExcludeGrammeme(grammeme)) << grammeme;
	}
	EXPECT_EQ(ResolveObjectId<CSemanticSlot>(&header, header.DefaultSemanticSlot)->GetNumber(),
	          grammar.SemanticSlots.Slot(u"#Unspecified"));
	EXPECT_NE(header.SentenceBreakPunctuator, UndefinedPunctuator);
	EXPECT_TRUE(dictionary->GetClass(header.ProformClass)->HasAncestor(grammar.Anything.Number));
	// The collocation knows its source by index, and the weight is one that this test never set.
	EXPECT_EQ(dictionary->CollocationSources()[dictionary.Get<CCollocation>(phrase)->GetSource()]->GetAnalysisWeight(),
	          1024);
}

// Much of what is read here was not written into the description of the slot or form itself, but
// derived from the level, class or role that it is used with.
TEST(WrittenGrammar, SlotsAndFormsHaveWhatFollowsFromTheirUse)
{
	CTinyGrammar grammar;
	// Doer can express Agent without a diathesis, but only under the condition Plural. Both halves
	// are looked up again at the end.
	addOptionalSlot(grammar, {.Name = u"Doer", .Realizations = {{u"Agent", u"Plural"}}, .FillerCondition = u"Noun"});
	const CCompiledDictionary dictionary(grammar);
	const auto slot = [&](std::u16string_view name) -> auto&
	{
		return *dictionary->SurfaceSlots()[grammar.SurfaceSlots.Slot(name)];
	};

	const CSurfaceSlot &subject = slot(u"Subject"), &determiner = slot(u"Determiner");
	EXPECT_EQ(subject.GetCategory(), grammar.Grammar.Category(u"Government"));
	EXPECT_EQ(subject.GetType(), TSurfaceSlotType::Lexical);
	EXPECT_EQ(subject.GetFillerExpression()->ToText(), u"Noun");
	EXPECT_EQ(determiner.GetType(), TSurfaceSlotType::Grammar);
	EXPECT_EQ(determiner.GetFillerClass(), grammar.Reference.Number);
	EXPECT_TRUE(determiner.GetPunctuators(CSurfaceSlot::TSide::Right).empty());
	// An assertion and not an expectation, because the next line reads the first element.
	ASSERT_EQ(determiner.GetPunctuators(CSurfaceSlot::TSide::Left).size(), 1u);
	EXPECT_EQ(determiner.GetPunctuators(CSurfaceSlot::TSide::Left)[0].GetRightPunctuator(),
	          dictionary->Header().EmptyPunctuator);

	// An optional slot: choosing one form rules out the other.
	const CSyntParadigm& nouns = *dictionary->SyntParadigms()[0];
	// The second universal level of the nouns has two forms: number 0 is empty, number 1 holds the
	// slot.
	const CSyntParadigmLevel& attribute = *nouns.GetUniversalLevels()[1];
	ASSERT_EQ(attribute.Count(), 2);
	EXPECT_TRUE(attribute[0]->IsEmpty());
	EXPECT_FALSE(attribute[1]->GetSurfaceSlots()[0]->IsEmergencySlot()) << "it has the condition of its slot";
	CGrammarValueSet values = CGrammarValueSet::Create(nouns.GetCategoryTable(), CGrammarValueSet::TValues::Defaults);
	// The order matters: Filter narrows the values to those of the form with the slot, and the
	// next line asks whether the empty form would still fit them.
	EXPECT_TRUE(CGrammarValueExpression::Filter(attribute[1]->GetRequiredExpression(), values));
	EXPECT_FALSE(CGrammarValueExpression::IsSatisfied(attribute[0]->GetRequiredExpression(), values));

	const auto realizations = [&](std::u16string_view role) {
		return dictionary->SemanticSlots()[grammar.SemanticSlots.Slot(role)]->GetDefaultRealizations();
	};
	ASSERT_EQ(realizations(u"Agent").size(), 1u) << "the subject needs a diathesis";
	EXPECT_EQ(realizations(u"Agent")[0].GetSurfaceSlot(), slot(u"Doer").GetNumber());
	// The text comes from the second half of the realization that Doer was given above.
	EXPECT_EQ(realizations(u"Agent")[0].GetRestrictions()[0].GetRestrictingExpression()->ToText(), u"Plural");
	EXPECT_TRUE(realizations(u"Quality")[0].GetRestrictions().empty());
}

TEST(WrittenGrammar, ClassesKnowWhatIsBelowThem)
{
	CTinyGrammar grammar;
	// Huge lies below Big, and Small stands beside them. The filler check at the end relies on
	// this: a demand for Big is met by Huge but not by Small.
	grammar.Semantemes.AddCategory(u"Size", {{u"Big", {{u"Huge"}}}, {u"Small"}},
	                               {.Weight = CQuality(4096), .IsPropagated = true});
	const auto size = [&](std::u16string_view name) { return grammar.Semantemes.Semantemes({name}); };
	CClassDescription& beast =
		grammar.Classes.Add({.Name = u"Beast", .Parent = &grammar.Being, .Semantemes = size(u"Huge")});
	CClassDescription& whale = *grammar.AddWord(u"whale", u"Noun", beast).LexicalVariants[0];
	CClassDescription& mouse = *grammar.AddWord(u"mouse", u"Noun", beast).LexicalVariants[0];
	// Mouse would inherit Huge from Beast. Its own value belongs to the same category and
	// therefore replaces the inherited one instead of joining it.
	mouse.Semantemes = size(u"Small");
	// Four more words for the one class whale, so its list of lexemes has several entries whose
	// order can be checked.
	for (const char16_t* synonym : {u"orca", u"beluga", u"narwhal", u"rorqual"})
		grammar.Lexemes.Add({.Lemma = synonym,
		                     .Grammemes = grammar.Grammar.Grammemes({u"Noun"}),
		                     .LexicalVariants = {&whale},
		                     .IsTransliterated = true});
	// Any beast may fill the slot, but only a big one counts as listed. Whale is Huge by way of
	// Beast and is listed; mouse is Small, so it is admitted without being listed. That makes one
	// listed class and two admitted ones.
	grammar.ClassSlots.Add(grammar.Property,
	                       {.Slot = u"Agent", .Fillings = {{{&beast}}}, .ListedFillings = {{{&beast}, size(u"Big")}}});
	const CCompiledDictionary dictionary(grammar);
	const auto get = [&](const CClassDescription& c) -> auto& { return *dictionary->GetClass(c.Number); };

	EXPECT_EQ(get(grammar.Being).GetLexicalChildrenCount(), 8);
	EXPECT_EQ(get(grammar.Anything).GetLexicalChildrenCount(), 12);
	EXPECT_THAT(get(whale).GetSemantemes(), testing::ElementsAreArray(size(u"Huge")));
	EXPECT_THAT(get(mouse).GetSemantemes(), testing::ElementsAreArray(size(u"Small")));
	EXPECT_TRUE(std::ranges::is_sorted(get(whale).GetLexemes()));
	// Only the four synonyms carry the flag; whale and mouse came through AddWord without it.
	EXPECT_EQ(std::ranges::count_if(dictionary->Lexemes(), &CLexeme::IsTransliterated), 4);
	EXPECT_EQ(dictionary->SemantemeCategories()[0]->GetWeight(), CQuality(4096));
	EXPECT_TRUE(dictionary->SemantemeCategories()[0]->IsPropagated());

	const CSemanticSlot& agent = *get(grammar.Property).GetSemanticSlots()[0];
	EXPECT_EQ(agent.GetListedClassCount(), 1);
	EXPECT_EQ(agent.GetAdmittedClassCount(), 2);
	// Starts as true, so that the check below proves that the call has written false.
	bool isListed = true;
	EXPECT_TRUE(agent.AcceptsFillerWithFlag(get(mouse), isListed));
	EXPECT_FALSE(isListed);
}

} // namespace
