#pragma once

#include "foundation/GraphGenerator.h"
#include "syntax/precise/SyntacticPreciseConstituentsGraph.h"

class CIntermediateConstituentsGraph;

// Leads from the intermediate graph of a stretch of text to the graphs from which its trees are drawn.
//
// The stretch is cut wherever no top-level constituent spans a position, and precise constituents are generated for
// each segment by itself. A segment may still be one sentence or several, so their roots form a small graph over the
// positions. Its paths are handed out best first, with one syntactic graph for each arc.
class CPreciseConstituentsGraphBuilder {
public:
	// They belong to the heap of the sentence.
	using CGraphs = CArray<CSyntacticPreciseConstituentsGraph*>;

	// Whether a segment that has no proper tree is covered all the same; set it before Build.
	bool AllowEmergencyBuild = false;

	explicit CPreciseConstituentsGraphBuilder(const CIntermediateConstituentsGraph& intermediateGraph)
		: intermediateGraph(intermediateGraph)
	{
	}

	// False when some segment gets no root.
	bool Build();
	// In the place of Build, for one who has the roots already.
	void BuildSegmentGraph(std::span<CPreciseConstituent* const> roots);
	// Some segment was generated in emergency mode.
	bool IsEmergencyUsed() const { return isEmergencyUsed; }

	bool HasNextPath() const { return paths && paths->HasNextPath(); }
	// Replaces the list by the graphs along the next path. After a false answer HasNextPath may still hold.
	bool GetNextGraphs(CGraphs& graphs);

private:
	// All roots with one core; the best gives it its quality.
	struct CRootsArc : CManaged {
		int Begin = 0;
		int End = 0;
		int Number = 0;
		CQuality Quality;
		CPreciseConstituents Roots;
	};

	const CIntermediateConstituentsGraph& intermediateGraph;
	bool isEmergencyUsed = false;
	CGLD<CRootsArc> segmentGraph{0};
	std::optional<CGraphGenerator<CRootsArc>> paths;

	std::optional<int> findCutPosition(int start) const;
	bool generateRoots(int begin, int end, CPreciseConstituents& roots);
};
