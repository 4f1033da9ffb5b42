/*
 * Checks how far from the best quality each word of a sentence is recorded when other trees
 * contain words that the best one lacks. Tests make trees of one sentence, set their qualities,
 * place the rivals in the lists of roots of a hand-filled graph and let describe turn the page
 * record into text.
 */
#include "syntax/trees/PageRecords.h"

#include "context/AnalysisStatistics.h"
#include "context/PageContext.h"
#include "support/TinyGrammar.h"
#include "syntax/precise/GeneratedTree.h"
#include "syntax/precise/PreciseConstituentsGraph.h"

namespace {

// Collects nothing, so the roots are just those that a test puts into the lists.
struct CTreesByHand : CPreciseConstituentsGraph {
	void CollectRoots(CPreciseConstituents&) override {}
};

// What the page learns of "the old cat sleeps.", with trees whose qualities are set by hand.
class RecordOfSentence : public testing::Test {
protected:
	CTinyGrammar grammar;
	// Empty until a test fills it, so that the test can change the grammar first.
	std::optional<CTestSentence> text;
	CTreesByHand graph;

	CPreciseConstituent& makeTree(int quality)
	{
		CPreciseConstituent& tree = GenerateBestTree(*text);
		tree.BestSubtreeQuality = CQuality(quality);
		return tree;
	}
	static void removeAttribute(CPreciseConstituent& tree)
	{
		// "old" must still hang under "cat": erasing what was not found is undefined.
		auto& children = FindInTree(tree, "cat").Children;
		children.erase(std::ranges::find_if(children, [](const CPreciseChildSlot& slot) {
			return CTestSentence::NameOf(*slot.Child().GenericConstituent) == "old";
		}));
	}
	// "cat 0 0 | old -205": what each word may mean, and how far that is from the best.
	std::string describe(CPreciseConstituent& best)
	{
		PreciseAnalysisResult result;
		result.Structure = new CSyntacticStructure(best);
		text->Context.PageContext().Initialize(text->Context.Options, text->Dictionary(), nullptr, {});
		const CSentenceAnalysisStatistics& record = *AddPageRecord(result, graph);
		std::string words;
		for (const std::unique_ptr<CWordInStatistics>& word : record.Words) {
			words += (words.empty() ? "" : " | ") + Utf8Str(word->Variants.front().Key.Lemma);
			for (const CWordStatisticsVariant& variant : word->Variants)
				words += " " + std::to_string((variant.Quality - record.Quality).Units());
		}
		return words;
	}
};

} // namespace

TEST_F(RecordOfSentence, RatesOtherTreesBelowTheBestOne)
{
	text.emplace(u"the old cat sleeps.", grammar, WithoutControl);
	CPreciseConstituent& best = makeTree(-1000);
	removeAttribute(best);
	graph.OpenRoots = {&makeTree(-1100)};
	// "old" occurs only in the other tree, 100 below the best, and a further 205 come off: -305.
	EXPECT_EQ(describe(best), "the 0 | old -305 | cat 0 | sleep 0");

	graph.HandedOutRoots = {&makeTree(-700)};
	removeAttribute(*graph.HandedOutRoots[0]);
	// The distance now runs from -700 to -1100, so -400 and -205 make -605.
	EXPECT_EQ(describe(best), "the 0 | old -605 | cat 0 | sleep 0") << "the best of them sets the distance";
}

TEST_F(RecordOfSentence, HasAllLexemesOfAClass)
{
	grammar.Lexemes.Add(grammar.Lexemes.All().front());
	text.emplace(u"the cat sleeps.", grammar, WithoutControl);
	EXPECT_EQ(describe(makeTree(0)), "the 0 | cat 0 0 | sleep 0");
}
