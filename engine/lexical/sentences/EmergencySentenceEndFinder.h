#pragma once

#include "lexical/graph/LexicalNGrammCalculator.h"

class CLexicalStructure;
class CQualityCalculatorBase;
class CTextMarkup;
class CXmlLog;

// Tells for each position of a stretch of text how good the end of a sentence would be there, though nothing in the
// text asks for one. For every four tokens in a row it compares what n-grams say of them read straight through, and
// read as the end of one sentence and the begin of the next.
//
// It is given the readings of the stretch in the order of their begins, or takes them from a lexical structure. A
// finder answers one question.
class CEmergencySentenceEndFinder {
public:
	enum class TReadings {
		Rated,  // by n-grams, before: tokens in a row are as likely as the worst of them
		Unrated // their lexemes and flaws tell how likely they are, and these qualities add up
	};

	// Convertor, calculator and log must live longer.
	CEmergencySentenceEndFinder(const CGrammarValueConvertor& convertor,
	                            const CQualityCalculatorBase& qualityCalculator, int begin, int end,
	                            TReadings readings = TReadings::Rated, CXmlLog* log = nullptr);

	// Only readings that begin at such a position may be added. They may end behind the stretch.
	bool IsReached(int position) const { return position == begin || !nodes[position - begin].Incoming.empty(); }
	void AddWord(const CLexicalReading& word);
	void AddPunctuator(const CLexicalReading& punctuator);
	void AddSpacing(const CLexicalReading& spacing);

	// A quality for each position from begin to end; impossible inside of words.
	CArray<CQuality> EvaluatePositions();
	CArray<CQuality> FillBreakQualities(const CLexicalStructure& structure);
	// The first place where a break is good, and better than around it. Without one: the end of the stretch if the
	// paragraph ends there, else the best place of its second half.
	int FindEmergencySentenceEnd(const CLexicalStructure& structure, const CTextMarkup& markup, bool isParagraphEnd);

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
	// How good a break is, as far as the paths know that see most on both of its sides.
	struct CPositionEvaluation {
		CQuality BrokenPath = ImpossibleQuality;
		CQuality ContinuousPath;
		int Precision = -1;

		bool IsKnown() const { return Precision >= 0; }
		CQuality BreakQuality() const { return BrokenPath - ContinuousPath; }
		void Add(const CPositionEvaluation& other);
	};
	struct CNode {
		CArray<CElementInGLD> Incoming;
		CArray<int> OutgoingEnds;
		// The elements that come last before the position, past ignored ones, and whether there may be none.
		CArray<const CElementInGLD*> Previous;
		bool MayBeFirst = false;
		CPositionEvaluation Evaluation;
	};

	static constexpr int Order = 3; // of the n-grams that are compared

	// What the first of a path's four elements adds to it.
	struct CPathHead {
		CQuality Quality;
		CQuality Broken; // n-grams, if a sentence ends in the middle of the path
		CQuality Continuous;
	};
	using CPathHeads = CShortArray<CPathHead, 16>;
	// The qualities of the other three.
	struct CPathTail {
		CQuality Worst;
		CQuality Sum;
	};
	using CElements = std::span<const CElementInGLD>;

	const CLexicalNGrammCalculator calculator;
	const CQualityCalculatorBase& qualityCalculator;
	const CNGramVocabulary* const vocabulary; // may be missing
	const int begin;
	const int end;
	const TReadings readings;
	CXmlLog* const log; // none while it is off
	const std::int32_t leftBorder;
	const std::int32_t rightBorder;
	CNGramRater rater;
	CArray<CNode> nodes;

	CQuality getQualityOfElement(const CLexicalReading& reading) const;
	bool addIfCut(const CLexicalReading& reading);
	void AddElement(const CLexicalReading& reading, TElementType type, std::int32_t key, CQuality quality);
	CElementInGLD makeJoiner(int position) const;
	static void forgetDistantElements(CNode& node);
	void findPrevious(int position);

	void evaluatePathsTo(int position);
	template <class TVisit>
	void forEachBefore(const CElementInGLD& element, TVisit visit) const;
	template <class TVisit>
	void forEachOrBorderBefore(const CElementInGLD& element, TVisit visit) const;
	void EnumeratePaths(CElements lasts);
	void CalculateSplitQualities(const CElementInGLD& third, CElements lasts);
	CPathHeads findHeads(const CElementInGLD& second, const CElementInGLD& third);
	CPositionEvaluation EvaluatePath(const CPathHead& head, const CPathTail& tail, CPositionEvaluation nGrams) const;
	CQuality rate(std::int32_t first, std::int32_t second, std::int32_t third);
	void noteInGap(int from, int to, const CPositionEvaluation& evaluation);

	// Over a lexical structure: EmergencySentenceEndFinderSearch.cpp
	struct COutcome {
		int Position; // in the text
		std::u16string_view Name;
	};
	void addSegmentsAt(const CLexicalStructure& structure, int position);
	COutcome search(const CLexicalStructure& structure, const CTextMarkup& markup, bool isParagraphEnd);
	bool IsLookAheadComplete(int& candidate, int current) const;
	bool endAllPathsBy(int position, int length, int limit) const;
	std::optional<int> FindLocalBreakMaximum(int position) const;
	std::optional<int> findBestOfSecondHalf() const;
	void writeElements() const;
	void WriteEvaluations() const;
};

// How likely the word is this lexeme, whatever its neighbours are.
CQuality RateLexemeOfWord(const CQualityCalculatorBase& qualityCalculator, const CLexicalReading& word,
                          const CLexeme& lexeme);
