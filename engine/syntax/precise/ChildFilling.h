#pragma once

#include "syntax/precise/PreciseGeneratorNode.h"

// One child of a sequence on its way to a node of its own.
struct CChildFilling {
	// What the child may be beside some value of its parent.
	struct CReading {
		CGrammarValueSet GrammarValue;
		const CPreciseModel* Model = nullptr; // none until it is found or made
	};

	CChildExtent Extent;
	// Under any model of the parent: a failure here holds for all sequences. And under that of this sequence.
	CReading AsFiller = {};
	CReading UnderModel = {};
	CPreciseConstituentsGraphGenerator::CNode* ChildNode = nullptr;

	const CConstituentFragment& GetFragment() const { return *Extent.Fragment; }
	const CSurfaceSlotInstance& GetSlotInstance() const { return *Extent.Fragment->Link->SlotInstance; }

	// Narrows a value of the child by the slot and a value of the parent, and takes its model if that has been made.
	// False when it is clear already that there is none.
	bool LookUpChildModel(CReading& reading, const CGrammarValueSet& child, CGrammarValueSet parent) const;
	// Makes the model unless it was found. False when there is none.
	bool CreateChildModel(CReading& reading) const;
};

// A child with its neighbours: whether they may be its conjuncts, and how far those in its slot reach that may share
// dependents with it. The search for sequences must come to the same when it asks for known failures.
CChildExtent CalculateChildExtent(std::span<const CConstituentFragment* const> children, int index);
// Null if it can have none.
CGrammarValueSet CalculateChildGrammarValue(const CChildExtent& extent);
// Tells the parent, so that no more sequences are proposed that have the child in this way.
void MarkChildAttachmentFailed(const CChildExtent& extent, TKnownFailure failure);
