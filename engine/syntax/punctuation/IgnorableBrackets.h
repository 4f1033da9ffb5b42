#pragma once

#include "syntax/precise/PreciseConstituent.h"
#include "syntax/rough/ConstituentSide.h"

struct CBracketPunctuators;

// Brackets that may be ignored, such as quotes around a few words, as a precise constituent sees them among its
// children.
struct CBracketArc {
	const CBracketPunctuators* Brackets;
	bool IsConfirmed; // they enclose whole children
};
using CBracketArcs = CShortArray<CBracketArc, 4>;

// Those whose left, or right, bracket stands at a position and matters there.
template <TCoreSide Side>
CBracketArcs CollectBracketArcs(const CPreciseConstituent& parent, int position);
// Allows the punctuators of these brackets.
template <TCoreSide Side>
void AddBracketArcVariants(const CPreciseConstituent& parent, int position, CPunctuatorsRequest& request);
