#pragma once

#include "syntax/control/ConstituentMarks.h"
#include "syntax/control/GraphEllipsisChecker.h"
#include "syntax/precise/PreciseConstituentLog.h"

#include <variant>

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

private:
	using CLinkSet = CHashSet<const CPreciseNonTreeLink*>;
	using CSweepStep = void (CGraphControlChecker::*)(CPreciseConstituent&);

	// What constituents have in common that play the same part in control: their rough constituent, or for proforms the
	// entry under which they were made. An attachment is anchored by its model instead.
	struct CProformCacheEntry;
	using CControlIdentity =
		std::variant<std::monostate, const CGenericConstituent*, const CProformCacheEntry*, const CGenericModel*>;
	struct CProformKey {
		CControlIdentity Parent;
		const CSurfaceSlotInstance* Slot;
		CControlIdentity Anchor;
		int AnchorSlot = CPreciseConstituent::NoSlot;
		CControlIdentity Controller = {};
	};

	CGraphEllipsisChecker ellipsisChecker;
	// How many of Marks.Constituents, from the best on, the budget has been enough for.
	int sweptCount = 0;
	int liveLinkCount = 0;
	int linkBudget = 0;
	// In the last sweeps all links are known, so nothing is taken on trust, and each link that is found is confirmed.
	bool isStrict = false;
	CLinkSet confirmedLinks;
	bool isChanged = false; // pruning has refused a constituent
	CHashMap<const CPreciseConstituent*, bool> proformRequirementMemo;
	// By their children: the fillers that control has ruled out.
	CPreciseConstituentMap<CPreciseFillerLink*> droppedFillerVariants;

	// --- The steps of the main pass (GraphControlCheckerMainPass.cpp)

	std::span<CPreciseConstituent*> sweptConstituents() { return std::span(Marks.Constituents).first(sweptCount); }
	void narrowByPlaces();
	void collectAttachments(CRoots roots);
	void proposeLinks();
	void sweep(CSweepStep step, int linkLimit);
	void recheckConstituentControl(CPreciseConstituent& constituent);
	void checkDescendantRules(CPreciseConstituent& parent);
	void keepConfirmedLinks();
	void restrictFromBelow();

	// --- Links (GraphControlCheckerLinks.cpp). So far only a graph that needs none is answered.

	// Makes the links for its slots and attachments, and refuses it if a controller that it needs is missing.
	void CheckConstituentControl(CPreciseConstituent& constituent);
	// For the fillers of a child slot, or else for a supplied one. False when required control fails.
	bool CheckSlotControlRules(CPreciseConstituent& owner, const CSurfaceSlotInstance& slot, int childSlot,
	                           CPreciseConstituent* filler, CPreciseNonTreeLink* governingLink);
	void ProposeCommonChildLinks(CPreciseConstituent& parent);
	bool CheckDescendantRule(const CPreciseConstituent& parent, const CSurfaceSlotInstance& slot,
	                         const CPreciseConstituent& filler);
	CControlIdentity GetControlIdentity(const CPreciseConstituent& constituent) const;
	void RegisterSubstitutedProform(const CProformKey& key, CPreciseConstituent& parent, CPreciseConstituent& proform);

	static bool IsGraphLinkValid(const CPreciseNonTreeLink& link);
	void DropLink(CLinkSet& dropped, const CPreciseNonTreeLink& link);
	bool PropagateDroppedLinks(CLinkSet& dropped);
	void RestrictControllerPositions(CLinkSet& dropped);

	void UpdateControllerVariantQualities();
	void ApplyControlPenalties();

	// --- What is left of a model when control is settled (GraphControlCheckerRestriction.cpp)

	// Narrows its model to its filled slots, its parents and its children; or refuses it.
	void RestrictByControl(CPreciseConstituent& constituent);
	bool RestrictModelCopy(const CPreciseConstituent& constituent, CPreciseModel& model,
	                       std::span<const std::uint16_t> filledSlots);
	bool restrictByDiatheses(const CPreciseConstituent& constituent, CPreciseModel& model);
	bool SatisfiesDiathesisControlPath(const CPreciseConstituent& constituent, const CSlotCheckDescendantRule& rule);
};
