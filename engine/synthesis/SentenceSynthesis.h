#pragma once

#include "semantics/structure/SemanticStructure.h"
#include "synthesis/words/TargetLexicalStructure.h"

class CLeftContext;
struct CSourceSentenceInfo;
struct PreciseAnalysisResult;

// A sentence on its way into the target language. The structures live on the heap of the sentence.
struct CSynthesizedSentence {
	const CSemanticStructure* Structure = nullptr; // none where there was no way to say it
	std::unique_ptr<CTargetLexicalStructure> Text;
	CArray<const CConstituent*> BracketedConstituents; // that stand between brackets, quotation marks and the like
};

// What a translation must know of an analysed sentence. Whether it was cut from a longer one is left to the caller.
CSourceSentenceInfo DescribeSourceSentence(const PreciseAnalysisResult& result, const CLeftContext& leftContext);

// Carries the meaning of an analysed sentence over into the target dictionary and makes a sentence of it. The target is
// the second language of the current engine context.
CSynthesizedSentence SynthesizeSentence(const PreciseAnalysisResult& result, const CSourceSentenceInfo& source);
// The same in two steps. The second one changes the meaning.
CSemanticStructure& TranslateMeaning(const PreciseAnalysisResult& result, const CSourceSentenceInfo& source);
CSynthesizedSentence SynthesizeMeaning(CSemanticStructure& meaning, const PreciseAnalysisResult& result,
                                       const CSourceSentenceInfo& source);
