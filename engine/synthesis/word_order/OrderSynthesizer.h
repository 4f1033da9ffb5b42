#pragma once

#include "semantics/structure/SemanticStructure.h"
#include "synthesis/word_order/OrderSearch.h"

class CBracketedConstruction;

// Finds the order of one word's children, and on which side of the word each stands. Every order rule of the word's
// paradigm offers its orders, best first; children that a rule has no place for are put where they disturb least.
//
// It lives on the stack for one question. The word and its children need their models.
class COrderSynthesizer {
public:
	using TSearch = COrderTask::TSearch;
	enum class TOutcome : bool { OnlyRated, Arranged };
	// Whether children that conjuncts share stay on the side where they stand.
	enum class TSharedChildren : bool { MayMove, KeepSide };

	COrderSynthesizer(CConstituent& node, const CSemanticStructure& structure, TSharedChildren sharedChildren);

	// Rates the best order by its rule and by the places of the children. FailureQuality when no rule fits the word;
	// impossible when those that do allow no order: then children are arranged as in the source text.
	CQuality SynthesizeOrder(TOutcome outcome, TSearch search);

private:
	struct CSides {
		CArray<int> Left;
		CArray<int> Right;
	};
	// The constructions that may stand around the word; none where its order doesn't matter for them.
	struct CBrackets {
		const CConstituent* Owner = nullptr;
		CArray<const CBracketedConstruction*> Constructions;
	};

	CConstituent& node;
	const CSemanticStructure& structure;
	const TSharedChildren sharedChildren;
	COrderTask task;

	// Children.
	void CollectOrderedChildren(TOutcome outcome);
	COrderedChild describeChild(const CConstituentChild& entry, TOutcome outcome) const;
	void restrictSides(COrderedChild& child, const CConstituentChild& entry) const;
	void setSourceOrderPenalties(COrderedChild& child) const;
	bool isConjunctOfSibling(const CConstituent& child) const;

	// Arranging.
	void ApplyOrder(const CChildrenOrder& order);
	CChildrenOrder getDefaultOrder() const;
	CSides getSides(const CChildrenOrder& order) const;
	void appendWithConjuncts(CConstituent& child, CArray<int>& indexes) const;

	// What counts in an order besides its places: OrderSynthesizerQualities.cpp
	CQuality CalculateControlDirectionPenalty(const CChildrenOrder& order) const;
	CBrackets findBrackets() const;
	CQuality CalculateBracketedConstructionQuality(const CChildrenOrder& order, const CBrackets& brackets) const;
};
