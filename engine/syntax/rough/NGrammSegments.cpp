/*
 * Numbers the segments of a rough graph's text by marking nodes and then sweeping over them once.
 * Live constituents with a core mark where words and sentences begin and end. Within each gap,
 * separators are followed forwards from what was reached and backwards from what lies ahead, and
 * only punctuators on such a way open a segment. The numbering reads all marks, so it has to run
 * last.
 */
#include "syntax/rough/NGrammSegments.h"

#include "syntax/rough/GenericConstituentsGraph.h"

bool CNGrammSegments::IsRated(const CGenericConstituent& constituent)
{
	return constituent.HasCore() && constituent.IsAlive();
}

CNGrammSegments::CNGrammSegments(const CGenericConstituentsGraph& graph)
	: words(graph.GenericLexicalStructure),
	  coords(*graph.LogCoords),
	  first(coords.GetFirstNode()),
	  last(coords.GetLastNode()),
	  marks(last - first + 1)
{
	// Chosen so that the comparison below fails when no unbracketed constituent is found; then no
	// separators are followed.
	int firstWordBegin = coords.GetEnd(0);
	int lastWordEnd = first;
	for (const CGenericConstituent* constituent : graph.Constituents) {
		if (!IsRated(*constituent))
			continue;
		// All arcs of a model cover the same text.
		const CGenericLexicalArc& arc = constituent->GetFirstArc();
		Verify(first <= arc.Begin && arc.End <= last, "a core lies outside of its graph");
		marksOf(arc.End).IsCoreEnd = true;
		if (constituent->IsSentence)
			markSentence(arc.Begin, arc.End);
		if (!constituent->IsBracketed()) {
			marksOf(arc.Begin).LeadsOn = marksOf(arc.End).IsReached = true;
			firstWordBegin = std::min(firstWordBegin, arc.Begin);
			lastWordEnd = std::max(lastWordEnd, arc.End);
		}
	}
	if (firstWordBegin < lastWordEnd) {
		markEdgesOfText(firstWordBegin, lastWordEnd);
		for (int position = 0; position <= coords.FindPosition(lastWordEnd); ++position)
			followSeparators(position);
	}
	numberSegments();
}

void CNGrammSegments::markSentence(int begin, int end)
{
	marksOf(end).IsSentenceEnd = true;
	// Both ends are left out. With sentences 0-9 and 0-20, node 9 is an end and also inside, hence
	// an optional sentence end.
	for (int node = begin + 1; node < end; ++node)
		marksOf(node).IsInsideSentence = true;
}

void CNGrammSegments::markEdgesOfText(int firstWordBegin, int lastWordEnd)
{
	for (int node = first; node <= firstWordBegin; ++node)
		marksOf(node).IsReached = true;
	// Separators behind the last word lead to no other word, so the rest of that gap is marked
	// here and its punctuators still count.
	const int end = coords.GetEnd(coords.FindPosition(lastWordEnd));
	for (int node = lastWordEnd; node <= end; ++node)
		marksOf(node).LeadsOn = true;
}

// Finds the ways through one gap from a word to the next one.
void CNGrammSegments::followSeparators(int position)
{
	const int begin = coords.GetBegin(position);
	const int end = coords.GetEnd(position);
	// Arcs run to higher nodes, so one ascending sweep is enough; the descending one below needs
	// its finished IsReached marks.
	for (int node = begin; node < end; ++node) {
		for (const CGenericLexicalArc* arc : words.GetOutgoing(node)) {
			if (marksOf(node).IsReached && PunctuatorSegmentTypes.Contains(arc->Type) && arc->End <= end)
				marksOf(arc->End).IsReached = true;
		}
	}
	for (int node = end; node > begin; --node) {
		for (const CGenericLexicalArc* arc : words.GetIncoming(node)) {
			if (marksOf(node).LeadsOn && PunctuatorSegmentTypes.Contains(arc->Type) && arc->Begin >= begin)
				marksOf(arc->Begin).LeadsOn |= marksOf(arc->Begin).IsReached;
		}
	}
}

bool CNGrammSegments::isBehindPunctuator(int node) const
{
	return LeadsOn(node) && std::ranges::any_of(words.GetIncoming(node), [&](const CGenericLexicalArc* arc) {
			   return arc->Type == SembraEngine::LWT_Punctuator &&
		              coords.FindPosition(arc->Begin) == coords.FindPosition(node) && LeadsOn(arc->Begin);
		   });
}

// With a word ending at 4 and a word and sentence ending at 9, node 4 gets 1 and 1, node 9 gets 2
// before and 3 after, and count is 4.
void CNGrammSegments::numberSegments()
{
	int segment = 0;
	for (int node = first; node <= last; ++node) {
		CPositionMarks& own = marksOf(node);
		if (own.IsCoreEnd || isBehindPunctuator(node))
			++segment;
		own.Before = segment;
		if (own.IsSentenceEnd)
			++segment;
		own.After = segment;
	}
	count = segment + 1;
}
