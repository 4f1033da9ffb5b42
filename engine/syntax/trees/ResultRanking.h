#pragma once

#include "syntax/trees/PreciseAnalysisResult.h"

// The results that the analysis of a sentence has found so far, best first.
//
// A complete result beats every incomplete one. Once there are as many as are wanted, each syntactic tree is there only
// with its best reading; and what falls hopelessly behind the best is dropped.
class CResultRanking {
public:
	int WantedCount = 1;
	CQuality Window; // how far behind the best one a result is of interest; 0 or less
	// Whether an incomplete result is taken beside others.
	bool AreIncompleteOnesWanted = true;

	const CPreciseAnalysisResults& Results() const { return results; }
	// With those that were not finished.
	int Count() const { return static_cast<int>(results.size() + unfinished.size()); }
	bool IsEmpty() const { return results.empty(); }
	bool HasWantedCount() const { return Count() >= WantedCount; }
	bool HasCompleteResult() const { return !results.empty() && !results.back()->IsIncomplete; }

	// Behind those that are as good, if at all.
	void AddResult(PreciseAnalysisResult& result);
	// A reading that is known to be worse than the best one, where no other is wanted: it only counts.
	void AddUnfinished(CQuality quality, const CPreciseConstituent& tree);
	// The others keep their order. Nothing happens if there is no such result.
	void MoveToFront(int index);

private:
	CPreciseAnalysisResults results;
	CArray<CQuality> unfinished;

	bool isHopeless(CQuality quality) const;
	bool makeRoomFor(CQuality quality, const CPreciseConstituent* tree);
};
