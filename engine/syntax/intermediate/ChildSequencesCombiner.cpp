#include "syntax/intermediate/ChildSequencesCombiner.h"

CSequenceForecast CChildSequencesCombiner::Forecast(std::optional<CQualityPair> nextLeft,
                                                    std::optional<CQualityPair> nextRight) const
{
	using enum TNextSequence;
	if (leftPaths.empty() || rightPaths.empty()) {
		const auto left = leftPaths.empty() ? nextLeft : leftPaths[0]->Quality;
		const auto right = rightPaths.empty() ? nextRight : rightPaths[0]->Quality;
		return left && right ? CSequenceForecast{FirstPaths, Combine(*left, *right).GetValue()} : CSequenceForecast();
	}

	// Of equal ones that which takes no search comes first.
	CSequenceForecast best;
	const auto consider = [&best](TNextSequence kind, CQualityPair next, const CChildPathNode* partner) {
		if (const CQuality quality = Combine(next, partner->Quality).GetValue(); quality > best.Quality)
			best = {kind, quality};
	};
	if (!pairHeap.IsEmpty())
		best = {QueuedPair, pairHeap.Peek().Quality};
	if (nextLeft)
		consider(NewLeftPath, *nextLeft, rightPaths[0]);
	if (nextRight && !waitingLeft.IsEmpty())
		consider(NewRightPath, *nextRight, leftPaths[waitingLeft.FindNext(0)]);
	return best;
}

std::optional<CChildPaths> CChildSequencesCombiner::TakePair(TNextSequence kind, CQuality promised)
{
	const CPair pair = choosePair(kind);
	if (pair.Quality < promised) {
		pairHeap.Push(pair);
		return {};
	}
	pushPair(pair.LeftIndex, pair.RightIndex + 1);
	return CChildPaths{leftPaths[pair.LeftIndex], rightPaths[pair.RightIndex]};
}

void CChildSequencesCombiner::NoteCompatiblePair()
{
	failures.Reset();
	failureBound = UnsetQuality;
}

void CChildSequencesCombiner::NoteIncompatiblePair(const CChildPaths& paths)
{
	failureBound = failures.AddFailure(Combine(paths.Left->Quality, paths.Right->Quality).GetValue());
}

auto CChildSequencesCombiner::makePair(int leftIndex, int rightIndex) const -> CPair
{
	return {leftIndex, rightIndex, Combine(leftPaths[leftIndex]->Quality, rightPaths[rightIndex]->Quality).GetValue()};
}

auto CChildSequencesCombiner::choosePair(TNextSequence kind) -> CPair
{
	switch (kind) {
	case TNextSequence::FirstPaths:
	case TNextSequence::NewLeftPath:
		return makePair(leftPaths.size() - 1, 0);
	case TNextSequence::NewRightPath:
		return pairWaitingPathsWithNewRight();
	case TNextSequence::QueuedPair:
		return pairHeap.Pop();
	case TNextSequence::None:
		break;
	}
	GenerateInternalError("no pair of child paths is left");
}

// Answers the first pair and queues the others.
auto CChildSequencesCombiner::pairWaitingPathsWithNewRight() -> CPair
{
	const int first = waitingLeft.FindNext(0);
	const int newRight = rightPaths.size() - 1;
	for (const int left : waitingLeft) {
		if (left != first)
			pairHeap.Push(makePair(left, newRight));
	}
	waitingLeft.Clear();
	return makePair(first, newRight);
}

void CChildSequencesCombiner::pushPair(int leftIndex, int rightIndex)
{
	if (rightIndex < rightPaths.size())
		pairHeap.Push(makePair(leftIndex, rightIndex));
	else
		waitingLeft.Add(leftIndex);
}
