#pragma once

#include "syntax/precise/PreciseConstituent.h"

// Checks a finished graph of precise constituents as a whole: what their places in it say about their grammar values,
// and whether all that needs a controller can have one. It lives on the stack for one pass.
class CGraphControlChecker {
public:
	// The rough constituent that the debug log follows in detail.
	int DebugConstituentId = CGenericConstituent::NoConstituent;

	// The main pass. It drops fillers, and roots; the others keep their order.
	void Check(CPreciseConstituents& roots);
	// In its place where control is not checked: narrows and rates, but drops nothing.
	enum class TGraphKind : bool { Ordinary, Emergency };
	void RunLightPass(std::span<CPreciseConstituent* const> roots, TGraphKind kind);
};
