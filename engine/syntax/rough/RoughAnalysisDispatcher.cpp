/*
 * Retries pairs of neighbouring constituents as parent and child and as conjuncts until a whole
 * pass finds nothing to check. Each entry carries two flags for what is still pending, and stamps
 * tell whether either side has changed since the last check. Unsettled pairs move to a second
 * queue, which becomes the queue of the next pass.
 */
#include "syntax/rough/RoughAnalysisDispatcher.h"

#include "syntax/rough/GenericConstituentsGraph.h"

CRoughAnalysisDispatcher::CRoughAnalysisDispatcher(CGenericConstituentsGraph& graph) : graph(graph)
{
	Verify(!graph.IsCopy, "nothing is attached in a copy of a graph");
}

// Pairs without a core are dropped silently, and duplicates are not filtered out.
void CRoughAnalysisDispatcher::AddPair(CGenericConstituent& parent, CGenericConstituent& candidate)
{
	Verify(&parent != &candidate, "a constituent is paired with itself");
	if (!parent.HasCore() || !candidate.HasCore())
		return;
	queue.push_back({&parent, &candidate});
}

void CRoughAnalysisDispatcher::QueueAllNeighbours()
{
	queue.clear();
	for (CGenericConstituent* const constituent : graph.Constituents) {
		for (const int id : constituent->LeftNeighbours)
			AddPair(*constituent, graph.GetConstituent(id));
		for (const int id : constituent->RightNeighbours)
			AddPair(*constituent, graph.GetConstituent(id));
	}
}

// Of the parent only the side counts on which the child may stand.
static bool isAttachmentCheckOutdated(const CGenericConstituent& parent, const CGenericConstituent& child)
{
	// A stamp equal to the check's is still covered by it: after a check at 7, a child's EndStamp
	// of 7 is current and 8 is outdated.
	const std::int32_t checked = parent.SlotFillerTable.GetCheckStamp(child.Id);
	return std::max({child.GrammarValueStamp, child.ConjunctionStamp, child.BeginStamp, child.EndStamp,
	                 child.DescendantsStamp}) > checked ||
	       (parent.CanHaveOnRight(child) && std::max(parent.EndStamp, parent.RightDistanceStamp) > checked) ||
	       (parent.CanHaveOnLeft(child) && std::max(parent.BeginStamp, parent.LeftDistanceStamp) > checked);
}

bool IsConjunctionCheckOutdated(const CGenericConstituent& right, const CGenericConstituent& left)
{
	// Without a table nothing was checked yet; this test must come first, as the table is
	// dereferenced below.
	return !right.ConjunctionTable ||
	       std::max({right.GrammarValueStamp, right.BeginStamp, right.ConjunctionStamp, left.GrammarValueStamp,
	                 left.EndStamp, left.BeginStamp, left.ConjunctionStamp}) >
	           right.ConjunctionTable->GetCheckStamp(left.Id);
}

void CRoughAnalysisDispatcher::Run()
{
	while (runPass()) {
	}
}

bool CRoughAnalysisDispatcher::runPass()
{
	bool hasChecked = false;
	// Sharing the allocator keeps the swap below valid, since containers with unequal allocators
	// may not be swapped in general.
	CDeque<CRoughPairEntry> open(queue.get_allocator());
	// An attachment brings new neighbours, and so the queue may grow at its end.
	for (; !queue.empty(); ++graph.PassNumber) {
		// Copied, because the entry is popped before the checks run and they may push new ones.
		CRoughPairEntry pair = queue.front();
		queue.pop_front();
		if (pair.AttachmentPending && isAttachmentCheckOutdated(*pair.Parent, *pair.Candidate)) {
			pair.AttachmentPending = !pair.Parent->CheckAttachment(*pair.Candidate);
			hasChecked = true;
		}
		if (pair.ConjunctionPending && IsConjunctionCheckOutdated(*pair.Parent, *pair.Candidate)) {
			pair.ConjunctionPending = !pair.Parent->CheckConjunctionPair(*pair.Candidate);
			hasChecked = true;
		}
		if (pair.AttachmentPending || pair.ConjunctionPending)
			open.push_back(pair);
	}
	queue.swap(open);
	return hasChecked;
}
