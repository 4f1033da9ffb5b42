#include "syntax/ellipsis/EllipsisChecker.h"

#include "syntax/rough/GenericConstituentsGraph.h"
#include "syntax/trees/SyntacticStructure.h"

static bool hasEllipticConstituent(const CPreciseConstituent& root)
{
	const auto inChild = [](const CPreciseChildSlot& slot) { return hasEllipticConstituent(slot.Child()); };
	return root.IsOvert() && (root.HasEllipsisItems() || std::ranges::any_of(root.Children, inChild));
}

static bool canRestoreWords(const CGenericConstituentsGraph& graph)
{
	return std::ranges::any_of(graph.ExtraModels, &CGenericModel::HasEllipsisItems);
}

bool CEllipsisChecker::Check(CPreciseConstituent& root, CElliptedConstituentHypotheses& hypotheses,
                             CPreciseNonTreeLinks& links)
{
	hypotheses.clear();
	if (hasEllipticConstituent(root) || (root.IsOvert() && canRestoreWords(*root.GenericConstituent->Graph)))
		GenerateInternalError("matching ellipsis templates against a tree is not written yet");
	PostProcessLinks(links);
	return true;
}

bool CEllipsisChecker::CheckStructure(CSyntacticStructure& structure,
                                      std::span<const CEllipsisTemplate* const> templates)
{
	if (!templates.empty() || hasEllipticConstituent(*structure.Root))
		GenerateInternalError("matching ellipsis templates against a structure is not written yet");
	return true;
}

void CEllipsisChecker::PostProcessLinks(CPreciseNonTreeLinks& links)
{
	if (!links.empty())
		GenerateInternalError("the links of ellipsis templates are not written yet");
}
