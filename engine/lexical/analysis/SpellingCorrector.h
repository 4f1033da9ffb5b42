#pragma once

#include "base/OrderedMap.h"
#include "lexical/analysis/LexicalAnalyser.h"

// Adds what the writer may have meant beside what is written. Such readings are marked as spelled incorrectly and have
// a cost, so that the text as it stands can still win. A corrector serves one lexical structure.
class CSpellingCorrector {
public:
	CSpellingCorrector(const CLexicalAnalyser& analyser, CXmlLog* log);

	// All the steps below, in their order.
	void Correct(CLexicalStructure& structure);

	void CorrectSpacedLetters(CLexicalStructure& structure); // "g a r d e n"
	void CorrectSplits(CLexicalStructure& structure);        // "gar den"
	void CorrectMerges(CLexicalStructure& structure);        // "garden1234"
	void CorrectHyphenation(CLexicalStructure& structure);   // "gar- den"
	void CorrectKnownWords(CLexicalStructure& structure);
	void CorrectUnknownWords(CLexicalStructure& structure);
	void MergeDuplicates(CLexicalStructure& structure); // "the the"

private:
	using CSegments = CArray<CLexicalSegmentPtr>;

	// What is longer is no misspelt word, and would take quadratic time.
	static constexpr int maxSpanLength = 250;

	const CLexicalAnalyser& analyser;
	const CLexicalAnalyser::CContext& context;
	const CUnicodeSet& alphabet;
	const int ocrSwitch; // negative: as the document says
	CXmlLog* const log;
	std::optional<CStringSet> textWords;
	// Nearly every word is asked about, so these are made once.
	CUnicodeString joinedText;
	CArray<Morphology::CSpellingSuggestion> suggestions;

	bool isPunctuation(char16_t character) const;
	void writeToLog(const CLexicalStructure& structure, std::u16string_view title) const;

	// --- Placing a corrected text

	// A stretch of the structure, and how a text is laid over it.
	struct CSpan {
		int Begin;
		int End;
		CWordCaseTypes CaseTypes = {}; // as written
		bool IsAligned = false;        // letter by letter; parts of words and punctuators count too
	};
	struct CCorrection {
		std::u16string_view Text;
		int Cost;
		std::optional<Morphology::CGrammarValue> Variant = {}; // the only form that is meant
	};
	// For each position of a corrected text, its end included, one of the structure.
	using CTextPositions = CShortArray<int, 32>;

	// The segments of the corrected text that lie on a path through the span; not in the structure yet.
	CSegments ApplyCorrection(CSpan span, const CCorrection& correction, const CLexicalStructure& structure) const;
	// Answers whether there were any to add.
	bool addCorrection(const CSpan& span, const CCorrection& correction, CLexicalStructure& structure) const;
	static void addSegments(CSegments segments, CLexicalStructure& structure);
	static CTextPositions MapPositionsByWords(std::u16string_view corrected, std::u16string_view written, int begin);
	CTextPositions MapPositionsByEditDistance(std::u16string_view corrected, std::u16string_view written,
	                                          int begin) const;
	// None unless a word is among them.
	CSegments MakeCorrectedSegments(const CSpan& span, const CCorrection& correction, const CTextPositions& map) const;

	// --- Layout

	struct CSpacedRun {
		int Length = 0;
		int DoubledCount = 0;
	};
	CSpacedRun MeasureSpacedLetterRun(std::u16string_view text) const;
	void joinSpacedLetters(int begin, int end, CLexicalStructure& structure) const;

	bool IsWordLikeSegment(const CLexicalSegment& segment) const;
	int FindWordBegin(int position, const CLexicalStructure& structure) const;
	int FindWordEnd(int position, const CLexicalStructure& structure) const;
	void correctSplit(int leftEnd, int rightBegin, CLexicalStructure& structure);
	bool correctMerge(const CLexicalSegment& word, CLexicalStructure& structure) const;
	bool mayBeHalvesOfWord(const CLexicalSegment& left, const CLexicalSegment& right, bool hasGap) const;
	const CLexicalSegment* findDuplicate(const CLexicalSegment& word, const CLexicalStructure& structure) const;

	// --- Words

	struct CUnknownWordOccurrence {
		int Begin;
		int End;
		CWordCaseTypes CaseTypes;
		CLexicalSegment* Segment; // none for several words that hyphens join
	};
	using COccurrences = CShortArray<CUnknownWordOccurrence, 8>;
	using COccurrenceMap = COrderedMap<CUnicodeString, COccurrences, CStringHash>;
	using CCorrections = CArray<CCorrection>;

	// They refer to the suggestions, and last until the morphology is asked again.
	CCorrections getSuggestedCorrections(std::u16string_view word);
	void rankCorrections(std::u16string_view word, CCorrections& corrections, const CLexicalStructure& structure);
	const CStringSet& getTextWords(const CLexicalStructure& structure);
	static bool hasSeveralWords(const CCorrection& correction);
	// Behind the blank of "girl is", the "s" of "girl's" would be a word, too.
	static void detachReplacedLetters(const CSpan& span, CLexicalStructure& structure);
	// Answers the least weighted cost of those that led to segments.
	std::optional<int> addBestCorrections(const CSpan& span, int weight, const CCorrections& corrections,
	                                      CLexicalStructure& structure) const;

	bool isKnownToMorphology(std::u16string_view word) const;
	void CollectUnknownWords(COccurrenceMap& words, const CLexicalStructure& structure) const;
	int ExtendSpanLeft(const CLexicalSegment& segment, const CLexicalStructure& structure) const;
	int ExtendSpanRight(const CLexicalSegment& segment, const CLexicalStructure& structure) const;
	template <class TGetArcs>
	int extendSpan(int position, TGetArcs getArcs, int CLexicalReading::*farEnd) const;
	void findSimilarWords(std::u16string_view word, const CUnknownWordOccurrence& occurrence,
	                      const CLexicalStructure& structure, CArray<Morphology::CSpellingCorrection>& similar) const;
	void correctUnknownWord(std::u16string_view word, const COccurrences& occurrences, CLexicalStructure& structure);
};
