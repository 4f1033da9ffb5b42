#include "syntax/control/GraphEllipsisChecker.h"

#include "context/EngineContext.h"
#include "syntax/rough/GenericConstituentsGraph.h"

CGraphEllipsisChecker::CGraphEllipsisChecker()
	: TemplatesToDebug(GetCurrentEngineContext().Options.GetNumberList(u"Ellipsis", u"EllipsisTemplateToDebug"))
{
}

void CGraphEllipsisChecker::Check(std::span<CPreciseConstituent* const> roots)
{
	Attachments.clear();
	if (roots.empty())
		return;
	CPreciseConstituentSet constituents;
	for (CPreciseConstituent* const root : roots)
		CollectPreciseConstituentsRecursively(*root, constituents);

	const auto standsForItem = [](const CPreciseConstituent* constituent) {
		return constituent->IsOvert() && !constituent->GenericConstituent->EllipsisTemplates.empty();
	};
	const CGenericConstituentsGraph& rough = roots.front()->GetGenericGraph();
	if (std::ranges::any_of(constituents, standsForItem) ||
	    std::ranges::any_of(rough.Models, &CGenericModel::HasEllipsisItems) ||
	    std::ranges::any_of(rough.ExtraModels, &CGenericModel::HasEllipsisItems))
		GenerateInternalError("CGraphEllipsisChecker::MatchTemplate is not written yet");
}
