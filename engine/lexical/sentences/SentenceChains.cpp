/*
 * Works out which positions can be reached over separators, and uses this to replace a very long
 * sentence by a chain of sentences found inside it. The helpers collect offsets from a base in a
 * bit set, so that a chain can be followed from both ends. FilterChains needs the list of
 * reachable sentences to be filled already, and it only changes flags and qualities; the segments
 * themselves are deleted later by RemoveUnreachableSegments.
 */
#include "lexical/sentences/SentenceDivision.h"

// Takes a single step, unlike the two methods below. The answer is true even if the ends were in
// the set before, since the forward pass asks whether a separator begins here at all.
bool CSentenceDivision::AddSeparatorEnds(int position, int base, int limit, CDynamicBitSet& set) const
{
	bool hasSeparator = false;
	for (const CLexicalSegment* segment : interval.Structure.GetOutgoing(position)) {
		if (!SpacingSegmentKinds.Contains(segment->Kind) || segment->End > limit)
			continue;
		set.Add(segment->End - base);
		hasSeparator = true;
	}
	return hasSeparator;
}

void CSentenceDivision::AddReachableForward(int position, int base, int limit, CDynamicBitSet& set) const
{
	// The set is also the record of visited positions, which keeps the recursion from walking
	// shared paths twice.
	if (set.Contains(position - base))
		return;
	set.Add(position - base);
	if (position >= limit)
		return;
	for (const CLexicalSegment* segment : interval.Structure.GetOutgoing(position)) {
		if (SpacingSegmentKinds.Contains(segment->Kind) && segment->End <= limit)
			AddReachableForward(segment->End, base, limit, set);
	}
}

// The base serves both as the zero of the offsets and as the border that the search doesn't cross.
void CSentenceDivision::AddReachableBackward(int position, int base, CDynamicBitSet& set) const
{
	if (set.Contains(position - base))
		return;
	set.Add(position - base);
	if (position <= base)
		return;
	for (const CLexicalSegment* segment : interval.Structure.GetIncoming(position)) {
		if (SpacingSegmentKinds.Contains(segment->Kind) && segment->Begin >= base)
			AddReachableBackward(segment->Begin, base, set);
	}
}

void CSentenceDivision::FilterChains()
{
	// The list grows on the way.
	for (std::size_t i = 0; i < reachableSentences.size(); ++i) {
		// An index outlives the growth of the array, where an iterator would not. Links added at
		// the back get their turn too, so a link that is itself very long can be replaced by its
		// own chain.
		CBracketedSegment& sentence = *reachableSentences[i];
		if (!replaceByChain(sentence))
			continue;
		log.LogSegmentMessage(sentence, u"removed by chain filtering");
		sentence.IsReachableSentence = false;
	}
}

// Do sentences inside a very long one meet end to end? Then they become main sentences.
bool CSentenceDivision::replaceByChain(CBracketedSegment& sentence)
{
	constexpr int longSentence = 75;
	if (!sentence.IsReachableSentence || sentence.IsEmergency || sentence.Children.size() < 2 ||
	    interval.CountWords(sentence.Begin, sentence.End) < longSentence)
		return false;
	const CSentenceGraph::CArcs& others = graph.GetOutgoing(sentence.Begin);
	// With another reachable sentence over the same stretch, nothing is split.
	if (std::any_of(others.begin(), others.end(), [&sentence](const CBracketedSegment* other) {
			return other != &sentence && other->End == sentence.End && other->IsReachableSentence;
		}))
		return false;

	// Brackets of the sentence itself belong to no link, so links are clamped to what lies between
	// them.
	const int begin = sentence.InternalBegin, end = sentence.InternalEnd;
	const auto canBeLink = [&sentence](const CBracketedSegment::CChild& child) {
		return child.Quality() >= sentence.ChildrenQuality && child.Segment->Construction->IsMainSentence();
	};
	CDynamicBitSet leadsToEnd; // offsets from the begin
	AddReachableBackward(end, begin, leadsToEnd);
	// From the back, a later child opens the way for an earlier one. Take an inside from 0 to 99,
	// children 0–40 and 41–100, and a space at 40: the second child is clamped to 99 and adds 41,
	// the space adds 40, and the first child then adds 0.
	for (auto child = sentence.Children.rbegin(); child != sentence.Children.rend(); ++child) {
		if (canBeLink(*child) && leadsToEnd.Contains(std::min(end, child->Segment->End) - begin))
			AddReachableBackward(std::max(child->Segment->Begin, begin), begin, leadsToEnd);
	}
	if (!leadsToEnd.Contains(0))
		return false;

	CDynamicBitSet reached;
	AddReachableForward(begin, begin, end, reached);
	// A link must begin where the chain from the front arrives and end where a way to the end
	// starts; children that fail either test are side branches.
	for (const CBracketedSegment::CChild& child : sentence.Children) {
		CBracketedSegment& link = *child.Segment;
		const int linkEnd = std::min(end, link.End);
		if (!canBeLink(child) || !reached.Contains(std::max(link.Begin, begin) - begin) ||
		    !leadsToEnd.Contains(linkEnd - begin))
			continue;
		if (!link.IsReachableSentence) {
			link.IsMainSentence = link.IsReachableSentence = true;
			// Without this quality RemoveUnreachableSegments could cut the link off as worse than
			// the best division.
			link.BestTreeQuality = sentence.BestTreeQuality;
			reachableSentences.push_back(&link);
		}
		AddReachableForward(linkEnd, begin, end, reached);
	}
	return true;
}
