/*
 * Asks a very small cache for the analyses of one word again and again, to see when it hands back
 * the stored objects and when it makes new ones. The number passed with the word is part of the
 * question.
 */
#include "lexical/models/WordAnalysisCache.h"

#include "support/Morphology.h"

using LexicalAnalyser::CDictionaryContext;

TEST(WordAnalysisCache, AnswersAgainInTheSameOrder)
{
	const CPtr<const CDictionaryContext> context = MakeObject<CDictionaryContext>(&*en, nullptr, nullptr);
	CWordAnalysisCache cache(1); // two buckets of two words
	CArray<CWordAnalysisPtr> first;
	CArray<CWordAnalysisPtr> again;
	cache.LookupWordAnalyses(*context, u"saw", 0x6208, first);
	ASSERT_EQ(first.size(), 3);
	EXPECT_EQ(first[0]->GetLemma(), u"see");
	cache.LookupWordAnalyses(*context, u"saw", 0x6208, again);
	EXPECT_EQ(again, first) << "the same objects";
	cache.LookupWordAnalyses(*context, u"saw", 0x6608, again);
	EXPECT_NE(again, first) << "another question";

	// Eight other words are more than the four places, so saw is pushed out and analysed anew.
	for (const std::u16string_view other : {u"one", u"two", u"three", u"four", u"five", u"six", u"seven", u"eight"})
		cache.LookupWordAnalyses(*context, other, 0x6208, again);
	cache.LookupWordAnalyses(*context, u"saw", 0x6208, again);
	EXPECT_NE(again, first) << "forgotten";
	EXPECT_EQ(again.size(), 3);
}
