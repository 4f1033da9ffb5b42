#pragma once

#include "syntax/precise/PreciseConstituent.h"
#include "syntax/word_order/OrderSide.h"

class CReachedQualities;

// Decides whether children stand in an order that the rules of their parent's paradigm allow, how good that order is,
// and what it says about the grammar values of all of them.
//
// It lives on the stack for one question, or is given one sequence of slots after the other. A quality that IsFailed
// refuses the order. A paradigm without order rules allows every order at no cost; one that has rules, of which the
// model or the constituent has none left, allows no order.
class COrderChecker {
public:
	using TSide = CSurfaceSlot::TSide;
	using CEntry = COrderEntry;
	using CSide = COrderSide;
	using CPositionRecord = COrderPositionRecord;
	using CGrammemes = CShortArray<TGrammeme, 4>;

	// In a sequence of slots.
	static constexpr std::uint16_t CoreMarker = 0x7FFF;

	// Whether an obligatory place may stay empty, because a child that conjuncts share may still come to fill it.
	enum class TEmptyPlace : bool { Excused, Refused };
	// Conjuncts are only some of their parent's children: what the others would fill is not missed.
	enum class TSequence : bool { AllChildren, Conjuncts };

	// The rough constituent may be missing.
	COrderChecker(const CPreciseModel& model, const CGenericConstituent* rough);

	bool HasOrderRules() const { return rules != nullptr; }

	// ---- A sequence of slots

	// In the order of the text. Values are given for all places of the sequence, or for none. False when there are too
	// many on a side.
	bool SetChildSlots(std::span<const std::uint16_t> slots, std::span<const CGrammarValueSet> values = {});
	// That of the best rule that allows it; impossible without one.
	CQuality CalculateSequenceQuality(TSequence sequence);

	// ---- A precise constituent

	// How good its order is, against the best rule that allows it. Answers these rules, out of the constituent's own;
	// the mask may be that very member.
	CQuality CheckConstituent(const CPreciseConstituent& constituent, TOrderRuleMask& passed);
	// Afterwards: the order positions that the filler of a slot may have. None where order doesn't concern it.
	CGrammemes GetPositionGrammemes(int child) const;

	// What it costs to give it one more child, at the outer edge of a side.
	CQuality CalculateEdgeChildQuality(const CPreciseConstituent& constituent, std::uint16_t slot,
	                                   const CGrammarValueSet& childValue, TSide side);

	// These two change the values of a constituent of a single tree and of its children, in part also where they fail.
	// Keeps all that some rule allows. Empty places are excused only on a side where the model may have a conjunct.
	bool FilterGrammarValues(CPreciseConstituent& constituent, TEmptyPlace emptyPlace);
	// Settles on the best rules, and on one position for each child. The links are those of shared children, which
	// count where they stand in the text. Answers the rules that still hold; the mask may be the constituent's own.
	CQuality AssignPositionGrammemes(CPreciseConstituent& constituent, CNonTreeLinkSpan links, TOrderRuleMask& held);

private:
	template <class TPositions>
	class CItemMatcher;
	// Whether a sequence inside a free group may do without members that could be filled but aren't.
	enum class TAllowedSlots : bool { Ignored, Accepted };
	struct CItemGroup;
	struct CSegmentation;

	const CPreciseModel& model;
	const CGenericConstituent* const rough;
	const CObjectList<CCommunicativeForm>* const rules; // may be missing

	CGrammarValueSet grammarValue; // conditions are tested on it
	CSide left{TSide::Left};
	CSide right{TSide::Right};
	bool isTolerant = false;
	int matchCounter = 0; // the last stamp given
	struct CAllowedSlots {
		CDynamicBitSet Left;
		CDynamicBitSet Right;
	};
	std::optional<CAllowedSlots> allowedSlots;

	// Setting up: OrderCheckerEntries.cpp
	bool CollectConstituentEntries(const CPreciseConstituent& constituent, CNonTreeLinkSpan links);
	void PreparePositionRecords();
	CAllowedSlots CalculateAllowedSlots() const;
	const CDynamicBitSet& allowedSlotsOf(const CSide& side);
	bool CanSlotStillBeFilled(const CSide& side, const COrderItem& item);

	// One side: OrderCheckerMatching.cpp
	template <class TPositions>
	CQuality matchSide(CSide& side, const CCommunicativeForm& rule, TEmptyPlace emptyPlace);
	bool MatchSidePositions(CSide& side, const CCommunicativeForm& rule, TEmptyPlace emptyPlace);
	CQuality MatchSideQualities(CSide& side, const CCommunicativeForm& rule, TEmptyPlace emptyPlace);
	bool ApplyItemQualities(CSide& side, const COrderItem& item, CReachedQualities& reached, TEmptyPlace emptyPlace,
	                        TAllowedSlots allowed);

	// Rules: OrderChecker.cpp
	template <class TVisit>
	void visitRules(TOrderRuleMask mask, TVisit visit) const
	{
		for (; mask != 0 && std::countr_zero(mask) < rules->Count(); mask &= mask - 1)
			visit(*(*rules)[std::countr_zero(mask)], TOrderRuleMask{1} << std::countr_zero(mask));
	}
	bool holds(const CGrammarValueExpression* condition) const;
	CQuality qualityOf(const CCommunicativeForm& rule) const;
	TEmptyPlace emptyPlaceOn(const CSide& side, TEmptyPlace wanted) const;
	CQuality EvaluateRuleQualities(const CCommunicativeForm& rule, TEmptyPlace emptyPlace);
	CQuality evaluateAndRecord(const CCommunicativeForm& rule, TEmptyPlace emptyPlace);
	CQuality CalculateEdgeChildQualityForRules(TOrderRuleMask mask, CSide& side);
	CQuality CalculateRuleEdgeQuality(const CCommunicativeForm& rule, CSide& side);

	// Grammar values: OrderCheckerGrammemes.cpp
	TGrammeme positionGrammemeOf(const COrderItem& item) const;
	CGrammemes matchedGrammemesOf(const CPositionRecord& record) const;
	bool RestrictEntryPositionGrammemes(const CPreciseConstituent& constituent) const;
	bool AssignDefaultPositionGrammeme(const CPreciseConstituent& constituent,
	                                   const CDynamicBitSet& covered = {}) const;
	CArray<CItemGroup> GroupSideItems(const CSideExpression& items) const;
	bool ApplyItemGroup(CSide& side, const CItemGroup& group, CReachedQualities& reached);
	CSegmentation SegmentSide(CSide& side, const CCommunicativeForm& rule);
	bool ApplySegmentGrammemes(const CPreciseConstituent& constituent, const CSegmentation& leftSegments,
	                           const CSegmentation& rightSegments) const;
};
