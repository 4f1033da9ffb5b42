#pragma once

#include "foundation/PositionGraph.h"
#include "lexical/graph/LexicalSegment.h"
#include "lexical/sentences/StateQualityList.h"

// A place where a construction of the dictionary was found.
struct CBracketedSegment : CManaged {
	// Constructions inside that lie on a best reading of this one, with the quality of that reading.
	struct CChild {
		CBracketedSegment* Segment;
		std::int32_t Units;

		CQuality Quality() const { return CQuality(Units); }
	};

	int Begin = 0;
	int End = 0;
	int InternalBegin = 0; // the internal positions leave out the brackets
	int InternalEnd = 0;
	const CBracketedConstruction* Construction = nullptr;

	int Generation = -1; // of the search that found it last
	CTextCapitalizations Capitalization;
	TConstructionStates FinalStates = 0; // in which the automaton accepted it
	int FirstWordEnd = -1;

	CQuality ChildrenQuality;                     // of the best reading; impossible after a failed check
	CQuality BestTreeQuality = ImpossibleQuality; // of the best division of the text that has it

	bool IsMainSentence = false;
	bool IsEmergency = false;
	bool CapitalizationPenalty = false; // lacks the capitals that the construction wants
	bool NeedsChildren = false;         // can't be read without constructions inside
	bool IsBackwardChecked = false;
	bool IsReachableSentence = false; // on a best division of the text

	CArray<CChild> Children;

	bool IsPossible() const { return ChildrenQuality.IsPossible(); }
	bool HasLeftBracket() const { return Begin < InternalBegin; }
	bool HasRightBracket() const { return InternalEnd < End; }
	bool HasBothBrackets() const { return HasLeftBracket() && HasRightBracket(); }

	// What it costs to have it in a sentence, or as one.
	static constexpr CQuality CapitalizationCost = -QualityUnit;
	static constexpr CQuality EmergencyCost = CQuality(-5 * 1024);
	CQuality GetCost() const { return getCost(CapitalizationPenalty); }
	// A capital that the parent's first word lacks is not missed again.
	CQuality GetCostInside(bool isParentAtSentenceStart, int parentFirstWordEnd) const
	{
		return getCost(CapitalizationPenalty && !(isParentAtSentenceStart && FirstWordEnd == parentFirstWordEnd));
	}

private:
	CQuality getCost(bool isCapitalMissed) const
	{
		return ChildrenQuality + (isCapitalMissed ? CapitalizationCost : CQuality()) +
		       (IsEmergency ? EmergencyCost : CQuality());
	}
};

using CSentenceGraph = CGLD<CBracketedSegment>;
