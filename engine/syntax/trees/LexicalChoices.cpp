/*
 * Walks finished trees from the root down, gathering the class of each word it visits and each
 * link between parent and child, and later writes both to the common hints. Collect may run for
 * several trees before StoreInEngineContext, since its lists only grow.
 */
#include "syntax/trees/LexicalChoices.h"

#include "context/EngineContext.h"
#include "syntax/precise/PreciseConstituent.h"

void CLexicalChoiceCollector::Collect(const CPreciseConstituent& constituent)
{
	const std::int32_t parent = constituent.GetFirstLexicalClass().GetNumber();
	classes.push_back(parent);
	for (const CPreciseChildSlot& slot : constituent.Children) {
		if (slot.GetSlot().GetType() == TSurfaceSlotType::Grammar)
			continue;
		const CPreciseConstituent& child = slot.Child();
		links.push_back({.Key = {.Parent = parent,
		                         .Child = child.GetFirstLexicalClass().GetNumber(),
		                         .SemanticSlot = slot.Head().GetSemanticSlotNumber()},
		                 .SurfaceSlot = slot.GetSlotNumber(),
		                 .SyntParadigm = child.GetGenericModel().Paradigm->GetNumber()});
		Collect(child);
	}
}

void CLexicalChoiceCollector::StoreInEngineContext() const
{
	CCommonHints& hints = GetCurrentEngineContext().Hints;
	hints.Objects.insert(classes.begin(), classes.end());
	// A pair that was met twice is merely set to 1 again, while its link is added for each
	// occurrence.
	for (const CLink& link : links) {
		hints.ChosenPairs.insert_or_assign(link.Key, 1);
		hints.AddLexicalChoiceLink(link.Key, link.SurfaceSlot, link.SyntParadigm);
	}
}
