#pragma once

#include "foundation/FixedPoint.h"
#include "foundation/HeapQueue.h"
#include "foundation/PositionGraph.h"

// Gives out the paths through a position graph one by one, by falling sum of the qualities of their arcs.
//
// The arcs of each position are sorted by the best complete path that they begin. So the best path takes the first arc
// everywhere, and any other one is an earlier path up to some position, the next arc there, and first arcs from then
// on. These branchings wait in a queue with their exact qualities; paths share their beginnings.
//
// An arc has a Quality, and a Number that orders equally good ones.
template <class TArc>
class CGraphGenerator {
public:
	using CPath = CShortArray<const TArc*, 4>;

	// Branchings that come while so many wait are lost, with all their paths.
	static constexpr int MaxPathCandidates = 1000;

	// Sorts the outgoing arcs of the graph, which may not change afterwards.
	explicit CGraphGenerator(CGLD<TArc>& graph)
		: graph(graph), bestCompletion(graph.GetEnd() - graph.GetBegin() + 1, ImpossibleQuality)
	{
		bestCompletion.back() = CQuality();
		for (int position = graph.GetEnd() - 1; position >= graph.GetBegin(); --position) {
			graph.SortOutgoing(position, [this](const TArc* a, const TArc* b) {
				return std::pair(-bestPathFrom(*a), a->Number) < std::pair(-bestPathFrom(*b), b->Number);
			});
			if (const auto& arcs = graph.GetOutgoing(position); !arcs.empty())
				bestCompletion[position - graph.GetBegin()] = std::max(ImpossibleQuality, bestPathFrom(*arcs[0]));
		}
	}

	bool HasNextPath() const { return !isStarted || !candidates.IsEmpty(); }
	// Of the path that comes next; impossible without one.
	CQuality GetNextPathQuality() const
	{
		if (!isStarted)
			return bestCompletion.front();
		return candidates.IsEmpty() ? ImpossibleQuality : candidates.Peek().Quality;
	}

	// False also at a dead end, after which there may be more to try.
	bool GetNextPath(CPath& path)
	{
		path.clear();
		if (!HasNextPath())
			return false;
		const bool isFirst = !std::exchange(isStarted, true);
		if (!(isFirst ? buildPathFrom(graph.GetBegin(), 0, NoElement, CQuality()) : buildNextPath()))
			return false;
		for (int index = elements.size() - 1; index != NoElement; index = elements[index].Previous)
			path.push_back(elements[index].Arc);
		std::reverse(path.begin(), path.end());
		return true;
	}

private:
	static constexpr int NoElement = -1;

	struct CPathElement {
		const TArc* Arc;
		int ArcIndex; // among the arcs of its begin
		int Previous;
		CQuality PrefixQuality; // of the arcs before it
	};
	// The best path that takes the next arc in the place of an element's.
	struct CPathCandidate {
		int Element;
		CQuality Quality;

		CQuality GetRank() const { return Quality; }
	};

	const CGLD<TArc>& graph;
	CArray<CQuality> bestCompletion; // from each position to the end
	CShortArray<CPathElement, 10> elements;
	CHeapQueue<CPathCandidate, 10, TEqualRanks::Wait> candidates;
	bool isStarted = false;

	CQuality bestPathFrom(const TArc& arc) const { return arc.Quality + bestCompletion[arc.End - graph.GetBegin()]; }

	bool buildNextPath()
	{
		const CPathElement replaced = elements[candidates.Pop().Element];
		return buildPathFrom(replaced.Arc->Begin, replaced.ArcIndex + 1, replaced.Previous, replaced.PrefixQuality);
	}

	bool buildPathFrom(int position, int arcIndex, int previous, CQuality prefixQuality)
	{
		do {
			const auto& arcs = graph.GetOutgoing(position);
			if (arcs.empty())
				return false;
			const TArc* const arc = arcs[arcIndex];
			elements.push_back({arc, arcIndex, previous, prefixQuality});
			previous = elements.size() - 1;
			if (arcIndex + 1 < arcs.size() && candidates.Size() < MaxPathCandidates)
				candidates.Push({previous, prefixQuality + bestPathFrom(*arcs[arcIndex + 1])});

			position = arc->End;
			arcIndex = 0;
			prefixQuality += arc->Quality;
		} while (position != graph.GetEnd());
		return true;
	}
};
