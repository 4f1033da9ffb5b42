/*
 * Analyses the sentences of a fragment and puts their results in order. AnalyzeFragment shows the
 * words to the page and walks through the sentences with a CPieceAnalysis as the visitor; if two
 * passes are wanted, it then walks through the ranges that FindSecondPassRanges picks, and
 * ReplaceResults merges what they give. ShowWordsToPage and AnalyzeSentences offer the first pass
 * as separate steps, to be called in that order.
 */
#include "services/analysis/FragmentAnalysis.h"

#include "context/AnalysisStatistics.h"
#include "context/PageContext.h"

using namespace SembraEngine;

namespace {

class CPieceAnalysis final : public ISentenceVisitor {
public:
	// Without a share the host hears nothing of progress.
	CPieceAnalysis(const CAnalysisRequest& request, std::optional<CProgressShare> share,
	               CArray<SentenceResult>& results)
		: request(request), share(share), results(results)
	{
	}

	std::optional<int> VisitPiece(const CSentencePiece& piece) override
	{
		return AnalyzeSentenceInHeap(request, piece, results);
	}
	// A share from 0.2 to 0.6 makes a walk that is half done count as 0.4 of the request.
	bool ReportDone(double part) override { return !share || request.Progress.ReportProgressFraction(share->At(part)); }

private:
	const CAnalysisRequest& request;
	const std::optional<CProgressShare> share;
	CArray<SentenceResult>& results;
};

} // namespace

void ReplaceResults(CArray<SentenceResult>& results, CArray<SentenceResult> newResults,
                    std::span<const CSentenceRange> ranges, const CTextPositionMap& positionMap)
{
	std::erase_if(results, [&](const SentenceResult& result) {
		const auto isBefore = [&](int offset, const CSentenceRange& range) {
			return offset < positionMap.GetOldBegin(range.Begin);
		};
		// Finds the last range that begins at or before the result, which needs ranges in
		// ascending order. If the old bounds are 10 to 20 and 30 to 40, a result at 15 goes, while
		// one at 20 stays, because the end is exclusive.
		const auto next = std::upper_bound(ranges.begin(), ranges.end(), result.BeginOffset, isBefore);
		return next != ranges.begin() && result.BeginOffset < positionMap.GetOldEnd(next[-1].End);
	});

	// What is still there where a new result begins was not analysed again, and stays.
	CArray<SentenceResult> merged;
	auto next = newResults.begin();
	for (SentenceResult& result : results) {
		// With old results at 0 and 20 and new ones at 12 and 20, the outcome is 0, 12 and 20, the
		// last being the old one.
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
	CPieceAnalysis analysis(request, std::nullopt, results);
	WalkThroughSentences(fragment, TPassCount::One, analysis);
}

static void analyzeAgain(const CAnalysisRequest& request, const CFragmentLexicalResults& fragment, CProgressShare share,
                         CArray<SentenceResult>& results)
{
	const CArray<CSentenceRange> ranges = FindSecondPassRanges(fragment);
	// Gathered apart, so that a second pass which is stopped midway leaves the results of the
	// first as they were.
	CArray<SentenceResult> newResults;
	CPieceAnalysis analysis(request, share, newResults);
	if (WalkThroughRanges(fragment, ranges, analysis))
		ReplaceResults(results, std::move(newResults), ranges, fragment.Markup.PositionMap());
}

void AnalyzeFragment(const CAnalysisRequest& request, const CFragmentLexicalResults& fragment, CProgressShare share,
                     CArray<SentenceResult>& results)
{
	Verify(share.Begin < share.End, "a fragment is a part of its request");
	const CMemoryManagerSwitcher defaultManager;
	ShowWordsToPage(fragment);
	// A request that was stopped earlier still gives its words to the page, but none of its
	// sentences is analysed.
	if (request.Progress.IsCancelled())
		return;

	const TPassCount passes = request.Parameters.TwoPass ? TPassCount::Two : TPassCount::One;
	CPieceAnalysis analysis(request, share, results);
	if (WalkThroughSentences(fragment, passes, analysis) && passes == TPassCount::Two)
		analyzeAgain(request, fragment, share, results);
}
