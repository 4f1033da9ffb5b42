/*
 * Covers an interval that proper sentences cannot divide by adding emergency sentences to the same
 * graph. RunEmergency collects the positions that proper sentences reach, chains emergency
 * sentences from there towards the end, looks for proper ones at the new positions and lets the
 * backward pass choose the best division. The sets of positions grow while they are walked, which
 * works because sentences lead forward. The matcher must be switched to emergency work first and
 * back to its first pass before inner constructions are attached.
 */
#include "lexical/sentences/SentenceDivision.h"
#include "lexical/sentences/SentenceSigns.h"

// For so many words any construction is as good as another.
static constexpr int WordsOfHugeSentence = 100;
// Limits both the stops looked at for one construction and the ends at punctuators kept for one
// start.
static constexpr std::size_t MaxEndsAtPunctuators = 3;

// Emergency sentences lead from where the proper ones stop to the end. Behind each of them proper ones are looked for
// again; they cost less, so the best division has as few emergency sentences as it can.
CQuality CSentenceDivision::RunEmergency()
{
	const CXmlLogNodeScope node = log.OpenNode(u"Emergency");
	matcher.StartEmergency();
	const CDynamicBitSet properEnds = findEndsOfProperSentences();
	CDynamicBitSet reachable = properEnds;
	chainEmergencySentences(reachable);
	if (!reachable.Contains(interval.End - interval.Begin))
		return ImpossibleQuality;

	// What proper sentences reach is taken out again, so that the starts left are places that
	// emergency sentences have opened.
	for (int offset = 0; offset != -1; offset = properEnds.FindNext(offset + 1))
		reachable.Remove(offset);
	findProperSentencesFrom(reachable);
	const CQuality best = RunBackwardPass();
	if (best.IsPossible())
		MarkEmergencyPaths(best);
	return best;
}

static bool isProperSentence(const CBracketedSegment* segment)
{
	// Emergency sentences are marked as main ones too, so both flags must be asked.
	return segment->IsMainSentence && !segment->IsEmergency;
}

// Offsets from the begin, like all sets of positions here.
CDynamicBitSet CSentenceDivision::findEndsOfProperSentences()
{
	CDynamicBitSet ends;
	AddReachableForward(interval.Begin, interval.Begin, interval.End, ends);
	// The set serves as its own work list: ends added here lie further on and are visited by the
	// same loop.
	for (int offset = 0; offset != -1; offset = ends.FindNext(offset + 1)) {
		for (CBracketedSegment* segment : graph.GetOutgoing(interval.Begin + offset)) {
			if (isProperSentence(segment) && matcher.CheckSegment(*segment))
				AddReachableForward(segment->End, interval.Begin, interval.End, ends);
		}
	}
	return ends;
}

void CSentenceDivision::chainEmergencySentences(CDynamicBitSet& reachable)
{
	using enum CEmergencyBounds::TStops;
	CEmergencyBounds bounds(context, interval);
	for (int offset = bounds.ChooseEmergencyStart(reachable) - interval.Begin;
	     offset != -1 && interval.Begin + offset < interval.End; offset = reachable.FindNext(offset + 1)) {
		const int start = interval.Begin + offset;
		// If separators lead on from the start, no sentence is looked for at it. Relaxed stops are
		// tried only when strict ones give no end; each attempt gets a fresh search, so nothing of
		// the first one is carried over.
		if (!AddSeparatorEnds(start, interval.Begin, interval.End, reachable) &&
		    !FindEmergencySentences({bounds, start, Strict, interval.End}, reachable))
			FindEmergencySentences({bounds, start, Relaxed, interval.End}, reachable);
	}
}

void CSentenceDivision::findProperSentencesFrom(CDynamicBitSet& starts)
{
	matcher.ExtendHorizon(interval.End);
	for (int offset = starts.FindNext(0); offset != -1 && interval.Begin + offset < interval.End;
	     offset = starts.FindNext(offset + 1)) {
		const int start = interval.Begin + offset;
		// A start that already has a proper sentence is not searched again. The ends that the
		// matcher adds to the set become starts in their turn.
		if (!AddSeparatorEnds(start, interval.Begin, interval.End, starts) &&
		    std::ranges::none_of(graph.GetOutgoing(start), isProperSentence))
			matcher.FindMainSentencesAt(start, starts);
	}
}

// --- The sentences that begin at one position

bool CSentenceDivision::isOpenBracket(std::int32_t bracket) const
{
	// These values name no particular punctuator to look for in the text.
	const CMainHeader& header = context.Dictionary->Header();
	return bracket == UndefinedPunctuator || bracket == header.EmptyPunctuator ||
	       bracket == header.SentenceEndPunctuator;
}

bool CSentenceDivision::canBeEmergencySentence(const CBracketedConstruction& construction, int start) const
{
	// The left side must be open because an emergency sentence has its inner begin at its start,
	// with no room for a bracket.
	return construction.IsMainSentence() && construction.GetNormalLexemesTransitions().NextStates != 0 &&
	       (!construction.IsStartParagraph() || start == interval.Begin) &&
	       isOpenBracket(construction.GetLeftBracket());
}

bool CSentenceDivision::FindEmergencySentences(CEmergencySearch search, CDynamicBitSet& ends)
{
	const CBracketedConstruction* open = nullptr;
	matcher.GetConstructions().ForEach([&](int number) {
		const CBracketedConstruction& construction = matcher.GetConstruction(number);
		if (!canBeEmergencySentence(construction, search.Start))
			return;
		if (!isOpenBracket(construction.GetRightBracket()))
			findEndsAtPunctuators(search, construction);
		else if (open == nullptr)
			open = &construction;
	});
	// The ends are sorted by position, so the nearest ones stay. The open end comes after this cut
	// and may be one more.
	if (search.Ends.size() > MaxEndsAtPunctuators)
		search.Ends.resize(MaxEndsAtPunctuators);
	// A certain stop before the interval's end has lowered the limit, and then no sentence may run
	// on past it.
	if (open != nullptr && search.Limit == interval.End)
		addOpenEnd(search, *open);

	for (auto end = search.Ends.rbegin(); end != search.Ends.rend(); ++end) {
		addEmergencySentence(search.Start, *end);
		ends.Add(end->End - interval.Begin);
	}
	return !search.Ends.empty();
}

void CSentenceDivision::findEndsAtPunctuators(CEmergencySearch& search,
                                              const CBracketedConstruction& construction) const
{
	const int maxWords = std::min(construction.GetMaxWordCount(), context.MaxSentenceLength);
	// A construction that ends a paragraph must reach the interval's end, unless 100 words or more
	// are left. With 40 words left an earlier stop is passed over; with 120 it is accepted.
	const bool mustReachEnd =
		construction.IsEndParagraph() && interval.CountWords(search.Start, interval.End) < WordsOfHugeSentence;
	int from = search.Start;
	for (std::size_t i = 0; i < MaxEndsAtPunctuators; ++i) {
		const CLexicalSegment* const stop = search.Bounds.FindRightPunctuator(
			construction.GetRightBracket(), search.Start, from, search.Limit, search.Stops);
		if (stop == nullptr)
			return;
		from = stop->End;
		if (mustReachEnd && stop->End < interval.End)
			continue;
		// Later stops only make the sentence longer, so there is no point in going on.
		if (interval.CountWords(search.Start, stop->End) > maxWords)
			return;
		offerEnd(search, {&construction, stop->Begin, stop->End});
		if (search.Bounds.IsCertainStop(*stop)) {
			// The lower limit also holds for the constructions tried after this one, and further
			// ends that earlier ones offered are withdrawn. The end at the stop itself stays.
			search.Limit = stop->End;
			std::erase_if(search.Ends, [stop](const CEmergencyEnd& end) { return end.End > stop->End; });
			return;
		}
		if (stop->Text == u";")
			return;
	}
}

// One sentence ends at each place. An ordinary one is preferred to one that ends a paragraph.
void CSentenceDivision::offerEnd(CEmergencySearch& search, const CEmergencyEnd& end) const
{
	const auto place = std::ranges::lower_bound(search.Ends, end.End, {}, &CEmergencyEnd::End);
	if (place == search.Ends.end() || place->End != end.End) {
		search.Ends.insert(place, end);
		return;
	}
	// In so long a sentence the construction that was offered first keeps the place.
	if (interval.CountWords(search.Start, end.End) >= WordsOfHugeSentence)
		return;
	// Pairs compare by their first part, so any construction that does not end a paragraph beats
	// one that does, whatever their qualities.
	const auto rank = [](const CEmergencyEnd& one) {
		return std::pair(!one.Construction->IsEndParagraph(), one.Construction->GetQuality());
	};
	// At a doubtful end the newcomer replaces the old construction without a look at the ranks.
	const bool isDoubtful =
		interval.Structure.GetIncoming(end.End).size() > 1 && interval.IsInsideShortBrackets(search.Start, end.End);
	if (isDoubtful || rank(end) > rank(*place))
		*place = end;
}

// Not before the first punctuator that can end the sentence.
void CSentenceDivision::addOpenEnd(CEmergencySearch& search, const CBracketedConstruction& construction)
{
	const int end = search.Bounds.FindEmergencyEnd(search.Start);
	const auto place = std::ranges::lower_bound(search.Ends, end, {}, &CEmergencyEnd::End);
	// With ends at 20 and 35, an open end at 28 goes between them and one at 50 behind them, but
	// 12 and 35 are dropped. With no ends at all it is always added.
	if (place == search.Ends.end() || (place != search.Ends.begin() && place->End != end))
		search.Ends.insert(place, {&construction, end, end});
}

void CSentenceDivision::addEmergencySentence(int start, const CEmergencyEnd& end)
{
	// The walks over growing sets rely on this: a sentence of no length would lead nowhere.
	Verify(start < end.End && end.End <= interval.End, "an emergency sentence ends inside its interval");
	auto sentence = std::make_unique<CBracketedSegment>();
	sentence->Begin = sentence->InternalBegin = start;
	sentence->InternalEnd = end.InternalEnd;
	sentence->End = end.End;
	sentence->Construction = end.Construction;
	sentence->Capitalization = ComputeCapitalizationSet(interval.Structure, start, end.InternalEnd);
	sentence->IsMainSentence = sentence->IsEmergency = true;
	graph.AddArc(sentence.get());
	// Released only once the arc is in the graph, so that until then the segment is freed if
	// anything throws.
	const CBracketedSegment& added = *sentence.release();
	matcher.CountSegment(added);
	log.DumpSegment(added, CSentenceFindingLog::TPassMode::Forward, u"EmergencySentence");
}

// --- What lies inside them

void CSentenceDivision::MarkEmergencyPaths(CQuality best)
{
	matcher.ReturnToFirstPass();
	// Several divisions may share the best quality; the emergency sentences of all that are
	// returned here get their inner constructions.
	for (CBracketedSegment* sentence : findSentencesOnBestPaths(best)) {
		if (sentence->IsEmergency)
			matcher.AttachInnerConstructions(*sentence);
	}
}
