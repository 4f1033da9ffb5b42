/*
 * Cuts the text of a lexical structure into the ranges in which sentences are then sought. A
 * finder starts with one range for the whole text, and each pass cuts further what the pass before
 * has left: paragraphs, empty lines, line breaks, links, separators, double slashes, labels. The
 * first two and the labels are cut in place, the others by collecting split points and building
 * the list anew. Trimming in between takes spacing off the edges and drops ranges that became
 * empty. Labels come last because they are sought only at the beginning of a finished piece.
 */
#include "lexical/sentences/TextIntervals.h"

#include "foundation/Constants.h"
#include "lexical/sentences/SentenceSigns.h"
#include "modules/letters/Letters.h"

namespace {

// Bars, bullets and copyright signs stand between the parts of a line. In Japanese a middle dot joins words.
const CUnicodeSet& getSeparatorCharacters(std::uint16_t language)
{
	// Both sets are static because the finder keeps a mere reference to the one chosen.
	static const CUnicodeSet separators = u"|\u00A6\u00B7\u2219\u2022\u00A9\u24B8\u2117\u2502\u2503\u254E\u254F";
	static const CUnicodeSet separatorsAndDots = separators | u"\u22C5\u30FB";
	return Languages::GetPrimaryLanguage(language) == Languages::PL_Japanese ? separators : separatorsAndDots;
}

// The ranges stay in the order of the text and do not overlap; each pass must keep them so.
class CIntervalFinder {
public:
	explicit CIntervalFinder(const CLexicalStructure& structure)
		: structure(structure),
		  separators(getSeparatorCharacters(structure.Language)),
		  intervals(1, {structure.GetBegin(), structure.GetEnd()})
	{
	}

	// The result is moved out of the finder, so it serves for one call, on a temporary.
	CArray<CTextRange> ComputeIntervals() &&
	{
		splitAtParagraphs();
		splitAtEmptyLines();
		TrimIntervals();
		SplitAtLineBreaks();
		TrimIntervals();
		SplitAtLinksAndSeparators();
		SplitAtDoubleSlashes();
		SplitAfterLabels();
		TrimIntervals();
		return std::move(intervals);
	}

private:
	using CPoints = CArray<int>;

	const CLexicalStructure& structure;
	const CUnicodeSet& separators;
	CArray<CTextRange> intervals;

	// Leaves out what stands between the two positions.
	void cut(std::size_t index, int end, int nextBegin)
	{
		// With {0, 20}, cut(0, 5, 8) leaves {0, 5} and puts {8, 20} behind it. The insertion may
		// move the whole array, so callers hold an index and no reference to a range.
		const int oldEnd = std::exchange(intervals[index].End, end);
		intervals.insert(intervals.begin() + index + 1, {nextBegin, oldEnd});
	}

	template <class TFindSplitPoints>
	void splitAtPoints(TFindSplitPoints findSplitPoints)
	{
		// The points must ascend and lie within the range. {0, 10} with points 4 and 6 becomes {0,
		// 4}, {4, 6}, {6, 10}. A point that equals the current beginning makes an empty part,
		// which the next trimming drops.
		CArray<CTextRange> parts;
		for (const CTextRange interval : intervals) {
			int begin = interval.Begin;
			for (const int point : findSplitPoints(interval)) {
				parts.push_back({begin, point});
				begin = point;
			}
			parts.push_back({begin, interval.End});
		}
		intervals = std::move(parts);
	}

	void TrimIntervals()
	{
		for (CTextRange& interval : intervals) {
			interval.Begin = structure.SkipForwardOverKinds(SpacingSegmentKinds, interval.Begin, interval.End);
			// The new beginning is the limit here, so a range of nothing but spacing shrinks to an
			// empty one and is erased below.
			interval.End = structure.SkipBackwardOverKinds(SpacingSegmentKinds, interval.End, interval.Begin);
		}
		std::erase_if(intervals, [](CTextRange interval) { return interval.Begin >= interval.End; });
	}

	// --- Paragraphs and lines

	void splitAtParagraphs()
	{
		// The size is read anew in each round, so the rest that a cut puts behind the current
		// range is searched in its turn.
		for (std::size_t i = 0; i < intervals.size(); ++i) {
			// The search begins one position late, and a mark at the very end is passed over
			// below, so a cut leaves text positions on both sides.
			const CLexicalSegment* const paragraph =
				structure.FindSegmentOfKind(TLexicalSegmentKind::Paragraph, intervals[i].Begin + 1, intervals[i].End);
			if (paragraph != nullptr && paragraph->End < intervals[i].End)
				cut(i, paragraph->Begin, paragraph->End);
		}
	}

	// The limit when there is none.
	int findLineBreak(int position, int limit) const
	{
		constexpr CLexicalSegmentKindSet kinds = {TLexicalSegmentKind::LineBreak};
		// A position found is accepted only if a line break spans just the one character from it;
		// otherwise the search goes on behind it.
		while ((position = structure.FindPositionOfKinds(kinds, position, limit)) < limit &&
		       !structure.HasSegmentOfKinds(kinds, position, position + 1))
			++position;
		return position;
	}

	void splitAtEmptyLines()
	{
		for (std::size_t i = 0; i < intervals.size(); ++i) {
			// Two breaks at the very edge of the range are no reason for a cut: one position must
			// stand before them and one behind.
			const int limit = intervals[i].End - 2;
			for (int position = intervals[i].Begin + 1; (position = findLineBreak(position, limit)) < limit;
			     ++position) {
				// The search is confined to the next position, so it merely asks whether a second
				// break follows at once. For a text "a", three breaks and "b", the range {0, 5}
				// becomes {0, 1} and {3, 5}.
				if (findLineBreak(position + 1, position + 2) == position + 1) {
					cut(i, position, position + 2);
					// The current range now ends before the breaks; the outer loop goes on with
					// the rest.
					break;
				}
			}
		}
	}

	void SplitAtLineBreaks()
	{
		splitAtPoints([this](CTextRange interval) { return FindLineBreakSplitPoints(interval); });
	}

	// Lines are cut off where the text looks like a heading or a list, not where it was merely wrapped.
	CPoints FindLineBreakSplitPoints(CTextRange interval) const
	{
		// Compared with the number of breaks, so a list has at least eight lines. Two to six
		// breaks are taken for wrapped text and cut nothing, and a single one is tried as the end
		// of a heading.
		constexpr std::size_t minListLines = 7;
		CPoints breaks;
		for (int position = interval.Begin; (position = findLineBreak(position, interval.End)) < interval.End;
		     ++position)
			breaks.push_back(position);
		if (breaks.size() == 1)
			return isHeading(interval, breaks[0]) ? breaks : CPoints();
		return breaks.size() < minListLines ? CPoints() : findListLines(interval, breaks);
	}

	bool isHeading(CTextRange interval, int lineBreak) const
	{
		constexpr int maxHeading = 20;
		const CWordCount heading = CountWordsOnGreedyPath(structure, interval.Begin, lineBreak);
		const CWordCount body = CountWordsOnGreedyPath(structure, lineBreak, interval.End);
		// A heading of 3 words needs a body of at least 21, and one of 12 words a body of at least
		// 25.
		return heading.IsFirstCapitalized && body.IsFirstCapitalized && heading.Words < maxHeading &&
		       body.Words > maxHeading && body.Words > 2 * heading.Words;
	}

	enum class TLine { Ordinary, Short, Long, Sentence };

	// When more than half of the lines are out of the ordinary, the range is cut at each break.
	// Otherwise it is cut only behind long lines, lines that end a sentence, and a short first
	// line that no short one follows.
	CPoints findListLines(CTextRange interval, const CPoints& breaks) const
	{
		CArray<TLine> lines;
		int begin = interval.Begin;
		for (const int end : breaks) {
			TLine line = classifyLine(begin, end);
			// Only an ordinary line can become a sentence line. The first line is exempt, and so
			// is the last, which has no break behind it.
			if (line == TLine::Ordinary && begin != interval.Begin && isSentenceLine(end))
				line = TLine::Sentence;
			lines.push_back(line);
			begin = end;
		}
		lines.push_back(classifyLine(begin, interval.End));
		const std::size_t special = lines.size() - std::ranges::count(lines, TLine::Ordinary);
		// Seven breaks make eight lines and a threshold of 4, so five special lines are needed.
		if (special > (breaks.size() + 1) / 2)
			return breaks;

		CPoints points;
		for (std::size_t i = 0; i < breaks.size(); ++i) {
			// Reading lines[1] relies on the caller, which comes here only with seven breaks or
			// more.
			const bool isFirstAlone = i == 0 && lines[0] == TLine::Short && lines[1] != TLine::Short;
			if (lines[i] == TLine::Long || lines[i] == TLine::Sentence || isFirstAlone)
				points.push_back(breaks[i]);
		}
		return points;
	}

	TLine classifyLine(int begin, int end) const
	{
		const int words = structure.CountSegmentsOfKinds(WordLikeSegmentKinds, begin, end);
		// Shortness is tested first: a line of 300 characters with 3 words is short, not long.
		// With 12 words, 200 characters are ordinary and 201 long.
		if (end - begin < 20 || words < 5)
			return TLine::Short;
		return end - begin > 200 || words >= 50 ? TLine::Long : TLine::Ordinary;
	}

	// Does a sentence end with this line, or an item of a list begin with the next one?
	bool isSentenceLine(int lineBreak) const
	{
		const int next = lineBreak + 1;
		const CLexicalStructure::CArcs& ending = structure.GetIncoming(lineBreak);
		const bool hasFullStop = structure.GetCharacterBefore(lineBreak) == u'.' ||
		                         std::any_of(ending.begin(), ending.end(),
		                                     [](const CLexicalSegment* segment) { return segment->Text == u"."; });
		// The limit is tested before the character is read. When nothing follows the break, the
		// full stop alone decides.
		const bool isNextSmall = next < structure.GetEnd() &&
		                         Unicode::GetSymbolCase(structure.GetText(next, next + 1)[0]) == Unicode::SC_Lower;
		// An enumeration mark on the next line is enough by itself, with or without a full stop
		// before it.
		return (hasFullStop && !isNextSmall) ||
		       structure.HasOutgoingSegmentOfKind(TLexicalSegmentKind::Enumeration, next);
	}

	// --- Parts of a line

	void SplitAtLinksAndSeparators()
	{
		// Separators are sought after the cuts at links, so their least number applies to each
		// piece between links and not to the whole line.
		splitAtPoints([this](CTextRange interval) { return FindLinkSplitPoints(interval); });
		splitAtPoints([this](CTextRange interval) { return FindSeparatorSplitPoints(interval); });
	}

	// A row of links, such as a menu.
	CPoints FindLinkSplitPoints(CTextRange interval) const
	{
		constexpr int maxWords = 5;
		CPoints points;
		int linked = 0, previousEnd = -1;
		for (const CEngineTextWithFormatting::CRange link : structure.AnalysedText.LinkRanges) {
			// Link ranges are counted from the beginning of the structure and have to be shifted
			// to its positions.
			const int begin = structure.GetBegin() + link.Begin, end = structure.GetBegin() + link.End;
			if (end <= interval.Begin || begin >= interval.End)
				continue;
			// Ordinary text between two links, or a long link that does not begin with a capital,
			// shows running text, and then the whole range stays uncut, whatever was collected
			// before.
			if (previousEnd != -1 && !isGlue(previousEnd, begin))
				return {};
			const CWordCount words = CountWordsOnGreedyPath(structure, begin, end);
			if (words.Words > maxWords && !words.IsFirstCapitalized)
				return {};
			// A point is set only where some segment begins, so that no word is cut in two. A link
			// that began before the range adds nothing to the linked length.
			if (begin >= interval.Begin && !structure.GetOutgoing(begin).empty()) {
				points.push_back(begin);
				linked += end - begin;
			}
			if (end < interval.End && !structure.GetOutgoing(end).empty())
				points.push_back(end);
			previousEnd = end;
		}
		// Links at 0..10 and 12..22 in a range of 40 characters give four points and a linked
		// length of 20, just the half that is required.
		return points.size() > 2 && 2 * linked >= interval.End - interval.Begin ? points : CPoints();
	}

	bool isGlue(int begin, int end) const
	{
		// Links that touch or overlap have nothing between them, and empty text passes as glue.
		const std::u16string_view text = begin < end ? structure.GetText(begin, end) : std::u16string_view();
		return std::ranges::all_of(text, [this](char16_t character) {
			return IsUnicodeSpace(character) || separators.Contains(character) || PathSeparators.Contains(character);
		});
	}

	CPoints FindSeparatorSplitPoints(CTextRange interval) const
	{
		CPoints points = findAround(interval, [this, &interval](int from) {
			return structure.FindSegmentOfCharacters(separators, from, interval.End);
		});
		// A separator gives two points, so at least two are needed: one bar alone does not cut.
		// The bars become ranges of their own.
		return points.size() > 2 ? points : CPoints();
	}

	void SplitAtDoubleSlashes()
	{
		splitAtPoints([this](CTextRange interval) { return FindDoubleSlashSplitPoints(interval); });
	}

	CPoints FindDoubleSlashSplitPoints(CTextRange interval) const
	{
		// Unlike with separators, one double slash is enough. "a // b" is cut at 2 and 4.
		return findAround(
			interval, [this, &interval](int from) { return structure.FindSegmentWithText(u"//", from, interval.End); });
	}

	// Where the segments begin and end that findNext(position) answers one by one.
	template <class TFindNext>
	static CPoints findAround(CTextRange interval, TFindNext findNext)
	{
		CPoints points;
		const CLexicalSegment* segment = findNext(interval.Begin);
		while (segment != nullptr && segment->End <= interval.End) {
			points.push_back(segment->Begin);
			points.push_back(segment->End);
			// Going on from the end of the last find keeps the points ascending, as splitAtPoints
			// requires.
			segment = findNext(segment->End);
		}
		return points;
	}

	// --- Labels

	void SplitAfterLabels()
	{
		// What stands behind a label is a new range and is visited next, so several labels in a
		// row can each be cut off. The label's own range offers nothing more to the other two
		// searches, as they want text behind it.
		for (std::size_t i = 0; i < intervals.size(); ++i) {
			for (const auto findLabelEnd : {&CIntervalFinder::findEnumerationEnd, &CIntervalFinder::findNumberEnd,
			                                &CIntervalFinder::FindBracketedLabelEnd}) {
				if (const int end = (this->*findLabelEnd)(intervals[i]); end != -1)
					cut(i, end, end);
			}
		}
	}

	// The only reading of the first word; none when there are several.
	const CLexicalSegment* findFirstSegment(CTextRange interval) const
	{
		// Ranges cut since the last trimming may still begin with blanks.
		const int first = structure.SkipForwardOverKinds(SpaceSegmentKinds, interval.Begin);
		if (first >= interval.End || structure.GetOutgoing(first).size() != 1)
			return nullptr;
		return structure.GetOutgoing(first)[0];
	}

	int findEnumerationEnd(CTextRange interval) const
	{
		const CLexicalSegment* const label = findFirstSegment(interval);
		if (label == nullptr || label->Kind != TLexicalSegmentKind::Enumeration || label->End >= interval.End)
			return -1;
		const CEngineTextWithFormatting::CRanges& marked = structure.AnalysedText.EnumerationRanges;
		const int range = FindRange(marked, label->Begin - structure.GetBegin());
		// A label that the formatting marks with exactly this end is trusted as it is; any other
		// must not be followed by a continuation. Marked ranges, too, are counted from the
		// beginning of the structure.
		const bool isMarked = range != -1 && marked[range].End == label->End - structure.GetBegin();
		return isMarked || !IsContinuation(structure, label->End) ? label->End : -1;
	}

	int findNumberEnd(CTextRange interval) const
	{
		const CLexicalSegment* const label = findFirstSegment(interval);
		if (label == nullptr || label->Lemma != LexicalClassNumber)
			return -1;
		const int next = std::min(structure.SkipForwardOverKinds(SpaceSegmentKinds, label->End), interval.End);
		// There must be a blank behind the number and then the start of a new sentence: "12
		// Results" is cut at 2, whereas a number with anything directly attached stays.
		return next > label->End && next < interval.End && IsNewSentenceStart(structure, next) ? label->End : -1;
	}

	// "(1)", "[a]", but no word in brackets.
	int FindBracketedLabelEnd(CTextRange interval) const
	{
		const CLexicalSegment* const opening = findFirstSegment(interval);
		if (opening == nullptr || (opening->Text != u"(" && opening->Text != u"["))
			return -1;
		const CLexicalStructure::CArcs& inside = structure.GetOutgoing(opening->End);
		// Only the first reading of what stands inside is looked at, and the closing bracket must
		// follow it directly, so there is room for a single segment.
		if (inside.empty() || DictionaryWordSegmentKinds.Contains(inside[0]->Kind))
			return -1;
		const CLexicalStructure::CArcs& behind = structure.GetOutgoing(inside[0]->End);
		if (behind.empty() || behind[0]->Text != (opening->Text == u"(" ? u")" : u"]") ||
		    behind[0]->End >= interval.End || IsContinuation(structure, behind[0]->End))
			return -1;
		return behind[0]->End;
	}
};

} // namespace

CArray<CTextRange> ComputeIntervals(const CLexicalStructure& structure)
{
	return CIntervalFinder(structure).ComputeIntervals();
}
