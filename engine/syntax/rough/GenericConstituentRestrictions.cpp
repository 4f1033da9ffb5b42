// How a rough constituent is narrowed before any child is attached: by what the sentence can offer to its slots, and by
// the conjunction rules that it could follow.

#include "dictionary/SemanticDictionary.h"
#include "syntax/rough/ConjunctSeparators.h"
#include "syntax/rough/GenericConstituentsGraph.h"
#include "syntax/word_order/OrderRankCalculator.h"

// Few words can fill such a slot, so its lack of fillers is worth looking for; and no rule can supply one.
static bool isSlotWorthApplying(const CGenericChildSlot& slot, const CGenericConstituentsGraph& graph)
{
	const TSurfaceSlotType type = slot.GetSlot().GetType();
	return (type == TSurfaceSlotType::Grammar || type == TSurfaceSlotType::Idiomatic) && slot.IsLive() &&
	       !(slot.HasLeftRanks() && slot.HasRightRanks()) && !graph.RuleSlots.Contains(slot.GetSlotNumber());
}

// Either the slot stays empty, or the parent agrees with one of the fillers.
static void narrowByAgreementWithFillers(CGenericConstituent& parent, const CGenericChildSlot& slot,
                                         const CGrammarValueSet& fillers)
{
	// The copy keeps the value from before the restriction below, so that the filled variant is
	// judged independently of the empty one.
	CGrammarValueSet filled = parent.GrammarValue;
	if (!parent.Model->RestrictValueToFormsWithoutSlot(slot, parent.GrammarValue))
		parent.GrammarValue.Clear();
	if (slot.SlotInstance->FilterParentGrammarValueByFiller(fillers, filled) &&
	    parent.Model->CheckSlotFormsGrammarValue(slot, filled))
		parent.GrammarValue.Unite(filled);
}

// False: nothing is left.
static bool narrowByPossibleFillers(CGenericConstituent& parent, const CGenericChildSlot& slot)
{
	const CAgreementRule* const agreement = slot.GetSlot().GetAgreementRule();
	// The set stays null if the slot has no agreement. That serves as a flag further down: nothing
	// is united, and the parent isn't narrowed by its fillers.
	CGrammarValueSet fillers;
	if (agreement != nullptr && !agreement->IsEmpty())
		fillers = CGrammarValueSet::CreateUniversal(parent.Graph->Dictionary, CGrammarValueSet::TValues::None);

	bool hasFiller = false;
	for (const CGenericConstituent* const child : parent.Graph->Constituents) {
		if (!parent.CanFillSlot(*child, slot)) {
			// The refusal is recorded, so that a later look at the table, as when fillers are
			// shared between conjuncts, finds the answer without repeating the check. Acceptance
			// isn't recorded.
			parent.SlotFillerTable.SetCode(child->Id, slot.Index, TFillerCode::Impossible);
			continue;
		}
		hasFiller = true;
		if (!fillers.IsNull())
			fillers.UniteByCategories(child->GrammarValue);
	}

	if (!hasFiller) {
		// Without any candidate the slot must stay empty, so both the grammar value and the
		// classes are held to forms that allow this. If either has none, the caller clears the
		// parent.
		return parent.Model->RestrictValueToFormsWithoutSlot(slot, parent.GrammarValue) &&
		       parent.Model->RestrictClassesToFormsWithoutSlot(slot, parent.LexicalClasses);
	}
	if (!fillers.IsNull())
		narrowByAgreementWithFillers(parent, slot, fillers);
	return !parent.GrammarValue.IsNullOrClear();
}

static void settleNarrowedGrammarValue(CGenericConstituent& constituent)
{
	constituent.Model->FilterGrammarValueByParadigm(constituent.GrammarValue);
	if (constituent.GrammarValue.IsNullOrClear())
		constituent.Clear();
	// What the model and the parents see must not be wider than GrammarValue, so both follow it
	// even after Clear().
	constituent.ModelGrammarValue.Intersect(constituent.GrammarValue);
	constituent.ChildGrammarValue.Intersect(constituent.GrammarValue);
}

void CGenericConstituent::ApplySlots()
{
	RemoveClassesOfCapitalizedHomonyms();
	// Each slot narrows what the previous ones have left, and IsAlive() skips the rest after a
	// failure.
	for (const CChildSlot& slot : Model->ChildSlots) {
		if (IsAlive() && isSlotWorthApplying(slot, *Graph) && !narrowByPossibleFillers(*this, slot))
			Clear();
	}
	if (IsBracketed() && CoreBegin == CoreEnd)
		Clear();

	// The order matters: the value is settled first, then the extents and the order ranks are cut
	// to it, and the conjunction rules are tested against the result.
	settleNarrowedGrammarValue(*this);
	NarrowExtentGrammarValues();
	if (Model->OrderRanks != nullptr && !Model->OrderRanks->SelectRanksByGrammarValue(GrammarValue, OrderRanks))
		Clear();
	FilterConjunctionRules();
}

template <class TTest>
static CDynamicBitSet selectConjunctionRules(const CDynamicBitSet& rules, const CSemanticDictionary& dictionary,
                                             TTest test)
{
	CDynamicBitSet selected;
	for (const int number : rules) {
		if (test(*dictionary.ConjunctionRules()[number]))
			selected.Add(number);
	}
	return selected;
}

void CGenericConstituent::FilterConjunctionRules()
{
	const auto satisfies = [&](const CGrammarValueExpression* condition) {
		return CGrammarValueExpression::IsSatisfied(condition, GrammarValue);
	};
	// The conditions are tested against the grammar value as narrowed so far, so a rule dropped
	// here depends on what ApplySlots() did before.
	AdmittedRules =
		selectConjunctionRules(Model->ConjunctionRulesA, Graph->Dictionary, [&](const CConjunctionRule& rule) {
			return satisfies(rule.GetFirstConjunctExpression());
		});
	if (!ConjunctionTable)
		return;

	// Before the first word nothing can separate conjuncts.
	const CConjunctSeparators before(*Graph->LogCoords, 1, ExtendedBegin);
	// Here a rule needs three things: its conditions on the conjunct, its common condition, and
	// one of its punctuators seen before the constituent. A rule that lists no punctuators skips
	// the last.
	AdmittedConjunctionRules =
		selectConjunctionRules(Model->ConjunctionRulesB, Graph->Dictionary, [&](const CConjunctionRule& rule) {
			return satisfies(rule.GetConjunctExpression()) && satisfies(rule.GetCommonExpression()) &&
		           (rule.GetPunctuators().empty() || rule.HasAnyListedBit(before.SeenBy(rule)));
		});
	if (!AdmittedConjunctionRules.IsEmpty())
		return;

	// No rule is left by which this could follow another conjunct, so it must take the grammeme
	// for that, or be cleared. Dropping the table also ends later calls at the check above.
	const CMainHeader& header = Graph->Dictionary.Header();
	if (!GrammarValue.SelectGrammeme(
			CGrammarCategory::GetDefaultGrammemeOf(&header, &CMainHeader::NoConjunctionCategory)))
		Clear();
	settleNarrowedGrammarValue(*this);
	ConjunctionTable.reset();
}

bool CGenericConstituent::IsInShortHyphenoid() const
{
	constexpr int maxWords = 2;
	if (HyphenoidId == NoConstituent)
		return false;
	const CGenericConstituent& hyphenoid = Graph->GetConstituent(HyphenoidId);
	// The core is measured in positions: from 5 to 7 is short, from 5 to 8 isn't.
	return hyphenoid.CoreEnd - hyphenoid.CoreBegin <= maxWords;
}
