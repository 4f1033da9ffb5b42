#include "synthesis/hypotheses/HypothesisTest.h"

using HypothesisSearch = CHypothesisTest;

// Meanings, and how they are said: with a surface slot for each word, and the words in their order. What the grammar
// has no way to say is forced.
TEST_F(HypothesisSearch, EveryNodeGetsItsSlotAndPlace)
{
	const struct {
		std::string Meaning, Syntax;
		bool IsForced = false;
	} cases[] = {
		{"#Sentence(Content:sleep(Agent:cat(Quality:old)))",
	     "#Sentence(Content/Clause:sleep(<Agent/Subject:cat(<Quality/Attribute:old)))"},
		{"#Sentence(Content:sleep(Agent:cat(Quality:old, Quality:old2)))",
	     "#Sentence(Content/Clause:sleep(<Agent/Subject:cat(<Quality/Attribute:old, <Quality/Attribute:old2)))"},
		{"#Sentence(Content:sleep)", "#Sentence(Content/Clause:sleep)", true},
		{"#Sentence(Content:cat)", "#Sentence(Content/Clause:cat)", true},
		{"#Sentence(Content:sleep(Agent:cat, Agent:cat2))",
	     "#Sentence(Content/Clause:sleep(<Agent/Subject:cat, <Agent/Subject:cat2))", true},
	};
	for (const auto& c : cases) {
		SCOPED_TRACE(c.Meaning);
		make(c.Meaning);
		ASSERT_TRUE(synthesizer->Synthesize());
		EXPECT_EQ(tree->Text(*synthesizer->GetStructure()->Root), c.Syntax);
		EXPECT_EQ(synthesizer->HasFailed(), c.IsForced);
	}
}
