#include "services/analysis/FragmentAnalysis.h"

#include "context/AnalysisStatistics.h"
#include "context/PageContext.h"
#include "semantics/analysis/LeftContext.h"

using namespace SembraEngine;

// Of a fragment that is looked at twice.
static constexpr double FirstPassShare = 0.8;

// A word stays, even if it may be read as a blank.
static int skipSpaces(const ILexicalGLD& graph, int position)
{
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
	CArray<int> borders = {skipSpaces(graph, graph.GetBegin())};
	for (int begin = borders.back(); begin < graph.GetEnd(); begin = skipSpaces(graph, borders.back()))
		borders.push_back(graph.FindConvergencePosition(begin));
	return borders;
}

namespace {

using CReportedShare = std::optional<CProgressShare>; // none: the host hears nothing of progress

class CFragmentAnalysis {
public:
	CFragmentAnalysis(const CAnalysisRequest& request, const CFragmentLexicalResults& fragment,
	                  CArray<SentenceResult>& results)
		: request(request), fragment(fragment), graph(*fragment.LexicalGraph), results(results)
	{
	}

	// Each pass answers whether the host wants more.
	bool RunFirstPass(CReportedShare share);
	void RunSecondPass(CProgressShare share);

private:
	const CAnalysisRequest& request;
	const CFragmentLexicalResults& fragment;
	const ILexicalGLD& graph;
	CArray<SentenceResult>& results;

	bool analyzeSentence(int begin, int end, CReportedShare share);
	bool reportProgress(CReportedShare share, int position) const
	{
		const double part = static_cast<double>(position - graph.GetBegin()) / graph.GetLength();
		return !share || request.Progress.ReportProgressFraction(share->At(part));
	}
};

} // namespace

// --- The first pass

bool CFragmentAnalysis::RunFirstPass(CReportedShare share)
{
	const CArray<int> borders = FindSentenceBorders(graph);
	for (std::size_t i = 1; i < borders.size(); ++i) {
		if (!analyzeSentence(skipSpaces(graph, borders[i - 1]), borders[i], share))
			return false;
		const bool isEndOfFragment = i + 1 == borders.size() && !request.Parameters.TwoPass;
		if (!isEndOfFragment && !reportProgress(share, borders[i]))
			return false;
	}
	return true;
}

// Piece by piece, if it is too long.
bool CFragmentAnalysis::analyzeSentence(int begin, int end, CReportedShare share)
{
	CLeftContext& leftContext = GetCurrentEngineContext().LeftContext();
	for (int position = begin; position < end;) {
		leftContext.SetCurrentPosition(position);
		const std::optional<int> pieceEnd = AnalyzeSentenceInHeap(
			request,
			{.Fragment = fragment, .SentenceBegin = begin, .Begin = position, .End = end, .IsSecondPass = false},
			results);
		if (!pieceEnd) {
			leftContext.AddEmptySentence(position);
			return false;
		}
		Verify(*pieceEnd > position && *pieceEnd <= end, "the analysis of a sentence left it or went nowhere");
		position = *pieceEnd;
		if (position < end && !reportProgress(share, position))
			return false;
	}
	return true;
}

// --- The second pass

void CFragmentAnalysis::RunSecondPass(CProgressShare share)
{
	CEngineContext& context = GetCurrentEngineContext();
	CPageContext& page = context.PageContext();
	CArray<CSentenceRange> ranges;
	page.CalculateBonuses(fragment.Markup, context.DebugLog);
	page.WriteStatisticsToLog(context.DebugLog);
	page.GetSecondPassRanges(context.TextMarkup(), ranges, context.DebugLog);
	page.IsCollecting = false;

	CArray<SentenceResult> newResults;
	for (const CSentenceRange& range : ranges) {
		context.LeftContext().SetCurrentPosition(range.Begin);
		const bool isPart = range.FragmentBegin < range.Begin || range.IsEndTruncated;
		const std::optional<int> end = AnalyzeSentenceInHeap(request,
		                                                     {.Fragment = fragment,
		                                                      .SentenceBegin = isPart ? range.FragmentBegin : -1,
		                                                      .Begin = range.Begin,
		                                                      .End = range.End,
		                                                      .IsSecondPass = true},
		                                                     newResults);
		if (!end)
			return;
		Verify(*end == range.End, "the second pass analyses the same as the first one");
		if (!reportProgress(share, *end))
			return;
	}
	ReplaceResults(results, std::move(newResults), ranges, fragment.Markup.PositionMap());
}

void ReplaceResults(CArray<SentenceResult>& results, CArray<SentenceResult> newResults,
                    std::span<const CSentenceRange> ranges, const CTextPositionMap& positionMap)
{
	std::erase_if(results, [&](const SentenceResult& result) {
		const auto isBefore = [&](int offset, const CSentenceRange& range) {
			return offset < positionMap.GetOldBegin(range.Begin);
		};
		const auto next = std::upper_bound(ranges.begin(), ranges.end(), result.BeginOffset, isBefore);
		return next != ranges.begin() && result.BeginOffset < positionMap.GetOldEnd(next[-1].End);
	});

	// What is still there where a new result begins was not analysed again, and stays.
	CArray<SentenceResult> merged;
	auto next = newResults.begin();
	for (SentenceResult& result : results) {
		for (; next != newResults.end() && next->BeginOffset <= result.BeginOffset; ++next) {
			if (next->BeginOffset < result.BeginOffset)
				merged.push_back(std::move(*next));
		}
		merged.push_back(std::move(result));
	}
	std::move(next, newResults.end(), std::back_inserter(merged));
	results = std::move(merged);
}

void ShowWordsToPage(const CFragmentLexicalResults& fragment)
{
	CEngineContext& context = GetCurrentEngineContext();
	context.PageContext().ProcessLexicalStructure(*fragment.LexicalStructure);
	if (context.DebugLog.IsEnabled())
		fragment.LexicalGraph->WriteToXml(context.DebugLog, {&context.Source().Dictionary.Get()});
}

void AnalyzeSentences(const CAnalysisRequest& request, const CFragmentLexicalResults& fragment,
                      CArray<SentenceResult>& results)
{
	CFragmentAnalysis(request, fragment, results).RunFirstPass(std::nullopt);
}

void AnalyzeFragment(const CAnalysisRequest& request, const CFragmentLexicalResults& fragment, CProgressShare share,
                     CArray<SentenceResult>& results)
{
	Verify(share.Begin < share.End, "a fragment is a part of its request");
	const CMemoryManagerSwitcher defaultManager;
	ShowWordsToPage(fragment);
	if (request.Progress.IsCancelled())
		return;

	CFragmentAnalysis analysis(request, fragment, results);
	if (!request.Parameters.TwoPass) {
		analysis.RunFirstPass(share);
		return;
	}
	const double firstPassEnd = share.At(FirstPassShare);
	if (analysis.RunFirstPass(CProgressShare{share.Begin, firstPassEnd}))
		analysis.RunSecondPass({firstPassEnd, share.End});
}
