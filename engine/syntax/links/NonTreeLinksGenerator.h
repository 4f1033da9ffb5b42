#pragma once

#include "syntax/ellipsis/EllipsisChecker.h"
#include "syntax/links/LinkGroup.h"
#include "syntax/links/LinkSetVariantNode.h"
#include "syntax/links/NonTreeLinkSet.h"
#include "syntax/links/NonTreeLinkTreeIndex.h"
#include "syntax/links/RequiredFillingRules.h"

#include <memory>

class CLeftContext;
class CReferentialControlChecker;

// Offers the sets of links that one tree may have outside it, best first.
//
// Generate gathers the candidates from those who know ellipsis, control and pronouns, drops what the tree contradicts,
// finds which links need and which exclude each other, and folds all sets that are left into one tree of variants.
// BuildNextHypothesis then draws one set after the other from that. In the tolerant mode, for sentences that nothing
// else covers, most failures on the way are passed over.
class CNonTreeLinksGenerator {
public:
	// Two proforms that can't both be attached. To be asked, not walked: the order is that of addresses.
	using CProformPairs = CSortedSet<std::pair<const CPreciseConstituent*, const CPreciseConstituent*>>;
	// The links that hang under a link; under none for those at the top.
	using CDependentsMap = CNonTreeLinkMap<CBaseNonTreeLinks>;

	CPreciseConstituent& Root;
	const CLeftContext* const LeftContext; // may be missing
	const TCheckMode Mode;
	// Every set is checked as if it were tried for the second time.
	bool IsCheckRelaxed = false;

	// ---- The candidates

	CPreciseNonTreeLinks Links;
	CPreciseExternalNonTreeLinks ExternalLinks;
	CBaseNonTreeLinks AllLinks; // both, in this order
	CRequiredFillingMap RequiredFillers;
	CElliptedConstituentHypotheses EllipsisHypotheses;
	std::unique_ptr<CReferentialControlChecker> ReferentialControl; // that proposed the anaphoric ones

	CNonTreeLinkTreeIndex TreeIndex;
	CPreciseConstituentSet CommonChildConstituents; // both ends of such links
	// For a parent the links that attach a proform to it.
	CPreciseConstituentMap<CBaseNonTreeLinks> Attachments;

	// ---- What they ask of each other. The groups belong to the heap of the sentence.

	CArray<CLinkGroup*> AlternativeGroups; // links for the same position
	CNonTreeLinkMap<CLinkGroup*> AlternativeGroupOfLink;
	CArray<CLinkGroup*> ExclusiveGroups; // links that contradict each other
	CArray<CRequiredLinkGroup> RequiredGroups;
	// For a link without a base link the one under which it hangs instead.
	CNonTreeLinkMap<CBaseNonTreeLink*> SubstituteBases;

	// ---- The sets that are still to come

	CVariantNodes InitialHypotheses;   // their best variants
	CVariantNodes SuccessorHypotheses; // their second ones
	CVariantNodes DeferredHypotheses;  // refused once, in the tolerant mode
	CLinkSetVariantNode* LastChosenHypothesis = nullptr;

	// ==== The main pass: NonTreeLinksGenerator.cpp

	CNonTreeLinksGenerator(const CLeftContext* leftContext, CPreciseConstituent& root, TCheckMode mode);
	~CNonTreeLinksGenerator();
	CNonTreeLinksGenerator(const CNonTreeLinksGenerator&) = delete;
	CNonTreeLinksGenerator& operator=(const CNonTreeLinksGenerator&) = delete;

	bool IsEmergency() const { return Mode == TCheckMode::Tolerant; }

	// Runs once. False when the tree can have no set of links, not even the empty one.
	bool Generate();

	// ==== Drawing sets: NonTreeLinksGeneratorHypotheses.cpp

	// No set that is still to come is better; impossible when there is none.
	CQuality GetBestPendingQuality() const;
	// Fills the result anew. False when the next one is refused, or there is none: ask again while one is pending.
	bool BuildNextHypothesis(CNonTreeLinkSetResult& result);
	// Leaves only the deferred ones; for the tolerant mode.
	void ClearPendingHypotheses();

	// ==== The steps of the main pass, in their order

	// ---- Judging candidates: NonTreeLinksGeneratorMarkup.cpp, NonTreeLinksGeneratorFilter.cpp

	// Charges those whose controller is not one that the markup of the text names.
	void PenalizeByTextMarkup();
	// Drops the links and the required fillers that don't fit the values which some constituents are left with. False
	// when the tree can't do without them.
	bool FilterByStructureGrammarValues(const CPreciseConstituentMap<CGrammarValueSet>& values);

	// ---- Completing them: NonTreeLinksGeneratorCandidates.cpp

	void CollectAllLinks();
	void BuildParentAndSlotMaps();
	void CompleteLinkParents();
	// A link pays for a required filler that the tree has only for its sake.
	void ChargeSubstitutedChildPenalties();

	// Whether an overt parent needs the slot, and has neither a child nor a required filler in its place.
	bool IsSlotActiveAndFree(const CPreciseConstituent& parent, const CSurfaceSlotInstance& slot) const;

	// ---- Groups: NonTreeLinksGeneratorGroups.cpp, NonTreeLinksGeneratorConflicts.cpp

	void BuildAlternativeGroups();
	// These add required groups. False when something that is left out can have no controller.
	bool BuildEllipsisControlGroups();
	void BuildSubstitutedProformGroups();
	void BuildClassReplicatingGroups();
	void AddBaseLinkGroups();
	void FindSlotConflicts(CProformPairs& conflicts) const;
	void BuildIncompatibleLinkSets(const CProformPairs& conflicts);

	// ---- The tree of variants: NonTreeLinksGeneratorVariants.cpp, ...VariantTree.cpp, ...Dependencies.cpp

	// Its root; none when no set keeps to all the groups.
	CLinkSetVariantNode* BuildLinkSetVariants();

	// Also fills SubstituteBases.
	void BuildDependentsMap(CDependentsMap& dependents);
	// For a link, or for none at the top. None when it can be in no set. Uses up its dependents.
	CLinkSetVariantNode* BuildVariantNode(CBaseNonTreeLink* link, CDependentsMap& dependents);
	// Both follow base links and their substitutes.
	const CBaseNonTreeLink* GetTopLink(const CBaseNonTreeLink& link) const;
	bool IsBaseAncestor(const CBaseNonTreeLink& ancestor, const CBaseNonTreeLink& link) const;
	// These rewrite the roots, and may leave none.
	bool EnforceCommonChildChains(CVariantNodes& roots);
	void EnforceLinkDependencies(CVariantNodes& roots);

private:
	bool collectCandidates();
	void collectPronounLinks();
	bool filterByStructure();
	bool buildGroups();
};

// Whether every form of a constituent needs this slot, or one of its class.
bool IsSlotNeeded(const CPreciseConstituent& parent, const CSurfaceSlotInstance& slot);
// Whether a filler of the second slot takes the place of the first: it is of the same class, or else the same slot.
bool FillsSamePosition(const CSurfaceSlotInstance& wanted, const CSurfaceSlotInstance& filled);
