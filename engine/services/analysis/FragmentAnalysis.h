#pragma once

#include "services/analysis/SentenceAnalysis.h"

struct CSentenceRange;

// How much of a request was done before a stretch of it, and will be when it is done; all of it being 1.
struct CProgressShare {
	double Begin;
	double End;

	double At(double part) const { return Begin + part * (End - Begin); }
};

// Analyses the sentences of a fragment one after the other, and adds their results in the order of the text. If the
// request wants it, those whose words mean something else on this page are analysed again. The end of the fragment
// itself is for the caller to report.
void AnalyzeFragment(const CAnalysisRequest& request, const CFragmentLexicalResults& fragment, CProgressShare share,
                     CArray<SentenceResult>& results);

// The same in two steps, without a second pass or notices of progress. The page learns its topics from the first one.
void ShowWordsToPage(const CFragmentLexicalResults& fragment);
void AnalyzeSentences(const CAnalysisRequest& request, const CFragmentLexicalResults& fragment,
                      CArray<SentenceResult>& results);

// Puts what a second pass has found in the place of earlier results; both come in the order of the text.
void ReplaceResults(CArray<SentenceResult>& results, CArray<SentenceResult> newResults,
                    std::span<const CSentenceRange> ranges, const CTextPositionMap& positionMap);
