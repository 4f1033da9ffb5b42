/*
 * Picks the next tree from three lists of roots that move from open through handed out to
 * exhausted. Start fills the open list and must come first. GetNextRoot then weighs the best tree
 * of an open root against the estimated next tree of a handed-out one, and either takes the former
 * or splits the latter. The same two qualities give GetBestQuality its bound.
 */
#include "syntax/precise/PreciseConstituentsGraph.h"

#include "foundation/XmlLog.h"
#include "syntax/precise/PreciseConstituentLog.h"

namespace {

constexpr int NoBestRoot = -1;

int findLastBestRoot(const CPreciseConstituents& roots, CQuality CPreciseConstituent::*quality)
{
	int best = NoBestRoot;
	for (int index = 0; index < std::ssize(roots); ++index) {
		// The comparison lets a later root win a tie: qualities 5, 7 and 7 give index 2. An empty
		// list gives NoBestRoot.
		if (best == NoBestRoot || roots[index]->*quality >= roots[best]->*quality)
			best = index;
	}
	return best;
}

} // namespace

bool CPreciseConstituentsGraph::Start()
{
	OpenRoots.clear();
	HandedOutRoots.clear();
	CollectRoots(OpenRoots);
	return !OpenRoots.empty();
}

CQuality CPreciseConstituentsGraph::GetBestQuality() const
{
	CQuality best = ImpossibleQuality;
	for (const CPreciseConstituent* const root : OpenRoots)
		best = std::max(best, root->BestSubtreeQuality);
	// The best tree of these roots has been given out already, so only their next one counts.
	for (const CPreciseConstituent* const root : HandedOutRoots)
		best = std::max(best, root->NextSubtreeQuality);
	return best;
}

CPreciseConstituent* CPreciseConstituentsGraph::GetNextRoot()
{
	// The quality of a next tree is only an estimate: the root that promises most may have nothing left.
	while (!IsFinished()) {
		const int open = getBestOpenRootIndex();
		const int handedOut = getBestHandedOutRootIndex();
		// On a tie the open root is preferred, which needs no split. If no root has been handed
		// out, the loop condition guarantees an open one, so the index is valid.
		if (handedOut == NoBestRoot || (open != NoBestRoot && OpenRoots[open]->BestSubtreeQuality >=
		                                                          HandedOutRoots[handedOut]->NextSubtreeQuality))
			return takeOpenRoot(open);
		// Without an answer the root has left the handed-out list for the exhausted one, so the
		// loop has fewer roots each time and comes to an end.
		if (CPreciseConstituent* const part = splitHandedOutRoot(handedOut))
			return part;
	}
	return nullptr;
}

int CPreciseConstituentsGraph::getBestOpenRootIndex() const
{
	return findLastBestRoot(OpenRoots, &CPreciseConstituent::BestSubtreeQuality);
}

int CPreciseConstituentsGraph::getBestHandedOutRootIndex() const
{
	return findLastBestRoot(HandedOutRoots, &CPreciseConstituent::NextSubtreeQuality);
}

CPreciseConstituent* CPreciseConstituentsGraph::takeOpenRoot(int index)
{
	HandedOutRoots.push_back(OpenRoots[index]);
	// Erasing keeps the order of the others, on which the choice between equally good roots
	// depends.
	OpenRoots.erase(OpenRoots.begin() + index);
	return HandedOutRoots.back();
}

// Answers the part whose best tree is new; none when the root is exhausted.
CPreciseConstituent* CPreciseConstituentsGraph::splitHandedOutRoot(int index)
{
	CPreciseConstituent* const root = HandedOutRoots[index];
	const CPreciseConstituent::CSplit split = root->SplitBestAndNext();
	HandedOutRoots.erase(HandedOutRoots.begin() + index);
	if (split.Next == nullptr) {
		// Kept although it has no more trees, so that the log can still show it.
		ExhaustedRoots.push_back(root);
		return nullptr;
	}
	HandedOutRoots.push_back(split.Best);
	(split.Differ ? OpenRoots : HandedOutRoots).push_back(split.Next);
	return HandedOutRoots.back();
}

void WritePreciseConstituentsGraph(CXmlLog& log, const CPreciseConstituentsGraph& graph,
                                   std::optional<std::u16string_view> title)
{
	if (!log.IsEnabled())
		return;
	CPreciseConstituents roots;
	for (const CPreciseConstituents* const list : {&graph.HandedOutRoots, &graph.OpenRoots, &graph.ExhaustedRoots})
		roots.insert(roots.end(), list->begin(), list->end());
	// The sort is stable, so equally good roots stay in the order handed out, open, exhausted.
	std::ranges::stable_sort(roots, std::greater(), &CPreciseConstituent::BestSubtreeQuality);

	const CXmlLogNodeScope node(&log, true, u"PreciseConstituentsGraph", title);
	CHashSet<const CPreciseConstituent*> written;
	for (const CPreciseConstituent* const root : roots)
		WritePreciseConstituent(log, *root, {}, TPreciseLogMode::AllVariants, &written);
}
