#pragma once

#include "base/DynamicBitSet.h"
#include "dictionary/grammar_values/GrammarValueSet.h"
#include "foundation/FixedPoint.h"

// One way to settle a precise model: the value of an arc, a lexeme, and a form of each level that was looked at so far.
struct CFormHypothesis {
	CGrammarValueSet GrammarValue;
	CQuality Quality = {};
	// What has been charged for agreeing only in a rare way: children, by index, and the chain of parents.
	CDynamicBitSet FailedItems = {};
	bool ChainFailed = false;
	// It stands for several, so its value may allow more, and its quality be better, than any of them.
	bool IsMerged = false;
};
