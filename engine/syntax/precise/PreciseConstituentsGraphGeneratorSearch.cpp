// Which node proposes the next sequence, and how bounds are kept up to date.

#include "syntax/precise/PreciseGeneratorNode.h"

// Until so many sequences have become links, or twice as many have been asked for.
void CPreciseConstituentsGraphGenerator::RunBatch(int count)
{
	CChildSequencesGenerator::CFragments children;
	CQuality batchBest = ImpossibleQuality;
	int successes = 0;
	for (std::int64_t attempts = 0; successes < count && attempts < std::int64_t{2} * count; ++attempts) {
		const CExpansion best = FindBestExpansion();
		if (best.Node == nullptr || best.ExpectedQuality < HopelessSequenceQuality)
			return;
		if (best.ExpectedQuality < batchBest - settings.MaxQualityDelta && forwardReach.Contains(segmentLength()))
			return;

		CNode& node = *best.Node;
		EnqueueNode(node);
		const CQuality rest = best.ExpectedQuality - node.GetOwnBound();
		CQuality quality;
		if (!node.Generator.GetNextSequence(children, quality))
			continue;
		batchBest = std::max(batchBest, quality + rest);
		bestQuality = std::max(bestQuality, batchBest);
		successes += ProcessSequence(node, quality, children);
	}
}

// With the node whose own sequence it is, if there is any, and the qualities of the whole segment.
auto CPreciseConstituentsGraphGenerator::FindBestExpansion() -> CExpansion
{
	updateQueuedNodes();
	if (forwardChain.empty())
		RecalculateChainQualities();

	CExpansion best;
	for (const std::unique_ptr<CNode>& node : topLevelNodes) {
		const CQuality around = getQualityAround(node->GetBegin(), node->GetEnd());
		if (!node->Expansion.IsPossible() || !around.IsPossible())
			continue;
		const CExpansion candidate = node->Expansion.Through(*node, GetTopLevelWordQuality(node->GetRough()) + around);
		if (candidate.Beats(best))
			best = candidate;
	}

	for (int depth = 0; best.Node != nullptr && best.Node->Expansion.Node != best.Node; ++depth) {
		best.Node = best.Node->Expansion.Node;
		Verify(best.Node != nullptr && depth < childNodes.size(), "the best expansion leads to no sequence");
	}
	return best;
}

// --- Bounds

void CPreciseConstituentsGraphGenerator::EnqueueNode(CNode& node)
{
	if (std::exchange(node.IsQueued, true))
		return;
	CUpdateList& list = updateLists[node.GetEnd() - node.GetBegin() - 1];
	(list.Head != nullptr ? list.Tail->NextInList : list.Head) = &node;
	list.Tail = &node;
}

// No parent is shorter than its child, so one pass carries all changes to the top.
void CPreciseConstituentsGraphGenerator::updateQueuedNodes()
{
	for (CUpdateList& list : updateLists) {
		while (CNode* const node = list.Head) {
			list.Head = std::exchange(node->NextInList, nullptr);
			node->IsQueued = false;
			if (!node->Update())
				continue;
			if (node->IsTopLevel && isPartial)
				forwardChain.clear();
			for (CLink* const link : node->ParentLinks) {
				if (link->Update())
					EnqueueNode(link->Owner);
			}
		}
	}
}

// --- Rows of top-level nodes. They are sorted by their begins, so one pass in each direction finds all.

void CPreciseConstituentsGraphGenerator::calculateChains(std::span<const CPiece> pieces)
{
	for (CArray<CQuality>* const chain : {&forwardChain, &backwardChain}) {
		chain->assign(segmentLength() + 1, ImpossibleQuality);
		chain->front() = {};
	}
	const auto extend = [](CArray<CQuality>& chain, int from, int to, CQuality quality) {
		if (chain[from].IsPossible() && quality.IsPossible())
			chain[to] = std::max(chain[to], chain[from] + quality);
	};
	for (const CPiece& piece : pieces)
		extend(forwardChain, piece.Begin - segmentBegin, piece.End - segmentBegin, piece.Quality);
	for (const CPiece& piece : std::views::reverse(pieces))
		extend(backwardChain, segmentEnd - piece.End, segmentEnd - piece.Begin, piece.Quality);
}

void CPreciseConstituentsGraphGenerator::RecalculateChainQualities()
{
	CShortArray<CPiece, 16> pieces;
	for (const std::unique_ptr<CNode>& node : topLevelNodes) {
		if (node->Potential.IsPossible())
			pieces.push_back(
				{node->GetBegin(), node->GetEnd(), node->Potential + GetTopLevelWordQuality(node->GetRough())});
	}
	calculateChains(pieces);
}

// Of the best rows that cover the rest of the segment.
CQuality CPreciseConstituentsGraphGenerator::getQualityAround(int begin, int end) const
{
	const CQuality before = forwardChain[begin - segmentBegin];
	const CQuality after = backwardChain[segmentEnd - end];
	return before.IsPossible() && after.IsPossible() ? before + after : ImpossibleQuality;
}

void CPreciseConstituentsGraphGenerator::PropagateReachability()
{
	for (const std::unique_ptr<CNode>& node : topLevelNodes) {
		if (node->Complete && forwardReach.Contains(node->GetBegin() - segmentBegin))
			forwardReach.Add(node->GetEnd() - segmentBegin);
	}
	for (const std::unique_ptr<CNode>& node : std::views::reverse(topLevelNodes)) {
		if (node->Complete && backwardReach.Contains(segmentEnd - node->GetEnd()))
			backwardReach.Add(segmentEnd - node->GetBegin());
	}
}
