#include "foundation/HeapQueue.h"

namespace {

struct CRankedLetter {
	int Rank;
	char Letter;

	int GetRank() const { return Rank; }
};

} // namespace

TEST(HeapQueue, GivesOutTheBestFirstAndCanForgetTheRest)
{
	CHeapQueue<CRankedLetter> queue;
	for (int i = 0; i < 100; ++i)
		queue.Push({i * 37 % 100, 'a'});
	queue.KeepBest(40);
	for (int rank = 99; rank >= 60; --rank)
		ASSERT_EQ(queue.Pop().Rank, rank);
	EXPECT_TRUE(queue.IsEmpty());
	EXPECT_ANY_THROW(queue.Pop());
}

TEST(HeapQueue, SettlesTiesByAFixedRule)
{
	CHeapQueue<CRankedLetter> queue;
	for (const char letter : {'a', 'b', 'c', 'd'}) {
		queue.Push({0, letter});
		EXPECT_EQ(queue.Peek().Letter, letter);
	}
	std::string order;
	while (!queue.IsEmpty())
		order += queue.Pop().Letter;
	EXPECT_EQ(order, "dcab");
}
