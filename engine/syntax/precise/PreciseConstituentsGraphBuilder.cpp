#include "syntax/precise/PreciseConstituentsGraphBuilder.h"

#include "syntax/intermediate/IntermediateConstituentsGraph.h"
#include "syntax/precise/PreciseConstituentsGraphGenerator.h"

namespace {

bool leadsOnFrom(const CIntermediateConstituent& constituent, int position)
{
	return constituent.GetBegin() == position && !constituent.GetOutgoing(position).empty() &&
	       !constituent.GetIncoming(constituent.GetEnd()).empty();
}

bool beginsWithEmergencySlot(const CPreciseConstituent* root)
{
	return !root->Children.empty() && root->Children.front().IsEmergency();
}

} // namespace

bool CPreciseConstituentsGraphBuilder::Build()
{
	const CArray<CIntermediateConstituent*>& tops = intermediateGraph.GetResultConstituents();
	if (tops.empty())
		return false;
	int start = std::ranges::min(std::views::transform(tops, &CIntermediateConstituent::GetBegin));
	const int end = std::ranges::max(std::views::transform(tops, &CIntermediateConstituent::GetEnd));

	CPreciseConstituents roots;
	do {
		const std::optional<int> cut = findCutPosition(start);
		if (!cut || !generateRoots(start, *cut, roots))
			return false;
		start = *cut;
	} while (start < end);
	BuildSegmentGraph(roots);
	return true;
}

// Where all chains of top-level constituents from a position meet again; none if nothing usable begins there.
std::optional<int> CPreciseConstituentsGraphBuilder::findCutPosition(int start) const
{
	const CArray<CIntermediateConstituent*>& tops = intermediateGraph.GetResultConstituents();
	if (std::ranges::none_of(tops, [&](const CIntermediateConstituent* top) { return leadsOnFrom(*top, start); }))
		return {};
	return FindWherePathsMeet(start, [&](int position, auto addEnd) {
		for (const CIntermediateConstituent* const top : tops) {
			if (leadsOnFrom(*top, position))
				addEnd(top->GetEnd());
		}
	});
}

bool CPreciseConstituentsGraphBuilder::generateRoots(int begin, int end, CPreciseConstituents& roots)
{
	CArray<CIntermediateConstituent*> inputs;
	std::ranges::copy_if(
		intermediateGraph.GetResultConstituents(), std::back_inserter(inputs),
		[&](const CIntermediateConstituent* top) { return top->GetBegin() >= begin && top->GetEnd() <= end; });

	CPreciseConstituentsGraphGenerator generator(inputs);
	generator.EmergencyAllowed = AllowEmergencyBuild;
	if (!generator.Prepare())
		return false;
	generator.Generate();
	if (generator.Output.empty())
		return false;
	roots.insert(roots.end(), generator.Output.begin(), generator.Output.end());
	isEmergencyUsed |= generator.EmergencyMode;
	return true;
}

void CPreciseConstituentsGraphBuilder::BuildSegmentGraph(std::span<CPreciseConstituent* const> roots)
{
	paths.reset();
	segmentGraph.FreeNodesAndArcs();

	COrderedMap<std::uint64_t, CPreciseConstituents> rootsByCore;
	for (CPreciseConstituent* const root : roots) {
		segmentGraph.ExtendRange(std::min(root->Begin, root->CoreBegin), std::max(root->End, root->CoreEnd));
		rootsByCore[PairKey(root->CoreBegin, root->CoreEnd)].push_back(root);
	}

	int arcCount = 0;
	for (auto& [core, group] : rootsByCore) {
		const CPreciseConstituent& best =
			**std::ranges::max_element(group, {}, &CPreciseConstituent::BestSubtreeQuality);
		auto arc = std::make_unique<CRootsArc>();
		arc->Begin = best.Begin;
		arc->End = best.End;
		arc->Number = arcCount++;
		arc->Quality = best.BestSubtreeQuality;
		arc->Roots = std::move(group);
		segmentGraph.AddArc(arc.get());
		arc.release();
	}
	paths.emplace(segmentGraph);
}

bool CPreciseConstituentsGraphBuilder::GetNextGraphs(CGraphs& graphs)
{
	graphs.clear();
	CGraphGenerator<CRootsArc>::CPath path;
	if (!paths || !paths->GetNextPath(path))
		return false;

	// One proper root makes the rest of the path strict too.
	bool hasOnlyEmergencyRoots = true;
	for (const CRootsArc* const arc : path) {
		hasOnlyEmergencyRoots = hasOnlyEmergencyRoots && std::ranges::all_of(arc->Roots, beginsWithEmergencySlot);
		const TCheckMode mode = isEmergencyUsed || hasOnlyEmergencyRoots ? TCheckMode::Tolerant : TCheckMode::Strict;
		graphs.push_back(new CSyntacticPreciseConstituentsGraph(arc->Roots, mode));
	}
	return true;
}
