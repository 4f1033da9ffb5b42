/*
 * Turns the order rules of a model into bit masks, one bit per rule number, and into tables that
 * give each slot's place on either side of the core. The constructor passes each form to addRule,
 * which sets the rule's bit, fills both side tables and raises the best quality. The Select
 * methods then narrow that mask by grammar value, slot instance or attached children, and
 * CalculateOrderQuality scores a slot under such a mask. Both tables share one slot index, so slot
 * numbers become order indexes before a table is asked.
 */
#include "syntax/word_order/OrderRankCalculator.h"

#include "dictionary/grammar_values/GrammarValueExpression.h"

namespace {

// What any child of the model may have: it is shared only where the model can have conjuncts.
CGrammarValueSet valueOfAnyChild(const IOrderedModel& model)
{
	CGrammarValueSet value = model.GetSentenceGrammarValue();
	if (!model.CanBeHomogeneousConjunct())
		value.SelectGrammeme(
			CGrammarCategory::GetDefaultGrammemeOf(model.GetOrderRules(), &CMainHeader::CommonChildCategory));
	return value;
}

// Whether the words could meet the rule in another form. No word of analysis meets one that is for synthesis.
bool canAnyFormMeet(const CCommunicativeForm& rule, const IOrderedModel& model)
{
	if (!CGrammarValueExpression::IsSatisfied(rule.GetExpression(), model.GetParadigmGrammarValue()))
		return false;
	CGrammarValueSet value = model.GetParadigmGrammarValue();
	value.SelectGrammeme(CMainHeader::Of(&rule).AnalysisGrammeme);
	return CGrammarValueExpression::IsSatisfied(rule.GetExpression(), value);
}

} // namespace

// The initializers read the member model, since the parameter has been moved from. They rely on
// the declaration order: model first, and slotIndex before the tables that take its count.
COrderRankCalculator::COrderRankCalculator(std::unique_ptr<IOrderedModel> orderedModel)
	: model(std::move(orderedModel)),
	  hasOrderRules(model->GetOrderRules() != nullptr),
	  slotIndex(model->GetChildSlots()),
	  leftTable(TSide::Left, slotIndex.Count()),
	  rightTable(TSide::Right, slotIndex.Count())
{
	// ruleMask stays 0 here, which leavesAnOrder accepts because hasOrderRules is false.
	if (!hasOrderRules)
		return;
	const CObjectList<CCommunicativeForm>& forms = model->GetOrderRules()->GetForms();
	const CGrammarValueSet childValue = valueOfAnyChild(*model);
	// One entry for each form, so that numbers match the paradigm. A form that addRule turns down
	// keeps a null Form.
	rules.resize(forms.Count());
	for (int number = 0; number < forms.Count(); ++number)
		addRule(number, *forms[number], childValue);
}

// Everything but the model is taken from the other calculator, and the new model is not queried.
// The rank cache starts empty and fills on demand.
COrderRankCalculator::COrderRankCalculator(const COrderRankCalculator& other, std::unique_ptr<IOrderedModel> model)
	: model(std::move(model)),
	  hasOrderRules(other.hasOrderRules),
	  slotIndex(other.slotIndex),
	  leftTable(other.leftTable),
	  rightTable(other.rightTable),
	  rules(other.rules),
	  ruleMask(other.ruleMask),
	  bestRuleQuality(other.bestRuleQuality),
	  slotInstanceMasks(other.slotInstanceMasks)
{
}

void COrderRankCalculator::addRule(int number, const CCommunicativeForm& form, const CGrammarValueSet& childValue)
{
	CGrammarValueSet value = model->GetGrammarValue();
	if (!CGrammarValueExpression::Filter(form.GetExpression(), value)) {
		// A rule missed only by this form still raises the best quality, so ranks show what the
		// form loses: if it has 5 and the best rule that is met has 3, that one counts as 3 - 5 =
		// -2.
		if (canAnyFormMeet(form, *model))
			bestRuleQuality = std::max(bestRuleQuality, model->GetRuleQuality(form));
		return;
	}

	// From here the rule counts as possible, even if the return below leaves its items and
	// Children empty.
	ruleMask |= 1u << number;
	CRule& rule = rules[number];
	rule.Form = &form;
	rule.Quality = model->GetRuleQuality(form);
	bestRuleQuality = std::max(bestRuleQuality, rule.Quality);

	const CSideTable::CContext context = {*model, slotIndex, childValue};
	// Most rules ask for a word that the sentence lacks, such as one that asks or relates: they place no child.
	if (!leftTable.AddObligatoryItems(form.GetSideExpression(TSide::Left), context) ||
	    !rightTable.AddObligatoryItems(form.GetSideExpression(TSide::Right), context))
		return;
	rule.LeftItems = leftTable.AddItems(form.GetSideExpression(TSide::Left), context);
	rule.RightItems = rightTable.AddItems(form.GetSideExpression(TSide::Right), context);
	// If the condition took nothing from the value, all order indexes stay open; otherwise only
	// those of slots still open for the narrowed value.
	rule.Children = value == model->GetGrammarValue()
	                    ? CDynamicBitSet::Full(slotIndex.Count())
	                    : GetOrderIndicesOfChildren(model->GetChildSlotsOpenFor(std::move(value)));
}

CDynamicBitSet COrderRankCalculator::GetOrderIndicesOfChildren(const CDynamicBitSet& children) const
{
	const std::span<const CGenericChildSlot> childSlots = model->GetChildSlots();
	CDynamicBitSet indexes;
	for (const int child : children) {
		// Child slots with one number fall together on one index, and those without an index drop
		// out.
		if (const int index = slotIndex.Find(childSlots[child].GetSlotNumber()); index != COrderSlotIndex::NoIndex)
			indexes.Add(index);
	}
	return indexes;
}

// Reads rule.Form unchecked, so it may be called only for rules that addRule accepted.
bool COrderRankCalculator::canFillObligatoryItems(const CRule& rule, const CDynamicBitSet& left,
                                                  const CDynamicBitSet& right) const
{
	return leftTable.CanFillObligatoryItems(rule.Form->GetSideExpression(TSide::Left), left) &&
	       rightTable.CanFillObligatoryItems(rule.Form->GetSideExpression(TSide::Right), right);
}

// Selection of rules.

TOrderRuleMask COrderRankCalculator::rulesFor(const CGrammarValueSet& value) const
{
	// Only rules in ruleMask are tested, so the answer is a subset: from 1011, a refusal by rule 1
	// leaves 1001.
	TOrderRuleMask mask = 0;
	VisitOrderRules(ruleMask, [&](int number) {
		if (CGrammarValueExpression::IsSatisfied(rules[number].Form->GetExpression(), value))
			mask |= 1u << number;
	});
	return mask;
}

bool COrderRankCalculator::SelectRanksByGrammarValue(const CGrammarValueSet& value, TOrderRuleMask& selected) const
{
	selected = hasChoiceOfRules() ? rulesFor(value) : ruleMask;
	return leavesAnOrder(selected);
}

bool COrderRankCalculator::SelectRanksBySlotInstance(const CSurfaceSlotInstance& instance,
                                                     TOrderRuleMask& selected) const
{
	if (!hasChoiceOfRules()) {
		selected = ruleMask;
	} else if (const auto known = slotInstanceMasks.find(&instance); known != slotInstanceMasks.end()) {
		selected = known->second;
	} else {
		// Kept by the address of the instance and computed from the current ruleMask, so
		// Recalculate has to clear these entries.
		selected = rulesFor(model->GetGrammarValueForCondition(instance.GetFillerExpression()));
		slotInstanceMasks.emplace(&instance, selected);
	}
	return leavesAnOrder(selected);
}

bool COrderRankCalculator::SelectRanksByChildren(const CGrammarValueSet& value, const CDynamicBitSet& leftChildren,
                                                 const CDynamicBitSet& rightChildren, TOrderRuleMask& selected) const
{
	if (!hasChoiceOfRules())
		return SelectRanksByGrammarValue(value, selected);
	const CDynamicBitSet left = GetOrderIndicesOfChildren(leftChildren);
	const CDynamicBitSet right = GetOrderIndicesOfChildren(rightChildren);
	// The value is tested first, and only the rules it leaves are checked against the children of
	// both sides.
	selected = 0;
	VisitOrderRules(rulesFor(value), [&](int number) {
		if (canFillObligatoryItems(rules[number], left, right))
			selected |= 1u << number;
	});
	return leavesAnOrder(selected);
}

CQuality COrderRankCalculator::CalculateOrderQuality(TOrderRuleMask mask, std::uint16_t slot,
                                                     const CGrammarValueSet& childValue, TSide side) const
{
	const int index = slotIndex.Find(slot);
	if (!hasOrderRules || index == COrderSlotIndex::NoIndex)
		return CQuality();

	const CSideTable::CContext context = {*model, slotIndex, childValue};
	CSideTable::CItemQualities known;
	CQuality bestRule = ImpossibleQuality;
	CQuality bestWithPlace = ImpossibleQuality;
	VisitOrderRules(mask & ruleMask, [&](int number) {
		const CRule& rule = rules[number];
		// Counts even when the rule has no place for the slot, so the result is a loss against the
		// best rule: with 5 and no place, and 3 with a place of -1, it is 2 - 5 = -3.
		bestRule = std::max(bestRule, rule.Quality);
		const CQuality place =
			tableOf(side).CalculateSideExpressionQuality(rule.Form->GetSideExpression(side), index, context, known);
		if (place.IsPossible())
			bestWithPlace = std::max(bestWithPlace, rule.Quality + place);
	});
	return bestWithPlace.IsPossible() ? bestWithPlace - bestRule : ImpossibleQuality;
}
