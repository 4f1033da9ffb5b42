#pragma once

#include "dictionary/forms/OrderRule.h"
#include "syntax/models/QualityCalculator.h"
#include "synthesis/word_order/SourceOrder.h"

// The order of a word's children is synthesized in steps: an order rule says where each may stand (OrderLayout.h), its
// orders come best first (TemplateOrder.h), children without a place join them (OrderCompletion.h), and the best order
// of all rules wins (OrderSearch.h). OrderSynthesizer.h does all this for a node.

// A child that has to find its place, and what the quality of a place depends on.
struct COrderedChild {
	static constexpr std::uint16_t UndefinedParadigm = 0xFFFF;

	CConstituent* Child = nullptr;
	std::uint16_t SurfaceSlot = UndefinedSurfaceSlot;
	std::uint16_t Paradigm = UndefinedParadigm;
	std::uint16_t NextConjunctSlot = UndefinedSurfaceSlot; // that of its next conjunct, if it is another one
	int Size = 0;                                          // in words, with its conjuncts
	int SourcePosition = NoSourcePosition;
	bool CanBeLeft = true;
	bool CanBeRight = true;
	bool CanStayUnplaced = false;
	const CTranslation* CollocationMember = nullptr; // its part in a collocation of its parent

	// To stand on a side where it didn't in the source text; and on the wrong side of a sibling that is no shorter.
	CQuality LeftSidePenalty;
	CQuality RightSidePenalty;
	CQuality InversionPenalty;
};

// One place where a child may stand.
struct COrderPlacement {
	static constexpr int Unplaced = INT_MAX;

	const COrderedChild* Child = nullptr;
	int Position = Unplaced; // counted from left to right, over all that a rule allows
	bool IsLeft = false;     // of the word
	const COrderItem* Item = nullptr;
	CQuality PlaceQuality;
	CQuality DistanceQuality;
	CQuality SideChangePenalty;

	bool IsPlaced() const { return Position != Unplaced; }
	CQuality OwnQuality() const { return PlaceQuality + DistanceQuality + SideChangePenalty; }
};

// The children from left to right. The first ones stand left of their parent's own word.
struct CChildrenOrder {
	CArray<COrderPlacement> Placements;
	int LeftCount = 0;
};

// The children of one word, and what their order is judged by under every rule.
struct COrderTask {
	// A quick search rates neither the sequence of slots nor all-or-none groups, and tries the children of one slot
	// only in the order of the source text.
	enum class TSearch : bool { Quick, Thorough };

	const CQualityCalculator& Calculator;
	TSearch Search = TSearch::Quick;

	// The word.
	const CGrammarValueSet& GrammarValue;
	const CSemanticClass& Class;
	COrderedWord Word = {TParentSlotLocation::Internal, /*IsElliptic=*/false};
	int ChildCount = 0;                        // with those that need no place
	const CSurfaceSlot* SurfaceSlot = nullptr; // that it fills; may be missing

	CShortArray<COrderedChild, 8> Children = {}; // by their positions in the source text
	CDynamicBitSet LinearOrderVariables = {};    // that can hold one of them

	bool IsThorough() const { return Search == TSearch::Thorough; }
};

// The slots of children from left to right, as statistics know them. Children without a place are left out.
class COrderedSlots {
public:
	void Add(const COrderPlacement& placement, bool isLeft)
	{
		const COrderedChild& child = *placement.Child;
		slots.push_back({.SurfaceSlot = child.SurfaceSlot, .Paradigm = child.Paradigm, .FillerCount = child.Size});
		leftCount += isLeft;
	}
	CQuality CalculateQuality(const COrderTask& task, const CCommunicativeForm& rule) const
	{
		return task.Calculator.Parameters().SlotCombinationsInOrderQualityCoeff *
		       task.Calculator.CalculateTemplateSlotCombinationsQuality(
				   task.Word, rule, {slots.begin(), static_cast<std::size_t>(slots.size())}, leftCount);
	}

private:
	CShortArray<CSlotChild, 16> slots;
	int leftCount = 0;
};

// For two siblings of which one stands before the other, but didn't in the source text. The shorter one counts.
inline CQuality CalculateInversionPenalty(const COrderedChild& earlier, const COrderedChild& later)
{
	const bool isInverted =
		earlier.SourcePosition >= later.SourcePosition && earlier.SourcePosition != NoSourcePosition;
	if (!isInverted)
		return CQuality();
	return earlier.Size < later.Size ? earlier.InversionPenalty : later.InversionPenalty;
}
