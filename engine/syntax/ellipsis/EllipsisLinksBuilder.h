#pragma once

#include "syntax/ellipsis/EllipsisTemplateMatcher.h"
#include "syntax/links/NonTreeLink.h"

// Links each constituent of a tree whose item has a partner, the proform, to those of the partner: its controllers.
class CEllipsisLinksBuilder {
public:
	// The matcher has found its template in the graph of a tree; both must live longer.
	CEllipsisLinksBuilder(CEllipsisTemplateMatcher& matcher, const CEllipsisTemplateMatcher::CConstituentsGLD& graph);

	// Appends the links of the template, and rejects the proforms that get none. False, and nothing is appended, when
	// the template doesn't match without those.
	bool Build(CPreciseNonTreeLinks& result);

private:
	using CItem = CEllipsisTemplateItem;
	using CMatch = CEllipsisTemplateMatcher::CMatch;

	CEllipsisTemplateMatcher& matcher;
	CEllipsisTemplateMatcher::CArcMap places;
	CEllipsisTemplateMatcher::CConstituentsByItem matches;
	CPreciseNonTreeLinks links;

	const CEllipsisTemplateMatcher::CPreciseConstituentArc& placeOf(const CPreciseConstituent* constituent) const;
	CPreciseConstituent* walkUp(CPreciseConstituent* constituent, int levels) const;

	bool BuildEllipsisLinks(CMatch proform);
	CPreciseConstituents FindControllerCandidates(CMatch from, const CItem& wanted);
	static bool CheckEllipsisLink(const CPreciseNonTreeLink& link, const CItem& item);

	void AddCompanionLinks();
	CPreciseNonTreeLink* FindCompanionLink(const CPreciseNonTreeLink& link, CPreciseNonTreeLinks group);
	CPreciseConstituents findSeenFromBothEnds(const CPreciseNonTreeLink& link, const CItem& wanted);
	bool areInLineIfItemsAre(CMatch one, CMatch other) const;
};

// The item that the proform of an elliptic link stands for.
const CEllipsisTemplateItem& GetItemOfLink(const CBaseNonTreeLink& link);
// An order that is the same in every run.
bool CompareEllipsisLinks(const CPreciseNonTreeLink* first, const CPreciseNonTreeLink* second);
