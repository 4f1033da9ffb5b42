/*
 * Checks how the syntactic trees of a short sentence become semantic trees, in what order these
 * come, and which grammar values the words end up with. A sentence object parses its text when
 * constructed, keeps the trees as input structures, and later runs the generator over them,
 * turning semantic trees into final structures and lines of text. Tests therefore change the
 * grammar before they make the sentence, and the structures before they ask for readings. Final
 * structures and qualities gather in the sentence object, so checks on them follow the readings.
 * The last tests give a final word both numbers and see what diatheses and collocations leave.
 */
#include "semantics/analysis/SemanticGraphGenerator.h"

#include "dictionary/expressions/Collocation.h"
#include "dictionary/words/SemanticSlot.h"
#include "semantics/analysis/FinalStructureSteps.h"
#include "support/AnalysedSentence.h"
#include "support/TinyGrammar.h"
#include "support/XmlLogReader.h"
#include "syntax/precise/PreciseConstituentsGraphBuilder.h"
#include "syntax/trees/SyntacticStructure.h"

#include <gmock/gmock.h>

namespace {

using testing::UnorderedElementsAre;

// A sentence whose syntactic trees are taken as structures without links.
class CSentenceWithMeanings : public CTestSentence {
public:
	template <class TDictionary>
	CSentenceWithMeanings(std::u16string_view text, TDictionary&& dictionary, const std::string& options = {})
		: CTestSentence(text, dictionary, "[RoughAnalysis]\nDisableControlChecking=1\n" + options)
	{
		CPreciseConstituentsGraphBuilder builder(*IntermediateGraph());
		CPreciseConstituentsGraphBuilder::CGraphs graphs;
		// Set before Build, so that a sentence with no regular parse, such as "The cats sleeps.",
		// still yields a graph.
		builder.AllowEmergencyBuild = true;
		Verify(builder.Build() && builder.GetNextGraphs(graphs));
		Mode = graphs[0]->IsPermissive() ? TCheckMode::Tolerant : TCheckMode::Strict;
		while (CPreciseConstituent* const tree = graphs[0]->GetNextTree())
			Structures.push_back(new CSyntacticStructure(*tree));
	}

	TCheckMode Mode;
	std::vector<CSyntacticStructure*> Structures, Finals;
	// There is an entry for each semantic tree, even one that gives no final structure, so indexes
	// here need not match those of Finals.
	std::vector<CQuality> Qualities; // of the trees, as they came

	// Those that give a final structure: "Content:Sleeping(Agent:Cat(the))", and "?" before one that is not checked.
	std::vector<std::string> Readings()
	{
		std::vector<std::string> readings;
		CSemanticGraphGenerator generator(Structures, Mode);
		// The result is not looked at: after a failed build GetNextTree gives no tree and the list
		// stays empty, which LogsOnlyAGraphThatFails relies on.
		generator.Build();
		while (const CSemanticTree tree = generator.GetNextTree()) {
			Qualities.push_back(tree.Root->BestSubtreeQuality);
			if (CSyntacticStructure* const result = tree.Graph->BuildFinalSyntacticStructure(*tree.Root)) {
				Finals.push_back(result);
				readings.push_back((result->Root->IsSuccessfullyChecked ? "" : "?") + meaningsBelow(*result->Root));
			}
		}
		generator.Clear();
		return readings;
	}
	// Two of the first structure: they stand for the same thing.
	void LinkWordsCalled(std::string_view name)
	{
		// Only the first structure gets the link, so callers that count readings cut Structures
		// down to one; the others would bring the unlinked combinations back in.
		CSyntacticStructure& structure = *Structures.at(0);
		CPreciseConstituentSet all;
		CollectHeadTree(*structure.Root, all);
		CPreciseConstituents words;
		std::ranges::copy_if(all, std::back_inserter(words), [name](const CPreciseConstituent* word) {
			return NameOf(*word->GenericConstituent) == name;
		});
		ASSERT_EQ(words.size(), 2u);
		CPreciseNonTreeLink& link = *structure.NonTreeLinks.emplace_back(new CPreciseNonTreeLink);
		link.Controller = words[0];
		link.Proform = words[1];
		// The parent is found by comparing the addresses of children, so the second word must lie
		// below some other word of the tree; a root would have no parent to find.
		link.ProformParent = *std::ranges::find_if(all, [&](const CPreciseConstituent* parent) {
			return std::ranges::any_of(parent->Children, [&](const auto& slot) { return &slot.Child() == words[1]; });
		});
		link.Model = new CAnaphoricEntityModel(Dictionary(), 1);
	}
	// Runs Readings on first use and searches the first final structure. Names are compared with
	// their capitals, so "Cat" does not find "cat". The reference leads into the final structure
	// itself, so changes to the word are still there at the next call.
	CPreciseConstituent& FinalWord(std::string_view name)
	{
		if (Finals.empty())
			Readings();
		CPreciseConstituentSet all;
		CollectHeadTree(*Finals.at(0)->Root, all);
		for (CPreciseConstituent* const word : all) {
			if (NameOf(*word->GenericConstituent) == name)
				return *word;
		}
		GenerateInternalError("no such word");
	}
	std::string ValuesOf(const CPreciseConstituent& word, std::u16string_view category) const
	{
		return Utf8Str(word.GrammarValue.GetCategoryText(Dictionary().FindCategoryByName(category)));
	}

private:
	// Begins with the children, so the root itself is not printed and a reading opens with
	// "Content:". A child follows its role, if its link has one, and its own children come in
	// brackets by recursion: in "Agent:dog(the Quality:big)" the article has no role.
	static std::string meaningsBelow(const CPreciseConstituent& parent)
	{
		std::string text;
		for (const CPreciseChildSlot& slot : parent.Children) {
			text += text.empty() ? "" : " ";
			if (const CSemanticSlot* const role = slot.Head().SemanticSlot)
				text += Utf8Str(GetDebugInfoOf(&role->GetInfo()).Name()) + ":";
			// Each word must have settled on one class by now; if several were left, printing the
			// first would hide the others.
			EXPECT_EQ(slot.Child().PreciseModel->LexicalClasses.Count(), 1);
			text += Utf8Str(GetDebugInfoOf(&slot.Child().GetFirstLexicalClass()).Name());
			if (slot.Child().ChildCount() > 0)
				text += "(" + meaningsBelow(slot.Child()) + ")";
		}
		return text;
	}
};

// A dog may be a rogue, or a clamp, which can't sleep; and big may mean great.
class CAmbiguousGrammar : public CTinyGrammar {
public:
	CAmbiguousGrammar()
	{
		// The variants pushed here come on top of the meaning that AddWord gives, so dog has three
		// and big has two. The parent class decides what fits: rogue is a Being, as dog is, and
		// can be the Agent, while clamp stands directly under Anything.
		auto& dog = AddWord(u"dog", u"Noun", Being);
		dog.LexicalVariants.push_back(&addMeaning(u"rogue", Being));
		dog.LexicalVariants.push_back(&addMeaning(u"clamp", Anything));
		AddWord(u"big", u"Adjective", Property).LexicalVariants.push_back(&addMeaning(u"great", Property));
	}

private:
	CClass& addMeaning(std::u16string name, CClass& parent)
	{
		return Classes.Add({.Name = name, .Parent = &parent, .Type = CClass::TType::Lexical});
	}
};

TEST(SemanticGraphGenerator, GivesEveryReadingOnce)
{
	CAmbiguousGrammar grammar;
	CSentenceWithMeanings sentence(u"The big dog sleeps.", grammar);
	// Three meanings of dog times two of big make six combinations; the two with clamp fail and
	// four remain. The matcher ignores order but would notice a reading given twice.
	EXPECT_THAT(sentence.Readings(), UnorderedElementsAre("Content:sleep(Agent:dog(the Quality:big))",
	                                                      "Content:sleep(Agent:dog(the Quality:great))",
	                                                      "Content:sleep(Agent:rogue(the Quality:big))",
	                                                      "Content:sleep(Agent:rogue(the Quality:great))"));
}

TEST(SemanticGraphGenerator, MergesStructuresByQuality)
{
	CAmbiguousGrammar grammar;
	CSentenceWithMeanings sentence(u"The dog sleeps.", grammar);
	ASSERT_EQ(sentence.Structures.size(), 1u);
	for (const int bonus : {300, -200}) {
		CSyntacticStructure& other = *sentence.Structures.emplace_back(sentence.Structures[0]->Clone());
		other.Root->ProperQuality.Add(TProperComponent::Ellipsis, CQuality(bonus));
	}
	// Three structures times the two meanings of dog that can sleep. This call also fills
	// Qualities and Finals for the checks below.
	EXPECT_EQ(sentence.Readings().size(), 6u);
	EXPECT_TRUE(std::ranges::is_sorted(sentence.Qualities, std::greater()));
	// The best tree of the +300 copy and the worst of the -200 copy lie at least 300 + 200 = 500
	// apart; the meanings may add a difference of their own, so the comparison is not exact.
	EXPECT_GE(sentence.Qualities.front() - sentence.Qualities.back(), CQuality(500));
	EXPECT_EQ(sentence.Finals.front()->OriginalTree, sentence.Structures[1]->Root);
	EXPECT_EQ(sentence.Finals.back()->OriginalTree, sentence.Structures[2]->Root);
}

TEST(SemanticGraphGenerator, FindsTheMeaningsOfTheSamples)
{
	const struct {
		std::u16string_view Text;
		std::string_view Best;
	} cases[] = {
		{u"The girl reads a book in the garden.",
	     "Content:read/Reading(Agent:girl/Girl(the/Definite) Object:book/Book(a/Indefinite) "
	     "Inside:garden/Garden(in/Inside the/Definite))"},
		{u"The cat and the dog sleep.",
	     "Content:sleep/Sleeping(Agent:cat/Cat(the/Definite) Agent:dog/Dog(and/Addition the/Definite))"},
		{u"The cats sleeps.", "Content:cat/Cat(the/Definite) Content:sleep/"}, // in an emergency
	};
	// Only the beginning of the first reading is compared: "Content:sleep/" stops before the name
	// of the class and leaves it open.
	for (const auto& [text, best] : cases)
		EXPECT_THAT(CSentenceWithMeanings(text, English).Readings().at(0), testing::StartsWith(std::string(best)));
}

TEST(SemanticGraphGenerator, LinkedWordsMeanTheSame)
{
	for (const bool isLinked : {false, true}) {
		CSentenceWithMeanings sentence(u"The girl at the bank sees the bank.", English);
		// A tolerant check passes over links whose words conflict, so the test makes sense only in
		// strict mode.
		ASSERT_EQ(sentence.Mode, TCheckMode::Strict);
		sentence.Structures.resize(1);
		if (isLinked)
			sentence.LinkWordsCalled("bank");
		std::set<std::string> senses;
		// Takes the letter after "bank/" for the first and the last bank. The braces make a string
		// of these two characters; parentheses would turn them into a count and a fill character.
		for (const std::string& reading : sentence.Readings())
			senses.insert(std::string{reading[reading.find("bank/") + 5], reading[reading.rfind("bank/") + 5]});
		EXPECT_EQ(senses,
		          isLinked ? (std::set<std::string>{"MM", "RR"}) : (std::set<std::string>{"MM", "MR", "RM", "RR"}));
		EXPECT_EQ(sentence.Finals.at(0)->NonTreeLinks.size(), isLinked ? 1u : 0u);
	}
}

// Linked words are split by their meanings, so one that has lost its idiom takes its tree along.
TEST(SemanticGraphGenerator, DropsTheTreesOfAnIdiomThatIsNotThere)
{
	CAmbiguousGrammar grammar;
	// The second meaning of red owns an idiom that asks for a child of class Being. Neither red
	// has a child in this sentence, so huge can't hold in either place.
	auto& huge = grammar.Classes.Add(
		{.Name = u"huge", .Parent = &grammar.Property, .Type = CTinyGrammar::CClass::TType::Lexical});
	grammar.AddWord(u"red", u"Adjective", grammar.Property).LexicalVariants.push_back(&huge);
	grammar.Collocations.Add(huge, {.Name = u"red being",
	                                .Root = {.Children = {{.Classes = {&grammar.Being}}}},
	                                .Kind = CCollocation::TKind::Idiom});
	CSentenceWithMeanings sentence(u"The red red cat sleeps.", grammar,
	                               "[LexicalAnalysis]\nDisableSpellingCorrections=1\n");
	sentence.Structures.resize(1);
	sentence.LinkWordsCalled("red");
	// The link alone would allow red with red and huge with huge. The second pair goes with its
	// idiom, and one reading is left.
	EXPECT_THAT(sentence.Readings(), testing::ElementsAre("Content:sleep(Agent:cat(the Quality:red Quality:red))"));
}

TEST(SemanticGraphGenerator, HoldsBackTreesWhoseRolesConflict)
{
	for (const bool isHeldBack : {true, false}) {
		CTinyGrammar grammar;
		// Attribute can now express Age or Rank, and the loop below lets a Being take a Property
		// in either role. The description is handed out as const, hence the cast.
		const_cast<DictionaryWriter::CSurfaceSlotDescription&>(
			grammar.SurfaceSlots.Description(grammar.SurfaceSlots.Slot(u"Attribute")))
			.SemanticSlots = {u"Age", u"Rank"};
		for (const char16_t* const role : {u"Age", u"Rank"}) {
			grammar.SemanticSlots.Add({.Name = role});
			grammar.ClassSlots.Add(grammar.Being, {.Slot = role, .Fillings = {{.Classes = {&grammar.Property}}}});
		}
		// The doubled word stays two.
		std::string options = "[LexicalAnalysis]\nDisableSpellingCorrections=1\n";
		// These limits leave so little room for holding trees back that one with a conflict comes
		// out first. Both sections get the same numbers.
		if (!isHeldBack) {
			options += "[SemanticGraphSettings_Pass_0]\nMaxBadTrees=0\nMaxDelayedTrees=1\n"
					   "[SemanticGraphSettings_FastMode]\nMaxBadTrees=0\nMaxDelayedTrees=1";
		}
		CSentenceWithMeanings sentence(u"The old old cat sleeps.", grammar, options);
		// The generator is driven directly, because Readings leaves out trees without a final
		// structure, and here the order of all trees matters.
		CSemanticGraphGenerator generator(sentence.Structures, TCheckMode::Strict);
		ASSERT_TRUE(generator.Build());
		std::string checks;
		while (const CSemanticTree tree = generator.GetNextTree())
			checks += tree.Root->IsSuccessfullyChecked ? '+' : '-';
		// Two words with two roles each make four assignments. The two with different roles, Age
		// with Rank and Rank with Age, pass in both runs; only their place in the order changes.
		EXPECT_EQ(std::ranges::count(checks, '+'), 2) << checks;
		EXPECT_THAT(checks, testing::StartsWith(isHeldBack ? "++-" : "-"));
	}
}

TEST(SemanticGraphGenerator, LogsOnlyAGraphThatFails)
{
	for (const bool canSleep : {true, false}) {
		CAmbiguousGrammar grammar;
		CSentenceWithMeanings sentence(u"The dog sleeps.", grammar,
		                               "[FinalSyntacticStructureBuilding]\nDetailedOutputConstituentID=0");
		CPreciseConstituent& dog = sentence.Structures.at(0)->Root->GetChild(0).GetChild(0);
		if (!canSleep) {
			// Leaves dog with clamp alone, so that nothing can be the Agent. The class is looked
			// up by name to be independent of the order of variants, and the count confirms that
			// it was found.
			dog.LexicalClasses.Clear();
			for (int index = 0; index < dog.GetGenericModel().Family->ClassCount(); ++index) {
				if (GetDebugInfoOf(&dog.GetGenericModel().GetClass(index)).Name() == u"clamp")
					dog.LexicalClasses.Add(index);
			}
			ASSERT_EQ(dog.LexicalClasses.Count(), 1);
		}
		const CUnicodeString path = TempFile::New(u"log", u".bin");
		// The log needs its file before the readings are made, and must be closed before it is
		// read back.
		sentence.Context.DebugLog.SetFileName(path);
		EXPECT_EQ(sentence.Readings().empty(), !canSleep);
		sentence.Context.DebugLog.Close();
		const CXmlLogReader log(path);
		TempFile::Delete(path);
		EXPECT_EQ(log.Root().Find("Building semantic precise constituents graph failure") == nullptr, canSleep);
		EXPECT_EQ(log.Root().Find("Checking linear order") != nullptr, canSleep);
	}
}

TEST(FinalSyntacticStructure, TellsOwnCapitalsFromThoseOfThePlace)
{
	// A capital at the start of a sentence says nothing by itself, so "The" and the first "Cats"
	// count as lowercase. In "Cats Sleep." the capital of the next word makes that of the first
	// one count too.
	const struct {
		std::u16string_view Text;
		std::string_view Word;
		std::string_view Capitalization;
	} cases[] = {
		{u"The cat sleeps.", "The", "#Lowercase"},   {u"The cat sleeps.", "cat", "#Lowercase"},
		{u"The Cat sleeps.", "Cat", "#Capitalized"}, {u"Cats sleep.", "Cats", "#Lowercase"},
		{u"Cats Sleep.", "Cats", "#Capitalized"},
	};
	for (const auto& [text, word, capitalization] : cases) {
		CTinyGrammar grammar;
		CSentenceWithMeanings sentence(text, grammar);
		EXPECT_EQ(sentence.ValuesOf(sentence.FinalWord(word), u"#Capitalization"), capitalization) << Utf8Str(text);
	}
}

TEST(FinalSyntacticStructure, GivesAWordTheFormThatItsRoleAsksFor)
{
	// The text is the same for both numbers, and neither sheep nor walked shows one, so the
	// difference can come only from the number stated in the diathesis.
	for (const std::u16string number : {u"Singular", u"Plural"}) {
		CTinyGrammar grammar;
		grammar.AddWord(u"sheep", u"Noun", grammar.Being);
		grammar.AddWord(u"walk", u"Verb", grammar.Process).LexicalVariants[0]->PrivateParadigmLevels = {
			grammar.SyntParadigms.AddLevel(u"Government", {{.Grammeme = u"Intransitive",
		                                                    .Slots = {{u"Subject", u"Noun"}},
		                                                    .Diatheses = {{u"Agent", {u"Subject"}, {}, number}}}})};
		CSentenceWithMeanings sentence(u"The sheep walked.", grammar);
		EXPECT_EQ(sentence.ValuesOf(sentence.FinalWord("sheep"), u"Number"), Utf8Str(number));
	}
}

// Over a word of a final structure that gets both numbers back.
class FinalGrammarValues : public testing::Test {
protected:
	CTinyGrammar grammar;
	// Made at the first call of catInAnyNumber, so that a test can still add fillings and
	// collocations to the grammar before that.
	std::optional<CSentenceWithMeanings> sentence;

	CPreciseConstituent& catInAnyNumber()
	{
		if (!sentence)
			sentence.emplace(u"The cat sleeps.", grammar);
		// The text has cat in the singular. Adding both numbers on each call also undoes what an
		// earlier check has filtered away.
		CPreciseConstituent& cat = sentence->FinalWord("cat");
		for (const char16_t* const number : {u"Singular", u"Plural"})
			cat.GrammarValue.AddGrammeme(grammar.Grammar.Grammeme(number));
		return cat;
	}
	template <class T>
	const T* record(DictionaryWriter::CLabel label)
	{
		// Finds the record of a grammar label in the dictionary of the sentence, so catInAnyNumber
		// must have run first.
		return ResolveObjectId<T>(&sentence->Dictionary().Header(), grammar.Image.GetId(label));
	}
	DictionaryWriter::CLabel addCollocation(std::u16string name, std::u16string condition, CCollocation::TKind kind)
	{
		auto& owner = grammar.Classes.Add(
			{.Name = name, .Parent = &grammar.Anything, .Type = CTinyGrammar::CClass::TType::Lexical});
		return grammar.Collocations.Add(owner, {.Name = name, .Root = {.Condition = condition}, .Kind = kind});
	}
};

TEST_F(FinalGrammarValues, DiathesesLeaveTheFormsThatTheMeaningAllows)
{
	using DictionaryWriter::CSemanticSlots;
	const auto beings = CSemanticSlots::AddFilling(grammar, {&grammar.Being}, {});
	const auto processes = CSemanticSlots::AddFilling(grammar, {&grammar.Process}, {});
	const auto inSingular = addCollocation(u"one", u"Singular", CCollocation::TKind::Term);
	const auto inPlural = addCollocation(u"many", u"Plural", CCollocation::TKind::Term);
	CPreciseConstituent& cat = catInAnyNumber();
	const auto* const being = record<CSemanticSlotFilling>(beings);
	const auto* const process = record<CSemanticSlotFilling>(processes);
	const auto* const singular = record<CCollocation>(inSingular)->GetRootItem().GetExpression();
	const auto* const plural = record<CCollocation>(inPlural)->GetRootItem().GetExpression();

	// A cat is a Being, so restrictions on processes don't count for it, while a null filling
	// counts for any meaning and a null condition allows any form. The forms of all fitting
	// restrictions are joined, as in the third row; if none fits, as in the last, the value is
	// null.
	const std::pair<std::vector<CFillerCondition>, std::string_view> cases[] = {
		{{{being, plural}, {process, singular}}, "Plural"},
		{{{nullptr, singular}, {process, nullptr}}, "Singular"},
		{{{being, plural}, {nullptr, singular}}, "Singular | Plural"},
		{{{being, plural}, {being, nullptr}}, "Singular | Plural"},
		{{{process, plural}}, "none"},
	};
	for (const auto& [restrictions, numbers] : cases) {
		const CGrammarValueSet value = FilterByDiathesis(CPreciseFillerLink(cat), restrictions);
		EXPECT_EQ(value.IsNull() ? "none" : Utf8Str(value.GetCategoryText(grammar.Grammar.Category(u"Number"))),
		          numbers);
	}
}

TEST_F(FinalGrammarValues, TheWeightiestCollocationDecidesTheForm)
{
	using enum CCollocation::TKind;
	const auto singularTerm = addCollocation(u"phrase-a", u"Singular", Term);
	const auto pluralTerm = addCollocation(u"phrase-b", u"Plural", Term);
	const auto pluralIdiom = addCollocation(u"phrase-c", u"Plural", Idiom);
	const auto weightless = addCollocation(u"phrase-d", u"Plural", Collocation);
	const auto numberAfter = [&](std::vector<DictionaryWriter::CLabel> matched) {
		CPreciseConstituent& cat = catInAnyNumber();
		CCollocationSink sink;
		for (const DictionaryWriter::CLabel label : matched)
			sink.OnMatch({&cat, -1, &record<CCollocation>(label)->GetRootItem(), nullptr, {}});
		// Apply reports that something has matched, even when the match leaves the form alone, as
		// the weightless one does.
		EXPECT_EQ(sink.Apply(), !matched.empty());
		return sentence->ValuesOf(cat, u"Number");
	};
	EXPECT_EQ(numberAfter({}), "Singular | Plural");
	EXPECT_EQ(numberAfter({weightless}), "Singular | Plural");
	// An idiom outweighs a term that asks for the other number. Between two terms one still
	// decides alone, so the result is a single number and not both.
	EXPECT_EQ(numberAfter({singularTerm, pluralIdiom}), "Plural");
	EXPECT_EQ(numberAfter({pluralTerm, singularTerm}), "Singular");
}

} // namespace
