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

// In an emergency a class that has failed stays out as long as another one can be said in its place.
TEST_F(HypothesisSearch, FailuresAreForgottenFirstWhereNothingElseIsLeft)
{
	const CConstituentHypothesis& sentence = make("sleep(Agent:cat)");
	const CConstituentHypothesis& cat = of((*tree)["cat"], &sentence);
	CConstituentHypothesis& other = of((*tree)["cat"], &sentence);
	other.SetClass(*tree->Root->Class);
	CHypothesisCache cache;
	cache.Add(sentence, {});
	cache.Add(other, {});
	CConstituentHypothesis* const results[] = {cat.CloneIntoNewStructure(cat.Parent)};
	cache.Add(cat, results);

	cache.ForgetFailures(CHypothesisCache::TFailures::OfNodesWithoutResult);
	EXPECT_EQ(cache.Find(sentence), nullptr);
	EXPECT_NE(cache.Find(other), nullptr);
	cache.ForgetFailures(CHypothesisCache::TFailures::All);
	EXPECT_EQ(cache.Find(other), nullptr);
	EXPECT_NE(cache.Find(cat), nullptr);
}
