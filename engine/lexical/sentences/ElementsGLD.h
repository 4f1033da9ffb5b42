#pragma once

#include "lexical/graph/LexicalStructure.h"

// One way to read a segment. Positions count from the begin of the stretch.
struct CElementInGLD : CManaged {
	const CLexicalSegment& Segment;
	int Begin;
	int End; // not behind the stretch, though the segment may go on
	CQuality Quality;
	int Number; // in its graph

	bool IsSeparator() const { return Segment.IsSeparator(); }
};

// The readings of a stretch of text, and the best of them that passes through a given node.
class CElementsGLD : public CGLD<CElementInGLD> {
public:
	struct CPath {
		CArray<const CElementInGLD*> Elements;
		CQuality Quality;
	};

	explicit CElementsGLD(int length) : CGLD(0) { SetEnd(length); }

	void AddElement(const CLexicalSegment& segment, int begin, int end, CQuality quality);
	// Leaves what lies on a path from the first node to the last.
	void RemoveDeadEnds();

	// False unless a separator leads to the node and a word leaves it.
	bool FindBestPathThrough(int node, CPath& path);

private:
	int elementCount = 0;
	// For each node, the best quality of a way to the split or, from there on, to the last node. None without a way.
	CArray<std::optional<CQuality>> best;

	void deleteElements(CArcs elements);
	void PrepareForSplit(int split);
	CQuality appendBestPart(int from, int to, CPath& path) const;
};
