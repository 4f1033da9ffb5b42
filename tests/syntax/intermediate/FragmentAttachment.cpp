/*
 * Attaches children to a parent and checks what the parent then knows at each position: its
 * fragments, qualities and grammar values, and whether it may begin or end there. Children are
 * attached from the core outwards, because a farther one needs a path of nearer ones that leads to
 * the core. The comma tests go through Punctuate, which prepares and evaluates a single slot
 * attachment without attaching anything. Positions lie between words, and commas take none of
 * their own.
 */
#include "BareConstituents.h"
#include "GrammarOfSeries.h"
#include "syntax/intermediate/ChildPlace.h"
#include "syntax/intermediate/SlotAttachmentContext.h"

namespace {

class FragmentAttachment : public BareConstituents {
protected:
	struct CPunctuation {
		CSlotAttachmentContext Context;
		CSlotAttachmentResult Result = {};
		bool IsExplained = false;
	};
	// With nothing explained by the child or by the path to the core.
	CPunctuation Punctuate(std::string_view parentName, std::u16string_view slot, std::string_view childName, int begin,
	                       int end)
	{
		const CIntermediateConstituent& parent = Bare(parentName);
		const CIntermediateConstituent& child = Bare(childName);
		CPunctuation answer{{*parent.Constituent, *child.Constituent, begin, end}};
		// The conjuncts are set before Prepare, and Evaluate runs only if Prepare succeeds. The
		// context is returned with the result, so that a test can evaluate it again under other
		// conditions.
		answer.Context.PossibleConjuncts = GetPossibleConjuncts(*parent.Constituent, *child.Constituent, begin, end);
		answer.IsExplained = answer.Context.Prepare(Slot(parent, child, slot), parent.Constituent->GrammarValue,
		                                            child.Constituent->GrammarValue) &&
		                     answer.Context.Evaluate({}, answer.Result);
		return answer;
	}

	bool Allows(const CGrammarValueSet& value, std::u16string_view grammeme) const
	{
		return value.AllowsGrammeme(sentence->Dictionary().FindGrammemeByName(grammeme));
	}
};

TEST_F(FragmentAttachment, BuildsASentenceFromItsWordsOutwards)
{
	Read(u"The girl reads a book.");
	CIntermediateConstituent& reads = Bare("reads");
	// Until its article is attached, girl spans only 1 to 2. The refusal must leave no fragment
	// behind.
	EXPECT_FALSE(Attach(reads, Bare("girl"), u"Subject", 0, 2)) << "it doesn't reach that far yet";
	EXPECT_TRUE(reads.GetOutgoing(0).empty());

	CIntermediateConstituent& book = WithArticle("a", "book");
	EXPECT_TRUE(book.MayBeginAt(3));
	// Grammar values are kept for each position: at 3, where the article begins, book is no longer
	// undetermined.
	EXPECT_TRUE(Allows(book.BeginGrammarValues[3], u"WithIndefiniteArticle"));
	EXPECT_FALSE(Allows(book.BeginGrammarValues[3], u"Undetermined"));
	ASSERT_TRUE(Attach(reads, WithArticle("The", "girl"), u"Subject", 0, 2));

	CIntermediateConstituent& whole = Bare("#Sentence");
	ASSERT_TRUE(Attach(reads, book, u"Object", 3, 5));
	EXPECT_TRUE(reads.MayBeginAt(0) && reads.MayEndAt(5));
	EXPECT_FALSE(Allows(reads.EndGrammarValues[5], u"Intransitive"));
	const CConstituentFragment& object = *reads.GetIncoming(5)[0];
	EXPECT_EQ(object.InnerQuality, book.GetSpanQuality(3, 5));
	// With a single child on this side, the edge is worth just what that fragment is worth.
	EXPECT_EQ(reads.EdgeQualities[5], object.GetValue());
	EXPECT_EQ(reads.SlotCounters[object.Link->Index], 1);

	EXPECT_FALSE(whole.CanReuse(0, 5));
	ASSERT_TRUE(Attach(whole, reads, u"Clause", 0, 5));
	EXPECT_TRUE(whole.CanReuse(0, 5));
	EXPECT_TRUE(whole.GetSpanQuality(0, 5).IsPossible());
}

TEST_F(FragmentAttachment, AddsUpAPathAndNeedsOneToTheCore)
{
	Read(u"The old cat sleeps.");
	CIntermediateConstituent& cat = Bare("cat");
	// The core of cat begins at 2, so nothing leads from 1 to it before old is attached.
	EXPECT_FALSE(Attach(cat, Bare("The"), u"Determiner", 0, 1));
	ASSERT_TRUE(Attach(cat, Bare("old"), u"Attribute", 1, 2));
	ASSERT_TRUE(Attach(cat, Bare("The"), u"Determiner", 0, 1));
	const CConstituentFragment& article = *cat.GetOutgoing(0)[0];
	// The article points to the nearer child that it builds on, and takes over the sum of the path
	// from position 1 inwards.
	EXPECT_EQ(article.BestPartner, cat.GetOutgoing(1)[0]);
	EXPECT_EQ(article.ExtraPair.Sum, cat.ContinuationEdgeQualities[1].Sum);
	EXPECT_GT(cat.LeftDistances[0], cat.LeftDistances[1]);
}

TEST_F(FragmentAttachment, KeepsOnlyTheBestFragmentsOfAPosition)
{
	Read(u"The cat sleeps.");
	CIntermediateConstituent& cat = Bare("cat");
	const auto offer = [&](int quality) {
		// Each offer is a new article with the given inner quality. It is attached directly, since
		// Attach would close the position after the first one.
		CIntermediateConstituent& article = Bare("The");
		article.EdgeQualities[0].Sum = CQuality(quality);
		return cat.AttachLeftChild(article, Slot(cat, article, u"Determiner"), 0, 1);
	};
	const auto kept = [&] {
		std::vector<int> qualities;
		for (const CConstituentFragment* const fragment : cat.GetOutgoing(0))
			qualities.push_back(fragment->InnerQuality.Units());
		return qualities;
	};
	graph->Settings.MaxNumberOfArcs = 3;
	graph->GenericGraph.Settings.ThresholdNumberOfArcs = 1;
	graph->GenericGraph.Settings.ThresholdArcQualityDelta = CQuality(-100);

	// These leave -500 in second place. With a delta of -100 the limit is then -600, which is
	// itself still accepted.
	EXPECT_TRUE(offer(-500) && offer(-300));
	EXPECT_FALSE(offer(-601)) << "too far below the second";
	EXPECT_TRUE(offer(-600));
	EXPECT_FALSE(offer(-600)) << "no better than the last of a full list";
	EXPECT_TRUE(offer(0));
	EXPECT_EQ(kept(), (std::vector{0, -300, -500}));
	EXPECT_EQ(cat.EdgeQualities[0], cat.GetOutgoing(0)[0]->GetValue());
	// The second is now -300 and the limit -400, but -500 is dropped only when the position is
	// closed. The -300 stays although it is 300 below the best, because the limit counts from the
	// second.
	cat.CloseLeftNode(0);
	EXPECT_EQ(kept(), (std::vector{0, -300}));
}

TEST_F(FragmentAttachment, AConjunctNeedsItsPartnerTowardsTheCoreAndIsNoEdgeWithoutTheOther)
{
	Read(u"Cats and dogs sleep.");
	CIntermediateConstituent& sleep = Bare("sleep");
	CIntermediateConstituent& dogs = Bare("dogs");
	ASSERT_TRUE(Attach(dogs, Bare("and"), u"Conjunction", 1, 2));
	dogs.NarrowPunctuatorMask(1);
	EXPECT_NE(dogs.PositionFlags[1], 0u);

	// The first conjunct needs a path from 1 to the core, and only the second one can provide it.
	EXPECT_FALSE(Attach(sleep, Bare("Cats"), u"Subject", 0, 1));
	ASSERT_TRUE(Attach(sleep, dogs, u"Subject", 1, 3));
	EXPECT_TRUE(sleep.GetOutgoing(1)[0]->LeftOpen);
	// The second conjunct waits for a partner farther out, so position 1 may be passed on the way
	// to 0 but can't be where the parent begins.
	EXPECT_FALSE(sleep.MayBeginAt(1) || sleep.CanReuse(1, 4));
	EXPECT_EQ(sleep.EdgeQualities[1], ImpossibleQualityPair);
	ASSERT_TRUE(Attach(sleep, Bare("Cats"), u"Subject", 0, 1));
	EXPECT_TRUE(sleep.MayBeginAt(0));
}

TEST_F(FragmentAttachment, OnTheRightTheSecondConjunctNeedsTheFirstAndTakesItsPlaceInTheOrder)
{
	Read(u"Girls see cats and dogs.");
	CIntermediateConstituent& see = Bare("see");
	CIntermediateConstituent& dogs = Bare("dogs");
	ASSERT_TRUE(Attach(dogs, Bare("and"), u"Conjunction", 3, 4));

	EXPECT_FALSE(Attach(see, dogs, u"Object", 3, 5));
	ASSERT_TRUE(Attach(see, Bare("cats"), u"Object", 2, 3));
	ASSERT_TRUE(Attach(see, dogs, u"Object", 3, 5));
	const CConstituentFragment& second = *see.GetIncoming(5)[0];
	// On this side the partner lies inwards and is already on the path, so 5 may be an edge at
	// once although LeftOpen is set.
	EXPECT_TRUE(second.LeftOpen && !second.RightOpen && see.MayEndAt(5));
	EXPECT_EQ(second.BestPartner, see.GetIncoming(3)[0]);
	// A conjunct shares the place of its partner, so the distance doesn't grow as it does for a
	// separate child.
	EXPECT_EQ(see.RightDistances[5], see.RightDistances[3]);
}

TEST_F(FragmentAttachment, ACommaNeedsAnExplanation)
{
	Read(u"In the garden, the cat, sleeps.");
	// The comma in question stands at 5, behind cat, and neither the slot nor a conjunct accounts
	// for it.
	CPunctuation subject = Punctuate("sleeps", u"Subject", "cat", 3, 5);
	EXPECT_FALSE(subject.IsExplained);
	EXPECT_FALSE(subject.Context.EvaluateBest());
	ASSERT_TRUE(subject.Context.Evaluate({CQuality(-7)}, subject.Result)) << "the path to the core has it";
	EXPECT_EQ(subject.Result.PunctuationComponent, CQuality(-7));
}

TEST_F(FragmentAttachment, ASlotExplainsAComma)
{
	Read(u"In the garden, the cat sleeps.");
	CPunctuation place = Punctuate("sleeps", u"Inside", "garden", 0, 3);
	EXPECT_TRUE(place.IsExplained && place.Context.EvaluateBest());
	EXPECT_FALSE(place.Result.RightOpen);
}

TEST_F(FragmentAttachment, ACommaOfNoSlotCallsForAConjunct)
{
	Read(u"The cat, the dog and the girl sleep.");
	// Here more subjects follow, so the slot that has no comma of its own accepts one and waits
	// for a conjunct on the right.
	const CPunctuation first = Punctuate("sleep", u"Subject", "cat", 0, 2);
	EXPECT_TRUE(first.IsExplained && first.Result.RightOpen && !first.Result.LeftOpen);
}

TEST_F(FragmentAttachment, HandsOnWhatItsOuterPunctuatorCosts)
{
	Read(u"The cat, which sleeps, reads.");
	const CPunctuation clause = Punctuate("cat", u"RelativeClause", "sleeps", 2, 4);
	ASSERT_TRUE(clause.IsExplained);
	CPositionQualities behind;
	// The cost given for the outer comma comes out unchanged, as the only quality offered to what
	// stands behind the clause.
	clause.Context.CollectRightBorderQualities(clause.Result, CQuality(-3), behind);
	EXPECT_THAT(behind, testing::ElementsAre(CQuality(-3)));
}

TEST_F(FragmentAttachment, PaysForThePairThatStandsInTheText)
{
	Read(u"The cat, which sleeps reads.");
	const CPunctuation unclosed = Punctuate("cat", u"RelativeClause", "sleeps", 2, 4);
	ASSERT_TRUE(unclosed.IsExplained);
	// The opening comma of the pair is there and the closing one is missing, which costs 256.
	EXPECT_EQ(unclosed.Result.SlotPunctuationComponent, CQuality(-256));
}

TEST_F(FragmentAttachment, AFullStopStandsForTheCommaBehindTheLastChildAlone)
{
	CGrammarOfSeries grammar(std::pair(0, -256));
	grammar.Statement->RightAbsorbedPunctuators = 1u << grammar.Comma;
	ReadIn(grammar, u"meet, dogs.");
	CPunctuation last = Punctuate("meet", u"Company", "dogs", 1, 2);
	ASSERT_TRUE(last.IsExplained);
	// If dogs comes last, the full stop replaces the missing comma at no cost. On a path that goes
	// on, it wouldn't stand behind dogs, so there the missing comma costs the full 256.
	EXPECT_EQ(last.Result.SlotPunctuationComponent, CQuality());
	EXPECT_EQ(last.Result.FinalQuality, CQuality());
	EXPECT_EQ(last.Result.PathQuality, CQuality(-256));

	last.Context.IsAtOutermostEdge = true;
	ASSERT_TRUE(last.Context.Evaluate({}, last.Result));
	EXPECT_FALSE(last.Result.PathQuality.IsPossible());
}

TEST_F(FragmentAttachment, ACommaThatSetsOffASeriesCallsForAConjunctFartherOut)
{
	CGrammarOfSeries grammars[2]; // each is written once
	ReadIn(grammars[0], u"the old, big, cat sleeps.");
	// The result is copied out, since the next ReadIn destroys this sentence.
	const CSlotAttachmentResult closing = Punctuate("cat", u"Attribute", "big", 2, 3).Result;
	// Impossible as a final edge but possible on a path: the attachment is of use only if a
	// conjunct follows farther left.
	EXPECT_TRUE(closing.LeftOpen && !closing.FinalQuality.IsPossible() && closing.PathQuality.IsPossible());

	ReadIn(grammars[1], u"meet, dogs, cats, cat.");
	const CSlotAttachmentResult opening = Punctuate("meet", u"Company", "dogs", 1, 2).Result;
	EXPECT_TRUE(opening.RightOpen && !opening.FinalQuality.IsPossible());
	EXPECT_EQ(opening.PunctuationComponent, CQuality(-40));
}

TEST_F(FragmentAttachment, AChainPaysForEachBreak)
{
	Read(u"Sleeps cat the.");
	CIntermediateConstituent& whole = Bare("#Sentence");
	const CGenericChildSlot& slot = *whole.Constituent->Model->FindEmergencyChildSlot();
	ASSERT_TRUE(whole.AttachChainChild(Bare("Sleeps"), slot, 0, 1));
	ASSERT_TRUE(whole.AttachChainChild(Bare("cat"), slot, 1, 2));
	const CConstituentFragment& first = *whole.GetIncoming(1)[0];
	const CConstituentFragment& second = *whole.GetIncoming(2)[0];
	// Nothing precedes the first child, so only the second pays for a break. The edge then adds
	// the second's own quality to the whole value of the first.
	EXPECT_EQ(first.SlotPunctuationComponent, CQuality());
	EXPECT_NE(second.SlotPunctuationComponent, CQuality());
	EXPECT_EQ(whole.EdgeQualities[2].Sum, first.GetValue().Sum + second.Quality.Sum);
}

} // namespace
