#pragma once

#include "synthesis/models/SlotVariant.h"

class CConstituentHypothesis;

// One place that a child may get: a slot of its parent, and what the child becomes there.
struct CChildDiathesisVariant : CSlotVariant {
	// A variant that the next child may have then.
	struct CContinuation {
		CChildDiathesisVariant* Variant;
		CQuality PairPenalty;

		CQuality GetCompletionQuality() const { return Variant->CompletionQuality + PairPenalty; }
	};

	CChildDiathesisVariant() = default;
	CChildDiathesisVariant(CSlotVariant slot, const CConstituentHypothesis& hypothesis, int position)
		: CSlotVariant(std::move(slot)), Hypothesis(&hypothesis), Position(position)
	{
	}

	const CConstituentHypothesis* Hypothesis = nullptr;
	int Position = 0; // of the child

	CQuality SlotPenalty;
	CQuality ModelQuality; // of the child's class with the values that the slot leaves it
	CQuality AlternativePenalty;
	CQuality Normalization; // the best slot of each child counts nothing
	CQuality GetOwnQuality() const;

	// It stands for other ways to say what the child says, which are worked out when its turn comes.
	bool IsDeferred = false;

	// ---- For the search

	CQuality CompletionQuality = ImpossibleQuality; // of the best combination from this child on
	CArray<CContinuation> Continuations;            // best first
	int LastQueued = -1;                            // continuations up to this one keep their places

	// A forced combination has a copy of its first variant, with a penalty.
	bool IsExcluded() const { return original != nullptr ? original->isExcluded : isExcluded; }
	void Exclude() { (original != nullptr ? original->isExcluded : isExcluded) = true; }
	CChildDiathesisVariant CopyForForcedCombination(CQuality penalty);

private:
	bool isExcluded = false;
	CChildDiathesisVariant* original = nullptr;
};

// One variant for each child, in their order.
using CChildDiathesis = CArray<CChildDiathesisVariant*>;
