/*
 * Checks how the margin of a minigraph limits the readings that reach the final stage. A sentence
 * whose last phrase may belong to the object or to the verb is built with a chosen margin, and
 * then the parents that took its last word are listed. The loss of the longer object is first
 * measured under a wide margin; later builds set the margin just beyond that loss and right on it.
 */
#include "BareConstituents.h"

namespace {

class MiniGraphMargins : public BareConstituents {
protected:
	static constexpr int SentenceEnd = 8;

	void BuildWithin(CQuality margin)
	{
		Read(u"The old girl reads letters in the garden.");
		graph->GenericGraph.Settings.MaxMinigraphQualityDelta = margin;
		graph->GenericGraph.Settings.InitialMinigraphQualityDelta = CQuality();
		ASSERT_TRUE(graph->Build());
	}

	const CMiniConstituent& Mini(std::string_view name) const
	{
		// A word may have several readings; the first one with arcs at the last position is taken,
		// and finding none is an error.
		for (const CGenericConstituent* const reading : CTestSentence::Find(graph->GenericGraph, name)) {
			const CMiniConstituent* const mini = graph->FindMiniConstituent(reading->Id, nullptr);
			if (mini != nullptr && mini->LastPosition == SentenceEnd && mini->HasArcsAt(SentenceEnd))
				return *mini;
		}
		GenerateInternalError("the word doesn't reach the end of the sentence");
	}

	// Those that took the last word in the final stage.
	std::set<std::string> ParentsOfGarden() const
	{
		CArray<CIntermediateConstituent*> constituents;
		graph->GetAllConstituents(constituents);
		std::set<std::string> names;
		for (const CIntermediateConstituent* const parent : constituents) {
			if (parent->Constituent->MaxEnd < SentenceEnd)
				continue;
			for (const CConstituentFragment* const fragment : parent->GetIncoming(SentenceEnd)) {
				if (CTestSentence::NameOf(fragment->GetRoughChild()) == "garden")
					names.insert(CTestSentence::NameOf(*parent->Constituent));
			}
		}
		return names;
	}
};

TEST_F(MiniGraphMargins, AWorseReadingIsBuiltWhileItsLossLeavesSomeMargin)
{
	const CQuality wide = -10 * QualityUnit;
	BuildWithin(wide);
	const CArray<CMiniArc>& arcs = Mini("reads").Arcs[SentenceEnd];
	const auto longObject = std::ranges::find(arcs, &Mini("letters"), &CMiniArc::Child);
	ASSERT_NE(longObject, arcs.end());
	const CQuality loss = arcs.front().Quality - longObject->Quality;
	ASSERT_GT(loss, CQuality());
	EXPECT_EQ(Mini("reads").QualityMargins[SentenceEnd], wide);
	// The loss is already spent on the way down, so less is left for the child.
	EXPECT_EQ(Mini("letters").QualityMargins[SentenceEnd], wide + loss);

	// With a loss of 30 the margin -31 leaves -1 for the longer object, which is built; -30 leaves
	// 0, and it isn't.
	BuildWithin(-loss - CQuality(1));
	EXPECT_THAT(ParentsOfGarden(), testing::ElementsAre("letters", "reads"));
	BuildWithin(-loss);
	EXPECT_THAT(ParentsOfGarden(), testing::ElementsAre("reads"));
}

} // namespace
