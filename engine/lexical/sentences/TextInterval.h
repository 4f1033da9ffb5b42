#pragma once

#include "context/TextMarkup.h"
#include "lexical/graph/LexicalStructure.h"
#include "sembra/SegmentationRules.h"

// A stretch of a text that no sentence crosses.
class CTextInterval {
public:
	CTextInterval(const CLexicalStructure& structure, const CTextMarkup& markup, int begin, int end);
	CTextInterval(const CTextInterval&) = delete;
	CTextInterval& operator=(const CTextInterval&) = delete;

	const CLexicalStructure& Structure;
	const CTextMarkup& Markup;
	const int Begin;
	const int End;

	// On the path with most words.
	int CountWords(int from, int to) const;
	// How far a sentence of so many words could reach.
	int FindFurthestSentenceEnd(int position, int maxWords) const;
	int EndOfPunctuationRun(int position) const;
	// Longer segments that lie over the position.
	int CountCrossingSegments(int position) const;
	// Does a pair of brackets stand close around the position?
	bool IsInsideShortBrackets(int sentenceStart, int position) const;
	// Does a text that ends here end with an abbreviation that no sentence ends with?
	bool EndsWithForbiddenAbbreviation(int position, const SembraEngine::ISegmentationRules* rules) const;

private:
	CArray<int> wordCounts;             // up to each position
	mutable CArray<int> crossingCounts; // made on first use

	bool canEndSentence(int begin, int end) const
	{
		return Markup.IsRangeConsistent(begin, begin, end, end, CTextMarkup::TBrackets::Strict);
	}
	void countCrossingSegments() const;
};
