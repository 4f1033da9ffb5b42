#pragma once

#include "semantics/structure/CollocationMatch.h"

#include <optional>

class CCollocation;
class CSemanticDictionary;
class CSemanticStructure;

// Tells whether a collocation, a term or an idiom stands at a node of a tree of meanings, and changes nothing. It is
// greedy: items come in their order, and each takes all children that it fits and that are still there.
class CCollocationChecker {
public:
	const CSemanticStructure* Structure;
	const CSemanticDictionary* Dictionary;
	bool UseSemanticValue = false; // rather than the semantemes of the source class
	bool CheckLinks = true;
	bool CheckGrammarValue = true;
	bool UseDebugExclusions = false;
	bool IsExcluded = false; // the options name the last collocation, and the log is on

	// None if it doesn't. The collocation is one of the node's source class.
	std::unique_ptr<CCollocationItemMatch> CheckCollocation(const CCollocation& collocation, CConstituent& constituent);
	// Only the additional children of an item, among those of a node that are not used; none if they aren't there.
	std::unique_ptr<CCollocationItemMatch> MatchAdditionalItems(const CCollocationItem& item, CConstituent& constituent,
	                                                            CDynamicBitSet usedChildren) const;

	// ---- What must stay true of a match

	// The place of the class that accepts the node in the item's list, or NoPosition without a list.
	std::optional<int> MatchItemClass(const CCollocationItem& item, const CConstituent& constituent) const;
	bool CheckForbiddenItems(const CCollocationNodeMatch& match) const;
	// Also notes them in the match: under the item that stands for them, if there is one.
	bool CheckFreeChildren(CCollocationNodeMatch& match, const CCollocationItem* wildcard) const;

private:
	using CCandidates = CShortArray<CConstituent*, 8>;
	enum class TItemList : bool { Children, Additional };

	void applyDebugExclusion(const CCollocation& collocation);
	bool isControlledProform(const CConstituent& node) const;
	bool hasValuesOf(const CCollocationItem& item, const CConstituent& node) const;
	bool hasSemantemesOf(const CCollocationItem& item, const CConstituent& node) const;
	bool hasLinksOf(const CCollocationItem& item, const CConstituent& node) const;
	std::optional<int> checkAttachmentSlots(const CCollocationItem& item, const CConstituent& node,
	                                        std::size_t depth = 0) const;

	CCandidates collectCandidateChildren(const CConstituent& node) const;
	bool matchItemsBelow(CCollocationNodeMatch& match) const;
	bool matchItemList(CCollocationNodeMatch& match, TItemList list) const;
	bool matchItemAmong(const CCandidates& candidates, CCollocationItemMatch found,
	                    CCollocationNodeMatch& parent) const;
	bool matchItemAt(CCollocationItemMatch& match, CConstituent& child) const;

	bool orderAsCoordination(CCollocationItemMatch& match) const;
	bool arePairsConjoined(const CCollocationNodeMatch& match) const;
	bool checkItemReferences(const CCollocationItemMatch& root) const;
};
