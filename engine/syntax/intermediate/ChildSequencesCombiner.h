#pragma once

#include "base/DynamicBitSet.h"
#include "foundation/HeapQueue.h"
#include "syntax/intermediate/ChildPath.h"
#include "syntax/intermediate/FailedPathCounter.h"

#include <optional>

// Pairs the left paths of a core with its right ones, best first, and tells when it needs another path of a side. A
// left path gets its next partner only when its last pair has been taken, so it has one pair in the queue at most.
class CChildSequencesCombiner : public CManaged {
public:
	explicit CChildSequencesCombiner(const ChildSequencesGeneratorSettings& settings) : failures(settings) {}

	// Given what the next path of each side promises, if there is one.
	CSequenceForecast Forecast(std::optional<CQualityPair> nextLeft, std::optional<CQualityPair> nextRight) const;

	// What a pair of that kind lacks. It is added before the pair is taken.
	bool NeedsLeftPath(TNextSequence kind) const { return leftPaths.empty() || kind == TNextSequence::NewLeftPath; }
	bool NeedsRightPath(TNextSequence kind) const { return rightPaths.empty() || kind == TNextSequence::NewRightPath; }
	void AddLeftPath(const CChildPathNode& path) { leftPaths.push_back(&path); }
	void AddRightPath(const CChildPathNode& path) { rightPaths.push_back(&path); }
	// None when the pair is worse than promised: it is queued then.
	std::optional<CChildPaths> TakePair(TNextSequence kind, CQuality promised);

	// What became of the pair that was taken. After many that don't fit, the next ones should promise less.
	void NoteCompatiblePair();
	void NoteIncompatiblePair(const CChildPaths& paths);
	CQuality GetFailureBound() const { return failureBound; }

private:
	struct CPair {
		int LeftIndex;
		int RightIndex;
		CQuality Quality;

		CQuality GetRank() const { return Quality; }
	};

	CShortArray<const CChildPathNode*, 8> leftPaths;
	CShortArray<const CChildPathNode*, 8> rightPaths;
	CHeapQueue<CPair> pairHeap;
	CDynamicBitSet waitingLeft; // left paths that have had all right ones so far
	CFailedPathCounter failures;
	CQuality failureBound = UnsetQuality;

	CPair makePair(int leftIndex, int rightIndex) const;
	CPair choosePair(TNextSequence kind);
	CPair pairWaitingPathsWithNewRight();
	void pushPair(int leftIndex, int rightIndex);
};
