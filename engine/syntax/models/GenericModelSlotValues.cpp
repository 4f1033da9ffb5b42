// The values that a generic model has before any child is attached, and with a child in one slot.

#include "syntax/models/GenericModel.h"

#include "dictionary/rules/ConjunctionRule.h"
#include "syntax/coordination/ConjunctionPair.h"
#include "syntax/models/SlotDemands.h"
#include "syntax/rough/ConjunctJunction.h"
#include "syntax/rough/GenericConstituentsGraph.h"

bool CGenericModel::IsSlotInstanceUsable(const CSurfaceSlotInstance& instance) const
{
	const CGenericConstituentsGraph& graph = GetGraph();
	const std::uint16_t slot = instance.GetSlotNumber();
	// A rule's slot is left to the rule if it is a control rule's or if the model's value requires
	// a filler. Otherwise a child may still take it.
	const bool isFilledByRule = graph.RuleSlots.Contains(slot) && (graph.ControlRuleSlots.Contains(slot) ||
	                                                               HasRequiredFiller(instance.GetSlot(), GrammarValue));
	return !isFilledByRule && !instance.IsEmergencySlot();
}

bool CGenericModel::NeedsOwnFiller(const CSurfaceSlotInstance& instance) const
{
	// Slots with a class index of their own are passed over by the agreement steps below.
	return instance.GetSlot().GetClassIndex() == CSurfaceSlot::NoClass && IsSlotInstanceUsable(instance);
}

bool CanConjunctsShareSlot(const CSurfaceSlot& slot, const CDynamicBitSet& rules)
{
	// Both the slot and at least one of the given conjunction rules have to permit the sharing.
	return slot.CanBeCommonInConjunction() && rules.Intersects(slot.GetConjunctionRules().Words());
}

// --- The bare core

// The categories in which the core agrees with a filler get their values only when there is one.
static void clearAgreeingCategories(const CGenericModel& model, const CSurfaceSlotInstance& instance,
                                    const CAgreementRule& rule, CGrammarValueSet& value)
{
	// With a single variant there is nothing to choose, so its categories are cleared without
	// asking for the filler's value.
	if (const auto groups = rule.GetGroups(); groups.size() == 1 && groups.front().Count() == 1)
		return value.ClearCategories(groups.front()[0]->GetCategories());

	const CGrammarValueSet& filler = model.GetGraph().GetSlotFillerValue(instance);
	CArray<const CAgreementRuleVariant*> variants;
	// With no known filler, or none of the variants agreeing with it, the value stays as it was.
	if (filler.IsNull() || !rule.CollectAgreeingVariants(variants, model.GrammarValue, filler))
		return;
	CGrammarValueSet united;
	for (const CAgreementRuleVariant* variant : variants) {
		// Each variant clears its categories in a copy of its own, so that one variant's freedom
		// doesn't leak into another; the result is the union of the copies.
		CGrammarValueSet part = value;
		part.ClearCategories(variant->GetCategories());
		united.Unite(part);
	}
	// An empty union must not replace a usable value.
	if (!united.IsNullOrClear())
		value = std::move(united);
}

void CGenericModel::ApplySlotAgreement(const CSurfaceSlotInstance& instance, CGrammarValueSet& child,
                                       CGrammarValueSet& parent) const
{
	if (!NeedsOwnFiller(instance))
		return;
	const CSurfaceSlot& slot = instance.GetSlot();
	// The child value is shared by all the slots of a form, so what is cleared here stays cleared
	// for the slots that follow.
	child.ClearCategory(slot.GetCategory());
	if (const CAgreementRule* const rule = slot.GetAgreementRule())
		clearAgreeingCategories(*this, instance, *rule, child);
	// A conjunct may leave it to another one to fill the slot.
	if (!CanConjunctsShareSlot(slot, ConjunctionRulesA) && !CanConjunctsShareSlot(slot, ConjunctionRulesB))
		parent.Intersect(child);
}

void CGenericModel::ApplyLevelAgreement(int levelIndex)
{
	const CParadigmLevel& level = ParadigmLevels[levelIndex];
	// Levels whose category is of another kind leave both agreement values untouched.
	if (GrammarValue.GetCategoryTable().GetRun(level.GetCategory()).GetKind() !=
	    TGrammarCategoryKind::UniversalSyntactic)
		return;

	CGrammarValueSet asChild;
	CGrammarValueSet asConjunct;
	for (const CSyntFormVariant& form : level.Forms) {
		CGrammarValueSet child = GrammarValue;
		// A form whose expression the model's value can't meet contributes to neither union.
		if (!CGrammarValueExpression::Filter(form.Form->GetRequiredExpression(), child))
			continue;
		// The parent value starts equal to the child's and is then narrowed only by slots that
		// conjuncts can't share.
		CGrammarValueSet parent = child;
		for (const CSurfaceSlotInstance* instance : form.Form->GetSurfaceSlots())
			ApplySlotAgreement(*instance, child, parent);
		asChild.Unite(child);
		asConjunct.Unite(parent);
	}
	// If no form passed, both values are kept rather than emptied.
	if (!asChild.IsNull()) {
		FixedGrammemesValue.Intersect(asChild);
		AgreementParentValue.Intersect(asConjunct);
	}
}

// --- With a filler in one slot

// The value is the model's when the first slot is filled. Slots that exclude each other may still be filled by a chain
// of conjuncts.
static bool canFillBothChildSlots(const CGenericModel& model, const CGenericChildSlot& slot,
                                  const CGrammarValueSet& value, const CGenericChildSlot& other)
{
	const CSurfaceSlotInstance& instance = *slot.SlotInstance;
	// Two slots of the same level need a form that has both; slots of different levels are filled
	// independently. In either case they also need a common class, and the other slot a form that
	// fits the value.
	return (slot.Level != other.Level || slot.Forms.Intersects(other.Forms)) &&
	       (instance.CanCoexistWith(*other.SlotInstance) || CanHoldConjuncts(instance, *other.SlotInstance)) &&
	       slot.Classes.Intersects(other.Classes) && HasFormCompatibleWithGrammarValue(model, other, value);
}

static void excludeSibling(CGenericChildSlot& slot, const CGenericChildSlot& sibling)
{
	// Works in one direction only; a mutual exclusion takes two calls with the arguments swapped.
	slot.CompatibleSlots.Remove(sibling.Index);
	slot.PrecedingSlots.Remove(sibling.Index);
	slot.FollowingSlots.Remove(sibling.Index);
}

static void narrowSideValuesBySibling(const CGenericModel& model, CGenericChildSlot& slot,
                                      const CGenericChildSlot& sibling)
{
	if (!slot.CompatibleSlots.Contains(sibling.Index)) {
		// The two can't be filled together, so whichever side the slot is filled on, only forms
		// that do without the sibling remain.
		model.RestrictValueToFormsWithoutSlot(sibling, slot.LeftSideValue);
		model.RestrictValueToFormsWithoutSlot(sibling, slot.RightSideValue);
		return;
	}
	// Children are attached outwards, so a sibling that can only stand farther out is still missing.
	if (slot.HasLeftRanks() && !sibling.HasRightRanks() && !sibling.PrecedingSlots.Contains(slot.Index))
		model.RestrictSideValueByChildSlot(sibling, slot.LeftSideValue);
	// The mirror of the left side: a sibling with right ranks only, which this slot can't follow,
	// has to stand farther right, so it isn't attached yet when this slot is filled.
	if (slot.HasRightRanks() && !sibling.HasLeftRanks() && !sibling.FollowingSlots.Contains(slot.Index))
		model.RestrictSideValueByChildSlot(sibling, slot.RightSideValue);
}

void CGenericModel::CalculateChildSlotValues(CChildSlot& slot)
{
	CGrammarValueSet filled = GrammarValue;
	// Narrows the model's value to what the forms with this slot allow; both sides start from
	// that.
	CheckSlotFormsGrammarValue(slot, filled);
	slot.LeftSideValue = slot.RightSideValue = filled;

	for (CChildSlot& sibling : ChildSlots) {
		if (&sibling == &slot)
			continue;
		// A dead sibling is only taken out of this slot's sets. It doesn't narrow the side values,
		// since no filler of it is to be expected.
		if (!sibling.IsLive()) {
			excludeSibling(slot, sibling);
			continue;
		}
		// The exclusion is made mutual, though only this slot's filled value was tried.
		if (!canFillBothChildSlots(*this, slot, filled, sibling)) {
			excludeSibling(slot, sibling);
			excludeSibling(sibling, slot);
		}
		// Has to follow the exclusion, because it reads CompatibleSlots to choose between the two
		// ways of narrowing.
		narrowSideValuesBySibling(*this, slot, sibling);
	}
}

void CGenericModel::CalculateChildSlotConjunctionMask(CChildSlot& slot) const
{
	// Reads LeftSideValue, so the slot's values have to be calculated first.
	slot.ConjunctionMask = 0;
	const CObjectList<CConjunctionRule>& rules = GetDictionary().ConjunctionRules();
	for (const int number : ConjunctionRulesB) {
		const CConjunctionRule& rule = *rules[number];
		const std::uint32_t separators = GetSeparatorsOfRule(rule);
		// The expression is tested only if the rule would add a separator. With mask 011, a rule
		// with 010 is skipped, while one with 110 is tested for its new bit 100.
		if ((separators & ~slot.ConjunctionMask) != 0 &&
		    CGrammarValueExpression::IsSatisfied(rule.GetConjunctExpression(), slot.LeftSideValue))
			slot.ConjunctionMask |= separators;
	}
}
