/*
 * Finds places to start or end a sentence where an interval has to be cut. ChooseEmergencyStart
 * goes backwards to the latest plausible start, FindRightPunctuator goes forwards to a given mark,
 * and FindEmergencyEnd tries line breaks, then wide spaces, then rated breaks or clause marks.
 * CanReach keeps cuts from falling inside a word, and markupAllows keeps them from breaking up the
 * markup. CanReach and FindRightPunctuator remember what they found between calls, so they rely on
 * the segments staying as they are.
 */
#include "lexical/sentences/EmergencyBounds.h"

#include "context/EngineContext.h"
#include "dictionary/forms/Punctuator.h"
#include "foundation/Constants.h"
#include "lexical/sentences/EmergencySentenceEndFinder.h"
#include "lexical/sentences/EmergencySentenceEndFinderCnn.h"
#include "lexical/sentences/SentenceSigns.h"

// Fewer words are not cut.
static constexpr int WordsWorthCutting = 75;

static bool isOneOf(const CUnicodeSet& marks, const CLexicalSegment& segment)
{
	// A text of several characters, such as three dots, doesn't match even if each of them is a
	// mark.
	return segment.Text.size() == 1 && marks.Contains(segment.Text[0]);
}

static CEmergencySentenceEndFinder makeEndFinder(const CSentenceFindingContext& context, int begin, int end)
{
	return {*context.Convertor, *context.QualityParameters, begin, end, CEmergencySentenceEndFinder::TReadings::Unrated,
	        context.Log.Get()};
}

bool CEmergencyBounds::CanReach(int from, int to)
{
	// The set belongs to one start and is thrown away for another, so questions about the same
	// start are best asked together.
	if (reachStart != from) {
		reached = CDynamicBitSet();
		reached.Add(0);
		reachStart = reachFrontier = from;
	}
	Verify(to <= interval.Structure.GetEnd(), "a position lies behind the text");
	// Reached positions before the frontier have been followed. With segments from 10 to 13 and
	// from 13 to 17, asking whether 10 reaches 15 moves the frontier to 13 and then 17; offset 5
	// is not in the set, so the answer is no.
	while (reachFrontier < to) {
		for (const CLexicalSegment* segment : interval.Structure.GetOutgoing(reachFrontier)) {
			if (!segment->IsOverlay())
				reached.Add(segment->End - from);
		}
		const int next = reached.FindNext(reachFrontier - from + 1);
		// With nothing left to follow, the frontier jumps to the end of the text, and later calls
		// answer from the set at once.
		reachFrontier = next != -1 ? from + next : interval.Structure.GetEnd();
	}
	return reached.Contains(to - from);
}

bool CEmergencyBounds::markupAllows(int start, int internalEnd, int end) const
{
	return interval.Markup.IsRangeConsistent(start, start, internalEnd, end, CTextMarkup::TBrackets::Strict);
}

// --- The start

CArray<CQuality> CEmergencyBounds::rateBreaks() const
{
	// Either way, the quality of a position is found at its distance from interval.Begin.
	if (!context.UsesBreakNetwork)
		return makeEndFinder(context, interval.Begin, interval.End).FillBreakQualities(interval.Structure);
	CArray<CQuality> qualities;
	GetCurrentEngineContext().GetSentenceBreakNetwork().FillBreakQualities(interval.Structure, interval.Begin,
	                                                                       interval.End, qualities);
	return qualities;
}

int CEmergencyBounds::ChooseEmergencyStart(const CDynamicBitSet& reachable) const
{
	constexpr CQuality doubtfulBreak(512);
	CArray<CQuality> breakQualities;
	// Going down from the end makes the latest fitting start win. The set counts from
	// interval.Begin.
	for (int start = interval.End; start > interval.Begin; --start) {
		if (!reachable.Contains(start - interval.Begin))
			continue;
		const int previousEnd = interval.Structure.SkipBackwardOverKinds(SpaceSegmentKinds, start);
		// Nothing but spaces lies before this start, so no text is cut off.
		if (previousEnd <= interval.Begin)
			return start;
		if (std::ranges::none_of(interval.Structure.GetIncoming(previousEnd), &CLexicalSegment::IsWordLike) &&
		    interval.CountCrossingSegments(previousEnd) == 0)
			return start;
		if (!canRateBreaks())
			continue;
		// Rating is put off until the simpler tests have failed for some start, and then serves
		// the whole interval.
		if (breakQualities.empty())
			breakQualities = rateBreaks();
		if (breakQualities[previousEnd - interval.Begin] > doubtfulBreak)
			return start;
	}
	return interval.Begin;
}

// --- Punctuators

bool CEmergencyBounds::canEndClause(const CLexicalSegment& segment) const
{
	// At the end of the interval, what follows is not asked for a continuation.
	return isOneOf(ClauseEndMarks, segment) &&
	       (segment.End >= interval.End || !IsContinuation(interval.Structure, segment.End));
}

// The answer must not depend on the sentence being read, because FindRightPunctuator remembers
// positions without stops for later sentences. Tests that need the sentence's start belong there
// instead.
bool CEmergencyBounds::isStop(const CLexicalSegment& segment, std::int32_t punctuator, TStops stops) const
{
	if ((segment.Punctuators & GetPunctuatorSet(punctuator)) == 0 || segment.End > interval.End ||
	    !canEndClause(segment))
		return false;
	if (stops == TStops::Strict &&
	    interval.CountCrossingSegments(segment.Begin) + interval.CountCrossingSegments(segment.End) > 0)
		return false;
	// At the very end of the interval, even the dot of a forbidden abbreviation is accepted.
	return segment.End == interval.End ||
	       !interval.EndsWithForbiddenAbbreviation(segment.End, context.SegmentationRules);
}

const CLexicalSegment* CEmergencyBounds::FindRightPunctuator(std::int32_t punctuator, int sentenceStart, int from,
                                                             int limit, TStops stops)
{
	Verify(punctuator != UndefinedPunctuator, "no punctuator is looked for");
	// Positions from Begin up to, but not including, End are known to have no such stop. With 10
	// to 30 remembered and a search from 20, looking starts at 30; a search from outside the range
	// begins a new one.
	CTextRange& searched = withoutStops[static_cast<int>(stops)][punctuator];
	if (from < searched.Begin || from > searched.End)
		searched = {from, from};
	for (int position = searched.End; position < limit; ++position) {
		bool hasStop = false;
		for (const CLexicalSegment* segment : interval.Structure.GetOutgoing(position)) {
			if (!isStop(*segment, punctuator, stops))
				continue;
			if (CanReach(from, position) && markupAllows(sentenceStart, position, segment->End))
				return segment;
			hasStop = true; // for another sentence, perhaps
		}
		// The range may have no holes, so it stops growing at the first stop, even one refused for
		// this sentence, while the search itself goes on.
		if (!hasStop && searched.End == position)
			++searched.End;
	}
	return nullptr;
}

bool CEmergencyBounds::IsCertainStop(const CLexicalSegment& stop) const
{
	const CLexicalStructure& structure = interval.Structure;
	// The stop must be the sole reading of its place. Since all_of holds for an empty list, a stop
	// with nothing behind it is not certain.
	return structure.GetIncoming(stop.End).size() <= 1 && structure.GetOutgoing(stop.Begin).size() <= 1 &&
	       interval.CountCrossingSegments(stop.Begin) == 0 && interval.CountCrossingSegments(stop.End) == 0 &&
	       isOneOf(SentenceEndMarks, stop) &&
	       !std::ranges::all_of(structure.GetOutgoing(stop.End), &CLexicalSegment::IsOverlay);
}

// --- Ends without a punctuator

int CEmergencyBounds::FindEmergencyEnd(int start)
{
	// The order matters: the end of the interval counts as a gap, so a short rest can be returned
	// here whole, and wide spaces are then not looked for.
	if (const std::optional<int> end = findLineEnd(start))
		return *end;
	if (const std::optional<int> end = findWideSpace(start))
		return *end;
	return canRateBreaks() ? findEndByWords(start) : findEndByPunctuation(start);
}

// The first gap that leaves a sentence of some words, but not of too many. The end of the interval is one, too.
template <class TIsGap>
std::optional<int> CEmergencyBounds::findNearGap(int start, TIsGap isGap)
{
	for (int position = start + 1; position <= interval.End; ++position) {
		const int words = interval.CountWords(start, position);
		// With 40 words left and no line break, the search for line ends gets as far as the end of
		// the interval and returns it. With 80 left it gives up at the 75th word.
		if (words >= WordsWorthCutting)
			break;
		if ((position < interval.End && std::ranges::none_of(interval.Structure.GetOutgoing(position), isGap)) ||
		    !CanReach(start, position))
			continue;
		// A gap with no word before it ends the whole search, not just the look at this position.
		if (words == 0)
			break;
		if (markupAllows(start, position, position))
			return position;
	}
	return {};
}

std::optional<int> CEmergencyBounds::findLineEnd(int start)
{
	return findNearGap(start,
	                   [](const CLexicalSegment* segment) { return segment->Kind == TLexicalSegmentKind::LineBreak; });
}

std::optional<int> CEmergencyBounds::findWideSpace(int start)
{
	constexpr int wide = 3;
	// Spacing at the edges of the interval separates nothing, so a gap must lie strictly between
	// the first and last visible text.
	const int first = interval.Structure.SkipForwardOverKinds(SpacingSegmentKinds, start);
	const int last = interval.Structure.SkipBackwardOverKinds(SpacingSegmentKinds, interval.End);
	const auto isVisible = [](char16_t character) { return !InvisibleWordChars.Contains(character); };
	return findNearGap(start, [&](const CLexicalSegment* segment) {
		// Invisible characters don't add to the width: a space of four characters, two of them
		// invisible, is too narrow.
		return segment->Kind == TLexicalSegmentKind::Space && segment->Begin > first && segment->End < last &&
		       segment->End - segment->Begin >= wide && std::ranges::count_if(segment->Text, isVisible) >= wide;
	});
}

int CEmergencyBounds::findEndByPunctuation(int start)
{
	for (int position = start + 1; position < interval.End; ++position) {
		for (const CLexicalSegment* segment : interval.Structure.GetOutgoing(position)) {
			const int end = segment->End;
			// The first fitting mark wins, however few words stand before it. A mark at the very
			// end is left out, as the end of the interval is the answer anyway.
			if (end < interval.End && canEndClause(*segment) && CanReach(start, position) &&
			    interval.Structure.GetIncoming(end).size() <= 1 && !interval.IsInsideShortBrackets(start, end) &&
			    markupAllows(start, position, end))
				return end;
		}
	}
	return interval.End;
}

int CEmergencyBounds::findEndByWords(int start)
{
	// With a maximum of 50, a rest of 60 words is cut; with a maximum of 200, the bound is 75 and
	// the same rest stays whole.
	if (interval.CountWords(start, interval.End) < std::min(context.MaxSentenceLength, WordsWorthCutting))
		return interval.End;
	const int maxEnd = interval.FindFurthestSentenceEnd(start, context.MaxSentenceLength);
	int end = context.UsesBreakNetwork
	              ? GetCurrentEngineContext().GetSentenceBreakNetwork().FindEmergencySentenceEnd(interval.Structure,
	                                                                                             start, maxEnd)
	              : makeEndFinder(context, start, maxEnd)
	                    .FindEmergencySentenceEnd(interval.Structure, interval.Markup, maxEnd == interval.End);
	// The limit, which is the answer when nothing else is, may lie inside a word.
	while (end < interval.End && !CanReach(start, end))
		++end;
	return end;
}
