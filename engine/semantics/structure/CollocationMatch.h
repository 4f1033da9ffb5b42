#pragma once

#include "base/DynamicBitSet.h"

class CCollocationItem;
class CConstituent;
struct CCollocationItemMatch;

// Where a collocation stands in a tree of meanings: a tree of its own, in which items and their nodes alternate.

// One node in the place of one item.
struct CCollocationNodeMatch {
	static constexpr int NoPosition = -1;

	const CCollocationItem* Item = nullptr;
	// Of the class and the slot that fitted, in the lists of the item.
	int ClassPosition = NoPosition;
	int SlotPosition = NoPosition;
	CConstituent* Constituent = nullptr;
	bool HasFreeChildren = false;
	CArray<CCollocationItemMatch> ChildMatches; // no initialiser: it would need the whole type here
	// By their indexes among the children, and then the detached subtrees, of the node.
	CDynamicBitSet UsedByChildItems = {};
	CDynamicBitSet UsedByAdditionalItems = {};

	bool IsUsed(int child) const { return UsedByChildItems.Contains(child) || UsedByAdditionalItems.Contains(child); }
	void MarkUsed(int child, bool isAdditional)
	{
		(isAdditional ? UsedByAdditionalItems : UsedByChildItems).Add(child);
	}
};

using CCollocationNodeMatches = CArray<const CCollocationNodeMatch*>;

// All nodes that stand for an item below one parent. That of a root item is the whole match, and has one node.
struct CCollocationItemMatch : CManaged {
	const CCollocationItem* Item = nullptr;
	bool IsAdditional = false;
	const CCollocationItem* PairedItem = nullptr; // the conjunct of an item that heads a conjunction
	CArray<CCollocationNodeMatch> NodeMatches;

	// Parents come first in these. All nodes, …
	CCollocationNodeMatches CollectAllMatches() const;
	// … those whose items say where they hang on the meaning of the whole …
	CCollocationNodeMatches CollectReattachedMatches() const;
	// … and all but those of additional items and what is below them.
	CCollocationNodeMatches CollectMainMatches() const;
	// Whether the main nodes of another match are all among its own.
	bool Covers(const CCollocationItemMatch& other) const;
};
