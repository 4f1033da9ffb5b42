#include "syntax/links/ReferentialControlChecker.h"

#include "dictionary/ReferentialControlRule.h"

CReferentialControlChecker::CReferentialControlChecker(const CLeftContext*, CPreciseConstituent& tree,
                                                       const CRequiredFillingMap&, const CPreciseNonTreeLinks&)
{
	if (tree.GetDictionary().ReferentialControlRules().Count() != 0)
		GenerateInternalError("applying rules of referential control is not written yet");
}

void CReferentialControlChecker::ProcessProform(CReferentialControlItem)
{
	GenerateInternalError("the search for the controllers of a pronoun is not written yet");
}

void CReferentialControlChecker::RankCandidates()
{
	if (!InternalResults.empty() || !ExternalResults.empty())
		GenerateInternalError("ranking the controllers of a pronoun is not written yet");
}

bool CAnaphoricLinkSetChecker::Check()
{
	const auto isAnaphoric = [](const CBaseNonTreeLink* link) { return link->IsOfType(TNonTreeLinkType::Anaphoric); };
	if (std::ranges::any_of(LinkSet.Links, isAnaphoric) || std::ranges::any_of(LinkSet.ExternalLinks, isAnaphoric))
		GenerateInternalError("checking the restrictions of anaphoric links is not written yet");
	return true;
}
