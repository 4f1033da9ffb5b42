/*
 * Checks which places in a translated text are given to words, to the gaps between them and to
 * subtrees. The fixture holds a tree and an empty translation; a test pushes words, each tied to a
 * node, and punctuators into the translation's segments. CTargetTextPositions takes the text to be
 * these segments one after another with nothing between, so it must be constructed after the last
 * one is added.
 */
#include "results/export/TargetTextPositions.h"

#include "dictionary/forms/Punctuator.h"
#include "support/MeaningTree.h"
#include "synthesis/words/TargetLexicalStructure.h"

namespace {

// Where words of a hand-made translation stand, whose tree is "sleep(cat, old, dog, mouse)".
class PositionsInTranslation : public testing::Test {
protected:
	CTinyGrammar grammar;
	CTestSentence text{u"the cat sleeps.", grammar, WithoutControl};
	const CMeaningTree tree{text.Dictionary(), "sleep(x1, x2, x3, x4)"};
	CTargetLexicalStructure translation;

	std::unique_ptr<CTargetWord> word(std::string_view node, std::u16string_view text) const
	{
		auto made = std::make_unique<CTargetWord>();
		// The word only points into the tree, which is declared before the translation and so
		// outlives it.
		made->Constituent = &tree[node];
		made->Text = text;
		return made;
	}
	// Without a punctuator of the dictionary the text still widens the gap, but the gap lists
	// nothing for it.
	void addPunctuator(std::u16string_view text, const CPunctuator* punctuator = nullptr)
	{
		auto made = std::make_unique<CTargetPunctuator>();
		made->Text = text;
		made->Punctuator = punctuator;
		translation.Segments.push_back(std::move(made));
	}
	// "begin-end" for each gap, with a plus where one written word goes on.
	std::string describeGaps() const
	{
		std::string described;
		const CTargetTextPositions positions(translation, *tree.Root);
		for (const SembraEngine::CSemanticLogCoord& gap : positions.GetGaps()) {
			described += (described.empty() ? "" : " ") + std::to_string(gap.Begin) + "-" + std::to_string(gap.End);
			described += gap.IsComposite ? "+" : "";
		}
		return described;
	}
};

} // namespace

TEST_F(PositionsInTranslation, LieBetweenGapsWithPunctuators)
{
	const CPunctuator* const comma = text.Dictionary().Punctuators()[0];
	translation.Segments.push_back(word("x1", u"a"));
	addPunctuator(u",", comma);
	translation.Segments.push_back(word("x2", u"b"));
	addPunctuator(u"!?");
	EXPECT_EQ(describeGaps(), "0-0 1-2 3-5");

	const CTargetTextPositions positions(translation, *tree.Root);
	ASSERT_EQ(positions.GetGaps()[1].Punctuators.size(), 1);
	EXPECT_EQ(positions.GetGaps()[1].Punctuators[0],
	          (SembraEngine::CSemanticLogCoord::CPunctuator{comma->GetNumber(), 1, 2}));
	EXPECT_TRUE(positions.GetGaps()[2].Punctuators.empty()) << "only its text is known";
	struct {
		int Begin = -1, End = -1, LogBegin = -1, LogEnd = -1;
	} whole, none;
	positions.SetSubtreePlace(*tree.Root, whole);
	positions.SetSubtreePlace(tree["x3"], none);
	// The subtree ends with "b" at 3, before the "!?", and its last gap is number 2. No word
	// stands for x3, which leaves its places at -1.
	EXPECT_EQ(std::tuple(whole.Begin, whole.End, whole.LogBegin, whole.LogEnd), std::tuple(0, 3, 0, 2));
	EXPECT_EQ(none.LogBegin, -1);
	EXPECT_EQ(positions.FindWord(*tree.Root), nullptr);
}

TEST_F(PositionsInTranslation, DivideWordsThatAreWrittenAsOne)
{
	auto compound = word("x1", u"aabbbcd");
	compound->LeftCompositeParts.push_back(word("x2", u"bbb")); // the nearest first
	compound->LeftCompositeParts.push_back(word("x3", u"aa"));
	compound->RightCompositeParts.push_back(word("x4", u"d"));
	translation.Segments.push_back(std::move(compound));
	// The compound keeps only "c" for itself: the lengths 2, 3, 1 and 1 of "aa", "bbb", "c" and
	// "d" put the gaps at 2, 5, 6 and 7.
	EXPECT_EQ(describeGaps(), "0-0 2-2 5-5+ 6-6+ 7-7");
}
