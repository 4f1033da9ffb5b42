/*
 * Runs rough analysis on short sentences and checks which left-out words it restores, where they
 * stand and which links they get. The first tests use the templates of the samples; those on
 * RoughTemplates describe one group or two, add them to a small grammar and read a sentence with
 * it. Restored words appear as an underscore in the texts of links, so an empty string means that
 * no link touches one.
 */
#include "dictionary/forms/Punctuator.h"
#include "dictionary/rules/EllipsisTemplate.h"
#include "support/AnalysedSentence.h"
#include "support/TinyGrammar.h"

#include <gtest/gtest.h>

namespace {

// The links to and from restored words, in one line.
std::string linksOfOmittedWords(const CGenericConstituentsGraph& graph)
{
	std::string links;
	for (const std::string& link : CTestSentence::LinksOf(graph)) {
		if (link.find('_') != std::string::npos)
			links += (links.empty() ? "" : ", ") + link;
	}
	return links;
}

bool hasModelOfOmittedWord(const CGenericConstituentsGraph& graph)
{
	return !graph.ExtraModels.empty() || std::ranges::any_of(graph.Models, &CGenericModel::HasEllipsisItems);
}

// --- In the samples

const std::u16string_view gappedSentence = u"The boy reads books, and the girl letters.";

TEST(RoughGapping, RestoresTheVerbOnceAndKnowsWhatItRepeats)
{
	const struct {
		std::u16string_view Text;
		std::uint16_t Language;
		const char* Verb;
		int Position;
		const char* Links;
	} cases[] = {{gappedSentence, English, "reads", 7,
	              "#Sentence Clause _, _ Conjunction and, _ Object letters, _ Subject girl"},
	             {u"Мальчик видит собаку, а девочка кошку.", Russian, "видит", 5,
	              "#Sentence Clause _, _ Conjunction а, _ Object кошку, _ Subject девочка"}};
	for (const auto& [text, language, verb, position, links] : cases) {
		for (const char* const options : {"", "[Ellipsis]\nEnableTwoPassAnalysis=1"}) {
			CTestSentence sentence(text, language, options);
			sentence.InitialGraph();
			// The first pass is kept for the graph that is asked for next; equal counts show that
			// the verb is not restored a second time.
			const auto first = sentence.Builder().Build(CGenericGraphBuilder::TPass::KeepForNext);
			const CGenericConstituentsGraph& second = sentence.RoughGraph();
			EXPECT_EQ(second.ConstituentCount(), first->ConstituentCount());
			EXPECT_EQ(linksOfOmittedWords(*first), links);
			EXPECT_EQ(linksOfOmittedWords(second), links);

			const std::vector restored = CTestSentence::Find(second, "_");
			ASSERT_EQ(restored.size(), 1u);
			// The place is counted in words without punctuators: girl is 6 and letters 7, so the
			// verb at 7 stands between them.
			EXPECT_EQ(restored[0]->CoreBegin, position);
			EXPECT_EQ(restored[0]->EllipsisTemplates.size(), 1u);
			ASSERT_EQ(restored[0]->ConjunctionCandidates.Count(), 1);
			EXPECT_EQ(CTestSentence::NameOf(second.GetConstituent(*restored[0]->ConjunctionCandidates.begin())), verb);
		}
	}
}

TEST(RoughGapping, MakesNoModelWhereTheTemplateCannotFit)
{
	// The first three have no second clause that lacks its verb; in the last two an option turns
	// off what would fit.
	const std::pair<std::u16string_view, const char*> cases[] = {
		{u"The boy reads old books in the garden.", ""},
		{u"Old cats and dogs sleep in the garden.", ""},
		{u"The boy reads books and letters.", ""},
		{gappedSentence, "[RoughAnalysis]\nDisableEllipsisProcessing=1"},
		{gappedSentence, "[RoughAnalysis]\nDisableConjunctedEllipsisProcessing=1"}};
	for (const auto& [text, options] : cases) {
		CTestSentence sentence(text, English, options);
		EXPECT_FALSE(hasModelOfOmittedWord(sentence.InitialGraph())) << Utf8Str(text) << options;
	}
}

TEST(RoughGapping, KeepsWhereTheGroupWasMatchedIfAsked)
{
	CTestSentence sentence(gappedSentence);
	// Has to be set before RoughGraph(), which does the matching.
	sentence.InitialGraph().KeepEllipsisDetails = true;
	const CGenericConstituentsGraph& graph = sentence.RoughGraph();
	// Roughly "she reads the girl letters" fits, too, but that template comes later.
	ASSERT_FALSE(graph.MatchedEllipsisTemplates.empty());
	const CEllipsisGroupRecord& record = graph.MatchedEllipsisTemplates.begin()->second;
	EXPECT_TRUE(record.Positions.Contains(7));
	EXPECT_TRUE(record.LeftConstituents.Contains(CTestSentence::Find(graph, "girl").at(0)->Id));
	EXPECT_TRUE(record.RightConstituents.Contains(CTestSentence::Find(graph, "letters").at(0)->Id));
}

// --- Other shapes of templates

class RoughTemplates : public testing::Test {
protected:
	using CItem = DictionaryWriter::CEllipsisItemDescription;

	// Members are initialised in this order: the groups further down use the words, the single
	// items and fullStop, so they have to stay below them.
	CTinyGrammar grammar;
	const DictionaryWriter::CLexemeDescription& anyNoun = grammar.AddWord(u"#Noun", u"Noun", grammar.Being);
	const DictionaryWriter::CLexemeDescription& anyVerb = grammar.AddWord(u"#Verb", u"Verb", grammar.Process);
	const CItem article = {.SurfaceSlots = {u"Determiner"}, .CanBeRight = false, .IsObligatory = false};
	const CItem attribute = {.SurfaceSlots = {u"Attribute"}, .CanBeRight = false};
	const CItem subject = {.SurfaceSlots = {u"Subject"}, .CanBeRight = false};
	// "The old sleep", "the cat".
	CItem nounGroup = {.Lexeme = &anyNoun, .Members = {article, attribute}, .Centre = 2};
	const std::uint32_t fullStop = GetPunctuatorSet(grammar.Punctuators.FindNumber(u"FullStop"));
	CItem verbGroup = {.Lexeme = &anyVerb, .Members = {subject}, .Centre = 1, .Punctuators = fullStop};

	CGenericConstituentsGraph& read(std::u16string_view text, const std::string& options = {})
	{
		// The dictionary is made at the first read and then kept, so templates have to be added
		// before it. The sentence is replaced each time, and the old one goes first.
		sentence.reset();
		if (!dictionary)
			dictionary.emplace(grammar);
		return sentence.emplace(text, English, options).RoughGraph();
	}
	std::string links(std::u16string_view text, const std::string& options = {})
	{
		return linksOfOmittedWords(read(text, options));
	}
	const CEllipsisTemplateItem& firstItem() const
	{
		return *sentence->Dictionary().EllipsisTemplates()[0]->GetItems()[0];
	}

	std::optional<CInstalledDictionary> dictionary;
	std::optional<CTestSentence> sentence;
};

TEST_F(RoughTemplates, RestoreAChildOfAWordOfTheText)
{
	grammar.EllipsisTemplates.Add({u"Noun", {nounGroup}});
	// The noun is restored between old and sleep and takes the Subject slot of the verb. The
	// article may be missing, as in "Old sleep", but without an attribute the group does not fit,
	// and "The cats sleep" restores nothing.
	EXPECT_EQ(links(u"The old sleep."), "_ Attribute old, _ Determiner The, sleep Subject _");
	// The verb now reaches to the begin of the sentence.
	EXPECT_TRUE(sentence->RoughLinks().contains("#Sentence Clause sleep"));
	EXPECT_EQ(links(u"Old sleep."), "_ Attribute Old, sleep Subject _");
	EXPECT_EQ(links(u"The cats sleep."), "");
}

TEST_F(RoughTemplates, NestTheirGroups)
{
	nounGroup.SurfaceSlots = {u"Subject"};
	nounGroup.CanBeRight = false;
	nounGroup.Punctuators = fullStop;
	// Copies nounGroup, so its slot, side and punctuators have to be set first.
	verbGroup.Members = {nounGroup};
	grammar.EllipsisTemplates.Add({u"Both", {verbGroup}});
	EXPECT_EQ(links(u"The old."), "#Sentence Clause _, _ Attribute old, _ Determiner The, _ Subject _");
	EXPECT_TRUE(CIntermediateConstituentsGraph(sentence->RoughGraph()).Build()) << "the noun may stand in its group";
}

TEST_F(RoughTemplates, FillASlotWithAWordThatIsLeftOutAltogether)
{
	CItem omitted = subject;
	omitted.Lexeme = &anyNoun;
	omitted.IsEllipted = true;
	grammar.EllipsisTemplates.Add(
		{u"Subject", {{.Condition = u"Verb", .Members = {omitted}, .Centre = 1, .IsCoreInText = true}}});
	const CGenericConstituentsGraph& graph = read(u"Sleep.");
	// The omitted subject is there as an extra model and as one entry in the SlotMap of Sleep; the
	// verb itself comes from the text and keeps its link to the sentence.
	EXPECT_EQ(graph.ExtraModels.size(), 1u);
	EXPECT_EQ(CTestSentence::Find(graph, "Sleep").at(0)->SlotMap.size(), 1u);
	EXPECT_TRUE(sentence->RoughLinks().contains("#Sentence Clause Sleep"));
}

// The verb is restored only behind a noun that has an attribute: before its core, or on any side.
class RoughTemplateCentres : public RoughTemplates, public testing::WithParamInterface<int> {};

TEST_P(RoughTemplateCentres, AskForTheOrdinaryChildrenOfAWord)
{
	CItem linked = attribute;
	linked.IsSlotChild = true;
	CItem& noun = verbGroup.Members[0];
	noun.Members = {linked};
	noun.Centre = GetParam();
	noun.IsCoreInText = true;
	grammar.EllipsisTemplates.Add({u"Verb", {verbGroup}});
	// Old is an ordinary child of cats and fulfils the member; "The cats" has no attribute, so no
	// verb is restored.
	EXPECT_EQ(links(u"Old cats."), "#Sentence Clause _, _ Subject cats");
	EXPECT_EQ(links(u"The cats."), "");
}
INSTANTIATE_TEST_SUITE_P(, RoughTemplateCentres, testing::Values(1, -1));

// The noun finds its parent in the text; the verb of the other template may then have it as well.
class RoughTemplateLevels : public RoughTemplates {
protected:
	bool isOneRestoredUponTheOther(int nounLevel, int verbLevel, const std::string& options = {})
	{
		// Drops the full stop that the group otherwise asks for, as the verb would stand before
		// sleep here and not at the end.
		verbGroup.Punctuators = 0;
		verbGroup.Members[0].Centre = 0; // the noun alone: that group offers nothing on its right
		grammar.EllipsisTemplates.Add({.Name = u"Noun", .Items = {nounGroup}, .Level = nounLevel});
		grammar.EllipsisTemplates.Add({.Name = u"Verb", .Items = {verbGroup}, .Level = verbLevel});
		return links(u"The old sleep.", options).find("_ Subject _") != std::string::npos;
	}
};

TEST_F(RoughTemplateLevels, UseTheWordsOfEarlierOnes) { EXPECT_TRUE(isOneRestoredUponTheOther(0, 1)); }
// The template of the noun has the later level, so no noun is there yet when the verb looks for
// its subject.
TEST_F(RoughTemplateLevels, DoNotUseThoseOfLaterOnes) { EXPECT_FALSE(isOneRestoredUponTheOther(1, 0)); }
TEST_F(RoughTemplateLevels, UseThemInTwoPasses)
{
	// With a second pass the verb finds the noun that the first has restored, although its own
	// level comes earlier.
	EXPECT_TRUE(isOneRestoredUponTheOther(1, 0, "[Ellipsis]\nEnableTwoPassAnalysis=1"));
}

TEST_F(RoughTemplates, RestoreNothingBelowTheQualityOfTheProfile)
{
	grammar.EllipsisTemplates.Add({.Name = u"Verb", .Items = {verbGroup}, .Quality = CQuality(-3072)});
	// At -3072 the template is too bad for the default profile; Pass_1 lets it through.
	EXPECT_EQ(links(u"The cats."), "");
	EXPECT_EQ(links(u"The cats.", "[Analysis]\nProfile=Pass_1"), "#Sentence Clause _, _ Subject cats");
}

TEST_F(RoughTemplates, AreNarrowedByAnOptionWithoutMistakes)
{
	grammar.EllipsisTemplates.Add({u"Verb", {verbGroup}});
	// A sentence has to exist before firstItem() can be asked; the dictionary outlives it, so the
	// id stays valid for the reads below.
	read(u"The cats.");
	const std::string id = std::to_string(GetObjectId(&firstItem(), &firstItem()));
	// Cats needs a plural verb, so a filter for Singular alone stops the item. A second mention
	// without grammemes frees it again, and a filter with an unknown name, a stray x or a missing
	// bracket restricts nothing.
	const std::pair<std::string, bool> cases[] = {
		{id + " <Singular>", false},         {"7, " + id + "<Verb, Plural>", true}, {id + " <Singular>, " + id, true},
		{id + " <Singular, Unheard>", true}, {id + " <Singular> x", true},          {id + " <Singular", true}};
	for (const auto& [filter, isRestored] : cases)
		EXPECT_EQ(!links(u"The cats.", "[Ellipsis]\nItemGrammarFilter=" + filter).empty(), isRestored) << filter;
}

} // namespace
