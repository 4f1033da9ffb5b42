#pragma once

#include "base/DynamicBitSet.h"
#include "dictionary/forms/Punctuator.h"
#include "lexical/sentences/PositionMap.h"
#include "lexical/sentences/SentenceFindingContext.h"
#include "lexical/sentences/TextInterval.h"

// What is known about searches for constructions that begin at a position.
struct CModelSearchCache {
	CConstructionSet Tried;
	CConstructionSet Found;
	CConstructionSet InProgress;
	CConstructionSet Blocked; // refused because it was in progress
};

// Finds constructions of the dictionary in an interval of a text and records them in the sentence graph.
//
// An automaton says what may stand in a construction. The matcher runs it forward from a position, over words,
// punctuators and other constructions, which it looks for when they could come. Wherever the automaton accepts, the
// construction may be closed. What is found so may be wrong: only a check, which runs the automaton backward, tells
// whether it holds, and of which other constructions it is made.
class CConstructionMatcher {
public:
	CConstructionMatcher(const CSentenceFindingContext& context, const CTextInterval& interval,
	                     const CConstructionSet& constructions, CSentenceGraph& graph);
	CConstructionMatcher(const CConstructionMatcher&) = delete;
	CConstructionMatcher& operator=(const CConstructionMatcher&) = delete;

	// Of those that it was given, the ones whose brackets occur in the interval.
	const CConstructionSet& GetConstructions() const { return constructions; }
	const CBracketedConstruction& GetConstruction(int number) const
	{
		return *dictionary.BracketedConstructions()[number];
	}

	// Nothing is looked for beyond the horizon. Moving it makes all searches new.
	int GetHorizon() const { return horizon; }
	void ExtendHorizon(int position);
	// Searches everything again, and forgives small letters at the beginning of a sentence.
	void StartSecondPass();
	void ReturnToFirstPass();
	void StartEmergency() { isEmergency = true; }

	// Adds the ends of the sentences that begin here, counted from the interval's begin.
	void FindMainSentencesAt(int position, CDynamicBitSet& ends);
	// Settles, once for each segment, whether it holds and of what it is made.
	bool CheckSegment(CBracketedSegment& segment);
	// An emergency sentence is not read: whatever stands in it between two brackets becomes its child.
	void AttachInnerConstructions(CBracketedSegment& sentence);

	// Everything that comes into the graph is counted.
	void CountSegment(const CBracketedSegment& segment)
	{
		++segmentCount;
		badCapitalizationCount += segment.CapitalizationPenalty;
	}
	int GetSegmentCount() const { return segmentCount; }
	int GetBadCapitalizationCount() const { return badCapitalizationCount; }

private:
	using CPositionStatesMap = CPositionMap<CStateQualityList>;

	// One search for a construction from one position.
	struct CModelMatch {
		const CBracketedConstruction& Construction;
		int Begin;
		int InternalBegin;
		int MaxEnd;
		int MaxInternalEnd;
		int FirstWordEnd;
		bool IsAtSentenceStart; // the second pass forgives small letters there

		CPositionStatesMap* States;
		const CPositionStatesMap* AllowedStates = nullptr; // others lead nowhere

		// Forward.
		const CLexicalSegment* LeftPunctuator = nullptr;
		int FirstChildEnd = INT32_MAX; // of constructions that the search stepped over
		int FoundCount = 0;
		bool IsStopped = false;
		bool IsEndShrunk = false;
		// Backward.
		int LastChildEnd = 0;

		bool HasLeftBracket() const { return Begin < InternalBegin; }
		bool HasRightBracket() const { return MaxInternalEnd < MaxEnd; }
	};

	// State maps are big and wanted often, so they are kept for the next match.
	class CStatesMapLease {
	public:
		explicit CStatesMapLease(CConstructionMatcher& matcher);
		~CStatesMapLease();
		CStatesMapLease(const CStatesMapLease&) = delete;
		CStatesMapLease& operator=(const CStatesMapLease&) = delete;

		CPositionStatesMap* Get() const { return map; }

	private:
		CConstructionMatcher& matcher;
		CPositionStatesMap* map;
	};

	const CSentenceFindingContext& context;
	const CSentenceFindingLog& log;
	const CSemanticDictionary& dictionary;
	const CLexicalStructure& structure;
	const CTextInterval& interval;
	CSentenceGraph& graph;

	CConstructionSet constructions;
	std::uint32_t virtualPunctuators = 0;
	const std::int32_t emptyPunctuator;
	const std::int32_t sentenceEndPunctuator;
	CConstructionSet openConstructions; // may begin anywhere
	std::array<CConstructionSet, 32> constructionsOfLeftBracket;
	std::array<CArray<int>, 32> rightBracketEnds; // where each punctuator stands that may end a construction, ascending
	CArray<int> firstWordEnds;                    // by position: of the words that begin there or later

	bool isSecondPass = false;
	bool isEmergency = false;
	int horizon = -1;
	int generation = 0;
	int depth = -1; // of searches inside each other
	int segmentCount = 0;
	int badCapitalizationCount = 0;
	CPositionMap<CModelSearchCache> searchCache;
	CArray<std::unique_ptr<CPositionStatesMap>> statesMaps;
	std::size_t leasedStatesMaps = 0; // the first ones, since matches lie inside each other
	std::optional<CHashMap<const CLexicalSegment*, CQuality>> punctuatorQualities; // made on first use

	void collectBrackets(const CConstructionSet& available);
	void forgetSearches(int newHorizon);
	bool hasBracket(std::int32_t punctuator) const
	{
		return punctuator != UndefinedPunctuator && punctuator != emptyPunctuator;
	}
	bool isRealBracket(std::int32_t punctuator) const
	{
		return punctuator != UndefinedPunctuator && (virtualPunctuators >> punctuator & 1) == 0;
	}
	static bool sharesLeftBracket(const CBracketedConstruction& parent, const CBracketedConstruction& child);
	static bool sharesRightBracket(const CBracketedConstruction& parent, const CBracketedConstruction& child);

	// Searching: ConstructionMatcher.cpp
	static constexpr int NoSharedBracket = -1;
	struct CSteps {
		int Reached;
		bool HasNonSpace;
	};
	bool findConstructionAt(CModelSearchCache& cache, const CBracketedConstruction& construction, int position);
	bool MatchConstructionAt(CModelSearchCache& cache, const CBracketedConstruction& construction, int position);
	bool HasArcOfConstructionAt(const CBracketedConstruction& construction, int position) const;
	void logFailure(const CBracketedConstruction& construction, int position) const;
	int findSearchEnd(const CBracketedConstruction& construction, int internalBegin) const;
	void findFirstWordEnds();
	bool isAtSentenceStart(const CBracketedConstruction& construction, int firstWordEnd) const;
	bool RunForward(CModelMatch& match);
	bool isTooLong(const CModelMatch& match, int position, int maxWords) const;
	int StepOverEmbeddedConstructions(CModelMatch& match, int position, int sharedLeftBracketEnd,
	                                  const CStateQualityList& states);
	CConstructionSet findCandidatesAt(int position) const;
	bool stepOverChild(CModelMatch& match, const CBracketedSegment& child, CStateQualityList states) const;

	// Reading: ConstructionReading.cpp
	template <class TStepOverChildren>
	int stepFrom(CModelMatch& match, int position, const CStateQualityList& states,
	             TStepOverChildren stepOverChildren) const;
	CSteps StepOverSegments(CModelMatch& match, int position, const CStateQualityList& states) const;
	void StepBackOverSegments(CModelMatch& match, int position, const CStateQualityList& states) const;
	CStateQualityList readSegment(const CModelMatch& match, const CLexicalSegment& segment,
	                              const CStateQualityList& states, TReading reading) const;
	static CConstructionTransitions GetSegmentSymbolStates(const CBracketedConstruction& construction,
	                                                       const CLexicalSegment& segment);
	bool StepOverMovedPunctuators(const CBracketedConstruction& construction, std::uint32_t punctuators, int position,
	                              CStateQualityList& states, TReading reading) const;
	bool AddStates(CModelMatch& match, int position, const CStateQualityList& states) const;

	// Closing: ConstructionClosing.cpp
	struct CCapitals {
		CTextCapitalizations Fulfilled;
		bool HasPenalty;
	};
	bool isFarFromRightBracket(const CModelMatch& match, int position) const;
	bool FinishAt(CModelMatch& match, int position, const CStateQualityList& states);
	static bool isRightBracket(const CModelMatch& match, const CLexicalSegment& segment);
	bool isGoodRightBracket(const CModelMatch& match, const CLexicalSegment& segment);
	bool finishWithChild(const CModelMatch& match, const CBracketedSegment& child, CStateQualityList& reached) const;
	CStateQualityList StepOverSharedRightBracket(const CModelMatch& match, const CLexicalSegment& bracket) const;
	CStateQualityList StepOverMovedRightBracket(const CModelMatch& match, int position);
	std::u16string_view findObstacle(const CModelMatch& match, int internalEnd, int end) const;
	std::optional<CCapitals> checkCapitals(const CModelMatch& match, int internalEnd) const;
	CBracketedSegment* findFoundSegment(const CModelMatch& match, int internalEnd, int end) const;
	bool AddFoundSegment(CModelMatch& match, int internalEnd, int end, bool isShared, const CStateQualityList& states);
	void shrinkEnd(CModelMatch& match, int foundEnd);

	// Conditions: ConstructionConditions.cpp
	// -1 when the construction can't begin there.
	int FindLeftBracketEnd(const CBracketedConstruction& construction, int position,
	                       const CLexicalSegment*& leftPunctuator) const;
	static bool MatchesBracketVariants(const CModelMatch& match, const CLexicalSegment& rightPunctuator);
	static bool CheckWordCapitalization(const CModelMatch& match, const CLexicalSegment& word);
	static bool CheckChildCapitalization(const CModelMatch& match, const CBracketedSegment& child);
	static bool canRead(const CModelMatch& match, const CLexicalSegment& segment);
	static bool canHave(const CModelMatch& match, const CBracketedSegment& child);
	bool IsSingleWordInBrackets(const CBracketedSegment& segment) const;
	bool HasMatchEndingBeforeSpaces(const CModelMatch& match, int position) const;
	bool IsPunctuatorQualityAcceptable(const CLexicalSegment& punctuator);
	void EvaluatePunctuatorQualities();
	bool CheckNeighbourConstructions(const CBracketedSegment& segment) const;
	bool IsSplitIntoTwo(const CBracketedSegment& segment) const;
	bool IsFollowedBySameConstruction(const CBracketedSegment& segment) const;

	// Checking: ConstructionCheck.cpp
	enum class TMovedPunctuators { Read, Skip };
	CQuality findChildren(CBracketedSegment& segment);
	CQuality RunBackward(CModelMatch& match, TConstructionStates finalStates);
	void stepBackOverChildren(CModelMatch& match, int position, const CStateQualityList& states);
	bool StepBackOverChild(CModelMatch& match, CBracketedSegment& child, TMovedPunctuators movedPunctuators,
	                       CStateQualityList states);
	void StepBackOverSharedRightBracket(CModelMatch& match, const CStateQualityList& states);
	bool StepBackOverMovedRightBracket(CModelMatch& match, const CStateQualityList& states);
	CQuality AttachChildren(CModelMatch& match, CBracketedSegment& segment, CQuality bestQuality);
	int AttachChildrenAt(CModelMatch& match, int position, int sharedLeftBracketEnd, const CStateQualityList& states,
	                     CBracketedSegment& segment, CQuality bestQuality);
};

// Everything that can be read at a position. Constructions inside are the business of
// stepOverChildren(position, sharedLeftBracketEnd, states), which answers how far it got.
template <class TStepOverChildren>
int CConstructionMatcher::stepFrom(CModelMatch& match, int position, const CStateQualityList& states,
                                   TStepOverChildren stepOverChildren) const
{
	const bool canHaveChildren = states.Intersects(match.Construction.GetEmbeddedBCInputStates());
	int reached = position;
	if (position == match.InternalBegin && match.HasLeftBracket() && canHaveChildren)
		reached = stepOverChildren(match.Begin, position, states);
	if (position < match.MaxInternalEnd) {
		const CSteps steps = StepOverSegments(match, position, states);
		reached = std::max(reached, steps.Reached);
		if (steps.HasNonSpace && canHaveChildren)
			reached = std::max(reached, stepOverChildren(position, NoSharedBracket, states));
	}
	return reached;
}
