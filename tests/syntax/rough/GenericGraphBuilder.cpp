#include "support/AnalysedSentence.h"
#include "support/TinyGrammar.h"

#include <gtest/gtest.h>

TEST(GenericGraphBuilder, AttachesInPassesAndHandsItsGraphOverOnce)
{
	CTinyGrammar grammar;
	CTestSentence sentence(u"the old cat sleeps.", grammar);
	const CGenericConstituentsGraph* const own = &sentence.InitialGraph();
	CGenericGraphBuilder& builder = sentence.Builder();
	EXPECT_THROW(builder.Finish(), CInternalException);

	builder.Attach();
	const std::set<std::string> links = CTestSentence::LinksOf(*own);
	EXPECT_TRUE(links.contains("#Sentence Clause sleeps"));

	sentence.Context.Profile.SetPass(1);
	builder.Attach();
	const auto finished = builder.Finish();
	EXPECT_EQ(finished.get(), own);
	EXPECT_EQ(finished->Dispatcher, nullptr);
	EXPECT_EQ(finished->Settings.MinAttachmentQuality,
	          sentence.Context.Profile.GetCurrentSettings().GenericGraph.MinAttachmentQuality);
	EXPECT_EQ(CTestSentence::LinksOf(*finished), links);
	EXPECT_THROW(builder.Attach(), CInternalException);
	EXPECT_THROW(builder.Finish(), CInternalException);
}
