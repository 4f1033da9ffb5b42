/*
 * Checks which children a parent may take together over a range of positions. The first tests
 * attach children to a bare parent by hand, or take a parent from the sentence's own intermediate
 * graph, then run the generator to its end and compare the words of the children. The comma tests
 * generate nothing: they put unattached fragments into path nodes and ask the generator directly
 * how it explains a punctuator. In these nodes Parent leads away from the core, on the left as on
 * the right.
 */
#include "BareConstituents.h"
#include "GrammarOfSeries.h"
#include "syntax/intermediate/ChildSequencesGenerator.h"
#include "syntax/models/QualityCalculator.h"
#include "syntax/precise/ChildFilling.h"
#include "syntax/precise/PreciseModel.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using TSide = CSurfaceSlot::TSide;

class ChildSequences : public BareConstituents {
protected:
	CGrammarOfSeries grammar;

	// The base class would destroy the sentence only after the grammar, which is a member of this
	// class, so the sentence is dropped here while its grammar still exists.
	void TearDown() override { sentence.reset(); }

	CChildSequencesGenerator Generator(CIntermediateConstituent& parent, int begin, int end)
	{
		const CGenericConstituent& core = *parent.Constituent;
		const CPreciseModel* const model = core.Model->GetOrCreatePreciseModel(core.LexicalClasses, core.GrammarValue);
		Verify(model != nullptr, "the word has no precise model");
		return CChildSequencesGenerator(sentence->Context.Profile.GetCurrentSettings().ChildSequencesGenerator, parent,
		                                TParentSlotLocation::Left, *model, begin, end);
	}

	// Each as the words of its children.
	std::vector<std::string> Sequences(CIntermediateConstituent& parent, int begin, int end, bool isEmergency = false)
	{
		// A sequence without children comes out as an empty string, which is not the same as
		// having no sequence.
		std::vector<std::string> sequences;
		CChildSequencesGenerator generator = Generator(parent, begin, end);
		generator.Start(isEmergency);
		CChildSequencesGenerator::CFragments fragments;
		for (CQuality quality; !generator.IsExhausted();) {
			// A call may find nothing although the generator isn't exhausted yet, so a false
			// result must not end the loop.
			if (!generator.GetNextSequence(fragments, quality))
				continue;
			std::string& words = sequences.emplace_back();
			for (const CConstituentFragment* const fragment : fragments)
				words += (words.empty() ? "" : " ") + CTestSentence::NameOf(fragment->GetRoughChild());
		}
		return sequences;
	}

	// The reading of the word that the intermediate graph has built over these positions.
	CIntermediateConstituent& Built(std::string_view name, int begin, int end)
	{
		// This graph belongs to the sentence and isn't the one that Bare uses. Its constituents
		// got their children from the analysis and not from Attach.
		CArray<CIntermediateConstituent*> all;
		sentence->IntermediateGraph()->GetAllConstituents(all);
		const auto found = std::ranges::find_if(all, [&](const CIntermediateConstituent* one) {
			return CTestSentence::NameOf(*one->Constituent) == name && one->MayBeginAt(begin) && one->MayEndAt(end);
		});
		Verify(found != all.end(), "the word has no such constituent");
		return **found;
	}

	CConstituentFragment& Unchecked(CIntermediateConstituent& parent, std::string_view name, std::u16string_view slot)
	{
		// The fragment is created but not attached, so the parent's lists don't hold it and no
		// path to the core is needed. It covers the core of the child alone.
		CIntermediateConstituent& child = Bare(name);
		return *new CConstituentFragment(parent, child, Slot(parent, child, slot), child.Constituent->CoreBegin,
		                                 child.Constituent->CoreEnd);
	}
};

TEST_F(ChildSequences, JoinTheChildrenOfBothSides)
{
	Read(u"The girl reads a book.");
	CIntermediateConstituent& reads = Bare("reads");
	ASSERT_TRUE(Attach(reads, WithArticle("The", "girl"), u"Subject", 0, 2));
	ASSERT_TRUE(Attach(reads, WithArticle("a", "book"), u"Object", 3, 5));
	// The left child comes before the right one, and the articles don't appear because they are
	// children of girl and book.
	EXPECT_THAT(Sequences(reads, 0, 5), ElementsAre("girl book"));

	CIntermediateConstituent& whole = Bare("#Sentence");
	ASSERT_TRUE(Attach(whole, reads, u"Clause", 0, 5));
	EXPECT_THAT(Sequences(whole, 0, 5), ElementsAre("reads"));
}

TEST_F(ChildSequences, FillARequiredSlotOnceAndOnEitherSide)
{
	ReadIn(grammar, u"dogs meet cats.");
	CIntermediateConstituent& meet = Bare("meet");
	ASSERT_TRUE(Attach(meet, Bare("dogs"), u"Company", 0, 1) && Attach(meet, Bare("cats"), u"Company", 2, 3));
	// The words dogs, meet and cats stand at 0 to 1, 1 to 2 and 2 to 3. Either neighbour fills the
	// required slot, a range with neither leaves it empty, and a range with both would fill it
	// twice.
	EXPECT_THAT(Sequences(meet, 0, 2), ElementsAre("dogs"));
	EXPECT_THAT(Sequences(meet, 1, 3), ElementsAre("cats"));
	EXPECT_THAT(Sequences(meet, 1, 2), IsEmpty());
	EXPECT_THAT(Sequences(meet, 1, 2, true), ElementsAre("")) << "an emergency requires nothing";
	EXPECT_THAT(Sequences(meet, 0, 3), IsEmpty());

	// The pair is also tested by itself, since an empty list of sequences doesn't tell what
	// refused it.
	const CChildPathNode left = {.Fragment = meet.GetOutgoing(0)[0], .OrderRankMask = 1};
	const CChildPathNode right = {.Fragment = meet.GetIncoming(3)[0], .OrderRankMask = 1};
	EXPECT_FALSE(Generator(meet, 0, 3).ArePathsCompatible(left, right));
}

TEST_F(ChildSequences, ObeyARuleAboutAllChildren)
{
	// With control off, so that the rough graph has the links.
	ReadIn(grammar, u"dog meet cats.", "[RoughAnalysis]\nDisableControlChecking=1");
	CIntermediateConstituent& meet = Bare("meet");
	ASSERT_TRUE(Attach(meet, Bare("dog"), u"Company", 0, 1) && Attach(meet, Bare("cats"), u"Company", 2, 3));
	EXPECT_THAT(Sequences(meet, 0, 2), ElementsAre("dog"));
	// Both children are attached by now, so it is left to the generator to apply the rule: over 0
	// to 2 it has just offered dog and now must refuse it, while cats still passes.
	meet.Constituent->Graph->ControlCheckState.IsDisabled = false;
	EXPECT_THAT(Sequences(meet, 0, 2), IsEmpty());
	EXPECT_THAT(Sequences(meet, 1, 3), ElementsAre("cats"));
}

TEST_F(ChildSequences, AvoidAChildThatPreciseAnalysisHasFailedWith)
{
	const struct {
		std::u16string_view Text;
		std::string_view Parent;
		int End;
		std::string Children;
		int FailedChild;
	} cases[] = {{u"The old cat sleeps.", "cat", 3, "The old", 1},
	             {u"Old cats and dogs sleep.", "sleep", 5, "cats dogs", 0},
	             {u"Old cats and dogs sleep.", "sleep", 5, "cats dogs", 1},
	             {u"Girls see cats and old dogs.", "see", 6, "Girls cats dogs", 1},
	             {u"Girls see cats and old dogs.", "see", 6, "Girls cats dogs", 2}};
	for (const auto& one : cases) {
		SCOPED_TRACE(one.Children + ", child " + std::to_string(one.FailedChild));
		// Marks of failure outlast a generator, so each case starts from a new sentence.
		Read(one.Text);
		CIntermediateConstituent& parent = Built(one.Parent, 0, one.End);
		// Runs a new generator each time, which has to find the marks that were set since the last
		// one. Other sequences may be offered as well, so only this one is counted.
		const auto isOffered = [&](bool isEmergency) {
			return std::ranges::count(Sequences(parent, 0, one.End, isEmergency), one.Children) > 0;
		};
		CChildSequencesGenerator generator = Generator(parent, 0, one.End);
		generator.Start(false);
		CChildSequencesGenerator::CFragments children;
		CQuality quality;
		ASSERT_TRUE(generator.GetNextSequence(children, quality));
		const CChildExtent extent = CalculateChildExtent(children, one.FailedChild);

		// A failure over other positions says nothing about these.
		CChildExtent wider = extent;
		++wider.End;
		MarkChildAttachmentFailed(wider, TKnownFailure::Always);
		EXPECT_TRUE(isOffered(false));
		// The marks go from weaker to stronger. This one forbids the sequence in normal mode and
		// leaves it to an emergency, the next one forbids it there too.
		MarkChildAttachmentFailed(extent, TKnownFailure::OutsideEmergencyMode);
		EXPECT_FALSE(isOffered(false));
		EXPECT_TRUE(isOffered(true));
		MarkChildAttachmentFailed(extent, TKnownFailure::Always);
		EXPECT_FALSE(isOffered(true));
	}
}

TEST_F(ChildSequences, ACommaBetweenChildrenTakesItsBestExplanation)
{
	ReadIn(grammar, u"old, big cat sleeps.");
	CIntermediateConstituent& cat = Bare("cat");
	CConstituentFragment& old = Unchecked(cat, "old", u"Attribute");
	const CConstituentFragment& big = Unchecked(cat, "big", u"Attribute");
	const CChildSequencesGenerator generator = Generator(cat, 0, 3);
	const auto explain = [&](bool mayCoordinate) {
		CJoinPunctuation join;
		const bool isExplained = generator.PairPunctuation(TSide::Left, {&old}, big, mayCoordinate, join);
		return std::tuple(isExplained, join.Sum.Units(), join.Minimum.Units(), join.MustJoin);
	};
	EXPECT_FALSE(std::get<0>(explain(false)));
	EXPECT_EQ(explain(true), std::tuple(true, -7, -40, true));
	// Sum and minimum are weighed together: joining comes to -7 - 40 = -47, which beats -48 but
	// not an equal -47. Once old can explain the comma itself, the children may still join but no
	// longer have to.
	old.EndPunctuationQualities = {CQuality(-48)};
	EXPECT_EQ(explain(false), std::tuple(true, -48, 0, false));
	EXPECT_EQ(explain(true), std::tuple(true, -7, -40, false));
	old.EndPunctuationQualities = {CQuality(-47)};
	EXPECT_EQ(explain(true), std::tuple(true, -47, 0, false));
}

TEST_F(ChildSequences, ACommaMayCloseASeriesOnTheLeft)
{
	ReadIn(grammar, u"the old, big, cat sleeps.");
	CIntermediateConstituent& cat = Bare("cat");
	// The word old stands at 1 to 2 and big at 2 to 3, with the second comma between big and the
	// core. The range starts at 1 and so leaves out the article.
	const CChildPathNode first = {&Unchecked(cat, "old", u"Attribute")};
	const CChildPathNode last = {&Unchecked(cat, "big", u"Attribute"), &first};
	CJoinPunctuation join;
	EXPECT_FALSE(Generator(cat, 1, 4).CoreBoundaryPunctuation(TSide::Left, last, false, join));
	ASSERT_TRUE(Generator(cat, 1, 4).CoreBoundaryPunctuation(TSide::Left, last, true, join));
	EXPECT_TRUE(join.MustJoin);
	EXPECT_EQ(join.Sum, cat.Constituent->Graph->QualityCalculator.Parameters().ConjunctionRightPunctuatorPenalty);
}

TEST_F(ChildSequences, ACommaMayCloseASeriesBeforeAnotherChild)
{
	ReadIn(grammar, u"old, big, small cat sleeps.");
	CIntermediateConstituent& cat = Bare("cat");
	const CChildPathNode first = {&Unchecked(cat, "old", u"Attribute")};
	const CConstituentFragment& second = Unchecked(cat, "big", u"Attribute");
	const CConstituentFragment& next = Unchecked(cat, "small", u"Attribute");
	CJoinPunctuation join;
	EXPECT_TRUE(Generator(cat, 0, 4).PairPunctuation(TSide::Left, {&second, &first}, next, false, join));
	// The word big begins at 1. A range from 0 leaves room for an outer child that could begin the
	// series, while a range from 1 leaves none, so the same path is accepted here and refused
	// below.
	EXPECT_TRUE(Generator(cat, 0, 4).PairPunctuation(TSide::Left, {&second}, next, false, join))
		<< "as a candidate, before the outer children are known";
	EXPECT_FALSE(Generator(cat, 1, 4).PairPunctuation(TSide::Left, {&second}, next, false, join)) << "there are none";
}

TEST_F(ChildSequences, ACommaMayOpenASeriesOnTheRight)
{
	ReadIn(grammar, u"meet, dogs, cats, cat.");
	CIntermediateConstituent& meet = Bare("meet");
	// On this side dogs is nearest to the core, so its parent is cats, which stands farther right.
	// The comma in question is the one between meet and dogs.
	const CChildPathNode second = {&Unchecked(meet, "cats", u"Company")};
	const CChildPathNode first = {&Unchecked(meet, "dogs", u"Company"), &second};
	CJoinPunctuation join;
	EXPECT_FALSE(Generator(meet, 0, 4).CoreBoundaryPunctuation(TSide::Right, first, false, join));
	ASSERT_TRUE(Generator(meet, 0, 4).CoreBoundaryPunctuation(TSide::Right, first, true, join));
	EXPECT_TRUE(join.MustJoin);
	EXPECT_EQ(join.Sum, CQuality(-40));
}

} // namespace
