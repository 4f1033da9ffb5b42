#pragma once

#include "syntax/precise/PreciseConstituent.h"

class CConstituentFragment;

// Brackets stand in the gaps between words, so logical positions don't tell whether two phrases claim the same one.
// A precise constituent is therefore built for bounds in the text, which its brackets and those below it must keep.

// Nodes of the lexical structure.
struct CTextBounds {
	int LeftBound;
	int RightBound;

	// The widest for some logical positions: both gaps belong to them.
	static CTextBounds Around(const CGenericConstituentsGraph& graph, int begin, int end);

	bool Contains(CTextBounds other) const { return LeftBound <= other.LeftBound && other.RightBound <= RightBound; }
	bool operator==(const CTextBounds&) const = default;
};

// Whether a rough constituent over these positions has no bracket of its own beyond the bounds.
bool KeepsBracketsWithin(const CGenericConstituent& rough, int begin, int end, CTextBounds bounds);

// The bounds of one of the children, given those of their parent: without the brackets of its neighbours. Bounds that
// shut out the same brackets come out equal, so that what was built for the one serves the other. A tolerant check lets
// a child share its opening bracket.
CTextBounds CalculateConstituentBounds(CTextBounds parent, std::span<const CConstituentFragment* const> children,
                                       int index, TCheckMode mode);
