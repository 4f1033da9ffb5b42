#pragma once

#include "syntax/control/ControlHypothesis.h"
#include "syntax/control/SlotRules.h"
#include "syntax/links/RequiredFillingRules.h"

#include <memory>

// Decides control in one tree: whether each slot that needs a controller can have one, and which links of control, of
// movement and of common children that takes. It lives on the stack for one check, and owns no constituent or link.
class CControlChecker {
public:
	using CLinkList = CShortArray<CPreciseNonTreeLink*, 8>;
	// The link that a hypothesis has already, and the one among whose variants it is or would be. Either may be
	// missing.
	struct CEqualLink {
		CPreciseNonTreeLink* Link;
		CPreciseNonTreeLink* Owner;
	};
	// A link that is so much worse than a rival, or more, is dropped.
	static constexpr CQuality PruningMargin{5120};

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

	// ---- What searches ask: ControlCheckerQueries.cpp. Lists of links are copies, since searches add links.

	// Best first: the links that put a proform in, that move a word to it, and that give it a class; and those that
	// put proforms into a parent.
	CLinkList GetProformTypeLinksOf(const CPreciseConstituent& proform) const;
	CLinkList GetMovementLinksOf(const CPreciseConstituent& proform) const;
	CLinkList GetClassReplicatingLinksOf(const CPreciseConstituent& proform) const;
	CLinkList GetProformTypeLinksInto(const CPreciseConstituent& parent) const;
	// The first link that has put a proform in; none for a word of the text and for a required filler.
	CPreciseNonTreeLink* GetKind1ControllingLink(const CPreciseConstituent& proform) const;
	bool IsControlledSubstitutedProform(const CPreciseConstituent& proform) const
	{
		return GetKind1ControllingLink(proform) != nullptr;
	}
	// That link, then that of its controller, and so on; each once.
	CLinkList GetControllingChain(const CPreciseConstituent& proform) const;
	// The word at the end of that chain; without a chain, the given one.
	const CPreciseConstituent& GetControllingEnd(const CPreciseConstituent& proform) const;
	// Whether the controller has a link by the same rule already, which is as required.
	bool HasCompatibleControllerLink(const CControlHypothesis& hypothesis) const;

	// Whether the other one is reached by going up from the start.
	bool IsSelfOrAncestor(const CPreciseConstituent& start, const CPreciseConstituent& other) const;
	// In every reading it follows a conjunct of its own kind.
	bool IsHomogeneousRightConjunct(const CPreciseConstituent& conjunct) const;
	// The siblings that rules for like conjuncts join with it, itself too; none if there are no others.
	CPreciseConstituent* FirstOfConjunctRun(const CPreciseConstituent& conjunct) const;
	CPreciseConstituents GetConjunctRun(const CPreciseConstituent& conjunct) const;
	// The link by a rule whose proform the conjunct shares with another one. Without a controller, any will do.
	CPreciseNonTreeLink* FindEllipsedConjunctLink(const CPreciseConstituent* controller,
	                                              const CSlotControlRuleVariant& variant,
	                                              const CPreciseConstituent& conjunct) const;
	// The link by a rule whose controller is an earlier conjunct of the same run.
	CPreciseNonTreeLink* FindRunNeighbourLink(const CPreciseConstituent& conjunct, const CPreciseConstituent& ruleOwner,
	                                          const CSurfaceSlotInstance& ruleSlot,
	                                          const CSlotControlRuleVariant& variant) const;

private:
	using CConstituentSet = CHashSet<const CPreciseConstituent*>;
	using CLinkIndex = CPreciseConstituentMap<CPreciseNonTreeLinks>;
	struct CPlace {
		CPreciseConstituent* Parent;
		const CSurfaceSlotInstance* Slot;
	};
	// A search for a constituent that must exist has to wait as long as links may still lead to one.
	enum class TPathSearch : bool { Postponed, Full };
	struct CChildIndex {
		CPreciseConstituent& Parent;
		int Index;
	};
	// Two coordinated neighbours, and which way children go between them.
	enum class TSharing : bool { Rightwards, Leftwards };
	struct CConjunctPair {
		CPreciseConstituent& Parent;
		int Left;
		TSharing Direction;
	};
	class CPathWalk;
	class CCommonChildSearch;
	class CRuleSearch;
	class CLinkRemoval;

	CPreciseConstituent& root;
	CRequiredFillingMap& pendingPositions;
	const TCheckMode mode;
	const int linkLimit; // no link is made once there are more
	bool isFinalPass = false;

	CPreciseNonTreeLinks droppedLinks; // of the given ones
	CLinkList linksToRecheck;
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

	// ---- ControlCheckerQueries.cpp

	static std::span<CPreciseNonTreeLink* const> linksOf(const CLinkIndex& index, const CPreciseConstituent& key);
	// None where the way up ends before a word of the text.
	const CPreciseConstituent* findOvertSelfOrAncestor(const CPreciseConstituent& start) const;
	// None for the root and for supplied words.
	std::optional<CChildIndex> findAmongSiblings(const CPreciseConstituent& child) const;
	// Whether there is such a child, and a rule for like conjuncts joins it to the one before.
	bool continuesConjunctRun(const CPreciseConstituent& parent, int index) const;

	// ---- ControlCheckerRules.cpp

	// The link is the one that has put the filler there, if any. False when required control fails.
	bool ApplySlotControlRules(CPreciseConstituent& owner, const CSurfaceSlotInstance& slot,
	                           CPreciseConstituent& filler, CPreciseNonTreeLink* link);
	bool applyRule(CPreciseConstituent& owner, const CSurfaceSlotInstance& slot, const CSlotControlRule& rule,
	               CPreciseConstituent& filler, CPreciseNonTreeLink* link);
	bool applyRuleForEllipsis(CPreciseConstituent& owner, const CSurfaceSlotInstance& slot,
	                          CPreciseConstituent& filler);
	void ApplyControlRuleVariant(CPreciseConstituent& owner, const CSurfaceSlotInstance& slot,
	                             const CSlotControlRuleVariant& variant, CPreciseConstituent& filler,
	                             CPreciseNonTreeLink* link);
	void RemoveUnconfirmedPendingPositions();

	// ---- ControlCheckerCommonChildren.cpp

	void FindCommonChildren(CPreciseConstituent& parent);
	// The proform is that of the link, in the conjunct that gives.
	void OfferProformToConjunct(const CConjunctPair& pair, CPreciseNonTreeLink& link);
	// Whether the slot takes one of the words behind the controller, with this value.
	static bool FitsSlotVariants(const CPreciseConstituent& parent, const CSurfaceSlotInstance& slot,
	                             const CControlHypothesis& hypothesis, const CGrammarValueSet& value);

	// ---- ControlCheckerLinks.cpp. Hypotheses are prepared; where no link can be, none is answered.

	bool hasTooManyLinks() const { return std::ssize(CreatedLinks) > linkLimit; }
	CEqualLink FindEqualLinkInSlot(const CControlHypothesis& hypothesis, const CPreciseConstituent& parent,
	                               const CSurfaceSlotInstance& slot) const;
	CEqualLink FindEqualLinkOfProform(const CControlHypothesis& hypothesis, const CPreciseConstituent& proform) const;
	// Finds or makes the link that puts a proform into the slot, and queues it for RecheckLinks.
	CPreciseNonTreeLink* ObtainProformLink(const CControlHypothesis& hypothesis, CPreciseConstituent& parent,
	                                       const CSurfaceSlotInstance& slot);
	// Rated, but not yet known to the checker.
	std::unique_ptr<CPreciseNonTreeLink> CreateLink(const CControlHypothesis& hypothesis, CPreciseConstituent* parent,
	                                                const CSurfaceSlotInstance* slot,
	                                                CPreciseConstituent& proform) const;
	// The owner is always the best of its variants, so the two may change parts: answers the one that is the new one.
	static CPreciseNonTreeLink& AddVariant(CPreciseNonTreeLink& owner, CPreciseNonTreeLink& variant);
	void RegisterLink(const CControlHypothesis& hypothesis, CPreciseNonTreeLink& link);
	// Applies the rules of their slots to the queued proforms. Whether any link was accepted since the last call.
	bool RecheckLinks();
	void ExtendToCoordinatedNeighbour(CPreciseNonTreeLink& link);
	std::optional<CConjunctPair> FindCoordinationPosition(const CPreciseConstituent& giver, TSharing direction) const;

	// ---- ControlCheckerProforms.cpp

	// A variant of the owner if there is one; else a link with a new proform, which is still to be registered.
	CPreciseNonTreeLink* BuildProformLink(const CControlHypothesis& hypothesis, CPreciseConstituent& parent,
	                                      const CSurfaceSlotInstance& slot, CPreciseNonTreeLink* owner);
	bool meetsDescendantRuleOfSlot(const CPreciseNonTreeLink& link) const;
	const CPreciseModel* chooseProformModel(const CControlHypothesis& hypothesis, const CPreciseConstituent& parent,
	                                        const CSurfaceSlotInstance& slot) const;
	bool NarrowProformGrammarValue(const CControlHypothesis& hypothesis, const CPreciseConstituent& parent,
	                               const CSurfaceSlotInstance& slot, CGrammarValueSet& value) const;
	bool NarrowThroughController(CPlace place, const CPreciseConstituent& controller, CGrammarValueSet& value) const;
	bool IsFreeOfEllipsisDemands(const CPreciseConstituent& controller) const;
	const CPreciseModel* RestrictToAdmissibleSlots(const CControlHypothesis& hypothesis,
	                                               const CPreciseConstituent& parent, const CSurfaceSlotInstance& slot,
	                                               const CPreciseModel& model) const;

	// ---- ControlCheckerPruning.cpp

	void MergeCommonChildLinks();
	// False when a required link has to go.
	bool PruneLinks();
	void UnregisterLink(const CPreciseNonTreeLink& link);
};
