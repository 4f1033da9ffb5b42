#pragma once

#include "syntax/links/NonTreeLinkSet.h"
#include "syntax/links/RequiredFillingRules.h"

class CLeftContext;

// A constituent that may be a proform or a controller.
struct CReferentialControlItem {
	CPreciseConstituent* Constituent = nullptr;
	const CPreciseConstituent* Anchor = nullptr;     // whose positions stand for it
	const CPreciseNonTreeLink* SourceLink = nullptr; // that attaches it, if one does
	bool IsRestored = false;                         // by a rule of required filling
};

// Proposes what the pronouns of one tree refer to. So far it serves only dictionaries that have no rules for that.
class CReferentialControlChecker : public CManaged {
public:
	CArray<CReferentialControlItem> Items;
	CPreciseNonTreeLinks InternalResults;
	CPreciseExternalNonTreeLinks ExternalResults;

	// The left context may be missing.
	CReferentialControlChecker(const CLeftContext* leftContext, CPreciseConstituent& tree,
	                           const CRequiredFillingMap& restored, const CPreciseNonTreeLinks& givenLinks);

	// Makes the links of one item; when all have had their turn, these are rated against each other.
	void ProcessProform(CReferentialControlItem item);
	void RankCandidates();
};

// Decides whether the anaphoric links of a set keep to the restrictions of their rules.
class CAnaphoricLinkSetChecker {
public:
	CAnaphoricLinkSetChecker(const CReferentialControlChecker& checker, const CNonTreeLinkSetResult& linkSet)
		: Checker(checker), LinkSet(linkSet)
	{
	}

	bool Check();

private:
	const CReferentialControlChecker& Checker;
	const CNonTreeLinkSetResult& LinkSet;
};
