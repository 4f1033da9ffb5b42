#pragma once

#include "dictionary/rules/ControlPath.h"
#include "syntax/control/ControlChecker.h"

// One variant of a rule at one position of a tree. One path of the variant leads to the possible controllers; for each
// of them another one leads to the places of its proform, and these get their links.
//
// Both walks go down the tree, where supplied words count as children. A word that was moved or is shared has its own
// children elsewhere, so a walk that meets its proform queues the link, and later goes on from the word itself.
class CControlChecker::CRuleSearch {
public:
	// The link is the one that has put the filler there, or that restores the owner; it may be missing.
	CRuleSearch(CControlChecker& checker, CPreciseConstituent& owner, const CSurfaceSlotInstance& slot,
	            const CSlotControlRuleVariant& variant, CPreciseConstituent& filler, CPreciseNonTreeLink* link);

	void Run();

private:
	using TProformType = CSlotControlRuleVariant::TProformType;

	CControlChecker& checker;
	CPreciseConstituent& owner;
	const CSurfaceSlotInstance& ruleSlot;
	const CSlotControlRuleVariant& variant;
	CPreciseConstituent& filler;
	CControlHypothesis hypothesis;
	CArray<CControllerCandidate> candidates;

	// ---- ControlCheckerRules.cpp

	void searchFromOwner();
	void searchFromFiller();
	void searchFromOtherChildren();
	void takeController(const CControllerCandidate& candidate);
	// Whether a conjunct before this one has a proform by the rule, and shares it. Without a controller, any will do.
	bool getsProformFromConjunct(const CPreciseConstituent& conjunct, const CPreciseConstituent* controller) const;

	// ---- ControlRuleSearchWalks.cpp

	static CStateSet startPath(const CControlPath& path, const CPreciseConstituent& start)
	{
		return path.GetInitialStateSet(start.GrammarValue, CControlPath::TCondition::SomeValueFits);
	}
	static CStateSet passSlot(const CControlPath& path, const CStateSet& states, const CSurfaceSlotInstance& slot,
	                          const CGrammarValueSet& entered)
	{
		return path.PassSlot(states, slot.GetSlotNumber(), entered, CControlPath::TCondition::SomeValueFits);
	}
	// Empty where the variant has no path to its controller, or none from this word.
	CStateSet startPathToController(const CPreciseConstituent& start) const;
	// The word itself unless the path leads on from it.
	void collectControllersFrom(CPreciseConstituent& start, CPlace place);

	enum class TMovedWords : bool { Ignored, Followed };
	void CollectControllerCandidates(CPreciseConstituent& parent, const CStateSet& states,
	                                 TMovedWords movedWords = TMovedWords::Followed,
	                                 const CPreciseConstituent* excluded = nullptr);
	void visitControllerPosition(CPreciseConstituent& word, CPlace place, const CStateSet& states);
	void QueueControllerContinuation(CPreciseNonTreeLink& link, const CStateSet& states);
	void DrainControllerQueue();

	// For the controller that the hypothesis has. Empty where it can't be one, or the path can't begin.
	CStateSet beginProformSearch();
	void SearchProformThroughPosition();
	void SearchProformBesidePosition();
	void SearchProformBelow(CPreciseConstituent& parent, const CStateSet& states,
	                        const CPreciseConstituent* excluded = nullptr);
	enum class TArrival : bool { ThroughSlot, ThroughLink };
	void VisitProformPosition(CPreciseConstituent& word, CPlace place, const CStateSet& states,
	                          TArrival arrival = TArrival::ThroughSlot);
	void ContinueThroughLink(CPreciseNonTreeLink& link, const CStateSet& states);
	// Whether the rule speaks of the proform of a link, and not of the word that it stands for.
	bool staysAtProformOf(const CBaseNonTreeLink& link) const;
	void DrainProformQueue();

	template <class TFollow, class TResume>
	void drainQueue(TFollow followLink, TResume resumeAt);

	// ---- ControlRuleSearchAcceptance.cpp

	// A word may hold a place on the right side of the controller, although it doesn't stand there itself.
	enum class TExtent : bool { Core, Phrase };
	bool IsControllerSideAllowed(const CPreciseConstituent& word, const CPreciseConstituent& parent,
	                             TExtent extent) const;
	// The word itself as the proform; and an empty one in some free slot of it.
	bool AcceptProformPosition(CPreciseConstituent& word, CPlace place, const CStateSet& states);
	bool AcceptNewProform(CPreciseConstituent& parent, const CStateSet& states);
	bool canBeProform(const CPreciseConstituent& word, CPlace place) const;
	bool canBePronoun(const CPreciseConstituent& word) const;
	bool putProformInto(CPreciseConstituent& parent, const CSurfaceSlotInstance& slot, const CStateSet& states);
	bool IsAdjacentControllerAllowed(const CPreciseConstituent& parent, const CSurfaceSlotInstance& slot) const;
	bool AreCoordinatedSiblings(const CPreciseConstituent& word) const;
};
