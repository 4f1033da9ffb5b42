/*
 * Finds the best division of the interval by dynamic programming over positions. A forward pass
 * discovers sentences, a backward pass computes the best quality from each position to the end,
 * and a second walk from the begin gathers what lies on a best path. The passes share the graph,
 * bestQualityToEnd and reachableSentences, so their order is fixed. Later steps only clear or set
 * flags on the gathered sentences, until RemoveUnreachableSegments deletes what is left without a
 * place.
 */
#include "lexical/sentences/SentenceDivision.h"

#include "lexical/sentences/SentenceSigns.h"

using TPassMode = CSentenceFindingLog::TPassMode;

CSentenceDivision::CSentenceDivision(const CSentenceFindingContext& context, const CTextInterval& interval,
                                     const CConstructionSet& constructions)
	: context(context),
	  log(context.Log),
	  interval(interval),
	  graph(interval.Begin),
	  matcher(context, interval, constructions, graph)
{
	graph.SetEnd(interval.End);
}

void CSentenceDivision::BuildSentenceGraph()
{
	const CQuality best = findDivision();
	if (!best.IsPossible())
		return;
	// Fills reachableSentences, on which the steps below work; RemoveUnreachableSegments empties
	// it again and so must come last.
	MarkSentencesOnBestPaths(best);
	keepPlainestDivisions();
	if (context.IsChainFilteringOn)
		FilterChains();
	makeHypotheses();
	RemoveUnreachableSegments(best);
	log.DumpGraph(u"Final results", graph, TPassMode::Final);
}

// Answers the quality of the best division.
CQuality CSentenceDivision::findDivision()
{
	// The second pass is tried if the first doesn't reach the end, and also if it does but the
	// backward pass finds no possible way. Emergency sentences come after both have failed.
	for (const bool isSecondPass : {false, true}) {
		if (isSecondPass)
			matcher.StartSecondPass();
		const bool isEndReached = runForwardPass();
		log.DumpGraph(u"After forward pass", graph, TPassMode::Forward);
		if (!isEndReached)
			continue;
		const CQuality best = RunBackwardPass();
		log.DumpGraph(u"After backward pass", graph, TPassMode::Backward);
		if (best.IsPossible())
			return best;
	}
	const CQuality best = RunEmergency();
	if (best.IsPossible())
		log.DumpGraph(u"After emergency", graph, TPassMode::Backward);
	return best;
}

// The longest sentence must lie within the horizon. A further one makes all searches new, so it moves in steps of two
// such sentences.
void CSentenceDivision::lookAheadFrom(int position)
{
	// If the longest sentence from position 0 reached to 100 and the one from there to 200, the
	// horizon would go to 200 and stay until a sentence could end behind it.
	int horizon = interval.FindFurthestSentenceEnd(position, context.MaxSentenceLength);
	if (horizon <= matcher.GetHorizon())
		return;
	if (horizon < interval.End)
		horizon = interval.FindFurthestSentenceEnd(horizon, context.MaxSentenceLength);
	matcher.ExtendHorizon(horizon);
}

bool CSentenceDivision::runForwardPass()
{
	CDynamicBitSet reachable;
	reachable.Add(0);
	// The set is a work list taken in ascending order. Whatever is found at a position lies ahead
	// of it, so one sweep meets every reachable offset.
	for (int offset = 0; offset != -1; offset = reachable.FindNext(offset + 1)) {
		const int position = interval.Begin + offset;
		if (position == interval.End)
			return true;
		// Where a separator begins no sentence is looked for; the search goes on behind the
		// separator.
		if (AddSeparatorEnds(position, interval.Begin, interval.End, reachable))
			continue;
		lookAheadFrom(position);
		matcher.FindMainSentencesAt(position, reachable);
	}
	return false;
}

CQuality CSentenceDivision::RunBackwardPass()
{
	// One more than the length, as the end of the interval is a position too.
	bestQualityToEnd.assign(interval.End - interval.Begin + 1, ImpossibleQuality);
	qualityToEnd(interval.End) = CQuality();
	// Arcs lead back to smaller positions, so the quality of a position is final by the time it is
	// taken up.
	for (int position = interval.End; position > interval.Begin; --position) {
		const CQuality quality = qualityToEnd(position);
		// Sentences that end where no way leads on are not checked at all.
		if (!quality.IsPossible())
			continue;
		const CXmlLogNodeScope node = log.OpenNode(u"position", position);
		for (const CLexicalSegment* segment : interval.Structure.GetIncoming(position)) {
			if (SpacingSegmentKinds.Contains(segment->Kind) && segment->Begin >= interval.Begin)
				qualityToEnd(segment->Begin) = std::max(qualityToEnd(segment->Begin), quality);
		}
		for (CBracketedSegment* segment : graph.GetIncoming(position)) {
			if (!segment->IsMainSentence || !segment->IsPossible() || !matcher.CheckSegment(*segment))
				continue;
			// Separators pass the quality on unchanged, sentences add their cost, and the better
			// way wins at their common begin.
			qualityToEnd(segment->Begin) = std::max(qualityToEnd(segment->Begin), quality + segment->GetCost());
			log.LogSegmentConstruction(*segment);
		}
	}
	return qualityToEnd(interval.Begin);
}

// In the order of their begins.
CArray<CBracketedSegment*> CSentenceDivision::findSentencesOnBestPaths(CQuality best)
{
	CArray<CBracketedSegment*> sentences;
	CArray<CQuality> bestFromBegin(interval.End - interval.Begin + 1, ImpossibleQuality);
	const auto fromBegin = [&](int position) -> CQuality& { return bestFromBegin[position - interval.Begin]; };
	fromBegin(interval.Begin) = CQuality();
	for (int position = interval.Begin; position < interval.End; ++position) {
		const CQuality quality = fromBegin(position);
		if (!quality.IsPossible())
			continue;
		for (const CLexicalSegment* segment : interval.Structure.GetOutgoing(position)) {
			if (SpacingSegmentKinds.Contains(segment->Kind) && segment->End <= interval.End)
				fromBegin(segment->End) = std::max(fromBegin(segment->End), quality);
		}
		for (CBracketedSegment* segment : graph.GetOutgoing(position)) {
			if (!segment->IsMainSentence || !segment->IsBackwardChecked || !segment->IsPossible() ||
			    !qualityToEnd(segment->End).IsPossible())
				continue;
			const CQuality reached = quality + segment->GetCost();
			// Were qualities plain numbers and the best -3, a sentence of cost -1 with -1 before
			// it and -1 behind would stay; with -2 behind it the sum is -4 and it goes. Equal sums
			// all stay.
			if (reached + qualityToEnd(segment->End) < best)
				continue;
			sentences.push_back(segment);
			fromBegin(segment->End) = std::max(fromBegin(segment->End), reached);
		}
	}
	// Both directions add up the same sentences, so a difference means that the graph or the
	// qualities changed in between.
	Verify(fromBegin(interval.End) == best, "the best division is as good from its begin as from its end");
	return sentences;
}

void CSentenceDivision::MarkSentencesOnBestPaths(CQuality best)
{
	reachableSentences = findSentencesOnBestPaths(best);
	for (CBracketedSegment* sentence : reachableSentences) {
		sentence->BestTreeQuality = best;
		sentence->IsReachableSentence = true;
	}
}

// What lies inside a sentence is as good as the sentence, less what a worse reading costs.
void CSentenceDivision::PropagateBestTreeQuality(const CBracketedSegment& segment, CQuality best)
{
	for (const CBracketedSegment::CChild& child : segment.Children) {
		// With 10 for the segment and 4 for its children, a child of 4 gets 10 and a child of 3
		// gets 9; a child of 6 is capped at 10.
		const CQuality quality =
			std::min(segment.BestTreeQuality, segment.BestTreeQuality + child.Quality() - segment.ChildrenQuality);
		// Children can be shared, so one that already has this quality or a better one is not
		// walked again.
		if (quality < best || child.Segment->BestTreeQuality >= quality)
			continue;
		child.Segment->BestTreeQuality = quality;
		PropagateBestTreeQuality(*child.Segment, best);
	}
}

void CSentenceDivision::RemoveUnreachableSegments(CQuality best)
{
	// This loop must be finished before qualities are handed down: a sentence that lost its place
	// may still be a child of one that stays, and then gets its quality back below.
	for (CBracketedSegment* sentence : reachableSentences) {
		if (sentence->IsReachableSentence)
			continue;
		sentence->BestTreeQuality = ImpossibleQuality;
		sentence->IsMainSentence = false;
	}
	for (const CBracketedSegment* sentence : reachableSentences) {
		if (sentence->IsReachableSentence)
			PropagateBestTreeQuality(*sentence, best);
	}
	// Some of these pointers are about to dangle.
	reachableSentences.clear();

	const CXmlLogNodeScope node = log.OpenNode(u"RemoveUnreachableSegments", u"RemovedSegments");
	const auto isRemoved = [best](const CBracketedSegment& segment) {
		return !segment.IsPossible() || segment.BestTreeQuality < best;
	};
	const auto forEachSegment = [this](auto visit) {
		for (int position = interval.Begin; position < interval.End; ++position) {
			// Going backward by index allows the visitor to detach the arc it is looking at.
			for (int i = graph.GetOutgoing(position).size(); i-- > 0;)
				visit(*graph.GetOutgoing(position)[i]);
		}
	};
	forEachSegment([&](CBracketedSegment& segment) {
		// A segment that survives just as a part of another is no longer a main sentence.
		segment.IsMainSentence &= segment.IsReachableSentence;
		// Nobody may know what goes.
		std::erase_if(segment.Children,
		              [&](const CBracketedSegment::CChild& child) { return isRemoved(*child.Segment); });
	});
	// Deleting needs a sweep of its own, since the one before still reads the quality of children
	// that go here.
	forEachSegment([&](CBracketedSegment& segment) {
		if (!isRemoved(segment))
			return;
		log.LogSegmentMessage(segment, !segment.IsPossible()                   ? u"Deleted"
		                               : !segment.BestTreeQuality.IsPossible() ? u"Unreachable"
		                                                                       : u"CutoffByQuality");
		// Detached first, so that the graph keeps no pointer to the deleted segment.
		graph.DetachArc(&segment);
		delete &segment;
	});
}
