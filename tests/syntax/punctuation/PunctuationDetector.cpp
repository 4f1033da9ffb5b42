/*
 * Checks which constituent of a finished tree gets each punctuator of the text. The first test
 * runs the detector over generated trees of English sentences and reads back the text around one
 * word; the others build one fixed tree by hand and look at the records of its two attributes. The
 * detector is constructed on the root, and Detect() has to run before it is asked anything. What
 * nothing in the tree takes ends up in the uncovered spans, and ignorable quotes in spans of their
 * own.
 */
#include "syntax/punctuation/PunctuationDetector.h"

#include "dictionary/forms/Punctuator.h"
#include "syntax/precise/GeneratedTree.h"
#include "syntax/precise/HandMadeTrees.h"

namespace {

// An empty span still yields "[]", so a pair of brackets can be told by its place; no spans at all
// give an empty string.
std::string joinSpanTexts(const CPunctuationDetector::CSpans& spans)
{
	std::string text;
	for (const CSourceTextSpan& span : spans)
		text += "[" + Utf8Str(span.Text) + "]";
	return text;
}

// What stands around a word, from the outside in: left punctuator, opening bracket, closing bracket, right punctuator.
std::string describeSurroundings(const CPunctuationDetector& detector, const CPreciseConstituent& constituent)
{
	CConstituentTextInfo info;
	detector.FillTextInfo(constituent, info);
	return joinSpanTexts({info.LeftPunctuator, info.LeadingPart, info.TrailingPart, info.RightPunctuator});
}

TEST(PunctuationDetector, GivesPunctuatorsToTheirConstituentsAndReportsTheRest)
{
	const struct {
		std::u16string_view Text;
		std::string_view Word;
		std::string_view Surroundings;
		std::string_view Uncovered = "";
	} cases[] = {
		{u"The cat sleeps.", "cat", "[ ][][][ ]"},
		{u"The cat sleeps.", "#Sentence", "[][][.][]"},
		{u"In the garden, the cat sleeps.", "garden", "[ ][][][,]"},
		{u"The cat (the dog) sleeps.", "#Parenthesis", "[ ][(][)][ ]"},
		{u"The girl, the cat and the dog sleep.", "girl", "[ ][][][ ]"}, // the comma is the conjunction's
		{u"The cat: sleeps.", "The", "[ ][][][ ]", "[: ]"},
	};
	// An empty Uncovered means that every sign is accounted for. The colon in the last sentence
	// finds no taker and is reported together with the blank after it.
	for (const auto& [text, word, surroundings, uncovered] : cases) {
		SCOPED_TRACE(Utf8Str(text));
		CTestSentence sentence(text, English, WithoutControl);
		CPreciseConstituent& root = GenerateBestTree(sentence);
		CPunctuationDetector detector(root);
		detector.Detect(root);
		EXPECT_EQ(describeSurroundings(detector, FindInTree(root, word)), surroundings);
		EXPECT_EQ(joinSpanTexts(detector.UncoveredTextSpans), uncovered);
	}
}

// The tiny grammar with attributes between commas, and quotes that count for nothing.
class DetectedPunctuation : public CHandMadeTreeTest {
protected:
	using TStatus = CSlotPunctuators::TStatus;
	static constexpr std::int32_t Blank = UndefinedPunctuator;

	const std::int32_t comma = grammar.Punctuators.Add({.Name = u"Comma", .Forms = {u","}}).Number;
	const std::int32_t quote = grammar.Punctuators.Add({.Name = u"Quote", .Forms = {u"\""}}).Number;
	// A reference into the grammar, so an assignment counts only if it comes before detect() reads
	// the sentence.
	std::vector<DictionaryWriter::CSlotPunctuatorsDescription>& aroundAttributes =
		const_cast<DictionaryWriter::CSurfaceSlotDescription&>(
			grammar.SurfaceSlots.Description(grammar.SurfaceSlots.Slot(u"Attribute")))
			.LeftPunctuators;
	std::optional<CPunctuationDetector> detector;
	CConstituent* cat = nullptr;

	DetectedPunctuation()
	{
		grammar.Separators += u"\"";
		grammar.AddWord(u"big", u"Adjective", grammar.Property);
		grammar.BracketedConstructions.Add({.Name = u"Quoted",
		                                    .Content = u"Word+",
		                                    .LeftBracket = u"Quote",
		                                    .RightBracket = u"Quote",
		                                    .Lexeme = &grammar.AddWord(u"#IgnorableBrackets", u"Noun", grammar.Being)});
		grammar.BracketedConstructions.Add({.Name = u"Punctuated",
		                                    .Content = u"[Word Comma Quoted]+",
		                                    .RightBracket = u"FullStop",
		                                    .Lexeme = &grammar.AddWord(u"#Punctuated", u"Sentence", grammar.Text),
		                                    .IsMainSentence = true});
		// The rule joins with a slash, which none of the texts contains, so the commas are left to
		// the variants of the attributes.
		grammar.ConjunctionRules.Add(
			{.Name = u"Series",
		     .Punctuators = {{grammar.Punctuators.Add({.Name = u"Slash", .Forms = {u"/"}}).Number}}});
	}

	// The words are "the old big cat sleeps".
	void detect(std::u16string_view text, bool areAttributesConjuncts = false)
	{
		read(text);
		// The order of filling fixes the indices that old(), big() and the link rely on: 0 for
		// "the", 1 for "old", 2 for "big".
		cat = &fill(phrase("cat", 0, 4), u"Determiner", {&word("the")});
		fill(fill(*cat, u"Attribute", {&word("old")}), u"Attribute", {&word("big")});
		if (areAttributesConjuncts)
			cat->SetSingleConjunctionWithNext(1,
			                                  new CConjunctionLinkModel(sentence->Dictionary().ConjunctionRules()[0]));
		CConstituent& root = fill(word("#Punctuated"), u"Clause", {&fill(phrase("sleeps", 0, 5), u"Subject", {cat})});
		detector.emplace(root).Detect(root);
	}
	const CConstituentPunctuationRecord& old() { return detector->GetRecord(cat->GetChild(1)); }
	const CConstituentPunctuationRecord& big() { return detector->GetRecord(cat->GetChild(2)); }
};

TEST_F(DetectedPunctuation, AChoiceWithoutRivalBindsAndSelectsTheVariant)
{
	aroundAttributes = {{Blank, Blank}, {Blank, comma}};
	detect(u"the old big, cat sleeps.");
	// The comma stands at position 3, after "big", and has no rival claim. The choice is therefore
	// binding, and of the two variants the one with a comma on the right is left.
	EXPECT_EQ(big().Right.Choice, comma);
	EXPECT_TRUE(big().Right.IsBinding);
	ASSERT_EQ(big().Variants.size(), 1u);
	EXPECT_EQ(big().Variants[0].RightPunctuator, comma);
	EXPECT_NE(detector->GetClaimedPunctuators(3) & GetPunctuatorSet(comma), 0u);
	EXPECT_TRUE(detector->UncoveredTextSpans.empty());
	// word() makes a new constituent outside the tree, for which there is no record.
	EXPECT_ANY_THROW(detector->GetRecord(word("big")));
}

TEST_F(DetectedPunctuation, OfEqualRivalsTheLaterTakesThePunctuator)
{
	aroundAttributes = {{Blank, Blank}, {Blank, comma}, {comma, Blank}};
	detect(u"the old, big cat sleeps.");
	// At position 2 both want the comma at the same price, "old" on its right and "big" on its
	// left. The rivalry keeps the choice from being binding.
	EXPECT_EQ(big().Left.Choice, comma);
	EXPECT_FALSE(big().Left.IsBinding);
	EXPECT_NE(old().Right.Choice, comma);
}

TEST_F(DetectedPunctuation, OfUnequalRivalsTheBetterTakesIt)
{
	// Taking the comma on the left now costs 100, so "big" loses it to "old".
	aroundAttributes = {{Blank, Blank}, {Blank, comma}, {.Left = comma, .Quality = -100}};
	detect(u"the old, big cat sleeps.");
	EXPECT_EQ(old().Right.Choice, comma);
	EXPECT_NE(big().Left.Choice, comma);
}

TEST_F(DetectedPunctuation, ConjunctsShareTheChoicesAtTheEndsOfTheirChain)
{
	aroundAttributes = {{Blank, Blank}, {comma, comma}};
	const_cast<DictionaryWriter::CSurfaceSlotDescription&>(
		grammar.SurfaceSlots.Description(grammar.SurfaceSlots.Slot(u"Attribute")))
		.ContinuesChain = true;
	detect(u"the, old big, cat sleeps.", true);
	EXPECT_EQ(old().Left.Choice, comma);
	EXPECT_EQ(big().Right.Choice, comma);
	// The blank between them is the later one's, so the earlier one has the end of the chain for its own.
	EXPECT_EQ(old().Right.Choice, comma);
	// The text has no comma at position 2. The one "old" chose for its right stands at position 3,
	// so it is accounted for at 2 but not claimed there.
	EXPECT_NE(detector->GetAccountedPunctuators(2) & GetPunctuatorSet(comma), 0u);
	EXPECT_EQ(detector->GetClaimedPunctuators(2) & GetPunctuatorSet(comma), 0u);
}

TEST_F(DetectedPunctuation, IgnorableQuotesAndStrayCommasAreLeftForTheTranslation)
{
	detect(u"the \"old big\" cat, sleeps.");
	ASSERT_EQ(joinSpanTexts(detector->OpeningBracketSpans), "[\"]");
	ASSERT_EQ(joinSpanTexts(detector->ClosingBracketSpans), "[\"]");
	// Begin counts characters: four precede the opening quote and twelve the closing one.
	EXPECT_EQ(detector->OpeningBracketSpans[0].Begin, 4);
	EXPECT_EQ(detector->ClosingBracketSpans[0].Begin, 12);
	EXPECT_NE(detector->GetClaimedPunctuators(1) & detector->GetClaimedPunctuators(3) & GetPunctuatorSet(quote), 0u);
	EXPECT_EQ(joinSpanTexts(detector->UncoveredTextSpans), "[, ]");
}

} // namespace
