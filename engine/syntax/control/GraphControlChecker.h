#pragma once

#include "syntax/control/ConstituentMarks.h"
#include "syntax/precise/PreciseConstituentLog.h"

class CPreciseNonTreeLink;

// Checks control on a whole precise graph, before trees are drawn from it: it tries links outside the tree, and refuses
// or narrows the constituents that none of them serves. What it makes for that is of no use afterwards; the state of
// the graph's own constituents is its result. One checker serves one pass over one graph.
//
// The steps that need no links stand apart, in ConstituentMarks.h and GraphNarrowing.h.
class CGraphControlChecker {
public:
	using CRoots = std::span<CPreciseConstituent* const>;
	using CLinkIndex = CPreciseConstituentMap<CArray<CPreciseNonTreeLink*>>;

	// --- What a pass works with

	CConstituentMarks Marks;
	// The children that analysis supplies, by the identity of their parent.
	CIdentityMap<CRequiredFillingEntry> Attachments;
	// All registered links; and those whose proform has a parent.
	CLinkIndex LinksByProform;
	CLinkIndex LinksByParent;

	// --- The debug log

	// The rough constituent whose supplied children and links are shown in detail.
	int DebugConstituentId = CGenericConstituent::NoConstituent;
	std::optional<TPreciseLogMode> OutputMode; // none: the graph is not written

	// Reads the options of the current engine context.
	CGraphControlChecker();
	CGraphControlChecker(const CGraphControlChecker&) = delete;
	CGraphControlChecker& operator=(const CGraphControlChecker&) = delete;

	// --- The two passes

	// Removes the roots that have no valid tree left; the others keep their order.
	void Check(CPreciseConstituents& roots);
	// For a graph whose control is not to be checked: narrows and rates, but refuses nothing.
	enum class TGraphKind : bool { Ordinary, Emergency };
	void RunLightPass(CRoots roots, TGraphKind kind);

	// Both end with this (GraphControlCheckerLog.cpp).
	void WriteGraphToXml(CRoots roots, TGraphKind kind) const;
};
