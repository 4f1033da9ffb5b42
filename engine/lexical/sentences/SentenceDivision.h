#pragma once

#include "lexical/sentences/ConstructionMatcher.h"
#include "lexical/sentences/EmergencyBounds.h"

// Divides an interval of a text into main sentences, with the constructions of a dictionary.
//
// From every position that a sentence may reach, the matcher looks for the sentences that begin there. Then, from the
// end to the begin, the best way to the end is found for each position. What lies on a best division stays, with the
// constructions inside it; equally good ones all do.
class CSentenceDivision {
public:
	CSentenceDivision(const CSentenceFindingContext& context, const CTextInterval& interval,
	                  const CConstructionSet& constructions);

	void BuildSentenceGraph();
	// Adds what was found to the lexical structure, as bracketed phrases.
	void ExportToLexicalStructure();
	void ReportStatistics(CEngineStatistics& statistics) const;

private:
	const CSentenceFindingContext& context;
	const CSentenceFindingLog& log;
	const CTextInterval& interval;
	CSentenceGraph graph;
	CConstructionMatcher matcher;

	// Of a division from the position to the end; impossible where there is none.
	CArray<CQuality> bestQualityToEnd;
	CArray<CBracketedSegment*> reachableSentences; // on a best division

	int finalSegmentCount = 0;
	int finalSentenceCount = 0;
	int finalBadCapitalizationCount = 0;

	CQuality& qualityToEnd(int position) { return bestQualityToEnd[position - interval.Begin]; }

	// Best divisions: SentenceDivision.cpp
	CQuality findDivision();
	void lookAheadFrom(int position);
	bool runForwardPass();
	CQuality RunBackwardPass();
	CArray<CBracketedSegment*> findSentencesOnBestPaths(CQuality best);
	void MarkSentencesOnBestPaths(CQuality best);
	static void PropagateBestTreeQuality(const CBracketedSegment& segment, CQuality best);
	void RemoveUnreachableSegments(CQuality best);

	// Where no division is found, sentences are made without reading them: EmergencySentences.cpp
	struct CEmergencyEnd {
		const CBracketedConstruction* Construction;
		int InternalEnd;
		int End;
	};
	struct CEmergencySearch {
		CEmergencyBounds& Bounds;
		int Start;
		CEmergencyBounds::TStops Stops;
		int Limit;                       // no sentence goes on behind it
		CArray<CEmergencyEnd> Ends = {}; // ascending
	};
	CQuality RunEmergency();
	CDynamicBitSet findEndsOfProperSentences();
	void chainEmergencySentences(CDynamicBitSet& reachable);
	void findProperSentencesFrom(CDynamicBitSet& starts);
	bool FindEmergencySentences(CEmergencySearch search, CDynamicBitSet& ends);
	bool isOpenBracket(std::int32_t bracket) const;
	bool canBeEmergencySentence(const CBracketedConstruction& construction, int start) const;
	void findEndsAtPunctuators(CEmergencySearch& search, const CBracketedConstruction& construction) const;
	void offerEnd(CEmergencySearch& search, const CEmergencyEnd& end) const;
	static void addOpenEnd(CEmergencySearch& search, const CBracketedConstruction& construction);
	void addEmergencySentence(int start, const CEmergencyEnd& end);
	void MarkEmergencyPaths(CQuality best);

	// What the writing says of borders that the constructions leave open: SentenceBorders.cpp
	void keepPlainestDivisions();

	// Sentences inside a very long one take its place: SentenceChains.cpp
	void FilterChains();
	bool replaceByChain(CBracketedSegment& sentence);

	// Offsets from a base that separators lead to.
	bool AddSeparatorEnds(int position, int base, int limit, CDynamicBitSet& set) const;
	void AddReachableForward(int position, int base, int limit, CDynamicBitSet& set) const;
	void AddReachableBackward(int position, int base, CDynamicBitSet& set) const;

	// Headings and labels that stand before a sentence: SentenceHypotheses.cpp
	void makeHypotheses();
	bool canBeSplit(const CBracketedSegment& sentence) const;
	void MakeAdditionalNumerationHypothesis(CBracketedSegment& sentence);
	const CLexicalSegment* findLabel(const CBracketedSegment& sentence) const;
	void MakeAdditionalAllCapsHypothesis(CBracketedSegment& sentence);
	int findEndOfAllCapsHeading(const CBracketedSegment& sentence) const;
	void SplitSentence(CBracketedSegment& sentence, int position);
	void addPart(std::unique_ptr<CBracketedSegment> part, std::u16string_view caption);
	const CBracketedConstruction* ChooseConstructionForFirstPart(const CBracketedConstruction* construction) const;

	// SentenceExport.cpp
	bool mergeIntoLexicalSegment(const CBracketedSegment& segment) const;
	bool fitsLexicalSegment(const CBracketedSegment& segment, const CLexicalSegment& lexicalSegment) const;
	bool haveSameBrackets(const CBracketedSegment& segment, const CBracketedConstruction& other) const;
	CLexicalSegmentPtr makeLexicalSegment(const CBracketedSegment& segment) const;
};
