#pragma once

#include "dictionary/ConjunctionRule.h"
#include "syntax/precise/PreciseConstituent.h"

// Which rules of the dictionary give control something to do at a slot, in a graph and in a tree alike.

inline bool HasControlRules(const CSurfaceSlot& slot)
{
	return slot.GetControlRule() != nullptr || slot.GetControlForEllipsisRule() != nullptr;
}

// What the pronouns that a rule may control can be in the sentence of a model; the null set if it has none.
const CGrammarValueSet& FindVariantGrammarValue(const CGenericModel& model, const CSlotControlRuleVariant& variant);

// Those by which the fillers of a slot may share children with the conjunct behind them, each once.
using CCommonSlotRules = CShortArray<const CConjunctionCommonSlotRule*, 4>;
CCommonSlotRules CollectCommonSlotRules(const CPreciseChildSlot& slot);
