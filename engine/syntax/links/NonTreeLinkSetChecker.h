#pragma once

#include "syntax/links/NonTreeLink.h"
#include "syntax/links/NonTreeLinkTreeIndex.h"

// Decides whether links go together in one tree, and corrects a copy of them on the way. It also tells what they say
// about neighbours that may be conjuncts.
class CNonTreeLinkSetChecker {
public:
	using CInnerLinks = std::span<CPreciseNonTreeLink* const>;

	CBaseNonTreeLinks Links;
	// Positions that need a controller may do without, and so may links without those that their paths pass.
	bool IsRelaxed = false;

	CNonTreeLinkSetChecker(const CNonTreeLinkTreeIndex& tree, std::span<CBaseNonTreeLink* const> links);
	CNonTreeLinkSetChecker(const CNonTreeLinkTreeIndex& tree, CInnerLinks links, CInnerLinks moreLinks);

	// Afterwards the links are corrected copies; where the answer is false there are none.
	bool Check();
	// Appends those inside the sentence.
	void GetPreciseLinks(CPreciseNonTreeLinks& links) const;

	// ==== The steps of the check, in their order. The later ones are given the links inside the sentence.

	// ---- Correcting and merging: NonTreeLinkSetCheckerCorrection.cpp

	// Replaces the links by copies that point to each other, and know where their controllers hang.
	bool CorrectLinks();
	// Makes one of the proforms that stand for the same, drops duplicates, and repeats control for common children.
	bool NormalizeLinks();

	// ---- What contradicts each other: NonTreeLinkSetCheckerPairs.cpp

	bool CheckLinkPairs() const;
	// Whether some constituent would get its class from itself.
	bool HasCycle() const;

	// ---- What must be linked: NonTreeLinkSetCheckerRequired.cpp, NonTreeLinkSetCheckerGroups.cpp

	bool CheckRequiredLinks(CInnerLinks links) const;
	bool CheckControlGroups(CInnerLinks links) const;
	bool CheckRequiredSlotControl(CInnerLinks links) const;

	// ==== Conjuncts: NonTreeLinkSetCheckerConjuncts.cpp. A pair of children is named by its left slot.

	// Whether a rule that joins like with like may join them, and whether one has to.
	struct CHomogeneity {
		bool IsAllowed = false;
		bool IsNeeded = false;
	};
	CHomogeneity CheckConjunctPairLinks(const CPreciseConstituent& parent, int pair) const;
	// Whether a rule of the other sort may: what the two control outside themselves is alike.
	bool AreConjunctLinksParallel(const CPreciseConstituent& parent, int pair) const;

private:
	const CNonTreeLinkTreeIndex& tree;
	bool ownsLinks = false; // they are its copies

	bool checkCorrectedLinks();
};

// Appends links that do for the next conjunct what some of these do for the one before it.
bool PropagateLinksToConjunct(CPreciseConstituent& conjunct, CPreciseConstituent& next, CPreciseNonTreeLinks& links);
// Whether links that hand on a class lead from a proform to a controller, or the two are one.
bool IsIndirectController(std::span<CPreciseNonTreeLink* const> links, const CPreciseConstituent& controller,
                          const CPreciseConstituent& proform);

// ==== Common children: NonTreeLinkSetCheckerCommonChildren.cpp

// The child of which a constituent is a repetition, through any number of conjuncts; itself if it is none.
TConstituentIdentity GetCommonChildChainTop(std::span<CPreciseNonTreeLink* const> links,
                                            const CPreciseConstituent& constituent);
// Whether an earlier conjunct hands the child on to a later one.
inline bool SharesChildForwards(const CPreciseNonTreeLink& link)
{
	return link.ControllerParent->Begin < link.ProformParent->Begin;
}
// Whether no common child reaches more conjuncts than one that stands further out on its side of the core.
bool CheckCommonChildChains(std::span<CPreciseNonTreeLink* const> links);
// Whether the rule of the slot that a common child fills is applied to its repetition in the same way.
bool CheckCommonChildFillerLinks(std::span<CPreciseNonTreeLink* const> links);

// ==== Shared by the steps

// The root has no slot, which is the same as no other.
inline bool HaveSameSlotNumber(const CSurfaceSlotInstance* first, const CSurfaceSlotInstance* second)
{
	return first == second ||
	       (first != nullptr && second != nullptr && first->GetSlotNumber() == second->GetSlotNumber());
}
inline bool HaveSameProformPlace(const CBaseNonTreeLink& first, const CBaseNonTreeLink& second)
{
	return first.ProformParent == second.ProformParent && first.ProformSlot == second.ProformSlot;
}
inline bool FollowSameRule(const CBaseNonTreeLink& first, const CBaseNonTreeLink& second)
{
	return first.Model->IsCompatibleWith(*second.Model, CNonTreeLinkModel::TCompatibility::ByRule);
}
// It is neither in the text nor a required filler: without a link that attaches it, it isn't there.
inline bool NeedsAttachingLink(const CPreciseConstituent& constituent)
{
	return !constituent.IsOvert() && constituent.RequiredFillingRuleVariants == nullptr;
}

// Why a set was refused, into the debug log of the engine context.
void LogCheckFailure(std::u16string_view message);
void LogLink(std::optional<std::u16string_view> title, const CBaseNonTreeLink& link);
void LogIncompatibleLinks(const CBaseNonTreeLink& first, const CBaseNonTreeLink& second);
// Logs the message with the link that is at fault, and answers false.
bool RefuseLink(std::u16string_view message, const CBaseNonTreeLink& link);
