#pragma once

#include "syntax/intermediate/ConstituentFragment.h"

#include <optional>

struct CLogCoordPosition;

// What the punctuators around a child cost, and what they ask for.
struct CSlotAttachmentResult {
	// They can't do without a conjunct on that side.
	bool LeftOpen = false;
	bool RightOpen = false;
	// As in a fragment.
	CQuality SlotPunctuationComponent;
	CQuality PunctuationComponent;
	CQuality CoordinationComponent;
	// Its SideQuality and its ContinuationQuality.
	CQuality FinalQuality;
	CQuality PathQuality;

	CQuality GetComponentSum() const { return SlotPunctuationComponent + PunctuationComponent + CoordinationComponent; }
};

// Explains the punctuators at both edges of one child over certain positions: by the slot, by conjunction rules, by the
// child itself and by what stands between it and the core. It lives on the stack of whoever attaches the child, who
// sets what it is asked about, prepares it for a slot and then evaluates it.
//
// A pair of the slot's punctuators is open when its outer one is not in the text. Either it belongs to the far end of
// a chain of conjuncts, and a conjunct must follow; or brackets or a stronger sign imply it, which counts where the
// parent ends with this child.
class CSlotAttachmentContext {
public:
	const CGenericConstituent* ParentGeneric;
	const CGenericConstituent* ChildGeneric;
	int Begin;
	int End;
	bool IsQuick = false;           // FinalQuality and PathQuality are not needed
	bool IsAtOutermostEdge = false; // the parent can't reach beyond the child
	CConjunctSides PossibleConjuncts;
	CConjunctSides OpenBorders; // a conjunct is needed there; Prepare adds to them
	// How the child accounts for the punctuators at its edges.
	const CPositionQualities* ChildLeftBorderQualities = nullptr;
	const CPositionQualities* ChildRightBorderQualities = nullptr;

	// From Prepare: of the slot's best pair of punctuators that stand at both edges, and of the best of all.
	CQuality BestCompleteQuality = ImpossibleQuality;
	CQuality BestQuality = ImpossibleQuality;

	CSlotAttachmentContext(const CGenericConstituent& parent, const CGenericConstituent& child, int begin, int end)
		: ParentGeneric(&parent), ChildGeneric(&child), Begin(begin), End(end)
	{
	}

	// Finds the pairs of punctuators that the slot admits here. False when there is none.
	bool Prepare(const CGenericChildSlot& slot, const CGrammarValueSet& parentValue,
	             const CGrammarValueSet& childValue);
	// Given how the path to the core accounts for those at the inner edge. False when some have no explanation.
	bool Evaluate(const CPositionQualities& innerQualities, CSlotAttachmentResult& result);
	// Whether they might all be explained, whatever that path is.
	bool EvaluateBest();
	// Raise the target by how the child in its slot accounts for the punctuators at an edge, plus an offset.
	void CollectLeftBorderQualities(const CSlotAttachmentResult& result, CQuality offset,
	                                CPositionQualities& target) const;
	void CollectRightBorderQualities(const CSlotAttachmentResult& result, CQuality offset,
	                                 CPositionQualities& target) const;

private:
	using TSide = CSurfaceSlot::TSide;
	enum class TPairs { Complete, All };
	enum class TOuterConjunct { Without, With };
	class CPairSearch;

	const CSurfaceSlot* surfaceSlot = nullptr;
	bool isOuterEdgeInChain = false; // that is what open pairs mean here
	bool needsOuterConjunct = false; // there are no other pairs
	// By the groups of punctuators at an edge: the best complete pair that has one of the group. Of open pairs the same
	// at the inner edge.
	CPositionQualities leftVariantQualities;
	CPositionQualities rightVariantQualities;
	CPositionQualities openVariantQualities;
	// By the groups at the inner edge, once they are asked for.
	CPositionQualities bracketQualities;

	bool isLeftChild() const;
	TSide outerSide() const { return isLeftChild() ? TSide::Left : TSide::Right; }
	int innerPosition() const { return isLeftChild() ? End : Begin; }
	const CLogCoordPosition& gapAt(int position) const;
	bool mayHaveInnerConjunct() const { return isLeftChild() ? PossibleConjuncts.Right : PossibleConjuncts.Left; }
	bool mayHaveOuterConjunct() const { return isLeftChild() ? PossibleConjuncts.Left : PossibleConjuncts.Right; }
	const CPositionQualities& innerVariantQualities() const
	{
		return isLeftChild() ? rightVariantQualities : leftVariantQualities;
	}

	bool isInnerEdgeOuterEdgeOfCore() const;
	bool HasSeparatorInsideCoreGap() const;
	void evaluateWithImpliedPunctuator(const CPositionQualities& innerQualities, CSlotAttachmentResult& result);
	bool evaluate(const CPositionQualities& innerQualities, TPairs pairs, TOuterConjunct outerConjunct,
	              CSlotAttachmentResult& result);
	CQuality rateWithoutSlot(int group, const CPositionQualities& innerQualities);
	CQuality rateIgnorableBrackets(std::uint32_t group) const;
	CQualityPair rateAsInnerSeparator(int group) const;
	CQuality rateAsOuterSeparator(int group) const;
	bool hasOuterSeparatorAtInnerEdge() const;
	void collectBorderQualities(TSide edge, const CSlotAttachmentResult& result, CQuality offset,
	                            CPositionQualities& target) const;
};
