#pragma once

#include "base/Containers.h"

class CGenericConstituent;
class CGenericConstituentsGraph;

// Whether a neighbour may be a child or a conjunct depends on things that keep growing while children are attached.
// The dispatcher keeps the pairs that are not settled yet, and has one checked again whenever something that it depends
// on has grown, until nothing grows any more.
class CRoughAnalysisDispatcher : public CManaged {
public:
	// Not for a copy of a graph.
	explicit CRoughAnalysisDispatcher(CGenericConstituentsGraph& graph);
	CRoughAnalysisDispatcher(const CRoughAnalysisDispatcher&) = delete;
	CRoughAnalysisDispatcher& operator=(const CRoughAnalysisDispatcher&) = delete;

	// The candidate will be tried as a child of the parent and as its left conjunct, if both have a core. Checks may
	// add pairs while they run.
	void AddPair(CGenericConstituent& parent, CGenericConstituent& candidate);
	// Starts afresh, with all neighbours of the graph.
	void QueueAllNeighbours();
	// Pairs that stay open are kept for the next run.
	void Run();

	int GetOpenPairCount() const { return static_cast<int>(queue.size()); }

private:
	struct CRoughPairEntry {
		CGenericConstituent* Parent;
		CGenericConstituent* Candidate;
		bool AttachmentPending = true;
		bool ConjunctionPending = true;
	};

	CGenericConstituentsGraph& graph;
	// Pairs grow with the square of a sentence, so they lie in small blocks, and settled ones make room at once.
	CDeque<CRoughPairEntry> queue;

	// Once through the queue. False when there was nothing to check.
	bool runPass();
};

// Whether one of the two has grown since they were last tried as conjuncts.
bool IsConjunctionCheckOutdated(const CGenericConstituent& right, const CGenericConstituent& left);
