/*
 * Turns top-level intermediate constituents into precise roots, and these into syntactic graphs
 * along paths through the text. Build goes from cut to cut and generates the roots of each
 * segment, then BuildSegmentGraph groups them by core into arcs and prepares the path generator.
 * GetNextGraphs draws one path at a time, settles the borders between neighbouring sentences and
 * chooses how strictly each graph is checked. Until one of the two building methods has succeeded,
 * it has no path to give.
 */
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

// The list must not be empty, since the maximum of nothing is undefined.
CQuality getBestQuality(const CPreciseConstituents& roots)
{
	return std::ranges::max(std::views::transform(roots, &CPreciseConstituent::BestSubtreeQuality));
}

// The roots of two neighbours may want the same sign between them: in 'Dog."cat" sleeps.' the first mark. The border
// goes where both sentences are best together. False when neither can do without the sign.
bool settleBorder(CPreciseConstituents& before, CPreciseConstituents& behind)
{
	const auto getBegin = [](const CPreciseConstituent* root) { return root->GetCoreArc()->Begin; };
	const auto getEnd = [](const CPreciseConstituent* root) { return root->GetCoreArc()->End; };
	// If the last end before is no later than the first begin behind, the sides can't overlap and
	// all roots stay.
	if (std::ranges::max(std::views::transform(before, getEnd)) <=
	    std::ranges::min(std::views::transform(behind, getBegin)))
		return true;

	std::optional<std::pair<CPreciseConstituents, CPreciseConstituents>> best;
	// Only the begins of the roots behind are tried as borders. With ends 10 and 12 before and
	// begins 9 and 12 behind, border 9 leaves nothing before it and is passed over, while 12 keeps
	// both roots before and the second one behind.
	for (const int border : std::views::transform(behind, getBegin)) {
		// Each border is tried on copies, so the lists given stay whole for the next try, and also
		// when no border is found.
		std::pair sides(before, behind);
		std::erase_if(sides.first, [&](const CPreciseConstituent* root) { return getEnd(root) > border; });
		std::erase_if(sides.second, [&](const CPreciseConstituent* root) { return getBegin(root) < border; });
		const auto rate = [](const auto& parts) { return getBestQuality(parts.first) + getBestQuality(parts.second); };
		// The emptiness tests must come before the rating, which needs a root on both sides. Of
		// equally good borders the first stays.
		if (!sides.first.empty() && !sides.second.empty() && (!best || rate(sides) > rate(*best)))
			best = std::move(sides);
	}
	if (best)
		std::tie(before, behind) = std::move(*best);
	return best.has_value();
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
		// One segment without roots gives up the whole stretch, and the segment graph is then not
		// touched.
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
	// With constituents 0 to 3 and 3 to 7, the chains from 0 meet at 3; if another spans 0 to 7,
	// they meet only at 7.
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
	// Only constituents that lie wholly within the segment take part.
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
	// One segment in emergency mode marks the whole build, which later makes the check of all
	// graphs tolerant.
	isEmergencyUsed |= generator.EmergencyMode;
	return true;
}

void CPreciseConstituentsGraphBuilder::BuildSegmentGraph(std::span<CPreciseConstituent* const> roots)
{
	// The path generator was made from the segment graph, so it goes before the arcs are freed.
	paths.reset();
	segmentGraph.FreeNodesAndArcs();

	COrderedMap<std::uint64_t, CPreciseConstituents> rootsByCore;
	for (CPreciseConstituent* const root : roots) {
		// The core is counted in as well, because it may reach beyond the constituent's own
		// borders.
		segmentGraph.ExtendRange(std::min(root->Begin, root->CoreBegin), std::max(root->End, root->CoreEnd));
		rootsByCore[PairKey(root->CoreBegin, root->CoreEnd)].push_back(root);
	}

	int arcCount = 0;
	for (auto& [core, group] : rootsByCore) {
		// This refers to the constituent and not to its place in the group, so it stays valid when
		// the group is moved into the arc. The best root also gives the arc its ends, though
		// others in the group may have different ones.
		const CPreciseConstituent& best =
			**std::ranges::max_element(group, {}, &CPreciseConstituent::BestSubtreeQuality);
		auto arc = std::make_unique<CRootsArc>();
		arc->Begin = best.Begin;
		arc->End = best.End;
		arc->Number = arcCount++;
		arc->Quality = best.BestSubtreeQuality;
		arc->Roots = std::move(group);
		segmentGraph.AddArc(arc.get());
		// The graph has taken over the arc by now; until then the unique pointer would free it if
		// adding failed.
		arc.release();
	}
	// Made last, when all arcs are in the graph.
	paths.emplace(segmentGraph);
}

bool CPreciseConstituentsGraphBuilder::GetNextGraphs(CGraphs& graphs)
{
	graphs.clear();
	CGraphGenerator<CRootsArc>::CPath path;
	if (!paths || !paths->GetNextPath(path))
		return false;

	CArray<CPreciseConstituents> roots;
	for (const CRootsArc* const arc : path) {
		// A copy, because settling a border removes roots, while later paths may use the same arc
		// with all of them.
		roots.push_back(arc->Roots);
		const bool followsSentence = roots.size() > 1 && arc->Roots.front()->IsSentence;
		// Borders are settled from left to right, so a sentence in the middle meets its right
		// neighbour with only the roots that its left border has spared.
		if (followsSentence && !settleBorder(roots.end()[-2], roots.back()))
			return false;
	}

	// One proper root makes the rest of the path strict too.
	bool hasOnlyEmergencyRoots = true;
	for (int i = 0; i < path.size(); ++i) {
		// The flag can only fall along the path. If no segment needed emergency mode, arcs with
		// emergency, proper and emergency roots are checked as tolerant, strict and strict.
		hasOnlyEmergencyRoots = hasOnlyEmergencyRoots && std::ranges::all_of(path[i]->Roots, beginsWithEmergencySlot);
		const TCheckMode mode = isEmergencyUsed || hasOnlyEmergencyRoots ? TCheckMode::Tolerant : TCheckMode::Strict;
		graphs.push_back(new CSyntacticPreciseConstituentsGraph(roots[i], mode));
	}
	return true;
}
