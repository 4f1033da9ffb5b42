#pragma once

#include "lexical/graph/LexicalNGrammCalculator.h"

class CQualityCalculatorBase;

// Tells for each position of a stretch of text how good the end of a sentence would be there, though nothing in the
// text asks for one. For every four tokens in a row it compares what n-grams say of them read straight through, and
// read as the end of one sentence and the begin of the next.
//
// It is given the readings of the stretch in the order of their begins. They have been rated before, and tokens in a
// row are as likely as the worst of them.
class CEmergencySentenceEndFinder {
public:
	// Both must live longer.
	CEmergencySentenceEndFinder(const CGrammarValueConvertor& convertor,
	                            const CQualityCalculatorBase& qualityCalculator, int begin, int end);

	// Only readings that begin at such a position may be added. They may end behind the stretch.
	bool IsReached(int position) const { return position == begin || !nodes[position - begin].Incoming.empty(); }
	void AddWord(const CLexicalReading& word);
	void AddPunctuator(const CLexicalReading& punctuator);
	void AddSpacing(const CLexicalReading& spacing);

	// Once. A quality for each position from begin to end; impossible inside of words.
	CArray<CQuality> EvaluatePositions();

private:
	enum class TElementType { Ignored, Normal, RightCompositePart };
	struct CElementInGLD {
		// Counted from the begin of the stretch.
		int Begin;
		int End;
		TElementType Type;
		std::int32_t Key;
		CQuality Quality;
	};
	struct CNode {
		CArray<CElementInGLD> Incoming;
		// The elements that come last before the position, past ignored ones, and whether there may be none.
		CArray<const CElementInGLD*> Previous;
		bool MayBeFirst = false;
		// How good a break is, as far as the paths know that see most on both of its sides.
		CQuality BreakQuality = ImpossibleQuality;
		int Precision = -1;
	};

	static constexpr int Order = 3; // of the n-grams that are compared
	static constexpr int PathLength = 2 * Order - 2;
	using CKeys = std::array<std::int32_t, PathLength>;

	const CLexicalNGrammCalculator calculator;
	const CQualityCalculatorBase& qualityCalculator;
	const CNGramVocabulary* const vocabulary; // may be missing
	const int begin;
	const int end;
	const std::int32_t leftBorder;
	const std::int32_t rightBorder;
	CNGramRater rater;
	CArray<CNode> nodes;
	std::array<CElementInGLD, PathLength> path = {}; // is filled from its end

	bool addIfCut(const CLexicalReading& reading);
	void AddElement(const CLexicalReading& reading, TElementType type, std::int32_t key, CQuality quality);
	CQuality rateLexeme(const CLexicalReading& word, const CLexeme& lexeme) const;
	CElementInGLD makeJoiner(int position) const;
	void findPrevious(int position);

	void EnumeratePaths(int place, const CElementInGLD& element);
	void EvaluatePath();
	CQuality rateSplit(const CKeys& keys, int split);
};
