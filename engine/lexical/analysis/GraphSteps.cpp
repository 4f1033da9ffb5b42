/*
 * Works on the lexical graph as a whole, in which positions are nodes and segments are arcs from
 * their begin to their end. Some steps compare or repair complete paths: they cut readings that
 * explain less of the text, bridge gaps with emergency segments or remove what hangs loose. Others
 * add separators from alternative texts or drop segments inside numbers and footnote marks. The
 * steps share no state except the structure, which they change in place, so what one of them finds
 * depends on those that ran before.
 */
#include "lexical/analysis/GraphSteps.h"

#include "lexical/analysis/StepTools.h"
#include "lexical/models/NumberModel.h"
#include "modules/text/TextDocument.h"

#include <tuple>

using CArcs = CLexicalStructure::CArcs;

// --- The shortest path

namespace {

// What a path costs: first of all the text that it does not explain.
struct CPathCost {
	// The order of the fields is the order of comparison: the defaulted operator compares them as
	// declared. One bad segment of 3 characters therefore beats two bad ones of 2 each.
	int BadLength = 0;
	int BadCount = 0;
	int SegmentCount = 0;

	auto operator<=>(const CPathCost&) const = default;
	CPathCost operator+(const CPathCost& other) const
	{
		return {BadLength + other.BadLength, BadCount + other.BadCount, SegmentCount + other.SegmentCount};
	}
	// The number of segments alone is no reason to delete one.
	bool IsClearlyWorseThan(const CPathCost& other) const
	{
		return std::tie(BadLength, BadCount) > std::tie(other.BadLength, other.BadCount);
	}
};
using CPathCosts = CArray<std::optional<CPathCost>>; // none where no path leads

CPathCost costOf(const CLexicalSegment& segment)
{
	const bool isBad = segment.Kind == TLexicalSegmentKind::Emergency ||
	                   (segment.IsSpelledIncorrectly && segment.SpellingCorrectionCost > CQuality());
	// An unexplained stretch of 7 characters costs {7, 1, 1} if it is no spacing segment, and a
	// good word costs {0, 0, 1}. Good spacing costs nothing.
	return {isBad ? segment.End - segment.Begin : 0, isBad, !SpacingSegmentKinds.Contains(segment.Kind)};
}

void lower(std::optional<CPathCost>& cost, const CPathCost& candidate)
{
	if (!cost || candidate <= *cost)
		cost = candidate;
}

// The costs of reaching the positions from the begin on, up to the first one that no segment spans.
void findForwardCosts(const CLexicalStructure& structure, int begin, CPathCosts& costs)
{
	costs.assign(1, CPathCost());
	// The array grows with the furthest end found so far, and the loop stops when it arrives
	// there, as nothing leads beyond. With segments 0-3, 3-5 and 0-5 it has six entries and stops
	// at 5; entries 1, 2 and 4 stay empty.
	for (std::size_t i = 0; i == 0 || i + 1 < costs.size(); ++i) {
		if (!costs[i])
			continue;
		for (const CLexicalSegment* segment : structure.GetOutgoing(begin + static_cast<int>(i))) {
			const std::size_t end = segment->End - begin;
			if (end >= costs.size())
				costs.resize(end + 1);
			// Reads the entry anew for each segment, as the resize may have moved it.
			lower(costs[end], *costs[i] + costOf(*segment));
		}
	}
}

// Walks back from the end of the stretch and adds the cheapest way to the end to the cheapest way
// from the begin. The sum is the best price of a path through a node or segment. The forward costs
// must have more than one entry; the last one has a value, because a segment reaching it made the
// array that long.
void deleteWorsePaths(CLexicalStructure& structure, int begin, const CPathCosts& forward)
{
	const CPathCost& best = *forward.back();
	CPathCosts backward(forward.size());
	backward.back() = CPathCost();
	for (int i = static_cast<int>(forward.size()) - 1; i > 0; --i) {
		const int position = begin + i;
		if (!forward[i] || !backward[i] || (*forward[i] + *backward[i]).IsClearlyWorseThan(best)) {
			structure.DeleteRange(position - 1, position + 1);
			continue;
		}
		ForEachFromLast(structure, &CLexicalStructure::GetIncoming, position, [&](CLexicalSegment* segment) {
			const int from = segment->Begin - begin;
			// If the best path costs {0, 0, 3}, a segment whose best path costs {0, 0, 9} stays
			// and one with {2, 1, 1} goes. Just the kept ones may lower the cost at their begin,
			// so that deleted segments do not make a position look cheap.
			const CPathCost rest = costOf(*segment) + *backward[i];
			if (!forward[from] || (*forward[from] + rest).IsClearlyWorseThan(best))
				structure.DeleteSegmentWithDeadEnds(segment);
			else
				lower(backward[from], rest);
		});
	}
}

} // namespace

void filterByShortestPath(CLexicalStructure& structure)
{
	CPathCosts costs;
	for (int begin = structure.GetBegin(); begin < structure.GetEnd();) {
		findForwardCosts(structure, begin, costs);
		const int length = static_cast<int>(costs.size()) - 1;
		// A stretch of one character has no inner position and is left as it is. Where no segment
		// begins, the length is 0, and the step of at least 1 keeps the loop moving.
		if (length > 1)
			deleteWorsePaths(structure, begin, costs);
		begin += std::max(length, 1);
	}
}

// --- Reachability

void addAlternativeTextSegments(const CLexicalAnalyser& analyser, CLexicalStructure& structure)
{
	for (const auto& [from, to, text] : structure.AnalysedText.AlternativeTexts) {
		if (from >= to || text.empty())
			continue;
		// No reading may go past the end of a paragraph.
		if (structure.GetText().substr(from, to - from).find(Text::ParagraphSeparator) != std::u16string_view::npos)
			continue;
		const int begin = structure.GetBegin() + from;
		// The other text gets a graph of its own that begins at the same position, so the begin of
		// a segment found there already fits and just its end has to be corrected.
		CLexicalStructure alternative(begin, CEngineTextWithFormatting(text), analyser.GetLanguage());
		analyser.RunModelsAtNode(begin, alternative);
		// A copy, because detaching a segment changes the list in the graph.
		const CArcs found = alternative.GetOutgoing(begin);
		for (CLexicalSegment* const arc : found) {
			// The separator must cover the whole alternative text; a part of it would say nothing
			// about the whole stretch.
			if (!arc->IsSeparator() || arc->End != alternative.GetEnd())
				continue;
			CLexicalSegmentPtr segment = alternative.DetachSegment(arc);
			segment->IsRare = true;
			// A one-character separator found at 10 for the stretch from 10 to 13 ends at 11 in
			// its own graph and at 13 here.
			segment->End = segment->InternalEnd = structure.GetBegin() + to;
			structure.AddOrFindSegment(std::move(segment));
		}
	}
}

// The nodes alone tell, without a look at the segments.
static bool hasLooseEnds(const CLexicalStructure& structure)
{
	const int begin = structure.GetBegin(), end = structure.GetEnd();
	for (int position = begin + 1; position < end; ++position) {
		// A position without a node is simply the inside of a segment and no loose end.
		const CLexicalStructure::CNode* const node = structure.GetNode(position);
		if (node != nullptr && (node->Incoming.empty() || node->Outgoing.empty()))
			return true;
	}
	return structure.GetOutgoing(begin).empty();
}

void makeEndReachable(const CLexicalAnalyser& analyser, CLexicalStructure& structure)
{
	if (!hasLooseEnds(structure))
		return;
	for (int position = structure.GetBegin(), prefetched = position; position != structure.GetEnd();) {
		while (prefetched < position)
			structure.PrefetchAhead(prefetched++);
		if (structure.GetOutgoing(position).empty()) {
			// Neighbouring positions where nothing begins share one segment: if that holds for 4,
			// 5 and 6, the bridge goes from 4 to 7.
			int next = position + 1;
			while (next < structure.GetEnd() && structure.GetOutgoing(next).empty())
				++next;
			structure.AddSegment(
				analyser.CreateSegment(structure, position, next, TLexicalSegmentKind::Emergency, u"#ForeignWord"));
		}
		// Positions between two common nodes are not examined, so loose ends on side branches can
		// remain.
		position = structure.FindNextCommonNode(position);
	}
}

void FilterUnreachableNodes(CLexicalStructure& structure)
{
	if (!hasLooseEnds(structure))
		return;
	const auto deleteSegment = [&](CLexicalSegment* segment) { structure.DetachSegment(segment); };
	// Ascending order matters: deleting what leaves an unreachable node can make a later node
	// unreachable, and that one is still to come. The second loop does the same in the other
	// direction. It creates no new unreachable nodes, because the nodes it cuts off have nothing
	// leaving them, so one round is enough. The begin and the end are exempt from the respective
	// test.
	for (int position = structure.GetBegin() + 1; position <= structure.GetEnd(); ++position) {
		structure.PrefetchAhead(position);
		if (structure.GetNode(position) != nullptr && structure.GetIncoming(position).empty())
			ForEachFromLast(structure, &CLexicalStructure::GetOutgoing, position, deleteSegment);
	}
	for (int position = structure.GetEnd() - 1; position >= structure.GetBegin(); --position) {
		structure.PrefetchBehind(position);
		if (structure.GetNode(position) != nullptr && structure.GetOutgoing(position).empty())
			ForEachFromLast(structure, &CLexicalStructure::GetIncoming, position, deleteSegment);
	}
}

// --- Numbers

void DeletePunctuatorsInsideAllNumbers(const CLexicalAnalyser& analyser, CLexicalStructure& structure)
{
	structure.ForEachPositionOfKinds({TLexicalSegmentKind::Number}, [&](int position) {
		int length = 0;
		for (const CLexicalSegment* segment : structure.GetOutgoing(position)) {
			if (segment->Kind == TLexicalSegmentKind::Number && segment->Lemma == u"#Number")
				length = std::max(length, segment->End - segment->Begin);
		}
		// The length stays 0 if the numbers here have other lemmas; then there is nothing to clean
		// up.
		if (length > 0)
			DeletePunctuatorsInsideNumbers(analyser.GetDictionaryContext(), structure, position, length);
	});
}

void filterNumbersOverReference(CLexicalStructure& structure)
{
	const auto findReference = [&structure](int from) {
		return structure.FindSegmentOfKind(TLexicalSegmentKind::Footnote, from, structure.GetEnd());
	};
	for (const CLexicalSegment* reference = findReference(structure.GetBegin()); reference != nullptr;
	     reference = findReference(reference->End)) {
		for (int position = reference->Begin; position < reference->End; ++position) {
			ForEachFromLast(structure, &CLexicalStructure::GetOutgoing, position, [&](CLexicalSegment* segment) {
				// For a mark from 20 to 22, numbers at 20-22 and 21-22 go, but one at 20-25 stays,
				// as it reaches beyond the mark.
				if (segment != reference && segment->End <= reference->End &&
				    (segment->Kind == TLexicalSegmentKind::Number || segment->Lemma == u"#Acronym"))
					structure.DeleteSegmentWithDeadEnds(segment);
			});
		}
	}
}
