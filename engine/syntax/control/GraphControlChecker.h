#pragma once

#include "syntax/control/ConstituentMarks.h"
#include "syntax/control/FilledSlots.h"
#include "syntax/control/GraphControlHypothesis.h"
#include "syntax/control/GraphEllipsisChecker.h"
#include "syntax/control/SlotRules.h"
#include "syntax/precise/PreciseConstituentLog.h"

#include <variant>

// Checks control on a whole precise graph, before trees are drawn from it: it tries links outside the tree, and refuses
// or narrows the constituents that none of them serves. What it makes for that is of no use afterwards; the state of
// the graph's own constituents is its result. One checker serves one pass over one graph.
//
// The steps that need no links stand apart, in ConstituentMarks.h and GraphNarrowing.h.
class CGraphControlChecker {
public:
	using CRoots = std::span<CPreciseConstituent* const>;
	using CLinkIndex = CPreciseConstituentMap<CGraphNonTreeLinks>;
	using CLinkSet = CHashSet<const CGraphNonTreeLink*>;
	// The classes that a constituent may have from its controllers, by their models.
	using CControllerVariants = COrderedMap<const CGenericModel*, CDynamicBitSet>;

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

	// --- The rules of one slot, in a graph that has been marked

	// Makes the links for the fillers of a child slot, or else for a supplied one. False when required control fails.
	bool CheckSlotControlRules(CPreciseConstituent& owner, const CSurfaceSlotInstance& slot, int childSlot,
	                           CPreciseConstituent* filler, CGraphNonTreeLink* governingLink);
	// Whether the slot's rule about descendants or ancestors, which it must have, holds in some tree.
	bool CheckDescendantRule(const CPreciseConstituent& parent, const CSurfaceSlotInstance& slot,
	                         const CPreciseConstituent& filler) const;

	// --- Links, which live as long as the checker (GraphControlCheckerLinks.cpp)

	// A rated link, not yet listed; none if it is too bad. An equal one, if it is known, saves rating the proform
	// again.
	CGraphNonTreeLink* CreateGraphLink(const CGraphControlHypothesis& hypothesis, CPreciseConstituent* parent,
	                                   const CSurfaceSlotInstance* slot, CPreciseConstituent& proform,
	                                   const CStateSet& states, const CGraphNonTreeLink* equalLink);
	// Lists it, or merges it into an equal one; answers the one that is listed.
	CGraphNonTreeLink& RegisterLink(CGraphNonTreeLink& link, const CGraphControlHypothesis& hypothesis);

	// Copies, for searches that add links on their way. Those that attach the proform; the other ones that move it.
	CGraphNonTreeLinks GetKindOneLinksOfProform(const CPreciseConstituent& proform) const;
	CGraphNonTreeLinks GetMovementLinksOfProform(const CPreciseConstituent& proform) const;
	CGraphNonTreeLinks GetLinksOfParent(const CPreciseConstituent& parent) const;
	const CControllerVariants& GetControllerVariants(const CPreciseConstituent& constituent);

	// --- Pruning (GraphControlCheckerPruning.cpp). A link in the set is dropped, though it may still be listed.

	// Also refuses the constituents that can't do without it.
	void DropLink(CLinkSet& dropped, const CGraphNonTreeLink& link);
	// Removes the dropped links, and all that are lost with them. False when there were none.
	bool PropagateDroppedLinks(CLinkSet& dropped);
	// Where the required links of a slot all put their proform under one filler, its variants without such a link go.
	void RestrictControllerPositions(const CLinkSet& dropped);

	// --- What links cost (GraphControlCheckerPenalties.cpp)

	// Notes the least that the constituent will pay for its slots.
	void RecordFilledSlotQualities(CPreciseConstituent& constituent, const CFilledSlots& filled);
	// Charges that, and the rest of each required link to the constituents that require it.
	void ApplyControlPenalties();

private:
	class CSharedChildren;
	class CControllerPositions;
	class CControllerAlternatives;
	class CProformSearch;
	class CRelativeSearch;
	using CFillers = std::span<CPreciseConstituent* const>;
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

		bool operator==(const CProformKey&) const = default;
	};
	struct CProformKeyHash {
		std::size_t operator()(const CProformKey& key) const;
	};
	struct CProformCacheEntry {
		const CGenericModel* Model = nullptr;
		CPreciseConstituentMap<CPreciseConstituent*> ProformsByParent;
	};
	struct CProformRecord {
		CPreciseConstituent* NearestOvertAncestor;
		CPreciseConstituent* Parent;
		const CSurfaceSlotInstance* Slot;
		const CProformCacheEntry* Entry;
	};
	// For a slot, or for all those of a slot class.
	struct CSlotCost {
		CPreciseConstituent* Owner;
		const CSurfaceSlot* Slot;
		CQuality Quality;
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

	CHashMap<CProformKey, CProformCacheEntry, CProformKeyHash> proformCache;
	CHashMap<const CPreciseConstituent*, CProformRecord> proformRegistry;
	CHashMap<const CPreciseConstituent*, CControllerVariants> controllerVariants;
	CPreciseConstituentMap<CSlotCost> slotCosts; // by their owners
	CArray<std::unique_ptr<CPreciseConstituent>> createdConstituents;
	CArray<std::unique_ptr<CSlotControlModel>> createdModels;
	CArray<std::unique_ptr<CGraphNonTreeLink>> createdLinks;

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

	// --- Links (GraphControlCheckerLinks.cpp)

	// Makes the links for its slots and attachments, and refuses it if a controller that it needs is missing.
	void CheckConstituentControl(CPreciseConstituent& constituent);
	// Valid until a link is added there.
	static std::span<CGraphNonTreeLink* const> linksAt(const CLinkIndex& index, const CPreciseConstituent& constituent);
	// Those to which a constituent that is not overt owes its place.
	CGraphNonTreeLinks getSupplyingLinks(const CPreciseConstituent& constituent) const
	{
		return constituent.IsOvert() ? CGraphNonTreeLinks() : GetKindOneLinksOfProform(constituent);
	}
	// One of the same sort between the same words; the holder may be missing.
	CGraphNonTreeLink* FindEqualLink(const CNonTreeLinkModel& model, const CPreciseConstituent* holder,
	                                 const CPreciseConstituent& controller, const CPreciseConstituent& proform) const;
	void UpdateControllerVariantQualities();
	void UpdateLinkByControllerVariants(CGraphNonTreeLink& link);

	// --- Rules of control (GraphControlCheckerRules.cpp)

	// True when a link was made, or counts as made.
	bool ApplySlotControlRuleVariant(CPreciseConstituent& owner, const CSurfaceSlotInstance& slot,
	                                 const CSlotControlRuleVariant& variant, int childSlot, CPreciseConstituent* filler,
	                                 CGraphNonTreeLink* governingLink);
	bool linkControllers(CGraphControlHypothesis& hypothesis, const CSurfaceSlotInstance& slot, CFillers fillers);
	bool linkToPartners(CGraphControlHypothesis& hypothesis, CFillers fillers);
	// The constituents that an omitted word may repeat.
	CPreciseConstituentSet CollectEllipsisStarts(const CPreciseConstituent& owner) const;

	// --- Rules about descendants (GraphControlCheckerDescendants.cpp)

	// Each follows the path of a rule of its kind from these states on, with a memo of its own.
	static bool CheckAllDescendantsMemoized(const CSlotCheckDescendantRule& rule,
	                                        const CPreciseConstituent& constituent, const CStateSet& states);
	bool FindMatchingDescendant(const CSlotCheckDescendantRule& rule, const CPreciseConstituent& constituent,
	                            const CStateSet& states) const;
	bool FindMatchingAncestor(const CSlotCheckDescendantRule& rule, const CPreciseConstituent& constituent,
	                          const CStateSet& states) const;

	// --- Children that conjuncts share (GraphControlCheckerCommonChildren.cpp)

	void ProposeCommonChildLinks(CPreciseConstituent& parent);
	// The fillers of one slot lend their children to those of its neighbour.
	void ProposeCommonChildLinksForPair(const CPreciseConstituent& parent, int holderSlot, int targetSlot);

	// --- Proforms (GraphControlCheckerProforms.cpp)

	CControlIdentity GetControlIdentity(const CPreciseConstituent& constituent) const;
	CControlIdentity identityOrNone(const CPreciseConstituent* constituent) const;
	const CProformRecord& recordOf(const CPreciseConstituent& proform) const;
	void RegisterSubstitutedProform(const CProformKey& key, CPreciseConstituent& parent, CPreciseConstituent& proform);
	CProformKey makeProformKey(const CGraphControlHypothesis& hypothesis, const CPreciseConstituent& parent,
	                           const CSurfaceSlotInstance& slot) const;
	CPreciseConstituent* findProform(const CProformKey& key, const CPreciseConstituent& parent) const;

	// Gives the parent a proform for a checked hypothesis, whose path has reached these states, and lists their link.
	bool CreateSubstitutedProformLink(const CGraphControlHypothesis& hypothesis, CPreciseConstituent& parent,
	                                  const CSurfaceSlotInstance& slot, const CStateSet& states);
	CPreciseConstituent& createOrWidenProform(const CProformKey& key, CPreciseConstituent& parent,
	                                          const CPreciseModel& model, CPreciseConstituent* earlier);
	// Whether the rules of the proform's own slot hold; the first remembers the answer.
	bool meetsSlotRequirements(CGraphNonTreeLink& link);
	bool CheckProformSlotRequirements(CPreciseConstituent& parent, const CSurfaceSlotInstance& slot,
	                                  CGraphNonTreeLink& link);

	// --- Pruning (GraphControlCheckerPruning.cpp)

	static bool IsGraphLinkValid(const CGraphNonTreeLink& link);
	void refuseByPruning(CPreciseConstituent& constituent);
	bool HasOtherLinkThroughPosition(const CControlledPosition& position, TNonTreeLinkType type,
	                                 const CLinkSet& dropped) const;
	void RemoveDroppedLinks(const CLinkSet& dropped);
	void forgetAllLinks();
	bool CheckFillerAsProformParent(CPreciseConstituent& filler, const CControllerPositions& positions);

	// --- What is left of a model when control is settled (GraphControlCheckerRestriction.cpp)

	// Narrows its model to its filled slots, its parents and its children; or refuses it.
	void RestrictByControl(CPreciseConstituent& constituent);
	bool RestrictModelByFilledSlots(CPreciseConstituent& constituent, CFilledSlots& filled);
	bool RestrictModelCopy(const CPreciseConstituent& constituent, CPreciseModel& model,
	                       std::span<const std::uint16_t> filledSlots);
	bool restrictByDiatheses(const CPreciseConstituent& constituent, CPreciseModel& model);
	bool SatisfiesDiathesisControlPath(const CPreciseConstituent& constituent, const CSlotCheckDescendantRule& rule);
	bool refuseDisagreeingProforms(const CPreciseConstituent& parent);
	void detachFromDroppedFillerVariants(const CPreciseConstituent& constituent);

	// --- What links cost (GraphControlCheckerPenalties.cpp)

	CQuality getCostPaidByProformParent(const CGraphNonTreeLink& link) const;
	void chargeControlledPositions();
};
