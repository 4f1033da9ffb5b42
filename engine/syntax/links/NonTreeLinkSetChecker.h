#pragma once

#include "syntax/links/NonTreeLink.h"
#include "syntax/links/NonTreeLinkTreeIndex.h"

// Decides whether links go together in one tree, and corrects a copy of them on the way. It also tells what they say
// about neighbours that may be conjuncts.
class CNonTreeLinkSetChecker {
public:
	CBaseNonTreeLinks Links;
	// Positions that need a controller may do without.
	bool IsRelaxed = false;

	CNonTreeLinkSetChecker(const CNonTreeLinkTreeIndex& tree, std::span<CBaseNonTreeLink* const> links);
	CNonTreeLinkSetChecker(const CNonTreeLinkTreeIndex& tree, std::span<CPreciseNonTreeLink* const> links,
	                       std::span<CPreciseExternalNonTreeLink* const> externalLinks);

	// Afterwards the links are corrected copies. Where the answer is false they mean nothing.
	bool Check();
	// Appends those inside the sentence.
	void GetPreciseLinks(CPreciseNonTreeLinks& links) const;

	// ---- Correcting and merging

	bool CorrectLinks();
	bool NormalizeLinks();

	// ---- What must be linked

	bool CheckRequiredLinks(std::span<CBaseNonTreeLink* const> links) const;
	bool CheckControlGroups(std::span<CBaseNonTreeLink* const> links) const;
	bool CheckRequiredSlotControl(std::span<CBaseNonTreeLink* const> links) const;

	// ---- Conjuncts. A pair of children is named by its left slot.

	// Whether a rule that joins like with like may join them, and whether one has to.
	struct CHomogeneity {
		bool IsAllowed = false;
		bool IsNeeded = false;
	};
	CHomogeneity CheckConjunctPairLinks(const CPreciseConstituent& parent, int pair) const;
	bool AreConjunctLinksParallel(const CPreciseConstituent& parent, int pair) const;

private:
	const CNonTreeLinkTreeIndex& tree;
};

// Appends links that do for the next conjunct what some of these do for the one before it.
bool PropagateLinksToConjunct(CPreciseConstituent& conjunct, CPreciseConstituent& next, CPreciseNonTreeLinks& links);
// Whether links that hand on a class lead from a proform to a controller.
bool IsIndirectController(std::span<CPreciseNonTreeLink* const> links, const CPreciseConstituent& controller,
                          const CPreciseConstituent& proform);

// Why a set was refused, into the debug log of the engine context.
void LogCheckFailure(std::u16string_view message);
void LogLink(std::optional<std::u16string_view> title, const CBaseNonTreeLink& link);
void LogIncompatibleLinks(const CBaseNonTreeLink& first, const CBaseNonTreeLink& second);
