/*
 * Rates the punctuation of small trees built by hand and compares the result with worked figures.
 * A test first changes the grammar, then reads a sentence, then puts the tree together from the
 * bottom up, so that the edges of a child are known when its parent is rated. The rating weighs
 * the punctuators found in the text against the slot variants, the children's edges, conjunctions
 * and ignorable quotes.
 */
#include "syntax/punctuation/PrecisePunctuation.h"

#include "dictionary/forms/Punctuator.h"
#include "dictionary/rules/ConjunctionRule.h"
#include "syntax/precise/HandMadeTrees.h"
#include "syntax/punctuation/IgnorableBrackets.h"

namespace {

// The tiny grammar with commas, a series, and quotes that count for nothing.
class PrecisePunctuation : public CHandMadeTreeTest {
protected:
	using enum CConstituent::TConjunctChain;

	const std::int32_t comma = grammar.Punctuators.Add({.Name = u"Comma", .Forms = {u","}}).Number;
	const std::int32_t quote = grammar.Punctuators.Add({.Name = u"Quote", .Forms = {u"\""}}).Number;
	const std::uint32_t commaSet = GetPunctuatorSet(comma);
	static constexpr std::int32_t Blank = UndefinedPunctuator;

	PrecisePunctuation()
	{
		grammar.Separators += u"\"";
		grammar.AddWord(u"dog", u"Noun", grammar.Being);
		grammar.AddWord(u"big", u"Adjective", grammar.Property);
		// The quality of -20 shows up in the expected ratings as -10 for each quote. The absorbed
		// comma lets a closing quote satisfy a slot that wants a comma there.
		grammar.BracketedConstructions.Add({.Name = u"Quoted",
		                                    .Content = u"Word+",
		                                    .LeftBracket = u"Quote",
		                                    .RightBracket = u"Quote",
		                                    .Lexeme = &grammar.AddWord(u"#IgnorableBrackets", u"Noun", grammar.Being),
		                                    .Quality = CQuality(-20),
		                                    .RightAbsorbedPunctuators = commaSet});
		// Commas and quoted groups may stand anywhere between the words, so a text with misplaced
		// commas can still be read and then rated.
		grammar.BracketedConstructions.Add({.Name = u"Punctuated",
		                                    .Content = u"[Word Comma Quoted]+",
		                                    .RightBracket = u"FullStop",
		                                    .Lexeme = &grammar.AddWord(u"#Punctuated", u"Sentence", grammar.Text),
		                                    .IsMainSentence = true,
		                                    .RightAbsorbedPunctuators = commaSet});
		grammar.ConjunctionRules.Add({.Name = u"Series", .Punctuators = {{comma}}, .OuterRightSeparator = comma});
	}

	DictionaryWriter::CSurfaceSlotDescription& describe(std::u16string_view name)
	{
		const DictionaryWriter::CSurfaceSlots& slots = grammar.SurfaceSlots;
		return const_cast<DictionaryWriter::CSurfaceSlotDescription&>(slots.Description(slots.Slot(name)));
	}
	void letCommasSetOffAttributes()
	{
		describe(u"Attribute").LeftPunctuators = {{Blank, Blank},
		                                          {.Left = comma, .Right = comma, .Quality = -200},
		                                          {.Left = Blank, .Right = comma, .Quality = -400}};
	}

	const CQualityParameters& parameters() { return sentence->InitialGraph().QualityCalculator.Parameters(); }
	// Of one word in each slot.
	CConstituent& tree(std::string_view head, int begin, int end,
	                   std::vector<std::pair<std::u16string_view, std::string_view>> children)
	{
		CConstituent& parent = phrase(head, begin, end);
		for (const auto& [slotName, child] : children) {
			fill(parent, slotName, {&word(child)});
			// Children.back() is the child just filled in. The parent's rating uses its edges at
			// the boundaries they share, so they have to be described first.
			describeEdges(parent.Children.back().Child());
		}
		return parent;
	}
	CConstituent& theOldCat() { return tree("cat", 0, 3, {{u"Determiner", "the"}, {u"Attribute", "old"}}); }
	CConstituent& oldBigCat() { return tree("cat", 0, 3, {{u"Attribute", "old"}, {u"Attribute", "big"}}); }
	void coordinate(CConstituent& parent)
	{
		parent.Children[0].ConjunctionWithNext.push_back(
			new CConjunctionLinkModel(sentence->Dictionary().ConjunctionRules()[0]));
		parent.Children[1].ConjunctionGroup = 0;
	}
	// None when it fails.
	static std::optional<int> rate(CConstituent& parent)
	{
		CSlotPunctuationTable ofSlots(parent);
		UpdatePunctuationQuality(parent, ofSlots);
		if (parent.HasInvalidPunctuation)
			return std::nullopt;
		return parent.ProperQuality[TProperComponent::Punctuation].Units();
	}
	static void describeEdges(CConstituent& constituent)
	{
		CSlotPunctuationTable ofSlots(constituent);
		CalculatePunctuatorVariants(constituent, ofSlots);
	}
};

TEST_F(PrecisePunctuation, CommasCostWhatTheVariantThatExplainsThemDoes)
{
	letCommasSetOffAttributes();
	const CInstalledDictionary dictionary(grammar);
	// The first three texts each match a variant. In the last the comma stands on the left alone,
	// which fits none; that costs 10240 but is no failure.
	for (const auto& [text, expected] : {std::pair{u"the old cat sleeps.", 0},
	                                     {u"the, old, cat sleeps.", -200},
	                                     {u"the old, cat sleeps.", -400},
	                                     {u"the, old cat sleeps.", -10240}}) {
		sentence.emplace(text, dictionary.Language);
		EXPECT_EQ(rate(theOldCat()), expected) << Utf8Str(text);
		// The sentence belongs to the fixture and would outlive the local dictionary, so it is
		// dropped in every round.
		sentence.reset();
	}
}

TEST_F(PrecisePunctuation, AMissingCommaFailsUnlessItMayHaveBeenForgotten)
{
	grammar.Header.SentenceBreakPunctuator = comma;
	describe(u"Attribute").LeftPunctuators = {{Blank, comma}};
	read(u"the old cat, sleeps.");
	EXPECT_EQ(rate(theOldCat()), std::nullopt);

	auto& gap = const_cast<CLogCoordPosition&>(sentence->InitialGraph().LogCoords->GetPosition(2));
	// Position 2 lies between "old" and "cat", where the required comma is missing. Now it may
	// have been forgotten there, and the cost of that, 600, is the whole rating.
	gap.SentenceBreakPunctuators = commaSet;
	gap.BreakQuality = CQuality(-600);
	EXPECT_EQ(rate(theOldCat()), -600);
}

TEST_F(PrecisePunctuation, VariantsGoByTheGrammarOfTheParent)
{
	// The first variant is free but holds for a plural parent. Singular "cat" is left with the
	// second at -100, while "dogs" gets the free one.
	describe(u"Attribute").LeftPunctuators = {{.ParentCondition = u"Plural"}, {.Quality = -100}};
	read(u"the old cat sleeps, dogs.");
	EXPECT_TRUE(HasGrammarDependentSlotPunctuation(theOldCat()));
	EXPECT_FALSE(HasGrammarDependentSlotPunctuation(tree("sleeps", 2, 4, {{u"Subject", "cat"}})));
	EXPECT_EQ(rate(theOldCat()), -100);
	EXPECT_EQ(rate(tree("dogs", 1, 5, {{u"Attribute", "old"}})), 0);
}

TEST_F(PrecisePunctuation, TheOutermostChildLeavesItsEdgeToTheParent)
{
	letCommasSetOffAttributes();
	read(u"the, old, cat sleeps.");
	CConstituent& cat = tree("cat", 1, 3, {{u"Attribute", "old"}});
	// Being outermost, "old" shares its left edge with "cat". The rating of -200 assumes the
	// variant with both commas, and the edge records what departing from it costs: a comma there
	// is free, while a blank means the -400 variant, 200 worse, and half of that appears here as
	// -100.
	describeEdges(cat);
	EXPECT_EQ(rate(cat), -200);
	EXPECT_EQ(cat.LeftPunctuators.GetQuality(comma), CQuality());
	EXPECT_EQ(cat.LeftPunctuators.GetQuality(sentence->Dictionary().Header().EmptyPunctuator), CQuality(-100));
	EXPECT_FALSE(cat.LeftPunctuators.IsSatisfiedBy(GetPunctuatorSet(quote)));
	EXPECT_EQ(cat.RightPunctuators.GetAllowedPunctuators() & commaSet, 0u);
}

TEST_F(PrecisePunctuation, OnlyFillersThatExplainACommaStay)
{
	read(u"cat, sleeps.");
	CConstituent& withComma = word("cat", -70);
	withComma.RightPunctuators.AddPunctuators(commaSet, CQuality(-50));
	withComma.RightPunctuators.AddPunctuators(GetPunctuatorSet(quote), CQuality());
	CConstituent& verb = fill(phrase("sleeps", 0, 2), u"Subject", {&word("cat"), &withComma});
	EXPECT_TRUE(FilterFillersByPunctuation(verb, 0));
	EXPECT_EQ(fillers(verb), CChildren{&withComma});
	EXPECT_EQ(rate(verb), -50);

	// Allowing a quote does not yet demand one. With the required set added, the comma in the text
	// no longer satisfies the edge.
	withComma.RightPunctuators.RequiredSets.push_back(GetPunctuatorSet(quote));
	EXPECT_EQ(rate(verb), std::nullopt);
}

TEST_F(PrecisePunctuation, AJunctionIsRatedFromBothSides)
{
	read(u"the, old cat sleeps.");
	// With a blank the junction would cost 30. All three figures equal that -30 plus the lesser of
	// the losses the comma brings on the two sides: 70 against 200 gives -100, 170 against 100
	// gives -130, 70 against 100 gives -100.
	const auto rateWith = [&](int byLeft, int byRight) {
		CConstituent& cat = theOldCat();
		const std::uint32_t blank = GetPunctuatorSet(sentence->Dictionary().Header().EmptyPunctuator);
		cat.GetChild(0).RightPunctuators.AddPunctuators(blank, CQuality(-30));
		cat.GetChild(0).RightPunctuators.AddPunctuators(commaSet, CQuality(byLeft));
		cat.GetChild(1).LeftPunctuators.AddPunctuators(blank, CQuality());
		cat.GetChild(1).LeftPunctuators.AddPunctuators(commaSet, CQuality(byRight));
		return rate(cat);
	};
	EXPECT_EQ(rateWith(-100, -200), -100);
	EXPECT_EQ(rateWith(-200, -100), -130);
	EXPECT_EQ(rateWith(-100, -100), -100); // the left side is the worse one already
}

TEST_F(PrecisePunctuation, AConjunctionExplainsItsCommas)
{
	read(u"old, big, cat sleeps.");
	CConstituent& cat = oldBigCat();
	EXPECT_EQ(rate(cat), 2 * parameters().ExtraUnallowedPunctuatorPenalty.Units());
	EXPECT_TRUE(cat.IsCoordinationObligatory(0, Possible));
	EXPECT_FALSE(cat.AreAllConjunctionRulesMarked(0));

	coordinate(cat);
	// The first comma now belongs to the link. The second is the outer right separator of the rule
	// and costs its own penalty once.
	EXPECT_EQ(rate(cat), parameters().ConjunctionRightPunctuatorPenalty.Units());
	EXPECT_TRUE(cat.AreAllConjunctionRulesMarked(0));
	EXPECT_EQ(GetConjunctionRequiredPunctuators(cat, 0), commaSet);

	// A link without a rule requires no punctuator, and one such alternative lifts the requirement
	// for the pair. Both alternatives still count as one link, collected from the verb although it
	// lies a level down, in "cat".
	cat.Children[0].ConjunctionWithNext.push_back(new CConjunctionLinkModel());
	EXPECT_EQ(GetConjunctionRequiredPunctuators(cat, 0), 0u);
	CArray<CAdjacentChildrenLink> links;
	fill(phrase("sleeps", 0, 4), u"Subject", {&cat}).CollectLinksBetweenAdjacentChildren(links);
	ASSERT_EQ(links.size(), 1u);
	EXPECT_EQ(links[0].RightChild, &cat.GetChild(1));
}

TEST_F(PrecisePunctuation, FillersOfOneSlotShouldBeSetOffAlike)
{
	letCommasSetOffAttributes();
	read(u"old big, cat sleeps.");
	EXPECT_EQ(rate(oldBigCat()), -400 + parameters().DifferentPunctuationPenalty.Units());
}

TEST_F(PrecisePunctuation, CoordinationIsObligatoryWhereASlotTakesOneFiller)
{
	read(u"old big cat dog sleeps.");
	EXPECT_FALSE(oldBigCat().IsCoordinationObligatory(0, Possible));
	EXPECT_TRUE(tree("sleeps", 2, 5, {{u"Subject", "cat"}, {u"Subject", "dog"}}).IsCoordinationObligatory(0, Possible));

	// The children are given out of text order, with the link on "big". Processing puts "old"
	// first, which would leave the link on the last child, so link and group have to go.
	CConstituent& cat = tree("cat", 0, 3, {{u"Attribute", "big"}, {u"Attribute", "old"}});
	coordinate(cat);
	EXPECT_TRUE(cat.ProcessCoordinations(TCheckMode::Strict));
	EXPECT_EQ(cat.GetChild(0).Begin, 0);
	EXPECT_FALSE(cat.Children[1].HasConjunctionWithNext() || cat.AreInOneConjunctionGroup(0, 1));
}

TEST_F(PrecisePunctuation, QuotesAroundAChildAreToleratedAndStandInForItsComma)
{
	describe(u"Attribute").LooksPastBrackets = true;
	describe(u"Attribute").LeftPunctuators = {{Blank, comma}};
	read(u"the \"old\" cat, sleeps.");
	CConstituent& cat = theOldCat();
	ASSERT_EQ(CollectBracketArcs<TCoreSide::Right>(cat, 2).size(), 1);
	EXPECT_TRUE(CollectBracketArcs<TCoreSide::Right>(cat, 2)[0].IsConfirmed);
	// The slot wants a comma after "old", and the closing quote absorbs it, so nothing is missing.
	// Each quote costs half of the construction's -20 and one bracket penalty.
	EXPECT_EQ(rate(cat), 2 * (-10 + parameters().IgnorableBracketPenalty.Units()));
}

TEST_F(PrecisePunctuation, QuotesAroundAChildAndTheCoreAreSuspicious)
{
	read(u"the \"old cat\" sleeps.");
	CConstituent& cat = theOldCat();
	describeEdges(cat);
	// The opening quote alone lies between children of "cat"; the closing one stands at its outer
	// edge, so the sum is charged once. Quotes around a whole constituent yield no arc for it.
	const CQuality suspicious =
		CQuality(-10) + parameters().IgnorableBracketPenalty + parameters().SuspiciousIgnorableBracketPenalty;
	EXPECT_EQ(rate(cat), suspicious.Units());
	EXPECT_TRUE(CollectBracketArcs<TCoreSide::Left>(tree("cat", 1, 3, {{u"Attribute", "old"}}), 1).empty());
}

TEST_F(PrecisePunctuation, ASentenceExplainsItsStopAndStandsInForAComma)
{
	describe(u"Clause").RightPunctuators = {{Blank, comma}};
	read(u"cat, sleeps.");
	// The clause wants a comma on its right, where the text has a full stop. The stop closes the
	// bracketed construction and absorbs that comma.
	CConstituent& whole = fill(word("#Punctuated"), u"Clause", {&phrase("sleeps", 0, 2)});
	whole.BracketFlag = true;
	EXPECT_EQ(rate(whole), 0);

	describeEdges(whole);
	EXPECT_TRUE(whole.RightPunctuators.IsSatisfiedBy(sentence->InitialGraph().LogCoords->GetPosition(2).Punctuators));
}

} // namespace
