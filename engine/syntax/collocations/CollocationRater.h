#pragma once

#include "syntax/collocations/CollocationWords.h"
#include "syntax/collocations/PreciseCollocationMatcher.h"

// What the items of collocations are worth, wherever they stand.
//
// An obligatory item is glued to its parent; the items that are glued together form a group. Each group bears a part
// of the cost of its collocation, the less the more items lie above it.
class CCollocationItemValues {
public:
	explicit CCollocationItemValues(const CQualityCalculator& calculator) : calculator(calculator) {}

	CQuality Get(const CCollocationItem& item);

private:
	const CQualityCalculator& calculator;
	COrderedMap<const CCollocationItem*, CQuality> values;
};

// An item that pays for something together with others.
struct CPayingItem {
	const CCollocationItem* Item;
	CQuality Value;
	CQuality Share = {};
};
// Gives all equal shares, as far as their values go, and answers what is left to pay. Sorts them by their values.
CQuality ShareAmongItems(CQuality cost, std::span<CPayingItem> items);

// Gives the links of matches their bonuses, during one run of the matcher. A link keeps the best that it is offered.
class CCollocationRater {
public:
	using CMatch = CPreciseCollocationMatcher::CMatch;

	CCollocationRater(const CPreciseCollocationMatcher& matcher, CCollocationItemValues& itemValues)
		: matcher(matcher), itemValues(itemValues)
	{
	}

	// Answers whether a link has gained.
	bool Rate(const CMatch& match);

private:
	using CItemMatch = CPreciseCollocationMatcher::CItemMatch;
	// The classes of a word that may stand for an item, and how much worse they are than its best one.
	struct CClassFilter {
		CDynamicBitSet Classes;
		CQuality Loss;
	};

	const CPreciseCollocationMatcher& matcher;
	CCollocationItemValues& itemValues;
	COrderedMap<CItemAtWord, CClassFilter> filters;

	CQuality rateEntry(const CMatch& match, const CItemMatch& entry);
	const CClassFilter& getClassFilter(const CCollocationItem& item, const CPreciseConstituent& word);
	CQuality calculateSemanticSlotPenalty(const CItemMatch& entry);
};
