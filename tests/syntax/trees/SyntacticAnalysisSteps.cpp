/*
 * Checks which of several ways to cut a stretch is chosen when some fail or give only incomplete
 * results. Each letter of a string becomes a root over the same words, the builder makes
 * segmentations from these roots, and a callback answers for each with the outcome that its letter
 * names.
 */
#include "syntax/trees/SyntacticAnalysisSteps.h"

#include "syntax/intermediate/IntermediateConstituentsGraph.h"
#include "syntax/precise/HandMadeTrees.h"

namespace {

class Segmentations : public CHandMadeTreeTest {
protected:
	using enum TIncompleteResults;
	static constexpr int None = -1;

	// Each letter is a way to cut the stretch, best first: complete, incomplete, or failing. Answers the chosen one.
	int choose(std::string_view outcomes, TIncompleteResults incomplete)
	{
		if (!sentence)
			read();
		const CIntermediateConstituentsGraph intermediate(sentence->InitialGraph());
		CPreciseConstituentsGraphBuilder builder(intermediate);
		builder.BuildSegmentGraph(makeRoots(static_cast<int>(outcomes.size())));
		struct CAnalysed {
			CPreciseAnalysisResults Results;
			int Segmentation;
		};
		// The callback ignores its argument and counts its calls instead. This works because the
		// roots get falling qualities, 0, -1, -2, so that segmentations come in the order of the
		// letters.
		int next = 0;
		const auto chosen = ChooseSegmentation(builder, incomplete, [&](const auto&) -> std::optional<CAnalysed> {
			const int segmentation = next++;
			if (outcomes[segmentation] == 'f')
				return {};
			auto* const result = new PreciseAnalysisResult;
			result->IsIncomplete = outcomes[segmentation] == 'i';
			return CAnalysed{{result}, segmentation};
		});
		return chosen ? chosen->Segmentation : None;
	}

private:
	// Over the same stretch, each with a core of its own.
	CPreciseConstituents makeRoots(int count)
	{
		CPreciseConstituents roots;
		for (int i = 0; i < count; ++i) {
			CConstituent& root = *roots.emplace_back(&phrase("cat", 0, 4));
			root.CoreBegin = static_cast<std::int16_t>(i);
			root.CoreEnd = 4;
			root.BestSubtreeQuality = CQuality(-i);
		}
		return roots;
	}
};

TEST_F(Segmentations, TheFirstCompleteOneWinsOrElseTheFirstThatDidNotFail)
{
	const struct {
		std::string_view Outcomes;
		int Chosen;
		int ChosenIfRefused = None;
	} cases[] = {{"cc", 0, 0}, {"fic", 2, 2}, {"ii", 0}, {"fif", 1}, {"ff", None}};
	// In "fic" the incomplete 1 is passed over for the complete 2 even if incomplete ones are
	// accepted. "fif" has no complete one, so it gives 1 or, if refused, None.
	for (const auto& [outcomes, chosen, chosenIfRefused] : cases) {
		EXPECT_EQ(choose(outcomes, Accepted), chosen) << outcomes;
		EXPECT_EQ(choose(outcomes, Refused), chosenIfRefused) << outcomes;
	}
}

} // namespace
