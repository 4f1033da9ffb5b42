/*
 * Runs two passes of the graph builder over one sentence and checks that the first hands out a
 * copy and the last the builder's own graph, with the same links.
 */
#include "support/AnalysedSentence.h"
#include "support/TinyGrammar.h"

#include <gtest/gtest.h>

TEST(GenericGraphBuilder, HandsOutCopiesUntilItsLastPass)
{
	using TPass = CGenericGraphBuilder::TPass;
	CTinyGrammar grammar;
	CTestSentence sentence(u"the old cat sleeps.", grammar);
	// Kept only to compare addresses: the last pass gives this very graph away, and a further
	// Build throws.
	const CGenericConstituentsGraph* const own = &sentence.InitialGraph();
	CGenericGraphBuilder& builder = sentence.Builder();

	const auto first = builder.Build(TPass::KeepForNext);
	EXPECT_TRUE(first->IsCopy);
	EXPECT_TRUE(CTestSentence::LinksOf(*first).contains("#Sentence Clause sleeps"));

	sentence.Context.Profile.SetPass(1);
	const auto last = builder.Build(TPass::Last);
	EXPECT_EQ(last.get(), own);
	EXPECT_EQ(last->Dispatcher, nullptr);
	EXPECT_EQ(last->Settings.MinAttachmentQuality,
	          sentence.Context.Profile.GetCurrentSettings().GenericGraph.MinAttachmentQuality);
	EXPECT_EQ(CTestSentence::LinksOf(*last), CTestSentence::LinksOf(*first));
	EXPECT_THROW(builder.Build(TPass::Last), CInternalException);
}
