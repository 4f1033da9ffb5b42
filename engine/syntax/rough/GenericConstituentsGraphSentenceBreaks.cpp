// Where a text that is too long for one tree had best be cut.

#include "syntax/rough/GenericConstituentsGraph.h"

#include "context/EngineContext.h"
#include "lexical/sentences/EmergencySentenceEndFinder.h"
#include "lexical/sentences/EmergencySentenceEndFinderCnn.h"
#include "syntax/models/QualityCalculator.h"

// Rates each gap between words as a place to cut the text. FindEmergencySentenceEnds lets an
// engine option choose between a network and n-grams; both give one quality per node, and the best
// node within a gap becomes the quality of its position. For the n-grams, the lexical arcs are fed
// to the finder in ascending order of nodes, so that a node's arcs are added only after those that
// could lead to it. The result replaces SentenceBreakQualities.
static void BuildElementGraph(CEmergencySentenceEndFinder& finder, const CGenericConstituentsGraph& graph)
{
	for (int node = graph.BeginPosition; node < graph.EndPosition; ++node) {
		if (!finder.IsReached(node))
			continue;
		for (const CGenericLexicalArc* arc : graph.GenericLexicalStructure.GetOutgoing(node)) {
			if (NormalSegmentTypes.Contains(arc->Type))
				finder.AddWord(*arc);
			else if (arc->Type == SembraEngine::LWT_Punctuator)
				finder.AddPunctuator(*arc);
			else if (SpacingSegmentTypes.Contains(arc->Type))
				finder.AddSpacing(*arc);
			else
				Verify(arc->Type == SembraEngine::LWT_BracketedOrUnknown, "an arc of this type has no text to be cut");
		}
	}
}

static CArray<CQuality> rateBreaksByNGramms(const CGenericConstituentsGraph& graph)
{
	CEmergencySentenceEndFinder finder(
		GetCurrentEngineContext().GetGrammarValueConvertor(graph.GenericLexicalStructure.Language),
		graph.QualityCalculator.LexicalBase(), graph.BeginPosition, graph.EndPosition);
	BuildElementGraph(finder, graph);
	return finder.EvaluatePositions();
}

static CArray<CQuality> rateBreaksByNetwork(const CGenericConstituentsGraph& graph)
{
	Verify(graph.LexicalStructure != nullptr, "the network for sentence breaks reads a lexical structure");
	CArray<CQuality> qualities;
	GetCurrentEngineContext().GetSentenceBreakNetwork().FillBreakQualities(*graph.LexicalStructure, graph.BeginPosition,
	                                                                       graph.EndPosition, qualities);
	return qualities;
}

void CGenericConstituentsGraph::FindEmergencySentenceEnds()
{
	const bool useNetwork =
		GetCurrentEngineContext().Options.GetNumber(u"RoughAnalysis", u"UseLongSentenceBreakCNN", false);
	const CArray<CQuality> byNode = useNetwork ? rateBreaksByNetwork(*this) : rateBreaksByNGramms(*this);

	// The first and the last position keep the default quality, as there is nothing to cut off at
	// the edges.
	CArray<CQuality> qualities(GetPositionCount());
	for (int position = 1; position < GetPositionCount() - 1; ++position) {
		const CLogCoordPosition& gap = LogCoords->GetPosition(position);
		// The qualities are counted from BeginPosition and both ends of the gap belong to it,
		// hence the + 1. With BeginPosition 10, a gap from 17 to 19 reads the entries 7, 8 and 9.
		CQuality best = std::ranges::max(std::span(byNode).subspan(gap.Begin - BeginPosition, gap.End - gap.Begin + 1));
		// N-grams see nothing between words that touch each other.
		if (!useNetwork && gap.Begin == gap.End)
			best += QualityCalculator.CalculateAttachmentMaskQuality(gap.Punctuators, gap.IgnorablePunctuators);
		// Checked after the mask quality is added, so an impossible result of either source stops
		// here.
		Verify(best.IsPossible(), "no path of words leads through a gap");
		qualities[position] = best;
	}
	SentenceBreakQualities = std::move(qualities);
}
