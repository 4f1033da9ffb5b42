// What the punctuation detector has decided, as pieces of the source text.

#include "syntax/punctuation/PreciseChildEdge.h"
#include "syntax/punctuation/PunctuationDetector.h"

namespace {

// A half-open range of source positions: 5 to 5 is empty, 5 to 6 holds one character.
struct CSourceZone {
	int Begin;
	int End;

	bool IsEmpty() const { return Begin >= End; }
	bool operator==(const CSourceZone&) const = default;
};

// Where the two brackets of a pair are written.
struct CBracketZones {
	CSourceZone Opening;
	CSourceZone Closing;

	// An arc from 10 to 21 with an interior from 11 to 20 has its brackets at 10 to 11 and 20 to
	// 21. Where the interior reaches the end of the arc, the closing zone is empty.
	explicit CBracketZones(const CGenericLexicalArc& arc)
		: Opening{arc.Begin, arc.InternalBegin}, Closing{arc.InternalEnd, arc.End}
	{
	}
	explicit CBracketZones(const CBracketPunctuators& brackets)
		: Opening{brackets.BeginNode, brackets.InternalBeginNode}, Closing{brackets.InternalEndNode, brackets.EndNode}
	{
	}

	bool SharesBracketWith(const CBracketZones& other) const
	{
		// The zones are also compared crosswise, as one sign may close a pair and open the next:
		// pairs at 4 to 5 and 8 to 9, and at 8 to 9 and 12 to 13, share the middle one. Zones that
		// merely overlap don't count.
		return Opening == other.Opening || Closing == other.Closing || Opening == other.Closing ||
		       Closing == other.Opening;
	}
};

void setSourceSpan(CSourceTextSpan& span, CSourceZone zone, const CGenericLexicalStructure& words)
{
	// Zones count from the start of the source, the text from GetBegin(). With a beginning of 100,
	// the zone 104 to 107 is the substring of length 3 at 4. A zone that starts outside the text
	// makes substr throw.
	span.Text = std::u16string_view(words.Text).substr(zone.Begin - words.GetBegin(), zone.End - zone.Begin);
	span.Begin = zone.Begin;
	span.End = zone.End;
}

// Shortest first, equal ones as they were found.
CShortArray<const CBracketPunctuators*, 4> listIgnorableBracketsFrom(const CLogCoordSystem& coords, int position)
{
	CShortArray<const CBracketPunctuators*, 4> found;
	for (const CBracketPunctuators* const brackets : coords.GetBrackets().GetOutgoing(position)) {
		if (brackets->IsIgnorable)
			found.insert(std::ranges::upper_bound(found, brackets->End, {}, &CBracketPunctuators::End), brackets);
	}
	return found;
}

// Uncovered text is a set of offsets from an origin.
void clearSourceZone(CDynamicBitSet& uncovered, int origin, CSourceZone zone)
{
	// What lies before the origin is cut off: with origin 10, the zone 8 to 12 clears the offsets
	// 0 and 1.
	for (int offset = std::max(zone.Begin - origin, 0); offset < zone.End - origin; ++offset)
		uncovered.Remove(offset);
}

void clearTextOfWords(CDynamicBitSet& uncovered, int origin, const CPreciseConstituent& constituent)
{
	if (const CGenericLexicalArc* const arc = constituent.IsCoreless() ? nullptr : constituent.GetCoreArc()) {
		// Only the brackets themselves are cleared. What stands between them is left to the
		// children, so text in there that no child covers still shows up.
		if (constituent.IsBracketed) {
			const CBracketZones zones(*arc);
			clearSourceZone(uncovered, origin, zones.Opening);
			clearSourceZone(uncovered, origin, zones.Closing);
		} else {
			clearSourceZone(uncovered, origin, {arc->Begin, arc->End});
		}
	}
	for (const CPreciseChildSlot& slot : constituent.Children)
		clearTextOfWords(uncovered, origin, slot.Child());
}

bool isBlankSegment(const CGenericLexicalArc& segment)
{
	using namespace SembraEngine;
	return segment.Type == LWT_Space || segment.Type == LWT_LineBreak || segment.Type == LWT_Paragraph;
}

bool hasMoreThanSpaces(CSourceZone zone, const CGenericLexicalStructure& words)
{
	for (int node = zone.Begin; node < zone.End; ++node) {
		const auto& segments = words.GetOutgoing(node);
		// A node where no segment starts says nothing. A line break does count as more than
		// spaces, unless a space segment starts at the same node.
		if (!segments.empty() &&
		    std::ranges::find(segments, SembraEngine::LWT_Space, &CGenericLexicalArc::Type) == segments.end())
			return true;
	}
	return false;
}

} // namespace

// Punctuators.

const CGenericLexicalArc* CPunctuationDetector::FindPunctuatorSegment(std::int32_t punctuator, int position) const
{
	// The search stays within both the gap and the root's text, and a segment that reaches beyond
	// them is not taken. Where a punctuator is written twice, the first one is found.
	const int end = std::min(coords.GetEnd(position), spanEnd);
	for (int node = std::max(coords.GetBegin(position), spanBegin); node < end; ++node) {
		for (const CGenericLexicalArc* const segment : words.GetOutgoing(node)) {
			if ((segment->Punctuators & GetPunctuatorSet(punctuator)) != 0 && segment->End <= end)
				return segment;
		}
	}
	return nullptr;
}

void CPunctuationDetector::SetPunctuatorText(std::int32_t punctuator, int position, CSourceTextSpan& span) const
{
	if (punctuator == UndefinedPunctuator)
		return;
	// A blank gets its text without being looked for, and the span's Begin and End stay as they
	// were. Another punctuator that isn't found leaves the whole span untouched, which happens
	// when an edge has a choice that is not written.
	if (punctuator == dictionary.Header().EmptyPunctuator)
		span.Text = u" ";
	else if (const CGenericLexicalArc* const segment = FindPunctuatorSegment(punctuator, position))
		setSourceSpan(span, {segment->Begin, segment->End}, words);
}

void CPunctuationDetector::FillTextInfo(const CPreciseConstituent& constituent, CConstituentTextInfo& info) const
{
	// The record exists only after Detect, and only for overt constituents.
	const CConstituentPunctuationRecord& record = GetRecord(constituent);
	if (constituent.IsBracketed) {
		const CBracketZones zones(*constituent.GetCoreArc());
		if (!zones.Opening.IsEmpty())
			setSourceSpan(info.LeadingPart, zones.Opening, words);
		if (!zones.Closing.IsEmpty())
			setSourceSpan(info.TrailingPart, zones.Closing, words);
		else
			setMissingClosingBracket(constituent, info.TrailingPart);
	}
	SetPunctuatorText(record.Left.Choice, constituent.Begin, info.LeftPunctuator);
	SetPunctuatorText(record.Right.Choice, constituent.End, info.RightPunctuator);
}

// Its segment has none, but the bracket may stand in the gap behind it.
void CPunctuationDetector::setMissingClosingBracket(const CPreciseConstituent& constituent, CSourceTextSpan& span) const
{
	const auto constructions = constituent.GetBracketedConstructions();
	if (constructions.empty())
		return;
	const std::uint32_t written = coords.GetPosition(constituent.CoreEnd).Punctuators;
	// The loop goes on after a hit, so of several possible items the last one whose bracket is
	// found sets the span.
	for (const int item : constituent.PossibleItems) {
		const std::int32_t bracket = constructions[item]->GetRightBracket();
		if ((written & GetPunctuatorSet(bracket)) == 0)
			continue;
		if (const CPunctuator* const found = dictionary.Punctuators()[bracket]; found != nullptr && !found->IsVirtual())
			SetPunctuatorText(bracket, constituent.CoreEnd, span);
	}
}

// Brackets.

bool CPunctuationDetector::areBracketsUnexplained(const CBracketPunctuators& brackets) const
{
	const std::int32_t left = brackets.Construction->GetLeftBracket();
	const std::int32_t right = brackets.Construction->GetRightBracket();
	// Where a bracket is written twice, the tree has taken only one.
	const auto isFree = [&](std::int32_t bracket, int position) {
		// A repeated punctuator counts as free even if it is accounted for. With 0110 accounted
		// and 0100 repeated, bracket 2 is free and bracket 1 is not.
		const std::uint32_t spare = coords.GetPosition(position).RepeatedPunctuators;
		return (accountedPunctuators[position] & ~spare & GetPunctuatorSet(bracket)) == 0;
	};
	// The bits can't tell which of two equal signs the tree has used, so the places are compared
	// as well.
	const auto hasThem = [zones = CBracketZones(brackets)](const CPreciseConstituent* constituent) {
		return zones.SharesBracketWith(CBracketZones(*constituent->GetCoreArc()));
	};
	return spanBegin <= brackets.BeginNode && brackets.EndNode <= spanEnd && isFree(left, brackets.Begin) &&
	       isFree(right, brackets.End) && std::ranges::none_of(bracketedConstituents, hasThem);
}

void CPunctuationDetector::DetectUnmatchedBrackets()
{
	CArray<const CBracketPunctuators*> accepted;
	for (int position = 0; position < coords.GetPositionCount(); ++position) {
		// Pairs are looked for only where some constituent begins or ends.
		if (positionConstituents[position].empty())
			continue;
		// The shortest pair comes first and blocks those that share a bracket with it. If one
		// opening bracket could be closed at 4 or at 9, the pair that ends at 4 is accepted and
		// the other is refused.
		for (const CBracketPunctuators* const candidate : listIgnorableBracketsFrom(coords, position)) {
			const auto competes = [zones = CBracketZones(*candidate)](const CBracketPunctuators* other) {
				return zones.SharesBracketWith(CBracketZones(*other));
			};
			if (areBracketsUnexplained(*candidate) && std::ranges::none_of(accepted, competes))
				accepted.push_back(candidate);
		}
	}

	// The marking waits until all candidates are judged, because areBracketsUnexplained reads the
	// same sets. Marked at once, a bracket would make a second pair with an equal bracket at that
	// position look explained. Both sets are updated since claimedPunctuators was copied earlier.
	const auto take = [this](CSpans& spans, CSourceZone zone, std::int32_t bracket, int position) {
		setSourceSpan(spans.emplace_back(), zone, words);
		accountedPunctuators[position] |= GetPunctuatorSet(bracket);
		claimedPunctuators[position] |= GetPunctuatorSet(bracket);
	};
	for (const CBracketPunctuators* const brackets : accepted) {
		const CBracketZones zones(*brackets);
		take(OpeningBracketSpans, zones.Opening, brackets->Construction->GetLeftBracket(), brackets->Begin);
		take(ClosingBracketSpans, zones.Closing, brackets->Construction->GetRightBracket(), brackets->End);
	}
}

// What is left of the text.

// Where something in a gap is unexplained, the blanks around it stay with it.
void CPunctuationDetector::clearAccountedText(int position, CDynamicBitSet& uncovered) const
{
	const CLogCoordPosition& gap = coords.GetPosition(position);
	// The extension is repeated here because choices and unmatched brackets were added after the
	// one in accountForChoices.
	std::uint32_t accounted = GetWrittenPunctuators(gap, accountedPunctuators[position]);
	if (gap.IsExplicitBoundary)
		accounted |= GetPunctuatorSet(dictionary.Header().EmptyPunctuator);
	// When nothing in the gap is unexplained, it goes as a whole, blanks included.
	if ((gap.Punctuators & ~accounted) == 0) {
		clearSourceZone(uncovered, spanBegin, {gap.Begin, gap.End});
		return;
	}
	// Otherwise single segments are cleared. In a gap with a comma, a blank and an unexplained
	// dash, the comma goes, while the dash and the blank stay to be carried over together.
	for (; accounted != 0; accounted &= accounted - 1) {
		const CGenericLexicalArc* const segment = FindPunctuatorSegment(std::countr_zero(accounted), position);
		if (segment != nullptr && !isBlankSegment(*segment))
			clearSourceZone(uncovered, spanBegin, {segment->Begin, segment->End});
	}
}

void CPunctuationDetector::CollectUncoveredText(const CPreciseConstituent& root)
{
	// Everything counts as uncovered at first, with offset 0 at spanBegin; words and gaps are then
	// taken out.
	CDynamicBitSet uncovered = CDynamicBitSet::Full(spanEnd - spanBegin);
	clearTextOfWords(uncovered, spanBegin, root);
	// The end is included, as the gap behind the last word belongs to the root too.
	for (int position = root.Begin; position <= root.End; ++position)
		clearAccountedText(position, uncovered);

	for (int first = uncovered.FindNext(0); first >= 0;) {
		int behind = first + 1;
		while (uncovered.Contains(behind))
			++behind;
		// With spanBegin at 100 and the offsets 3, 4 and 5 uncovered, first is 3 and behind is 6,
		// which gives the zone 103 to 106.
		const CSourceZone run{spanBegin + first, spanBegin + behind};
		// A run of mere spaces is dropped, except at the very start of the root's text.
		if (first == 0 || hasMoreThanSpaces(run, words))
			setSourceSpan(UncoveredTextSpans.emplace_back(), run, words);
		first = uncovered.FindNext(behind);
	}
}
