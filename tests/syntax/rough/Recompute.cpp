/*
 * Tests the steps that narrow a graph of constituents once its links are known: dropping dead or
 * surplus links, weak readings and forms, reopening refusals, and rating a fragment as a child. A
 * test analyses a short sentence, fetches constituents by name, sets up qualities or extra
 * readings by hand and calls one step directly. A link is recorded on both sides, in the parent's
 * Children and slot table and in the child's Parents, so a step that drops it has to update both.
 * Analyse must come first, as the other helpers read the sentence that it creates.
 */
#include "support/AnalysedSentence.h"
#include "support/TinyGrammar.h"
#include "syntax/models/QualityCalculator.h"

#include <gtest/gtest.h>

namespace {

// Graphs that have been recomputed once. The tests narrow something by hand and see what follows.
class RoughRecompute : public testing::Test {
protected:
	using CLinks = std::set<std::string>;

	CTinyGrammar grammar;
	std::optional<CTestSentence> sentence;

	// Replaces the sentence held so far, so references into its graph must not be used after
	// another call.
	CGenericConstituentsGraph& Analyse(std::u16string_view text)
	{
		return sentence.emplace(text, grammar).RoughGraph();
	}
	// The index picks among constituents of the same name. A name that isn't in the graph throws
	// from at(), so absence has to be checked with Find itself.
	CGenericConstituent& Word(std::string_view name, int index = 0)
	{
		return *CTestSentence::Find(sentence->RoughGraph(), name).at(index);
	}
	bool Allows(std::string_view name, std::u16string_view grammeme)
	{
		return Word(name).GrammarValue.AllowsGrammeme(sentence->Dictionary().FindGrammemeByName(grammeme));
	}
	// Takes the first slot, in the model's order, in which the parent holds the child. It needs a
	// link that still exists and fails without one.
	static const CGenericChildSlot& SlotOf(const CGenericConstituent& parent, const CGenericConstituent& child)
	{
		const auto slot = std::ranges::find_if(parent.Model->ChildSlots, [&](const CGenericChildSlot& one) {
			return parent.IsAttached(child.Id, one.Index);
		});
		Verify(slot != parent.Model->ChildSlots.end(), "the child is not attached");
		return *slot;
	}
	// Stores the link's own share, so that it comes to exactly the given quality once the n-grams
	// of both words are added. With -200 wanted and n-grams of 0 and -50, it stores -150. Set the
	// n-grams first, for a later change to them shifts the sum.
	static void SetLinkQuality(const CGenericConstituent& parent, const CGenericConstituent& child, int quality)
	{
		parent.AttachmentQualityCache[PairKey(child.Id, SlotOf(parent, child).Index)].TotalQuality =
			CQuality(quality) - parent.NGrammsQuality - child.NGrammsQuality;
	}
	// A second reading that is just like the first, in the same slot.
	static CGenericConstituent& AddTwin(const CGenericConstituent& word, CGenericConstituent& parent)
	{
		CGenericConstituent& twin = *new CGenericConstituent(word, *word.Model, *word.Graph);
		// Taken before the push, the count is the index at which the twin will stand, so its id
		// and its place in Constituents agree.
		twin.Id = word.Graph->ConstituentCount();
		word.Graph->Constituents.push_back(&twin);
		// The link goes into the set of children and into the slot table. The slot is looked up
		// through the first reading, which must therefore be attached to this parent already.
		parent.Children.Add(twin.Id);
		parent.SlotFillerTable.SetCode(twin.Id, SlotOf(parent, word).Index, TFillerCode::Attached);
		return twin;
	}
};

TEST_F(RoughRecompute, NarrowsWordsAndModelsToTheSlotsThatAreFilled)
{
	Analyse(u"The cat sleeps.");
	EXPECT_TRUE(sentence->RoughLinks().contains("sleeps Subject cat"));
	EXPECT_TRUE(sentence->RoughLinks().contains("cat Determiner The"));
	EXPECT_FALSE(Allows("cat", u"WithAttribute"));
	// The determiner's slot is the one left live, as nothing else depends on "cat" here.
	EXPECT_EQ(std::ranges::count_if(Word("cat").Model->ChildSlots, &CGenericChildSlot::IsLive), 1);
	EXPECT_FALSE(Allows("cat", u"#RightChild")) << "no parent stands before it";
}

TEST_F(RoughRecompute, LeavesAGapWhereAWordLacksASlotThatItNeeds)
{
	const CGenericConstituentsGraph& graph = Analyse(u"The old sleeps.");
	EXPECT_TRUE(CTestSentence::Find(graph, "sleeps").empty());
	// The gap is expected as the last constituent in the list. Its core ends at 3, behind the
	// third word, where no reading of the verb was left.
	const CGenericConstituent& gap = *graph.Constituents.back();
	EXPECT_TRUE(gap.IsAlive() && gap.GetFirstArc().IsEmergency);
	EXPECT_EQ(gap.CoreEnd, 3);
}

TEST_F(RoughRecompute, DropsAChildThatHasGoneAndTheFormsThatNeedIt)
{
	Analyse(u"The old cat sleeps.");
	CGenericConstituent &cat = Word("cat"), &old = Word("old");
	// Fetched while "old" is attached; SlotOf would fail once the link is gone.
	const int attribute = SlotOf(cat, old).Index;
	// A recheck with nothing changed has to leave the form alone. That makes old.Clear() the cause
	// of what follows.
	cat.RecheckSlotFillers();
	ASSERT_TRUE(Allows("cat", u"WithAttribute"));

	old.Clear();
	cat.RecheckSlotFillers();
	EXPECT_EQ(cat.SlotFillerTable.GetCode(old.Id, attribute), TFillerCode::Impossible);
	// The link has to vanish from both of its ends, even from the Parents of the cleared child.
	EXPECT_FALSE(cat.Children.Contains(old.Id) || old.Parents.Contains(cat.Id) || cat.FilledSlots.Contains(attribute));
	EXPECT_FALSE(Allows("cat", u"WithAttribute"));
	EXPECT_TRUE(cat.Children.Contains(Word("The").Id));
}

TEST_F(RoughRecompute, KeepsTheBestFillersOfASlot)
{
	CGenericConstituentsGraph& graph = Analyse(u"The old cat sleeps.");
	CGenericConstituent &cat = Word("cat"), &the = Word("The"), &betterThe = AddTwin(the, cat);
	const CGenericConstituent &old = Word("old"), &otherOld = AddTwin(old, cat);
	SetLinkQuality(cat, the, -200);
	SetLinkQuality(cat, betterThe, -100);
	// Set after the analysis, so that it limits just the call below. With room for one determiner,
	// -100 beats -200.
	graph.Settings.MaxNumberOfFillers = 1;
	cat.LimitFillersPerSlot();
	EXPECT_FALSE(cat.Children.Contains(the.Id));
	EXPECT_TRUE(cat.Children.Contains(betterThe.Id));
	EXPECT_TRUE(cat.Children.Contains(old.Id) && cat.Children.Contains(otherOld.Id)) << "that slot takes several";
}

TEST_F(RoughRecompute, KeepsTheBestParentsAndThoseWithinTheMargin)
{
	CGenericConstituentsGraph& graph = Analyse(u"The cat sleeps.");
	CGenericConstituent& the = Word("The");
	const std::vector cats = {&Word("cat"), &AddTwin(Word("cat"), Word("sleeps")),
	                          &AddTwin(Word("cat"), Word("sleeps"))};
	// The best parent has -100 and the margin is -500, so the bar is at -600. That parent stays
	// although one is the limit, and -601 goes.
	for (const auto& [index, quality] : {std::pair(0, -601), {1, -100}, {2, -600}}) {
		// The twins of "cat" already hold "The" in a slot, or SlotOf would fail. What has to be
		// added is the child's side.
		the.Parents.Add(cats[index]->Id);
		SetLinkQuality(*cats[index], the, quality);
	}
	graph.Settings.MaxNumberOfParents = 1;
	graph.Settings.ParentAttachmentQualityThreshold = CQuality(-500);
	the.LimitParents();
	EXPECT_FALSE(the.Parents.Contains(cats[0]->Id) || cats[0]->Children.Contains(the.Id));
	EXPECT_TRUE(the.Parents.Contains(cats[1]->Id) && the.Parents.Contains(cats[2]->Id));
}

TEST_F(RoughRecompute, DropsAWeakReadingForAMuchBetterOneThatIsAttached)
{
	CGenericConstituentsGraph& graph = Analyse(u"The cat sleeps.");
	CGenericConstituent &weak = Word("cat"), &rival = AddTwin(weak, Word("sleeps"));
	// Kept aside because survives overwrites the field.
	const CDynamicBitSet parents = rival.Parents;
	// Changes the rival for good and may clear the weak reading, which nothing brings back. So the
	// case that drops it has to come last.
	const auto survives = [&](int rivalQuality, const CDynamicBitSet& rivalParents) {
		rival.NGrammsQuality = CQuality(rivalQuality);
		rival.Parents = rivalParents;
		weak.FilterDominatedHomonym();
		return weak.IsAlive();
	};
	graph.Settings.HomonymQualityThreshold = CQuality(-1000);
	weak.NGrammsQuality = CQuality(-1500);
	// With the rival at -500, the threshold puts the bar at -1500, which the weak reading just
	// reaches. With -499 the bar is -1499 and it falls short, but a rival without parents can't
	// push it out.
	EXPECT_TRUE(survives(-500, parents));
	EXPECT_TRUE(survives(-499, {}));
	EXPECT_FALSE(survives(-499, parents));
}

TEST_F(RoughRecompute, ReopensForTheNextPassWhatWasRefusedForItsQuality)
{
	CGenericConstituentsGraph& graph = Analyse(u"The cat sleeps.");
	CSlotFillerTable& table = Word("sleeps").SlotFillerTable;
	// Slot 0 is the subject's, where "cat" is attached. The refusal and the stamp of 7 are put in
	// by hand, to see both reset.
	table.SetCode(Word("The").Id, 0, TFillerCode::BelowQualityThreshold);
	table.SetCheckStamp(Word("The").Id, 7);
	graph.PrepareRebuild();
	EXPECT_EQ(table.GetCode(Word("The").Id, 0), TFillerCode::EllipsisFailed);
	EXPECT_EQ(table.GetCheckStamp(Word("The").Id), CSlotFillerTable::NeverChecked);
	EXPECT_EQ(table.GetCode(Word("cat").Id, 0), TFillerCode::Attached);
}

TEST_F(RoughRecompute, RatesAFragmentByItsRoleItsSideAndItsSlot)
{
	const CGenericConstituentsGraph& graph = Analyse(u"The old cat sleeps.");
	const CGenericConstituent &old = Word("old"), &cat = Word("cat"), &sleeps = Word("sleeps");
	const CGenericChildSlot& subject = SlotOf(sleeps, cat);

	// Rates "cat" as if it covered 0 to 3, that is "The old cat".
	const CFragmentLinkQuality link = cat.CalculateFragmentLinkQuality(0, 3, subject, sleeps);
	EXPECT_FALSE(link.Total.GetValue().IsFailed());
	// No part of the total may stay outside these six components.
	EXPECT_EQ(link.Total.GetValue(), link.VariantComponent + link.SyntFormComponent + link.SlotFillingComponent +
	                                     link.ProperComponent + link.OrderComponent + link.LinkDistanceComponent);
	EXPECT_TRUE(sleeps.FailedSemanticVariants.IsEmpty());

	const CQualityPair failed = {FailureQuality, FailureQuality};
	// The same filler is asked about here and on the next line but remembered once, so the count
	// below is 1.
	EXPECT_EQ(old.CalculateFragmentLinkQuality(1, 2, subject, sleeps).Total, failed) << "a property is no agent";
	EXPECT_TRUE(sleeps.CalculateSlotFillingQuality(old.Id, subject.Index).IsFailed());
	EXPECT_EQ(sleeps.FailedSemanticVariants.Count(), 1);
	// The fragment 3-4 stands behind "cat", whose core ends at 3, while a determiner has to stand
	// before it.
	EXPECT_EQ(sleeps.CalculateFragmentLinkQuality(3, 4, SlotOf(cat, Word("The")), cat).Total, failed) << "on the right";

	const CGenericConstituent& whole = Word("#Sentence");
	ASSERT_NE(whole.Model->FindEmergencyChildSlot(), nullptr);
	const CGenericChildSlot& emergency = *whole.Model->FindEmergencyChildSlot();
	const CQualityParameters& parameters = graph.QualityCalculator.Parameters();
	// In the emergency slot, the filling also carries the penalty for the constituent and the
	// child's own lexical quality.
	EXPECT_EQ(cat.CalculateFragmentLinkQuality(0, 3, emergency, whole).SlotFillingComponent,
	          whole.CalculateSlotFillingQuality(cat.Id, emergency.Index) + parameters.EmergencyConstituentPenalty +
	              cat.LexicalQuality);
	// The lexical quality is part of the emergency quality, so taking it away leaves just the two
	// penalties.
	EXPECT_EQ(Word("The").GetEmergencyQuality() - Word("The").LexicalQuality,
	          parameters.EmergencyConstituentPenalty + parameters.EmergencySlotPenalty);
}

} // namespace
