/*
 * Checks what one side of a sentence pair tells the analysis of the other. A pair object prepares
 * both sentences in one engine context and builds the analyser over them; a test runs it and then
 * reads the hints left in the context or the meaning chosen in a side's best reading. Hints are
 * kept for each language as numbers of classes and links, and are turned into names for
 * comparison. The last test cuts the graph generator short through an options file, to see which
 * reading is tried first.
 */
#include "services/parallel/ParallelHints.h"

#include "dictionary/words/SemanticClass.h"
#include "services/parallel/ParallelSyntacticAnalyser.h"
#include "support/AnalysedSentence.h"
#include "support/OptionsFile.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

// An English sentence and its Russian translation, in one engine.
class CPair {
	// The analyser's input holds plain pointers into the sentences. They are declared first, and
	// so are destroyed last.
	CTestSentence source;
	CTestSentence target;

public:
	CEngineContext Context;

	CPair(std::u16string_view english, std::u16string_view russian, std::u16string_view options = {})
		: source(english), target(russian, Russian)
	{
		Context.SetLanguages(English, Russian);
		Context.Profile.SetRequestedMode(SembraEngine::AM_Parallel);
		Context.LoadSettings(options);
		// The order matters: languages, mode and options must be in the context before the
		// analyser is built, since inputOf takes the dictionaries from there.
		call.emplace(Context);
		Analyser.emplace(inputOf(source, English), inputOf(target, Russian));
	}

	// It is optional so that the constructor can create it in its body, once the context is set
	// up. As it is declared after the context, it is also destroyed before it.
	std::optional<CParallelSyntacticAnalyser> Analyser;

	// The names of the classes that are expected in a language, which must be classes of both.
	std::set<std::string> Expected(std::uint16_t language) const
	{
		std::set<std::string> names;
		for (const std::int32_t number : Context.GetObjectHints(language))
			names.insert(nameOf(number));
		return names;
	}
	// "parent child" for the links that are expected in a language.
	std::set<std::string> ExpectedLinks(std::uint16_t language) const
	{
		std::set<std::string> names;
		for (const auto& [link, value] : Context.GetPairHints(language))
			names.insert(nameOf(link.Parent) + " " + nameOf(link.Child));
		return names;
	}
	// What a word of the best reading means; nothing if it has no such word.
	static std::string MeaningOf(const CParallelAnalysisSide& side, std::u16string_view word)
	{
		// Puts the head trees of all results into one set, then takes the first constituent whose
		// text matches exactly, case included.
		CPreciseConstituentSet tree;
		for (const PreciseAnalysisResult* const result : side.Results)
			CollectHeadTree(result->GetRoot(), tree);
		for (const CPreciseConstituent* const one : tree) {
			// Bracketed constituents are passed over, and the check for null must come before the
			// text of the arc is read.
			if (!one->IsBracketed && one->GetCoreArc() != nullptr && one->GetCoreArc()->Text == word)
				return Utf8Str(GetDebugInfoOf(&one->GetFirstLexicalClass().GetLinkedClass()).Name());
		}
		return {};
	}

private:
	// Declared after Context, so that it is entered when the context exists and left before that
	// is destroyed.
	const CEngineContextScope scope{Context};
	std::optional<CallDepthScope> call;

	CParallelAnalysisInput inputOf(CTestSentence& sentence, std::uint16_t language) const
	{
		return {.Dictionary = Context.GetDictionary(language),
		        .LexicalStructure = sentence.Fragment().LexicalStructure.get(),
		        .GenericLexicalStructure = sentence.Words(),
		        .Begin = sentence.Begin,
		        .End = sentence.End};
	}
	std::string nameOf(std::int32_t number) const
	{
		// The same number is looked up in both dictionaries, and neither class may be a lexical
		// one. The name is then taken from the English dictionary, so the expectations read alike
		// for both languages.
		const CSemanticClass& ofSource = *Context.GetDictionary(English).GetClass(number);
		const CSemanticClass& ofTarget = *Context.GetDictionary(Russian).GetClass(number);
		EXPECT_FALSE(ofSource.IsLexical() || ofTarget.IsLexical()) << number;
		return Utf8Str(GetDebugInfoOf(&ofSource).Name());
	}
};

TEST(ParallelHints, FixedExpressionsReachTheOtherSide)
{
	const struct {
		std::u16string_view Source;
		std::u16string_view Target;
		// Class is a single expected class, and Link is the pair in the form that ExpectedLinks
		// writes, parent first.
		std::string Class;
		std::string Link;
	} cases[] = {
		{u"The teacher takes part in the meeting.", u"Учитель принимает участие в собрании.", "Taking",
	     "Taking Participation"},
		{u"The boy sees the central bank.", u"Мальчик видит центральный банк.", "CentralBank", "MoneyHouse Central"},
	};
	for (const auto& [source, target, meaning, link] : cases) {
		SCOPED_TRACE(Utf8Str(source));
		CPair pair(source, target);
		pair.Analyser->Analyze();
		for (const std::uint16_t language : {English, Russian}) {
			EXPECT_THAT(pair.Expected(language), testing::Contains(meaning));
			EXPECT_THAT(pair.ExpectedLinks(language), testing::Contains(link));
		}
		// Before there are readings to compare, nothing is known of links.
		MatchCollocations(pair.Analyser->Source, pair.Analyser->Target);
		EXPECT_THAT(pair.Expected(Russian), testing::Contains(meaning));
		// The full analysis had just left links here, such as "Taking Participation", so an empty
		// set also shows that matching the collocations again drops the old links and does not add
		// to them.
		EXPECT_TRUE(pair.ExpectedLinks(Russian).empty());
	}
}

TEST(SemanticGraphMatching, SettlesWhatOneSideLeavesOpen)
{
	const struct {
		std::u16string_view Target;
		std::string Meaning;
	} cases[] = {
		{u"Мальчик видит берег.", "Riverside"},
		{u"Мальчик видит банк.", "MoneyHouse"},
	};
	for (const auto& [target, meaning] : cases) {
		CPair pair(u"The boy sees the bank.", target);
		pair.Analyser->Analyze();
		EXPECT_EQ(CPair::MeaningOf(pair.Analyser->Source, u"bank"), meaning);
		// Besides the chosen meaning, the graph itself must have been given a context from the
		// other side.
		EXPECT_NE(pair.Analyser->Source.Graphs.at(0).GenericGraph->ParallelContext, nullptr);
	}
}

// In a graph that was hardly begun only the first reading is there. That is the one which the other side speaks for.
TEST(ParallelHints, CommonClassesAreTriedFirst)
{
	const struct {
		std::u16string_view Source;
		std::string Meaning;
	} cases[] = {{u"The boy sees the castle.", "Castle"}, {u"The boy sees the lock.", "Lock"}};
	for (const auto& [source, meaning] : cases) {
		std::string found;
		// Raises the limit from 1 step until the word first turns up in a best reading, and stops
		// there, as later steps could bring in the other meaning. If 19 steps are not enough, the
		// name stays empty and the comparison fails.
		for (int steps = 1; steps < 20 && found.empty(); ++steps) {
			// The options file must outlive the making of the pair, which loads the settings from
			// its path.
			const COptionsFile options("[PreciseAnalysis]\nPreciseGraphGeneratorSteps=" + std::to_string(steps));
			CPair pair(source, u"Мальчик видит замок.", options.Path);
			pair.Analyser->Analyze();
			found = CPair::MeaningOf(pair.Analyser->Target, u"замок");
		}
		EXPECT_EQ(found, meaning);
	}
}

} // namespace
