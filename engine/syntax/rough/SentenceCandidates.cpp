/*
 * Picks the sentence arcs and inner bracket arcs that rough analysis considers in a graph's
 * stretch, and cuts sentences that overrun it. Sentences are collected and thinned out first,
 * because an inner bracket is accepted only if one of the remaining sentences encloses it.
 * ClipSentences then works on the chosen sentences and records in the graph how far they reach
 * outside.
 */
#include "syntax/rough/SentenceCandidates.h"

#include "syntax/rough/GenericConstituentsGraph.h"

using CCandidateArcs = CSentenceCandidates::CArcs;

static int positionOfStretchEdge(const CLogCoordSystem& coords, int node)
{
	const int position = coords.FindPosition(node);
	Verify(position >= 0, "a stretch of text begins or ends inside of a word");
	return position;
}

static CCandidateArcs CollectSentenceCandidates(const CGenericConstituentsGraph& graph,
                                                std::optional<int> startPosition)
{
	const int start = startPosition.value_or(graph.BeginPosition);
	Verify(start <= graph.BeginPosition, "a sentence begins behind its piece");
	const CLogCoordSystem& coords = *graph.LogCoords;
	const int first = positionOfStretchEdge(coords, graph.BeginPosition);
	const int last = positionOfStretchEdge(coords, graph.EndPosition);
	// Both edges in one gap means that the stretch has no word.
	if (first >= last)
		return {};

	// A sentence must have a word of the stretch.
	const int firstWordEnd = coords.GetBegin(first + 1);
	const int lastWordEnd = coords.GetBegin(last);
	CCandidateArcs sentences;
	for (int node = start; node < lastWordEnd; ++node) {
		for (const CGenericLexicalArc* const arc : graph.GenericLexicalStructure.GetOutgoing(node)) {
			if (arc->IsMainSentence && arc->End >= firstWordEnd && (startPosition || arc->End <= graph.EndPosition))
				sentences.push_back(arc);
		}
	}
	return sentences;
}

namespace {

// What becomes of the arcs that are as likely as the last one for which there is room.
enum class TTiedCandidates { Cut, DropUnlessBest };

} // namespace

static void keepMostLikelyCandidates(CCandidateArcs& arcs, TTiedCandidates ties)
{
	if (arcs.size() <= CSentenceCandidates::MaxCount)
		return;
	std::ranges::stable_sort(arcs, std::greater(), [](const CGenericLexicalArc* arc) {
		// Sorted downwards, so the negated begin puts the earlier of two equally likely and
		// equally long arcs first.
		return std::tuple(arc->NGrammQuality, arc->End - arc->Begin, -arc->Begin);
	});
	arcs.resize(CSentenceCandidates::MaxCount);
	// With 60 likely arcs and 60 equally less likely ones, the cut leaves 40 of the latter.
	// DropUnlessBest removes these too and keeps 60, Cut keeps 100. If all that remain are equally
	// likely, none is dropped.
	const CQuality worst = arcs.back()->NGrammQuality;
	if (ties == TTiedCandidates::DropUnlessBest && worst != arcs.front()->NGrammQuality)
		std::erase_if(arcs, [&](const CGenericLexicalArc* arc) { return arc->NGrammQuality == worst; });
	// Those with one begin stay as they are: the more likely first, then the longer.
	std::ranges::stable_sort(arcs, {}, &CGenericLexicalArc::Begin);
}

CSentenceCandidates::CSentenceCandidates(const CGenericConstituentsGraph& graph, std::optional<int> startPosition)
	: Sentences(CollectSentenceCandidates(graph, startPosition))
{
	keepMostLikelyCandidates(Sentences, TTiedCandidates::DropUnlessBest);
	for (int node = graph.BeginPosition; node < graph.EndPosition; ++node) {
		for (const CGenericLexicalArc* const arc : graph.GenericLexicalStructure.GetOutgoing(node)) {
			if (arc->Type == SembraEngine::LWT_BracketedOrUnknown && !arc->IsMainSentence &&
			    arc->End <= graph.EndPosition && Enclose(*arc))
				InnerBrackets.push_back(arc);
		}
	}
	keepMostLikelyCandidates(InnerBrackets, TTiedCandidates::Cut);
}

bool CSentenceCandidates::Enclose(const CGenericLexicalArc& arc) const
{
	// Compared with the inner edges, so an arc that covers a sentence's own bracket signs is not
	// enclosed. Without sentences nothing is.
	return std::ranges::any_of(Sentences, [&](const CGenericLexicalArc* sentence) {
		return arc.Begin >= sentence->InternalBegin && arc.End <= sentence->InternalEnd;
	});
}

// Cuts at the outer edges of the gaps, so the punctuators at both ends of the stretch stay in the
// copy. The inner edges are pulled in to stay within it. The graph is changed even if the caller
// then merges the copy away.
static std::unique_ptr<CGenericLexicalArc> ClipSegment(CGenericConstituentsGraph& graph,
                                                       const CGenericLexicalArc& sentence)
{
	const CLogCoordSystem& coords = *graph.LogCoords;
	auto clipped = std::make_unique<CGenericLexicalArc>(sentence);
	clipped->IsRare = true;
	if (sentence.Begin < graph.BeginPosition) {
		clipped->Begin = coords.GetBegin(positionOfStretchEdge(coords, graph.BeginPosition));
		clipped->InternalBegin = std::max(sentence.InternalBegin, clipped->Begin);
		graph.OuterBegin = std::min(graph.OuterBegin, sentence.Begin);
	}
	if (sentence.End > graph.EndPosition) {
		clipped->End = coords.GetEnd(positionOfStretchEdge(coords, graph.EndPosition));
		clipped->InternalEnd = std::min(sentence.InternalEnd, clipped->End);
		graph.IsCutAtEnd = true;
	}
	return clipped;
}

CCandidateArcs CSentenceCandidates::ClipSentences(CGenericConstituentsGraph& graph) const
{
	CArray<CGenericLexicalArc*> copies; // the heap of the sentence keeps them: models will point to them
	for (const CGenericLexicalArc* const sentence : Sentences) {
		if (sentence->Begin >= graph.BeginPosition && sentence->End <= graph.EndPosition)
			continue;
		std::unique_ptr<CGenericLexicalArc> clipped = ClipSegment(graph, *sentence);
		// With a stretch of 10-20, sentences 5-20 and 7-20 may shrink to the same span. A copy
		// that an earlier one takes in is freed here; the others are released.
		if (std::ranges::none_of(copies, [&](CGenericLexicalArc* earlier) { return earlier->Merge(*clipped); }))
			copies.push_back(clipped.release());
	}
	return {copies.begin(), copies.end()};
}
