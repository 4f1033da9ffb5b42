#pragma once

#include "dictionary/rules/ConjunctionRule.h"
#include "syntax/precise/PreciseConstituent.h"

// Which rules of the dictionary give control something to do at a slot, in a graph and in a tree alike.

inline bool HasControlRules(const CSurfaceSlot& slot)
{
	return slot.GetControlRule() != nullptr || slot.GetControlForEllipsisRule() != nullptr;
}

// A rule without variants is no rule.
inline bool HasVariants(const CSlotControlRule* rule) { return rule != nullptr && rule->Count() > 0; }

// With such a path the controller is not the owner or the filler itself, but a word below it. May be missing.
const CControlPath* FindPathToController(const CSlotControlRuleVariant& variant);

// A rule that controls a pronoun may name its class; the others take any word.
bool HasClassOfProform(const CPreciseConstituent& word, const CSlotControlRuleVariant& variant);

// Whether the fillers of two slots, and of all between them, can be nothing but homogeneous conjuncts.
bool AreChildSlotsJoinedByConjunction(const CPreciseConstituent& parent, int slot, int other);

// What the pronouns that a rule may control can be in the sentence of a model; the null set if it has none.
const CGrammarValueSet& FindVariantGrammarValue(const CGenericModel& model, const CSlotControlRuleVariant& variant);

// Those by which the fillers of a slot may share children with the conjunct behind them, each once.
using CCommonSlotRules = CShortArray<const CConjunctionCommonSlotRule*, 4>;
CCommonSlotRules CollectCommonSlotRules(const CPreciseChildSlot& slot);
