/*
 * Gathers the candidate links of one tree, weeds them out, groups them and folds them into a tree
 * of variants, whose root becomes the first pending hypothesis. Each step works on the members
 * that the ones before it have filled, so their order is fixed. Links and ExternalLinks grow while
 * candidates are collected and may shrink in the filter; only then are they joined in AllLinks,
 * from which places, charges and groups are worked out.
 */
#include "syntax/links/NonTreeLinksGenerator.h"

#include "syntax/control/ControlChecker.h"
#include "syntax/links/AnaphoricEntityLinksBuilder.h"
#include "syntax/links/ReferentialControlChecker.h"
#include "syntax/trees/SyntacticStructureBuilder.h"

template <class TLinks>
static void appendCandidateLinks(TLinks& links, const TLinks& more)
{
	links.insert(links.end(), more.begin(), more.end());
}

CNonTreeLinksGenerator::CNonTreeLinksGenerator(const CLeftContext* leftContext, CPreciseConstituent& root,
                                               TCheckMode mode)
	: Root(root), LeftContext(leftContext), Mode(mode)
{
}

CNonTreeLinksGenerator::~CNonTreeLinksGenerator() = default;

bool CNonTreeLinksGenerator::Generate()
{
	// The checker is made only when pronouns are reached, so its presence marks an earlier run
	// that came that far.
	Verify(ReferentialControl == nullptr, "the links of a tree are generated twice");
	if (!collectCandidates())
		return false;
	PenalizeByTextMarkup();
	if (!IsEmergency() && !filterByStructure())
		return false;

	// Taken only after the filter, or dropped links would come back through AllLinks.
	CollectAllLinks();
	BuildParentAndSlotMaps();
	// Reads the places that the step before has entered, for ends whose parent is still unknown.
	CompleteLinkParents();
	ChargeSubstitutedChildPenalties();
	if (!buildGroups())
		return false;

	CLinkSetVariantNode* const variants = BuildLinkSetVariants();
	// A missing root fails in both modes, a poor one only outside the tolerant mode.
	if (variants == nullptr || (!IsEmergency() && variants->BestQuality < LowestLinkSetQuality))
		return false;
	InitialHypotheses.push_back(variants);
	return true;
}

bool CNonTreeLinksGenerator::collectCandidates()
{
	CPreciseNonTreeLinks ellipsisLinks;
	// The check runs in the tolerant mode too; only its failure is passed over, and whatever it
	// has filled in is used further on.
	if (!CEllipsisChecker().Check(Root, EllipsisHypotheses, ellipsisLinks) && !IsEmergency())
		return false;
	FillRequiredSlotsInSubtree(RequiredFillers, Root);

	CControlChecker control(Root, ellipsisLinks, RequiredFillers, Mode);
	if (!control.Check())
		return false;
	// The ellipsis links are not added here themselves: they get into Links only through the two
	// lists of the control checker.
	appendCandidateLinks(Links, control.CreatedLinks);
	appendCandidateLinks(Links, control.InputLinks);

	CAnaphoricEntityLinksBuilder names(LeftContext, Root);
	names.BuildLinks();
	appendCandidateLinks(Links, names.InnerLinks);
	appendCandidateLinks(ExternalLinks, names.ExternalLinks);

	collectPronounLinks();
	return true;
}

void CNonTreeLinksGenerator::collectPronounLinks()
{
	// Made last, so that the links from control and names are already in Links when it is handed
	// over.
	ReferentialControl = std::make_unique<CReferentialControlChecker>(LeftContext, Root, RequiredFillers, Links);
	for (const CReferentialControlItem& item : ReferentialControl->Items)
		ReferentialControl->ProcessProform(item);
	ReferentialControl->RankCandidates();
	appendCandidateLinks(Links, ReferentialControl->InternalResults);
	appendCandidateLinks(ExternalLinks, ReferentialControl->ExternalResults);
}

// What the tree can't be even with all candidates at once, it can't be with some of them.
bool CNonTreeLinksGenerator::filterByStructure()
{
	const CNonTreeLinkSetResult candidates = {.Links = Links, .ExternalLinks = ExternalLinks};
	CPreciseConstituentMap<CGrammarValueSet> values;
	if (!CSyntacticStructureBuilder(Root, RequiredFillers, EllipsisHypotheses, candidates)
	         .CheckTreeConstraints(Root, &values))
		return false;
	return FilterByStructureGrammarValues(values);
}

bool CNonTreeLinksGenerator::buildGroups()
{
	BuildAlternativeGroups();
	if (!BuildEllipsisControlGroups() && !IsEmergency())
		return false;
	BuildSubstitutedProformGroups();
	BuildClassReplicatingGroups();
	AddBaseLinkGroups();

	for (const CRequiredLinkGroup& required : RequiredGroups) {
		// A group that contains all the required links contains the first, so looking up that one
		// is enough. Requirements that reach beyond this group leave it unmarked.
		CLinkGroup* const* const alternatives = AlternativeGroupOfLink.Find(required.Links[0]);
		if (alternatives != nullptr && (*alternatives)->ContainsAll(required))
			(*alternatives)->IsRequired = true;
	}

	CProformPairs conflicts;
	FindSlotConflicts(conflicts);
	BuildIncompatibleLinkSets(conflicts);
	return true;
}
