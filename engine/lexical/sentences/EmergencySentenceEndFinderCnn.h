#pragma once

#include "base/HeapManager.h"
#include "dictionary/SemanticDictionary.h"
#include "foundation/FixedPoint.h"

class CElementsGLD;
class CGrammarValueConvertor;
class CLexicalSegment;
class CLexicalStructure;
class CLongSentenceBreakCnn;
class CQualityCalculatorBase;
class CXmlLog;
struct CElementInGLD;
struct CSentenceBreakScores;

// Finds where to cut a sentence that is too long to be analysed. A cut may be where a separator ends and a word begins;
// it is as good as the best reading of the stretch that passes there, plus what the dictionary's network says of that
// gap. An engine context makes a finder when it is first asked for, over its source language.
class CEmergencySentenceEndFinderCnn {
public:
	// An internal error when the dictionary has no such network.
	CEmergencySentenceEndFinderCnn(const CSemanticDictionary& dictionary, const CGrammarValueConvertor& convertor,
	                               const CQualityCalculatorBase& qualityCalculator, CXmlLog& debugLog);
	~CEmergencySentenceEndFinderCnn();

	const CSemanticDictionary& Dictionary() const { return dictionary; }

	// How good a cut would be at each position from begin to maxEnd; FailureQuality where none may be.
	void FillBreakQualities(const CLexicalStructure& structure, int begin, int maxEnd, CArray<CQuality>& qualities);
	// Where a sentence that begins here should end; maxEnd when the network sees no end before.
	int FindEmergencySentenceEnd(const CLexicalStructure& structure, int begin, int maxEnd);

private:
	enum class TMode { LinkLength, SentenceBreak };
	struct CCandidate {
		int Node;
		CQuality PathQuality;
		CQuality Score; // of the network
	};

	CHeapManager heap; // of the network and its work
	const CSemanticDictionary& dictionary;
	const CGrammarValueConvertor& convertor;
	const CQualityCalculatorBase& qualityCalculator;
	CXmlLog& debugLog;
	std::unique_ptr<CLongSentenceBreakCnn> network;

	CArray<CCandidate> rateCandidates(std::u16string_view logTitle, const CLexicalStructure& structure, int begin,
	                                  int maxEnd, TMode mode);
	void BuildElementsGraph(const CLexicalStructure& structure, int begin, CElementsGLD& graph) const;
	CArray<CQuality> rateElementsOfWord(const CLexicalSegment& word) const;
	void writeGraph(const CElementsGLD& graph, int begin) const;
	CArray<CQuality> ScorePath(const CLexicalStructure& structure, std::span<const CElementInGLD* const> path,
	                           TMode mode);
	CQuality rateGap(const CSentenceBreakScores& scores, TMode mode) const;
};
