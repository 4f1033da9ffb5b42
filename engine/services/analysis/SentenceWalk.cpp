/*
 * Cuts a fragment into sentences and leads a visitor through them: first all of them, then, if
 * there is a second pass, the ranges that the page context picks. FindSecondPassRanges belongs
 * between the two walks, since it uses what the page has gathered and then stops the gathering.
 * Both walks set the left context of the current engine context before each visit, and their
 * progress shares one scale, of which the first of two passes fills 0.8.
 */
#include "services/analysis/SentenceWalk.h"

#include "context/AnalysisStatistics.h"
#include "context/PageContext.h"
#include "semantics/analysis/LeftContext.h"

using SembraEngine::ILexicalGLD;

// Of a fragment that is looked at twice.
static constexpr double FirstPassShare = 0.8;

// A word stays, even if it may be read as a blank.
static int skipSpaces(const ILexicalGLD& graph, int position)
{
	// A blank that may also be a word ends the skipping: with blanks from 8 to 12 and a word
	// beginning at 10, the answer is 10.
	for (const int end = graph.SkipSpaces(position); position < end; ++position) {
		for (int i = 0; i < graph.GetSegmentCount(position); ++i) {
			if (graph.GetSegment(position, i).IsNormal())
				return position;
		}
	}
	return position;
}

CArray<int> FindSentenceBorders(const ILexicalGLD& graph)
{
	// With blanks at 0-2, sentences at 2-9 and 10-20 and a blank between them, the borders are 2,
	// 9 and 20. A fragment of blanks has one border and so no sentence.
	CArray<int> borders = {skipSpaces(graph, graph.GetBegin())};
	for (int begin = borders.back(); begin < graph.GetEnd(); begin = skipSpaces(graph, borders.back()))
		borders.push_back(graph.FindConvergencePosition(begin));
	return borders;
}

static double findPartBefore(int position, const ILexicalGLD& graph)
{
	return static_cast<double>(position - graph.GetBegin()) / graph.GetLength();
}

// --- The first pass

// Piece by piece, if it is too long.
template <class TReport>
static bool walkThroughSentence(const CFragmentLexicalResults& fragment, int begin, int end, ISentenceVisitor& visitor,
                                TReport reportPosition)
{
	CLeftContext& leftContext = GetCurrentEngineContext().LeftContext();
	for (int position = begin; position < end;) {
		leftContext.SetCurrentPosition(position);
		// A sentence from 0 to 90 whose first piece ends at 40 is visited as 0-90 and then as
		// 40-90, with SentenceBegin 0 both times.
		const std::optional<int> pieceEnd = visitor.VisitPiece(
			{.Fragment = fragment, .SentenceBegin = begin, .Begin = position, .End = end, .IsSecondPass = false});
		if (!pieceEnd) {
			leftContext.AddEmptySentence(position);
			return false;
		}
		Verify(*pieceEnd > position && *pieceEnd <= end, "the analysis of a sentence left it or went nowhere");
		position = *pieceEnd;
		if (position < end && !reportPosition(position))
			return false;
	}
	return true;
}

bool WalkThroughSentences(const CFragmentLexicalResults& fragment, TPassCount passes, ISentenceVisitor& visitor)
{
	const ILexicalGLD& graph = *fragment.LexicalGraph;
	const double share = passes == TPassCount::Two ? FirstPassShare : 1;
	const auto reportPosition = [&](int position) {
		return visitor.ReportDone(findPartBefore(position, graph) * share);
	};
	const CArray<int> borders = FindSentenceBorders(graph);
	for (std::size_t i = 1; i < borders.size(); ++i) {
		if (!walkThroughSentence(fragment, skipSpaces(graph, borders[i - 1]), borders[i], visitor, reportPosition))
			return false;
		// After a single pass the end is left to the caller; the first of two passes still reports
		// its 0.8 here.
		const bool isEndOfFragment = i + 1 == borders.size() && passes == TPassCount::One;
		if (!isEndOfFragment && !reportPosition(borders[i]))
			return false;
	}
	return true;
}

// --- The second pass

CArray<CSentenceRange> FindSecondPassRanges(const CFragmentLexicalResults& fragment)
{
	CEngineContext& context = GetCurrentEngineContext();
	CPageContext& page = context.PageContext();
	CArray<CSentenceRange> ranges;
	page.CalculateBonuses(fragment.Markup, context.DebugLog);
	page.WriteStatisticsToLog(context.DebugLog);
	page.GetSecondPassRanges(context.TextMarkup(), ranges, context.DebugLog);
	page.IsCollecting = false;
	return ranges;
}

bool WalkThroughRanges(const CFragmentLexicalResults& fragment, std::span<const CSentenceRange> ranges,
                       ISentenceVisitor& visitor)
{
	CLeftContext& leftContext = GetCurrentEngineContext().LeftContext();
	for (const CSentenceRange& range : ranges) {
		leftContext.SetCurrentPosition(range.Begin);
		// Only a range that begins behind its sentence or was cut at its end names that sentence;
		// -1 keeps the piece whole.
		const bool isPart = range.FragmentBegin < range.Begin || range.IsEndTruncated;
		const std::optional<int> end = visitor.VisitPiece({.Fragment = fragment,
		                                                   .SentenceBegin = isPart ? range.FragmentBegin : -1,
		                                                   .Begin = range.Begin,
		                                                   .End = range.End,
		                                                   .IsSecondPass = true});
		if (!end)
			return false;
		Verify(*end == range.End, "the second pass analyses the same as the first one");
		// A range that ends halfway gives 0.8 + 0.5 * 0.2 = 0.9; text that is skipped between
		// ranges counts as done.
		const double part = findPartBefore(*end, *fragment.LexicalGraph);
		if (!visitor.ReportDone(FirstPassShare + part * (1 - FirstPassShare)))
			return false;
	}
	return true;
}
