/*
 * Keeps readings of a stretch as arcs between positions and finds the best path through a node by
 * rating backwards from the end and then walking forwards. Elements are added first and dead ends
 * removed next, because the walk fails on a node it can't leave. Each search fills best anew for
 * its own split.
 */
#include "lexical/sentences/ElementsGLD.h"

void CElementsGLD::AddElement(const CLexicalSegment& segment, int begin, int end, CQuality quality)
{
	// Released after AddArc has returned, so an exception there still frees the element.
	std::unique_ptr<CElementInGLD> element(new CElementInGLD{{}, segment, begin, end, quality, elementCount++});
	AddArc(element.get());
	element.release();
}

// The list comes by value because detaching changes the graph's own lists during the loop.
void CElementsGLD::deleteElements(CArcs elements)
{
	for (CElementInGLD* element : elements) {
		DetachArc(element);
		delete element;
	}
}

// Elements are added only at nodes that are reached.
void CElementsGLD::RemoveDeadEnds()
{
	// One downward pass is enough: deleting what leads to a node can empty only earlier nodes,
	// which are still to come.
	for (int node = GetEnd() - 1; node > 0; --node) {
		if (GetOutgoing(node).empty())
			deleteElements(GetIncoming(node));
	}
}

void CElementsGLD::PrepareForSplit(int split)
{
	best.assign(GetEnd() + 1, std::nullopt);
	best.back() = CQuality();
	for (int node = GetEnd(); node > 0; --node) {
		if (!best[node])
			continue;
		// The count starts afresh at the split. With a split at 4 and the end at 9, best[6] and
		// best[4] reach to 9, but best[2] reaches to 4.
		const CQuality rest = node == split ? CQuality() : *best[node];
		for (const CElementInGLD* element : GetIncoming(node)) {
			const bool crossesSplit = element->Begin < split && node > split;
			if (!crossesSplit)
				best[element->Begin] =
					std::max(best[element->Begin].value_or(ImpossibleQuality), rest + element->Quality);
		}
	}
}

// An element that ends at the split is valued with all that follows there, unlike those before it.
CQuality CElementsGLD::appendBestPart(int from, int to, CPath& path) const
{
	const auto valueOf = [this](const CElementInGLD* element) { return *best[element->End] + element->Quality; };
	const std::size_t first = path.Elements.size();
	for (int node = from; node < to; node = path.Elements.back()->End) {
		const CElementInGLD* chosen = nullptr;
		for (const CElementInGLD* element : GetOutgoing(node)) {
			if (element->End <= to && best[element->End] && (chosen == nullptr || valueOf(element) > valueOf(chosen)))
				chosen = element;
		}
		Verify(chosen != nullptr, "a path of elements has a dead end");
		path.Elements.push_back(chosen);
	}
	return valueOf(path.Elements[first]);
}

bool CElementsGLD::FindBestPathThrough(int node, CPath& path)
{
	// This also turns away the first and last node, so both parts of the path have at least one
	// element, which appendBestPart needs.
	if (std::ranges::none_of(GetIncoming(node), &CElementInGLD::IsSeparator) ||
	    std::ranges::all_of(GetOutgoing(node), &CElementInGLD::IsSeparator))
		return false;
	PrepareForSplit(node);
	path.Elements.clear();
	path.Quality = appendBestPart(0, node, path);
	path.Quality += appendBestPart(node, GetEnd(), path);
	return true;
}
