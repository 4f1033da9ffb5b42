#pragma once

#include "base/HeapManager.h"
#include "dictionary/SemanticDictionary.h"
#include "foundation/FixedPoint.h"

class CGrammarValueConvertor;
class CLexicalStructure;
class CQualityCalculator;
class CXmlLog;

// The place of a neural network that finds where to cut a sentence too long to be analysed. There is none yet: this
// holds what it will work with. An engine context makes one when it is first asked for, over its source language.
class CEmergencySentenceEndFinderCnn {
public:
	CEmergencySentenceEndFinderCnn(const CSemanticDictionary& dictionary, const CGrammarValueConvertor& convertor,
	                               const CQualityCalculator& qualityCalculator, CXmlLog& debugLog)
		: dictionary(dictionary), convertor(convertor), qualityCalculator(qualityCalculator), debugLog(debugLog)
	{
	}

	const CSemanticDictionary& Dictionary() const { return dictionary; }

	// How good the end of a sentence would be at each position from begin to end. Not written yet.
	void FillBreakQualities(const CLexicalStructure& structure, int begin, int end, CArray<CQuality>& qualities);
	// Where a sentence that begins here should end. Not written yet.
	int FindEmergencySentenceEnd(const CLexicalStructure& structure, int begin, int maxEnd);

private:
	CHeapManager heap; // of the network and its work
	const CSemanticDictionary& dictionary;
	[[maybe_unused]] const CGrammarValueConvertor& convertor;
	[[maybe_unused]] const CQualityCalculator& qualityCalculator;
	[[maybe_unused]] CXmlLog& debugLog;
};
