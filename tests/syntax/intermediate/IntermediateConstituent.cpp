/*
 * Checks how intermediate constituents keep fragments, find the best continuation of one towards
 * the core and pass qualities on to their parents. The rough graph is read from a sentence and the
 * fragments are then made by hand, so no search decides which of them exist. A fragment is made
 * first and then kept, which enters it in its parent. Before one is continued, or put around
 * others, those nearer the core or inside it have to be kept. Positions count the gaps between
 * tokens, so the first word covers 0 to 1.
 */
#include "BareConstituents.h"
#include "syntax/intermediate/IntermediateSide.h"
#include "syntax/intermediate/SlotAttachmentContext.h"
#include "syntax/models/QualityCalculator.h"

namespace {

// Intermediate constituents over the rough graph of an English sentence, which get their fragments by hand.
class HandMadeFragments : public BareConstituents {
protected:
	// A fragment that is just made is unknown to its parent, so others can't be continued by it
	// until Keep has inserted it.
	static CConstituentFragment& Make(CIntermediateConstituent& parent, CIntermediateConstituent& child,
	                                  std::u16string_view slot, int begin, int end)
	{
		return *new CConstituentFragment(parent, child, Slot(parent, child, slot), begin, end);
	}

	// As if all checks had passed and had narrowed nothing.
	static CConstituentFragment& Keep(CConstituentFragment& fragment, CQuality quality = {})
	{
		fragment.ReplaceComponent(&CConstituentFragment::ProperComponent, quality);
		if (fragment.IsLeftOfCore()) {
			fragment.Parent->InsertLeftFragment(&fragment);
			reachOuterEdge<TCoreSide::Left>(fragment);
		} else {
			fragment.Parent->InsertRightFragment(&fragment);
			reachOuterEdge<TCoreSide::Right>(fragment);
		}
		return fragment;
	}

	static CQualityPair Continue(CConstituentFragment& fragment)
	{
		CSlotAttachmentContext context(fragment.GetRoughParent(), fragment.GetRoughChild(), fragment.Begin,
		                               fragment.End);
		fragment.ExtraPair = fragment.IsLeftOfCore() ? fragment.Parent->GetLeftContinuation(fragment, context)
		                                             : fragment.Parent->GetRightContinuation(fragment, context);
		return fragment.ExtraPair;
	}

private:
	template <TCoreSide Side>
	static void reachOuterEdge(const CConstituentFragment& fragment)
	{
		// For an article over 0 to 1 this is 0, the end away from the core. What is stored there
		// is overwritten, so of two fragments with the same edge the one kept last decides the
		// edge's quality.
		const int edge = EdgeOf<Side>(fragment).Position();
		const auto paths = PathsOf<Side>(*fragment.Parent);
		const auto rough = SideOf<Side>(fragment.GetRoughParent());
		paths.GrammarValues()[edge] = rough.Whole.GrammarValue;
		paths.ModelGrammarValues()[edge] = rough.GrammarValues().GetValueAt(rough.ExtentAt(edge));
		paths.Distances()[edge] = CChildSlotSide<Side>{*fragment.Link}.Ranks().Rank;
		fragment.Parent->EdgeQualities[edge] = fragment.GetValue();
	}
};

TEST_F(HandMadeFragments, AWordBeginsAsItsCoreAndBracketsWithoutAWayThrough)
{
	Read(u"The cat sleeps.");
	const CIntermediateConstituent& cat = Bare("cat");
	EXPECT_TRUE(cat.MayBeginAt(1) && cat.MayEndAt(2));
	EXPECT_FALSE(cat.MayBeginAt(0) || cat.MayBeginAt(2) || cat.MayEndAt(1));
	EXPECT_EQ(cat.GetSpanQuality(1, 2), CQuality());
	// No fragment holds the article yet, so there is no path from 0 to the core at 1.
	EXPECT_FALSE(cat.GetSpanQuality(0, 2).IsPossible());
	EXPECT_NE(cat.OrderRankMask, 0u);

	const CIntermediateConstituent& whole = Bare("#Sentence");
	EXPECT_EQ(whole.EdgeQualities[0], CQualityPair());
	// The core of the sentence lies at 0, and without fragments nothing leads from there to the
	// full stop at 3.
	EXPECT_EQ(whole.EdgeQualities[3], ImpossibleQualityPair);
	EXPECT_EQ(whole.RightDistances[0], CGenericConstituent::InnerEdgeDistance);
	EXPECT_FALSE(whole.EndGrammarValues[0].IsNull());
	EXPECT_THAT(whole.ContinuationPunctuation.Right(3), testing::Contains(CQuality())) << "the full stop is its own";
	EXPECT_EQ(whole.EdgePunctuation[3], whole.ContinuationPunctuation.Right(3));

	CMiniConstituent mini(*whole.Constituent, nullptr);
	// Both this and the marked position are changes that Reset has to undo, while the quality at
	// the core goes back to zero and not to impossible.
	mini.BestToCoreQualities[3] = CQuality();
	mini.MarkPosition(2);
	mini.Reset();
	EXPECT_EQ(mini.BestToCoreQualities[0], CQuality());
	EXPECT_EQ(mini.BestToCoreQualities[3], ImpossibleQuality);
	EXPECT_TRUE(mini.BlockedPositions.IsEmpty());
	EXPECT_EQ(mini.BorderQualities.Right(3), whole.ContinuationPunctuation.Right(3));
}

TEST_F(HandMadeFragments, RebuildingForgetsFragmentsFailuresAndCachedValues)
{
	Read(u"The cat sleeps.");
	CIntermediateConstituent& cat = Bare("cat");
	const CChildExtent extent = {&Keep(Make(cat, Bare("The"), u"Determiner", 0, 1)), 0, 1, {}, {}};
	cat.AddToCheckMemo(extent, TKnownFailure::Always);
	// A weaker failure that comes later must not replace the stronger one, or a check known to be
	// hopeless would be repeated in emergency mode.
	cat.AddToCheckMemo(extent, TKnownFailure::OutsideEmergencyMode);
	EXPECT_EQ(cat.LookupCheckMemo(extent), TKnownFailure::Always);
	EXPECT_EQ(cat.LookupCheckMemo({extent.Fragment, 0, 1, {}, {.Right = true}}), std::nullopt);
	cat.MarkInProgress(0);
	cat.BeginGrammarValues[0].Clear();
	EXPECT_TRUE(cat.GetSpanGrammarValue(0, 2).IsNullOrClear());

	cat.Rebuild();
	EXPECT_TRUE(cat.GetOutgoing(0).empty());
	EXPECT_FALSE(cat.IsInProgress(0));
	EXPECT_EQ(cat.LookupCheckMemo(extent), std::nullopt);
	EXPECT_EQ(cat.EdgeQualities[0], ImpossibleQualityPair);
	EXPECT_FALSE(cat.GetSpanGrammarValue(0, 2).IsNullOrClear());
}

TEST_F(HandMadeFragments, TheValueOfASpanHasWhatEitherSideMakesPossible)
{
	Read(u"The cat of the girl sleeps.");
	CIntermediateConstituent& cat = Bare("cat");
	Keep(Make(cat, Bare("The"), u"Determiner", 0, 1));
	Keep(Make(cat, Bare("girl"), u"Owner", 2, 5));
	// The article contributes from the left edge at 0 and the owner from the right edge at 5;
	// taking one edge alone would lose what the other allows.
	const CGrammarValueSet whole = cat.GetSpanGrammarValue(0, 5);
	EXPECT_FALSE(whole.HasEmptyCategory());
	EXPECT_EQ(whole, cat.Constituent->GetGrammarValueForExtent(0, 5));
	EXPECT_FALSE(cat.GetSpanGrammarValue(1, 5).Contains(whole)) << "without the article";
}

TEST_F(HandMadeFragments, AFragmentIsContinuedByTheBestThatMayFollowIt)
{
	Read(u"The old cat sleeps.");
	CIntermediateConstituent &cat = Bare("cat"), &the = Bare("The"), &old = Bare("old");
	CConstituentFragment& good = Keep(Make(cat, old, u"Attribute", 1, 2), CQuality(-100));
	CConstituentFragment& poor = Keep(Make(cat, old, u"Attribute", 1, 2), CQuality(-300));
	EXPECT_EQ(Continue(good), CQualityPair());

	CConstituentFragment& article = Make(cat, the, u"Determiner", 0, 1);
	EXPECT_EQ(Continue(article).Sum, CQuality(-100));
	EXPECT_EQ(article.BestPartner, &good);
	// Now the good one comes to -100 - 500 = -600, so the poor one wins with -300; once that can't
	// be continued, -600 is the best that is left.
	good.ContinuationQuality = CQuality(-500);
	EXPECT_EQ(Continue(article).Sum, CQuality(-300));
	poor.ContinuationQuality = ImpossibleQuality;
	EXPECT_EQ(Continue(article).Sum, CQuality(-600));
	// It now waits for a conjunct on its left, and the other partner is already impossible.
	good.LeftOpen = true;
	EXPECT_EQ(Continue(article), ImpossibleQualityPair) << "an article is no conjunct";

	// The same two slots the other way round.
	const CGenericChildSlot& attribute = *good.Link;
	cat.Rebuild();
	Keep(*new CConstituentFragment(cat, old, *article.Link, 1, 2));
	EXPECT_EQ(Continue(*new CConstituentFragment(cat, the, attribute, 0, 1)), ImpossibleQualityPair);
	// This looks at the slot and the position without a particular fragment and is laxer: the
	// attribute passes here though its continuation has just failed.
	EXPECT_TRUE(cat.HasLeftContinuation(1, attribute));
	EXPECT_FALSE(cat.HasLeftContinuation(1, *article.Link)) << "one article is enough";
}

TEST_F(HandMadeFragments, PathsAreToldByTheTypesOfTheirSlots)
{
	using enum TSurfaceSlotType;
	Read(u"The old cat sleeps.");
	CIntermediateConstituent& cat = Bare("cat");
	Keep(Make(cat, Bare("old"), u"Attribute", 1, 2));
	Keep(Make(cat, Bare("The"), u"Determiner", 0, 1));
	// From 0 to 1 there is the article's slot, of type Grammar; the stretch to 2 adds the
	// attribute, of type Lexical, so both types must be allowed. An empty stretch is no path.
	EXPECT_TRUE(cat.HasPathOfSlotKinds(0, 1, {Grammar}));
	EXPECT_FALSE(cat.HasPathOfSlotKinds(0, 2, {Grammar}));
	EXPECT_TRUE(cat.HasPathOfSlotKinds(0, 2, {Grammar, Lexical}));
	EXPECT_FALSE(cat.HasPathOfSlotKinds(1, 1, {Grammar, Lexical}));
}

TEST_F(HandMadeFragments, TheInnerQualityIsThatOfAPathWhichMayEndThere)
{
	Read(u"The cat sleeps.");
	CIntermediateConstituent &cat = Bare("cat"), &the = Bare("The");
	CConstituentFragment& poor = Keep(Make(cat, the, u"Determiner", 0, 1), CQuality(-300));
	CConstituentFragment& good = Keep(Make(cat, the, u"Determiner", 0, 1), CQuality(-100));
	// Made after both articles are kept, since it takes the best inner quality, -100 and not -300,
	// when it is constructed.
	CConstituentFragment& subject = Make(Bare("sleeps"), cat, u"Subject", 0, 2);
	EXPECT_EQ(subject.InnerQuality, CQuality(-100));
	subject.ComputeQuality();
	EXPECT_FALSE(subject.Quality.GetValue().IsFailed());

	const CGrammarValueSet value = cat.GetSpanGrammarValue(0, 2);
	// A side quality counts too: -100 - 50 = -150, still better than -300.
	good.SideQuality = CQuality(-50);
	EXPECT_TRUE(subject.RefineInnerQuality(value));
	EXPECT_EQ(subject.InnerQuality, CQuality(-150));
	EXPECT_FALSE(subject.LeftNotFinal || subject.RightNotFinal);
	// A path that isn't final on this side may not end here, so the choice falls on the poor one.
	good.LeftNotFinal = true;
	EXPECT_TRUE(subject.RefineInnerQuality(value));
	EXPECT_EQ(subject.InnerQuality, CQuality(-300));
	EXPECT_FALSE(subject.RefineInnerQuality(cat.GetSpanGrammarValue(1, 2))) << "the value of a noun without article";
	poor.LeftOpen = true;
	EXPECT_FALSE(subject.RefineInnerQuality(value));
	EXPECT_EQ(subject.InnerQuality, ImpossibleQuality);
}

TEST_F(HandMadeFragments, ConjunctsInOneSlotFormAChain)
{
	Read(u"Cats and dogs sleep.");
	CIntermediateConstituent &sleep = Bare("sleep"), &cats = Bare("Cats"), &dogs = Bare("dogs");
	Keep(Make(dogs, Bare("and"), u"Conjunction", 1, 2));
	CConstituentFragment& second = Keep(Make(sleep, dogs, u"Subject", 1, 3));
	CConstituentFragment& first = Make(sleep, cats, u"Subject", 0, 1);
	EXPECT_TRUE(first.CanCoordinateWith(second) && second.CanCoordinateWith(first));
	EXPECT_FALSE(first.CanCoordinateWith(Make(sleep, dogs, u"Subject", 2, 3))) << "they don't touch";
	EXPECT_FALSE(first.GetCoordinationQuality(second, CConstituentFragment::TDistance::With).IsFailed());
	EXPECT_TRUE(sleep.HasConjoinedNeighbourAtEnd(first));
	// The first one is made but not kept, so the second finds no neighbour in the verb.
	EXPECT_FALSE(sleep.HasConjoinedNeighbourAtBegin(second));

	EXPECT_TRUE(Continue(first).GetValue().IsPossible());
	EXPECT_EQ(first.JoinCount, 1);
	EXPECT_EQ(first.JoinPosition, 3);
	// As if two more followed: the bonus is given once, however often it is asked for.
	const CQuality alone = first.Quality.Sum;
	second.JoinCount = 2;
	Continue(first);
	Continue(first);
	EXPECT_EQ(first.Quality.Sum, alone + graph->GenericGraph.QualityCalculator.Parameters().ConjunctionChainQuality);

	second.NoLeftConjunction = true;
	EXPECT_EQ(Continue(first), ImpossibleQualityPair) << "two subjects";
	EXPECT_EQ(first.JoinCount, 0);

	EXPECT_FALSE(dogs.GetConjoinedChildGrammarValue(sleep, *second.Link, TCoreSide::Left).IsNull());
	EXPECT_TRUE(dogs.GetConjoinedChildGrammarValue(sleep, *second.Link, TCoreSide::Right).IsNull());
}

TEST_F(HandMadeFragments, AFragmentTellsWhichConjunctsItMayHaveAndNeeds)
{
	constexpr CConjunctSides none, left = {.Left = true}, right = {.Right = true};
	Read(u"Cats and dogs sleep.");
	CIntermediateConstituent &sleep = Bare("sleep"), &cats = Bare("Cats"), &dogs = Bare("dogs");
	CGenericChildSlot subject = Slot(sleep, cats, u"Subject");
	// Works on a copy of the slot, whose compatible slots can be changed without touching the
	// graph. At first all are compatible, so the gap from 1 to 3 behind the first noun may be
	// filled by something other than a conjunct.
	subject.CompatibleSlots = CDynamicBitSet::Full(subject.Index + 2);
	const auto flagsOf = [&](const CIntermediateConstituent& child, int begin, int end) {
		const auto flags = graph->GetFragmentConjunctionFlags(&sleep, child, &subject, begin, end);
		return std::array{flags.Possible, flags.HomogeneousPossible, flags.Required, flags.HomogeneousRequired};
	};
	EXPECT_EQ(flagsOf(cats, 0, 1), (std::array{right, right, none, none}));
	EXPECT_EQ(flagsOf(dogs, 1, 3), (std::array{left, left, none, none}));

	// Now nothing but a conjunct can stand between a subject and the verb.
	subject.CompatibleSlots.Clear();
	subject.CompatibleSlots.Add(subject.Index);
	// The cats end at 1 and the verb begins at 3, so a conjunct must fill the gap. The dogs touch
	// the verb and need none.
	EXPECT_EQ(flagsOf(cats, 0, 1), (std::array{right, right, right, right}));
	EXPECT_EQ(flagsOf(dogs, 1, 3), (std::array{left, left, none, none}));

	auto& rough = const_cast<CGenericConstituent&>(*dogs.Constituent);
	// With the grammeme for no conjunct gone, the values that are left call for one on the left.
	ASSERT_TRUE(rough.GrammarValue.ExcludeGrammeme(SideOf<TCoreSide::Left>(rough).GetNoConjunctGrammeme()));
	EXPECT_EQ(flagsOf(dogs, 1, 3), (std::array{left, left, left, left}));

	const auto ofSentence = graph->GetFragmentConjunctionFlags(nullptr, Bare("#Sentence"), nullptr, 0, 4);
	EXPECT_EQ(ofSentence.Possible, none);
	EXPECT_EQ(ofSentence.Required, none);
}

TEST_F(HandMadeFragments, APositionMayAlwaysKeepAFragment)
{
	Read(u"Cats sleep.", "[RoughAnalysis]\nMaxNumberOfArcs=3");
	EXPECT_EQ(graph->Settings.MaxNumberOfArcs, 3);
	Read(u"Cats sleep.", "[RoughAnalysis]\nMaxNumberOfArcs=0");
	// Zero would leave no room for a fragment, so the setting of the profile is used instead.
	EXPECT_EQ(graph->Settings.MaxNumberOfArcs,
	          sentence->Context.Profile.GetCurrentSettings().IntermediateGraph.MaxNumberOfArcs);
	EXPECT_THROW(Read(u"Cats sleep.", "[RoughAnalysis]\nForbidSingleEmergencySlot=1\nForceSingleEmergencySlot=1"),
	             CInternalException);
}

} // namespace
