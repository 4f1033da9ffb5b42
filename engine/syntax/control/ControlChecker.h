#pragma once

#include "syntax/control/SlotRules.h"
#include "syntax/links/NonTreeLink.h"
#include "syntax/links/RequiredFillingRules.h"

// Decides control in one tree: whether each slot that needs a controller can have one, and which links of control, of
// movement and of common children that takes. It lives on the stack for one check, and owns no constituent or link.
class CControlChecker {
public:
	CPreciseNonTreeLinks CreatedLinks;
	CPreciseNonTreeLinks InputLinks; // what is left of the given ones

	// The links are those of ellipsis. The fillers wait for their controllers; those that find none are removed.
	CControlChecker(CPreciseConstituent& root, const CPreciseNonTreeLinks& inputLinks, CRequiredFillingMap& fillers,
	                TCheckMode mode);
	CControlChecker(const CControlChecker&) = delete;
	CControlChecker& operator=(const CControlChecker&) = delete;

	// Once. A tolerant check fails only where pruning does.
	bool Check();

	// ---- What it asks at every constituent. These change nothing.

	// Whether each child has the slots filled that it needs, by itself or through a conjunct.
	bool CheckCoordinatedSlots(const CPreciseConstituent& parent) const;
	// Whether the descendant rules of its slots and forms hold; before the final pass, whether they still may.
	bool CheckControlPaths(const CPreciseConstituent& parent) const;

private:
	using CConstituentSet = CHashSet<const CPreciseConstituent*>;
	using CLinkIndex = CPreciseConstituentMap<CPreciseNonTreeLinks>;
	struct CPlace {
		CPreciseConstituent* Parent;
		const CSurfaceSlotInstance* Slot;
	};
	// A search for a constituent that must exist has to wait as long as links may still lead to one.
	enum class TPathSearch : bool { Postponed, Full };
	class CPathWalk;

	CPreciseConstituent& root;
	CRequiredFillingMap& pendingPositions;
	const TCheckMode mode;
	const int linkLimit; // no link is made once there are more
	bool isFinalPass = false;

	CPreciseNonTreeLinks droppedLinks; // of the given ones
	CShortArray<CPreciseNonTreeLink*, 8> linksToRecheck;
	bool isLinkAccepted = false;
	CHashSet<const CPreciseNonTreeLink*> confirmedLinks; // accepted in the final pass
	CLinkIndex linksByProform;
	CLinkIndex linksByController;
	CLinkIndex linksByProformParent;
	CLinkIndex linksByControlledPosition;

	// Of all children, also of the supplied ones.
	CHashMap<const CPreciseConstituent*, CPlace> places;
	// For each conjunct that another one follows.
	CHashMap<const CPreciseConstituent*, CCommonSlotRules> commonSlotRules;
	// Conjuncts that follow another one: by a rule that joins like with like; and with its paradigm too; by another
	// rule; and in any case, since there is no reading without a rule.
	CConstituentSet homogeneousRightConjuncts;
	CConstituentSet sameModelRightConjuncts;
	CConstituentSet heterogeneousRightConjuncts;
	CConstituentSet closedRightConjuncts;

	// ---- ControlChecker.cpp

	void CollectTreeRelations(CPreciseConstituent& parent);
	void collectConjuncts(const CPreciseChildSlot& slot, const CPreciseConstituent& right);
	void indexLink(CPreciseNonTreeLink& link);

	bool CheckCoordinatedSlotsInSubtree(CPreciseConstituent& top) const;
	bool CheckControlPathsInSubtree(CPreciseConstituent& top) const;
	bool ApplyControlRulesInSubtree(CPreciseConstituent& top);
	void FindCommonChildrenInSubtree(CPreciseConstituent& top);
	bool ApplyControlRulesAt(CPreciseConstituent& owner);
	void CollectFilledSlots(const CPreciseConstituent& constituent, CDynamicBitSet& slots) const;

	// ---- ControlCheckerPaths.cpp

	bool IsCoordinated(const CPreciseConstituent& constituent) const;
	bool checkRulesOfSlots(const CPreciseConstituent& parent) const;
	bool checkRulesOfForms(const CPreciseConstituent& parent) const;
	// For a slot that has a rule.
	bool CheckSlotPathRestriction(const CPreciseConstituent& owner, const CSurfaceSlotInstance& slot,
	                              const CPreciseConstituent& filler, TPathSearch search) const;
	bool CheckDiathesisRestriction(const CPreciseConstituent& owner, const CSlotCheckDescendantRule& rule,
	                               TPathSearch search) const;

	// ---- Making and pruning links (ControlCheckerLinks.cpp). So far only a tree that needs none is answered.

	// The link is the one that has put the filler there, if any. False when required control fails.
	bool ApplySlotControlRules(CPreciseConstituent& owner, const CSurfaceSlotInstance& slot,
	                           CPreciseConstituent& filler, CPreciseNonTreeLink* link);
	void FindCommonChildren(CPreciseConstituent& parent);
	void MergeCommonChildLinks();
	bool PruneLinks();
	void RemoveUnconfirmedPendingPositions();
};
