/*
 * Rates a node as the filler of a semantic slot, by its own class and, if that class has a lexical
 * core slot, also by its children in transit slots, at any depth. The best rating counts, and a
 * node without a class fails.
 */
#include "semantics/structure/SlotChoice.h"

#include "context/EngineContext.h"
#include "dictionary/words/SemanticClass.h"
#include "dictionary/words/SemanticSlot.h"
#include "syntax/models/QualityCalculator.h"

CQuality RateFillerOrItsCore(const CSemanticClass& owner, const CSemanticSlot& slot, const CConstituent& filler)
{
	if (filler.Class == nullptr)
		return FailureQuality;
	const CQualityCalculator& calculator =
		GetCurrentEngineContext().GetQualityCalculator(CSemanticDictionary::Of(&owner).GetLanguage());
	CQuality best = calculator.CalculateSemanticSlotFillingQuality(owner, &slot, *filler.Class, TWeakFillers::Accepted);
	if (filler.Class->GetLexicalCoreSlot() == nullptr)
		return best;
	for (int i = 0; i < filler.ChildCount(); ++i) {
		const CSemanticSlot* const childSlot = filler.GetChildSemanticSlot(i);
		if (childSlot != nullptr && childSlot->IsTransit())
			best = std::max(best, RateFillerOrItsCore(owner, slot, filler.GetChild(i)));
	}
	return best;
}
