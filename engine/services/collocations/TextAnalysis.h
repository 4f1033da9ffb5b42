#pragma once

#include "services/analysis/FragmentLexicalAnalysis.h"
#include "syntax/precise/PreciseConstituent.h"

class CSyntacticStructure;
struct CAnalysisTranslations;

// A sentence of a text, as a place where expressions are looked for. Each element is its root in one of its meanings.
// The root is no word of the text: the fillers of its only slot are the readings of the phrase.
struct CCollocationFragment {
	const CSyntacticStructure* Structure;
	CPreciseConstituents Elements;
};
using CCollocationFragments = CArray<CCollocationFragment>;

// What is known of one text, from its words to the places where expressions are looked for. It belongs to the heap of
// the call and must be destroyed before that is dropped.
struct CTextAnalysis {
	explicit CTextAnalysis(CEngineContext& context) : Words(context) {}

	CFragmentLexicalResults Words; // with the text as it was passed
	bool IsCorrectlyAnalysed = true;
	CCollocationFragments Fragments;
	// Constituents that belong together in a text and its translation have the same number.
	CPreciseConstituentMap<std::int32_t> VariableNumbers;
};

// Makes one from a text in the source language of the context. Text with markup has that taken out.
enum class TTextMarkup : bool { None, Debug };
std::unique_ptr<CTextAnalysis> AnalyzeTextLexically(std::u16string_view text, CEngineContext& context,
                                                    TTextMarkup markup);
// Both of these find the fragments, once. Nothing that was analysed before has an influence.
void AnalyzeTextSyntactically(CTextAnalysis& analysis, CEngineContext& context);
// Each of the two texts helps to understand the other one. The words of the translation have the other context.
void AnalyzeParallelPair(CTextAnalysis& text, CEngineContext& context, CTextAnalysis& translation,
                         const CEngineContext& translationContext);

// What the target language of the context offers for a text. None if it offers nothing, or the text isn't one sentence.
const CAnalysisTranslations* AnalyzeTextForTranslation(std::u16string_view text, CEngineContext& context);
