/*
 * Runs the syntactic analyser over short sentences and checks its passes, its word limit and the
 * alternatives it keeps, then tests the ranking of results by itself. CDrivenSentence joins a test
 * sentence to an analyser over its whole range and turns on the statistics, from which the number
 * of passes is read after Analyze. Options are passed as the text of a configuration, so each case
 * can switch off one way out and show what the analyser falls back on.
 */
#include "syntax/trees/SyntacticAnalyser.h"

#include "support/AnalysedSentence.h"
#include "syntax/trees/ResultRanking.h"

#include <gtest/gtest.h>

namespace {

// The first sentence of a text under the driver, set up as for the first pass of a request.
class CDrivenSentence : public CTestSentence {
public:
	CSyntacticAnalyser Analyser;

	explicit CDrivenSentence(std::u16string_view text, std::string_view options = {})
		: CTestSentence(text, English, options),
		  Analyser(Dictionary(), Context.LeftContext(), Fragment().LexicalStructure.get(), Words(), Begin, End)
	{
		Context.Statistics.IsOn = true;
		Analyser.ContextBegin = Begin;
		Analyser.CutAtWordLimit = true;
	}

	int Counted(std::u16string_view name) { return Context.Statistics.GetOrAddNamedCounter(name).Get(); }

	// How it ends: "complete", "incomplete" or "clipped" for each result, then the end of the range.
	std::string Analyze()
	{
		Analyser.Analyze();
		std::string text;
		// A clipped result is reported as clipped whether or not it is incomplete too.
		for (const PreciseAnalysisResult* const result : Analyser.Results)
			text += result->HasClippedWord ? "clipped " : result->IsIncomplete ? "incomplete " : "complete ";
		return text + "to " + std::to_string(Analyser.RangeEnd);
	}
};

} // namespace

TEST(SyntacticAnalyser, GoesAsFarIntoTheEmergencyAsItMustAndMay)
{
	const std::string noPreciseEmergency = "[PreciseAnalysis]\nDisableEmergencyProcessing=1\n";
	const std::string noRoughEmergency = "[RoughAnalysis]\nDisableEmergencyProcessing=1\n";
	// Ends inside its section, so a case can append another option of precise analysis without a
	// new heading.
	const std::string noLinkSets = "[PreciseAnalysis]\nMaxNonTreeLinkSetIterations=0\n";
	const std::string fourWords = "[Analysis]\nMaxSentenceWordsCount=4\n";
	// Passes are all rough iterations, and EmergencyPasses those counted as emergency ones. They
	// are checked separately because a second pass need not be an emergency: with noRoughEmergency
	// the broken sentence takes two passes, none of them counted so.
	const struct {
		std::u16string_view Text;
		std::string Options;
		std::string Outcome;
		int Passes;
		int EmergencyPasses;
	} cases[] = {
		{u"The cat sleeps.", "", "complete to 15", 1, 0},
		{u"The cat sleeps.", noPreciseEmergency, "complete to 15", 1, 0},
		{u"The the sleeps cat.", "", "incomplete to 19", 2, 1},
		{u"The the sleeps cat.", noRoughEmergency, "to 19", 2, 0},
		{u"The the sleeps cat.", noPreciseEmergency, "to 19", 2, 0},
		// Only precise analysis finds out that this is no sentence; it is then built anew as a chain.
		{u"Read cats.", "", "incomplete to 10", 2, 1},
		{u"Read cats.", noRoughEmergency, "to 10", 2, 0},
		// A tree that gets no set of links is taken without one, and no chain is needed.
		{u"The cat sleeps.", noLinkSets, "incomplete to 15", 2, 0},
		{u"The cat sleeps.", noLinkSets + "DisableEmergencyProcessing=1\n", "to 15", 2, 0},
		{u"...", "", "to 3", 0, 0},
		// A piece gets the last pass only, and may end before the limit.
		{u"The old cat sees the old dog.", fourWords, "clipped to 11", 1, 1},
		{u"The old cat sees the old dog.", fourWords + noRoughEmergency, "to 29", 0, 0},
	};
	for (const auto& [text, options, outcome, passes, emergencyPasses] : cases) {
		SCOPED_TRACE(Utf8Str(text) + " " + options);
		CDrivenSentence sentence(text, options);
		EXPECT_EQ(sentence.Analyze(), outcome);
		EXPECT_EQ(sentence.Counted(u"RoughAnalysisIterations"), passes);
		EXPECT_EQ(sentence.Counted(u"EmergencyAnalysisIterations"), emergencyPasses);
		// The left context gets one entry for each result, and none where the analysis gives
		// nothing.
		EXPECT_EQ(sentence.Context.LeftContext().GetEntryCount(), std::ssize(sentence.Analyser.Results));
	}
}

TEST(SyntacticAnalyser, CountsWordsUpToItsLimit)
{
	// A limit below one counts as one. The end lies right after the last word allowed, without the
	// comma or the full stop behind it: two words end at 7, three at 15. Only a limit that is not
	// reached, such as 4, gives the whole text with its full stop.
	for (const auto& [limit, end] : {std::pair{-1, 3}, {0, 3}, {1, 3}, {2, 7}, {3, 15}, {4, 16}}) {
		const CDrivenSentence sentence(u"The cat, sleeps.",
		                               "[Analysis]\nMaxSentenceWordsCount=" + std::to_string(limit));
		EXPECT_EQ(sentence.Analyser.FindWordLimitEnd(), end) << limit;
	}
}

TEST(SyntacticAnalyser, KeepsAlternativesWithinTheWindow)
{
	const auto countWith = [](int wanted, double window) {
		CDrivenSentence sentence(u"The girl reads a book in the garden.");
		sentence.Analyser.NumberOfStructures = wanted;
		sentence.Analyser.QualityWindow = CQuality::FromReal(window);
		sentence.Analyze();
		const CPreciseAnalysisResults& kept =
			sentence.Analyser.GetStructureAlternatives(*sentence.Analyser.Results.at(0));
		EXPECT_TRUE(std::ranges::is_sorted(kept, std::greater(), &PreciseAnalysisResult::GetFinalQuality));
		return kept.size();
	};
	// The window is an offset from the best quality. At 0 the second structure falls out although
	// two are wanted, and at -100 there is room for it.
	EXPECT_EQ(countWith(1, -100), 1);
	EXPECT_EQ(countWith(2, -100), 2);
	EXPECT_EQ(countWith(2, 0), 1);
}

TEST(ResultRanking, KeepsTheBestReadingOfEachTree)
{
	CDrivenSentence sentence(u"The cat sleeps.");
	sentence.Analyze();
	CPreciseConstituent& root = sentence.Analyser.Results.at(0)->GetRoot();

	// A result is a letter for its tree, a capital if it is incomplete, and how many orders it loses.
	const auto rank = [&](std::string_view arrivals, CResultRanking ranking = {}) {
		// The first result of a letter makes the clone and later ones share it, since results of
		// one tree are known by the same OriginalTree. "a" and "A" are different trees.
		std::map<char, CPreciseConstituent*> trees;
		std::map<const PreciseAnalysisResult*, std::string> names;
		std::istringstream words{std::string(arrivals)};
		for (std::string name; words >> name;) {
			auto* const result = new PreciseAnalysisResult;
			result->Structure = new CSyntacticStructure(root);
			result->Structure->OriginalTree = trees.try_emplace(name[0], root.CloneSubtree()).first->second;
			result->Structure->Quality.Add(TStructureComponent::ConstituentTreeQuality,
			                               CQuality::FromReal(-std::stoi(name.substr(1))));
			result->IsIncomplete = std::isupper(name[0]) != 0;
			names[result] = name;
			ranking.AddResult(*result);
		}
		std::string text;
		for (const PreciseAnalysisResult* const result : ranking.Results())
			text += (text.empty() ? "" : " ") + names[result];
		return text;
	};
	// Equal results stay in the order of arrival.
	EXPECT_EQ(rank("a2 b1 c2"), "b1 a2 c2");
	EXPECT_EQ(rank("a2 a3"), "a2");
	// 02 is the same quality as 2 under another name, which shows that the later of two equal
	// readings replaces the earlier.
	EXPECT_EQ(rank("a2 b1 a02"), "b1 a02");
	// 99 below the best still fits, 100 does not. The next line shows the same when the best
	// arrives last.
	EXPECT_EQ(rank("a1 b100 c101"), "a1 b100");
	EXPECT_EQ(rank("a101 b50 c1"), "c1 b50");
	EXPECT_EQ(rank("A2 B1"), "B1 A2");
	// One complete result drives out better incomplete ones, and those that come after it are
	// refused.
	EXPECT_EQ(rank("A2 B1 c9 D1"), "c9");

	CResultRanking other;
	other.AreIncompleteOnesWanted = false;
	// A single incomplete result is still kept, the first one, even if a better one follows.
	EXPECT_EQ(rank("A2 B1", other), "A2");
	other.WantedCount = 2;
	// With a count of two, a second reading of the same tree is kept as well.
	EXPECT_EQ(rank("a2 a3 a4", other), "a2 a3");
}
