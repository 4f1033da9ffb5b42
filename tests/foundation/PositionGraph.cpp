#include "foundation/PositionGraph.h"

#include "foundation/EngineHeap.h"

struct CTestArc : CManaged {
	int Begin;
	int End;
	int Rank;

	CTestArc(int begin, int end, int rank = 0) : Begin(begin), End(end), Rank(rank) { ++count; }
	~CTestArc() { --count; }
	int GetRank() const { return Rank; }

	static inline int count = 0;
};
using CTestGraph = CGLD<CTestArc>;

static std::vector<int> endsOf(const CTestGraph::CArcs& arcs)
{
	std::vector<int> ends;
	for (const CTestArc* arc : arcs)
		ends.push_back(arc->End);
	return ends;
}

TEST(PositionGraph, KeepsArcsInTheOrderOfAdding)
{
	CTestGraph graph(3);
	graph.SetEnd(20);
	for (const int end : {5, 7, 11, 9, 20, 13})
		graph.AddArc(new CTestArc(3, end));
	EXPECT_EQ(endsOf(graph.GetOutgoing(3)), (std::vector<int>{5, 7, 11, 9, 20, 13}));
	EXPECT_TRUE(graph.HasArc(3, 9));
	EXPECT_FALSE(graph.HasArc(3, 6));
	EXPECT_FALSE(graph.HasArc(6, 9));

	CTestArc* second = graph.GetOutgoing(3)[1];
	graph.DetachArc(second);
	EXPECT_EQ(endsOf(graph.GetOutgoing(3)), (std::vector<int>{5, 11, 9, 20, 13}));
	EXPECT_EQ(graph.GetNode(7), nullptr);
	EXPECT_THROW(graph.DetachArc(second), CInternalException);
	delete second;

	CTestArc empty(4, 4);
	EXPECT_THROW(graph.AddArc(&empty), CInternalException);
}

TEST(PositionGraph, StaysAsItWasWhenMemoryRunsOut)
{
	for (const auto add : {&CTestGraph::AddArc, &CTestGraph::AddArcSortedOutgoing, &CTestGraph::AddArcSortedIncoming}) {
		for (std::uint64_t limit = 0; limit < 1200; limit += 16) {
			CTestGraph graph(0);
			graph.SetEnd(9);
			CSembraHeap heap;
			heap.SetLimits({.MaximumSize = limit});
			for (int begin = 0; begin < 9; ++begin) {
				auto arc = std::make_unique<CTestArc>(begin, 9);
				try {
					const CMemoryManagerSwitcher limited(&heap);
					(graph.*add)(arc.get());
					arc.release();
				} catch (const CMemoryException&) {
					EXPECT_EQ(graph.GetNode(begin), nullptr);
				}
			}
			EXPECT_EQ(graph.GetIncoming(9).size(), CTestArc::count);
			graph.FreeNodesAndArcs();
		}
	}
}

TEST(PositionGraph, GrowsOnBothSidesAndNeverShrinks)
{
	CTestGraph graph(10);
	EXPECT_EQ(graph.GetEnd(), 10);
	graph.SetEnd(15);
	graph.AddArc(new CTestArc(10, 15));
	graph.ExtendRange(7, 12);
	EXPECT_EQ(graph.GetBegin(), 7);
	EXPECT_EQ(graph.GetEnd(), 15);
	EXPECT_TRUE(graph.HasArc(10, 15));
	EXPECT_THROW(graph.SetEnd(12), CInternalException);

	graph.FreeNodesAndArcs();
	EXPECT_EQ(CTestArc::count, 0);
	EXPECT_EQ(graph.GetNode(10), nullptr);
	EXPECT_EQ(graph.GetEnd(), 15);
}

TEST(PositionGraph, SortsByRankNewestFirst)
{
	CTestGraph graph(0);
	graph.SetEnd(9);
	for (const auto& [end, rank] : {std::pair(1, 5), {2, 9}, {3, 5}})
		graph.AddArcSortedOutgoing(new CTestArc(0, end, rank));
	EXPECT_EQ(endsOf(graph.GetOutgoing(0)), (std::vector<int>{2, 3, 1}));
}
