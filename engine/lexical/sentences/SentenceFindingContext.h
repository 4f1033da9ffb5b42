#pragma once

#include "dictionary/SemanticDictionary.h"
#include "lexical/sentences/SentenceFindingLog.h"
#include "sembra/SegmentationRules.h"

class CEngineStatistics;
class CGrammarValueConvertor;
class CQualityCalculatorBase;
class CTextMarkup;

// Rates the punctuators between two positions of a text by how likely each is where it stands. The set says which
// punctuators end a sentence.
class IPunctuatorEvaluator {
public:
	virtual ~IPunctuatorEvaluator() = default;
	virtual void EvaluatePunctuators(int begin, int end, std::uint32_t sentenceEndPunctuators,
	                                 CHashMap<const CLexicalSegment*, CQuality>& qualities) = 0;
};

// What sentence finding works with.
struct CSentenceFindingContext {
	CLexicalStructure& Structure;
	const CTextMarkup& Markup;
	const CSemanticDictionary* Dictionary = nullptr; // without one, punctuation alone divides the text

	const SembraEngine::ISegmentationRules* SegmentationRules = nullptr;
	IPunctuatorEvaluator* PunctuatorEvaluator = nullptr;
	// With both, n-grams tell where to cut what no construction can read; else only punctuation does.
	const CGrammarValueConvertor* Convertor = nullptr;
	const CQualityCalculatorBase* QualityParameters = nullptr;
	bool UsesBreakNetwork = false;   // that of the engine context, in place of the n-grams
	int MaxSentenceLength = 1000;    // in words
	bool IsChainFilteringOn = false; // sentences inside a very long one take its place
	CEngineStatistics* Statistics = nullptr;
	CSentenceFindingLog Log = {};
};
