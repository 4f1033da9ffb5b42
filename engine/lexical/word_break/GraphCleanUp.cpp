/*
 * Restores a graph from which words were taken: first segments that no longer lie on a path
 * through it, then overlays whose parts are no longer connected. Both work on the graph in place.
 */
#include "lexical/word_break/GraphCleanUp.h"

#include "lexical/analysis/StepTools.h"

static bool hasOverlaysOnly(const CLexicalStructure::CArcs& segments)
{
	// True for an empty list as well, so a position that nothing reaches counts as unreachable.
	return std::ranges::all_of(segments, &CLexicalSegment::IsOverlay);
}

void RemoveUnreachableSegments(CLexicalStructure& structure)
{
	// Ascending order makes one sweep enough: what is deleted here no longer comes in at later
	// positions. The begin is left out, as nothing leads to it.
	for (int position = structure.GetBegin() + 1; position < structure.GetEnd(); ++position) {
		if (hasOverlaysOnly(structure.GetIncoming(position)))
			structure.DeleteSegmentsStartingAt(position);
	}
	// The same from the other side, for segments that lead to a dead end.
	for (int position = structure.GetEnd() - 1; position >= structure.GetBegin(); --position) {
		if (!hasOverlaysOnly(structure.GetOutgoing(position)))
			continue;
		// Detaching shortens this very list, so its first entry is taken each time.
		while (!structure.GetIncoming(position).empty())
			structure.DetachSegment(structure.GetIncoming(position)[0]);
	}
}

namespace {

class COverlayCheck {
public:
	explicit COverlayCheck(const CLexicalStructure& structure) : structure(structure) {}

	bool IsWhole(const CLexicalSegment& overlay)
	{
		return HasSeparatorPath(overlay.Begin, overlay.InternalBegin) &&
		       hasPath(overlay.InternalBegin, overlay.InternalEnd, std::not_fn(IsOverlayKind)) &&
		       HasSeparatorPath(overlay.InternalEnd, overlay.End);
	}

private:
	const CLexicalStructure& structure;
	CDynamicBitSet reached; // counted from where a path begins

	bool HasSeparatorPath(int from, int to) { return hasPath(from, to, IsSeparatorKind); }

	template <class TIsPassable>
	bool hasPath(int from, int to, TIsPassable isPassable)
	{
		reached.Clear();
		reached.Add(0);
		// The set grows during the walk. Segments lead forward, so new offsets lie ahead and are
		// still met. For an empty stretch, offset 0 is the goal at once.
		for (const int offset : reached) {
			if (from + offset == to)
				return true;
			for (const CLexicalSegment* segment : structure.GetOutgoing(from + offset)) {
				if (isPassable(segment->Kind) && segment->End <= to)
					reached.Add(segment->End - from);
			}
		}
		return false;
	}
};

} // namespace

void RemoveBrokenOverlaySegments(CLexicalStructure& structure)
{
	COverlayCheck check(structure);
	ForEachSegmentFromLast(structure, OverlaySegmentKinds, [&](CLexicalSegment* segment) {
		if (!check.IsWhole(*segment))
			structure.DetachSegment(segment);
	});
}
