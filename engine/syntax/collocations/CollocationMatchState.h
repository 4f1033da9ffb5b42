#pragma once

#include "syntax/collocations/CollocationWords.h"
#include "syntax/collocations/PreciseCollocationMatcher.h"

// The items below one that has matched, in their order in the dictionary; no item has the same filler twice.
using CPreciseItemMatches = CShortArray<CPreciseCollocationMatcher::CItemMatch, 4>;
void AddPreciseItemMatch(CPreciseItemMatches& matches, const CPreciseCollocationMatcher::CItemMatch& match);

// What one call of CPreciseCollocationMatcher needs to decide whether a word is an item. It takes no memory and reads
// no option until it is first asked.
class CMatchState {
public:
	const CPreciseCollocationMatcher& Settings;
	// Also for items that don't say so, except in idioms. Left open, the options decide.
	std::optional<bool> AllowFreeChildren;

	explicit CMatchState(const CPreciseCollocationMatcher& settings) : Settings(settings) {}

	// Whether the word is the item, with all that is below it. Only a success adds matches.
	bool MatchItem(const CCollocationItem& item, CPreciseConstituent& word, CPreciseItemMatches& matches);
	// The same for a root: the answers about other items are forgotten.
	bool MatchRoot(const CCollocationItem& root, CPreciseConstituent& word, CPreciseItemMatches& matches);
	// The same, worked out once for each root; none for a failure.
	const CPreciseItemMatches* MatchItemCached(const CCollocationItem& item, CPreciseConstituent& word);

	// Whether the word of an item may fill a slot, and may be this filler of it.
	bool IsItemAdmissibleInSlot(const CCollocationItem& item, const CPreciseConstituent& parent, int slot) const;
	bool AllowsFillerSemanticSlot(const CCollocationItem& item, const CPreciseFillerLink& filler) const;
	// Whether it may have children that are no items.
	bool AllowsFreeChildren(const CCollocationItem& item);

private:
	COrderedMap<CItemAtWord, std::optional<CPreciseItemMatches>> results;

	bool hasMeaningOf(const CCollocationItem& item, const CPreciseConstituent& word) const;
	bool hasSemantemesOf(const CCollocationItem& item, const CPreciseConstituent& word) const;
	CPreciseConstituent* findLastController(const CPreciseConstituent& proform) const;
	bool matchController(const CCollocationItem& item, CPreciseConstituent& controller, CPreciseItemMatches& matches);
	bool matchChildren(const CCollocationItem& item, CPreciseConstituent& word, CPreciseItemMatches& matches);
};
