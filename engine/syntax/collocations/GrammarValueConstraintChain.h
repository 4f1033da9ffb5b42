#pragma once

#include "dictionary/grammar_values/GrammarValueSet.h"

class CSurfaceSlotInstance;

// The way from a word up through its ancestors, for asking whether they can follow a narrower value of the word: by
// agreement each of them narrows the next.
//
// A link stands for the chain that begins with it. Who descends through a tree keeps one on the stack for each step:
//     const CGrammarValueConstraintChain aboveRoot;
//     const CGrammarValueConstraintChain aboveChild(aboveRoot, rootValue, slotOfChild);
class CGrammarValueConstraintChain {
public:
	CGrammarValueConstraintChain() = default; // the empty chain
	// The chain above the parent must live longer.
	CGrammarValueConstraintChain(const CGrammarValueConstraintChain& aboveParent, CGrammarValueSet parentValue,
	                             const CSurfaceSlotInstance& slot)
		: next(&aboveParent), parentValue(std::move(parentValue)), slot(&slot)
	{
	}
	CGrammarValueConstraintChain(CGrammarValueConstraintChain&&, CGrammarValueSet,
	                             const CSurfaceSlotInstance&) = delete;

	bool IsEmpty() const { return next == nullptr; }

	bool IsSatisfiedBy(const CGrammarValueSet& filler) const;
	// The same, and narrows the value by the condition of the first slot; in part also where the answer is false.
	bool Check(CGrammarValueSet& filler) const;
	// False where a rule with rare variants has no regular one for the filler and its parent.
	bool CheckRegularAgreement(const CGrammarValueSet& filler) const;

private:
	const CGrammarValueConstraintChain* next = nullptr;
	CGrammarValueSet parentValue;
	const CSurfaceSlotInstance* slot = nullptr;
};

// The other direction: a child that a word must agree with, and the slot that it fills.
struct CAgreementPair {
	CGrammarValueSet ChildValue;
	const CSurfaceSlotInstance* Slot;

	// False where a rule with rare variants has no regular one for the two.
	bool CheckRegularAgreement(const CGrammarValueSet& parent) const;
};

// Narrows the value of a word to what suits its ancestors and its children; in part also where the answer is false.
bool NarrowByRelatives(const CGrammarValueConstraintChain& parents, std::span<const CAgreementPair> children,
                       CGrammarValueSet& value);
// Narrows it only in the categories where it has something in common with another value.
void NarrowAgreeingCategories(const CGrammarValueSet& other, CGrammarCategoryKinds untouched, CGrammarValueSet& value);
