#pragma once

#include "lexical/analysis/ExpressionParts.h"

// What several steps of the lexical analysis need to walk the graph and to join its segments.

// Nothing longer is a name or a match of a pattern. The limit keeps endless rows from taking quadratic time.
inline constexpr int MaxJoinedWordLength = 256;

inline constexpr CWordCaseTypes CapitalizedCaseTypes = {Morphology::WCT_Proper, Morphology::WCT_Upper,
                                                        Morphology::WCT_ProperAndOccasionalProper};

// Segments go while their list is walked, and others may go with them. So it is walked from its end, and read anew for
// each segment.
template <class TFunction>
void ForEachFromLast(const CLexicalStructure& structure,
                     const CLexicalStructure::CArcs& (CLexicalStructure::*getArcs)(int) const, int position,
                     TFunction function)
{
	for (int i = (structure.*getArcs)(position).size(); i-- > 0;) {
		const CLexicalStructure::CArcs& arcs = (structure.*getArcs)(position);
		if (i < arcs.size())
			function(arcs[i]);
	}
}

// The same for all segments of some kinds, position by position.
template <class TFunction>
void ForEachSegmentFromLast(const CLexicalStructure& structure, CLexicalSegmentKindSet kinds, TFunction function)
{
	structure.ForEachPositionOfKinds(kinds, [&](int position) {
		ForEachFromLast(structure, &CLexicalStructure::GetOutgoing, position, [&](CLexicalSegment* segment) {
			if (kinds.Contains(segment->Kind))
				function(segment);
		});
	});
}

// Deletes, with their dead ends, the segments that pass the test and begin or end at a position. Answers whether any
// did.
template <class TTest>
bool DeleteSegmentsAt(CLexicalStructure& structure,
                      const CLexicalStructure::CArcs& (CLexicalStructure::*getArcs)(int) const, int position,
                      TTest test)
{
	bool isDeleted = false;
	while (CLexicalSegment* const segment = ExpressionMerging::LastOf((structure.*getArcs)(position), test)) {
		structure.DeleteSegmentWithDeadEnds(segment);
		isDeleted = true;
	}
	return isDeleted;
}

// The function may move the position on, to the last one that it has dealt with.
template <class TFunction>
void ForEachPositionOfSign(const CLexicalStructure& structure, TFunction function)
{
	const int end = structure.GetEnd();
	for (int position = structure.GetBegin(); (position = structure.FindPositionOfSign(position, end)) < end;
	     ++position)
		function(position);
}

inline int PositionBehindSpaces(const CLexicalStructure& structure, int position)
{
	return structure.SkipForwardOverKinds(SpaceSegmentKinds, position);
}
inline int PositionBeforeSpaces(const CLexicalStructure& structure, int position)
{
	return structure.SkipBackwardOverKinds(SpaceSegmentKinds, position);
}

inline std::u16string_view ExpandedTextBetween(const CLexicalStructure& structure, int begin, int end)
{
	const int from = structure.GetExpandedBegin(begin);
	return structure.GetExpandedText().substr(from, std::max(structure.GetExpandedEnd(end) - from, 0));
}

inline bool IsWrittenInLetters(const CLexicalSegment& segment)
{
	return LettersSets::Letters.ContainsAll(segment.Text);
}

inline bool IsApostropheSegment(const CLexicalSegment& segment)
{
	return segment.Text.size() == 1 && LettersSets::Accents.Contains(segment.Text[0]);
}

// What is joined goes on into a compound where its last piece did, and comes out of one where its first piece did.
inline void TakeCompositeEdges(CLexicalSegment& joined, const CLexicalSegment& first, const CLexicalSegment& last)
{
	joined.LeftCompositePart = last.LeftCompositePart;
	joined.RightCompositePart = first.RightCompositePart;
}

inline void TakeCaseTypes(CLexicalSegment& joined, const CLexicalSegment& first)
{
	joined.CaseTypes = first.CaseTypes;
	joined.ClassifyingCaseTypes = first.ClassifyingCaseTypes;
}
