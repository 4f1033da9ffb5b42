// Narrowing a precise model to the forms that fit the slots which have fillers: a form must open each of them, and
// must need no others.

#include "dictionary/rules/ControlPath.h"
#include "dictionary/rules/SlotControlRule.h"
#include "syntax/models/SlotDemands.h"
#include "syntax/precise/FormSlots.h"
#include "syntax/precise/PreciseModel.h"
#include "syntax/rough/GenericConstituentsGraph.h"

// --- Forms that open a slot

bool CPreciseModel::KeepFormsWithInstance(const CSurfaceSlotInstance& instance)
{
	const CLevel* const level = FindLevel(instance.GetSlot().GetCategory());
	// Without a level for the category no form can open the instance, so the demand fails.
	// RemoveFormsWithInstance takes the same case as a success, as there is nothing to remove.
	return level != nullptr &&
	       KeepForms(*level, [&](const CForm& form) { return OpensInstance(*form.Form, instance); });
}

bool CPreciseModel::KeepFormsWithInstances(CInstances instances)
{
	// Each call narrows the forms left by the one before, so what remains opens all the instances.
	// The first failure ends the walk and leaves the earlier narrowing in place.
	return std::ranges::all_of(instances,
	                           [&](const CSurfaceSlotInstance* instance) { return KeepFormsWithInstance(*instance); });
}

bool CPreciseModel::KeepFormsWithSlots(CSlotNumbers slots)
{
	return std::ranges::all_of(slots, [&](std::uint16_t slot) {
		const CLevel* const level = FindLevel(GetSurfaceSlot(slot).GetCategory());
		return level != nullptr && KeepForms(*level, [slot](const CForm& form) { return OpensSlot(*form.Form, slot); });
	});
}

bool CPreciseModel::RemoveFormsWithInstance(const CSurfaceSlotInstance& instance)
{
	const CLevel* const level = FindLevel(instance.GetSlot().GetCategory());
	return level == nullptr ||
	       KeepForms(*level, [&](const CForm& form) { return !OpensInstance(*form.Form, instance); });
}

// --- Forms that need no more than some slots

namespace {

// isFilled takes the number of a surface slot.
template <class TIsFilled>
bool isFormCovered(const CSyntForm& form, TIdiomaticSlots idiomatic, TIsFilled isFilled)
{
	// Two passes, since a slot may be covered by a filled one that comes later in the form. If a
	// form opens 3, 4 and 7, and 3 and 7 are filled, then 4 is covered only if it is an
	// alternative to one of them. A filled slot is covered through the same test, so this relies
	// on AreAlternativeSlots holding between a slot and itself. A form without slots is covered by
	// anything.
	CShortArray<const CSurfaceSlot*, 8> filled; // a form may open dozens
	for (const CSurfaceSlotInstance* const instance : form.GetSurfaceSlots()) {
		if (isFilled(instance->GetSlotNumber()))
			filled.push_back(&instance->GetSlot());
	}
	return std::ranges::all_of(form.GetSurfaceSlots(), [&](const CSurfaceSlotInstance* instance) {
		const CSurfaceSlot& slot = instance->GetSlot();
		return (idiomatic == TIdiomaticSlots::Skipped && slot.GetType() == TSurfaceSlotType::Idiomatic) ||
		       std::ranges::any_of(filled,
		                           [&](const CSurfaceSlot* other) { return AreAlternativeSlots(slot, *other); });
	});
}

// What stands for an idiom stands for all its words.
TIdiomaticSlots idiomaticSlotsOf(const CPreciseModel& model)
{
	return model.IsProform() || model.IsSubstitutedPronoun() ? TIdiomaticSlots::Skipped : TIdiomaticSlots::Needed;
}

template <class TIsCovered>
bool keepCoveredForms(CPreciseModel& model, TIsCovered isCovered)
{
	return std::ranges::all_of(model.GenericModel->ParadigmLevels, [&](const CPreciseModel::CLevel& level) {
		// Levels whose forms open no slots have nothing to cover and stay as they are. The common
		// grammeme is selected after the narrowing, so that the forms just dropped have no say in
		// it.
		return level.SlotTypeMask.IsEmpty() || (model.KeepForms(level, isCovered) && model.SelectCommonGrammeme(level));
	});
}

} // namespace

bool IsFormCoveredBySlots(const CSyntForm& form, std::span<const std::uint16_t> slots, TIdiomaticSlots idiomatic)
{
	return isFormCovered(form, idiomatic,
	                     [slots](std::uint16_t slot) { return std::ranges::find(slots, slot) != slots.end(); });
}

bool IsFormCoveredBySlotSet(const CSyntForm& form, const CDynamicBitSet& slots, TIdiomaticSlots idiomatic)
{
	return isFormCovered(form, idiomatic, [&](std::uint16_t slot) { return slots.Contains(slot); });
}

bool CPreciseModel::FilterSlotFormsByCondition(CSlotNumbers slots)
{
	return keepCoveredForms(
		*this, [&](const CForm& form) { return IsFormCoveredBySlots(*form.Form, slots, idiomaticSlotsOf(*this)); });
}

bool CPreciseModel::FilterSlotFormsBySlotSet(const CDynamicBitSet& slots)
{
	return keepCoveredForms(
		*this, [&](const CForm& form) { return IsFormCoveredBySlotSet(*form.Form, slots, idiomaticSlotsOf(*this)); });
}

void CPreciseModel::PreferFormsCoveredBySlots(CSlotNumbers slots)
{
	const auto isCovered = [&](const CForm& form) {
		return IsFormCoveredBySlots(*form.Form, slots, idiomaticSlotsOf(*this));
	};
	for (const CLevel& level : GenericModel->ParadigmLevels) {
		// This is a preference, so a level with no covered form keeps all of its forms. The check
		// beforehand ensures that some form passes, which is why the result of KeepForms can be
		// ignored.
		if (!level.SlotTypeMask.IsEmpty() && std::ranges::any_of(ActiveForms(level), isCovered))
			KeepForms(level, isCovered);
	}
}

// --- The children of a new constituent

namespace {

bool isChildSlotFilled(const CGenericModel& generic, int index, const CDynamicBitSet& filled)
{
	// The index is looked up in the set first, so the list of child slots is read only at an index
	// that the set holds. A child in a slot that is no longer live does not count.
	return filled.Contains(index) && generic.ChildSlots[index].IsLive();
}

// A rule that looks for a descendant needs a child through which its path can begin.
bool canFindDescendant(const CGenericModel& generic, const CSlotCheckDescendantRule* rule, const CDynamicBitSet& filled)
{
	// No other kind of rule is judged here, so it counts as met.
	if (rule == nullptr || rule->GetCheckType() != CSlotCheckDescendantRule::TCheckType::ChildExistence)
		return true;
	const CControlPath* const path = rule->GetPath();
	// A path that may be empty can end at the constituent itself and needs no child to begin with.
	if (path == nullptr || path->MayBeEmpty())
		return true;
	// Only the first step is checked: some filled child must stand in one of the slots with which
	// the path can start. Whether the path leads on to a descendant is not asked.
	return std::ranges::any_of(path->GetInitialSlots(), [&](std::uint16_t slot) {
		return std::ranges::any_of(generic.GetChildSlotsBySlot(slot),
		                           [&](int index) { return isChildSlotFilled(generic, index, filled); });
	});
}

// Narrows the level's category to the grammemes of its active forms, unless one of them has none.
bool restrictCategoryToActiveForms(CPreciseModel& model, const CPreciseModel::CLevel& level)
{
	CShortArray<TGrammeme, 16> grammemes;
	for (const CPreciseModel::CForm& form : model.ActiveForms(level)) {
		const TGrammeme grammeme = form.Form->GetGrammeme();
		// Such a form fits any grammeme, so nothing may be ruled out while it is active.
		if (grammeme == UndefinedGrammeme)
			return true;
		AddOnce(grammemes, grammeme);
	}
	return model.GrammarValue.RestrictCategoryToGrammemes(level.GetCategory(), grammemes);
}

bool restrictToChildSlot(CPreciseModel& model, const CGenericChildSlot& slot)
{
	if (!slot.IsLive())
		return false;
	// The flag is dropped only if classes are really lost; a model that already fits stays
	// consistent and spares MakeConsistent the work.
	if (!model.LexicalClasses.IsSubsetOf(slot.Classes)) {
		model.LexicalClasses.Intersect(slot.Classes);
		model.IsConsistent = false;
	}

	const TOrderRuleMask orderRules = slot.LeftRankVariants | slot.RightRankVariants;
	// Keeps the variants that allow the slot on at least one side. With variants 0111, left 0001
	// and right 0100, the rules are 0101; variant 0010 falls outside, so 0101 remains. Slots of an
	// internal class are exempt.
	if ((model.ParadigmVariants & ~orderRules) != 0 && !slot.GetSlot().IsOfInternalClass()) {
		model.ParadigmVariants &= orderRules;
		model.IsConsistent = false;
	}

	const CPreciseModel::CLevel& level = model.GenericModel->ParadigmLevels[slot.Level];
	const auto opensSlot = [&](const CPreciseModel::CForm& form) {
		// The slot lists its forms by their index in the level, which is worked out from the
		// address. The form must therefore be a reference into the level's own list; a copy would
		// give a meaningless index.
		return slot.Forms.Contains(static_cast<int>(&form - level.Forms.data()));
	};
	// The category is narrowed after the forms, because it is taken from those that are left.
	return model.KeepForms(level, opensSlot) && restrictCategoryToActiveForms(model, level);
}

// The child's own value isn't known yet, so any word of the sentence that fits the slot may be it.
bool agreeWithPossibleFillers(CPreciseModel& model, const CGenericChildSlot& slot)
{
	const CAgreementRule* const rule = FindSlotAgreement(slot.GetSlot());
	if (rule == nullptr)
		return true;
	// Set before the filter runs, and even if the filter then changes nothing.
	model.IsConsistent = false;
	return rule->FilterGrammarValue(model.GrammarValue,
	                                model.GenericModel->GetGraph().GetGrammarValueByExpression(slot.GetSlotNumber()));
}

} // namespace

bool CPreciseModel::IsFormSatisfied(const CSyntForm& form, const CDynamicBitSet& filled) const
{
	// A slot is satisfied by a child that stands in it or by needing none.
	const auto isSatisfied = [&](const CSurfaceSlotInstance& instance) {
		return isChildSlotFilled(*GenericModel, GenericModel->FindChildSlotIndex(instance), filled) ||
		       IsSlotSatisfiedWithoutFiller(instance);
	};
	return EverySlotGroupHas(form, isSatisfied) &&
	       canFindDescendant(*GenericModel, form.GetCheckDescendantRule(), filled);
}

bool CPreciseModel::RestrictBySlots(const CDynamicBitSet& slots, const CDynamicBitSet& filled)
{
	// The set holds indices of child slots in the generic model, not numbers of surface slots. All
	// slots are applied before any form is judged, because the test below uses the classes that
	// they leave.
	for (const int index : slots) {
		if (!restrictToChildSlot(*this, GenericModel->ChildSlots[index]))
			return false;
	}

	// The new children count together with those already there, since a form may need both.
	CDynamicBitSet allFilled = filled;
	allFilled.Unite(slots);
	const auto isComplete = [&](const CForm& form) {
		return form.Classes.Intersects(LexicalClasses) && IsFormSatisfied(*form.Form, allFilled);
	};
	for (const CLevel& level : GenericModel->ParadigmLevels) {
		// Goes over all levels, not just those of the new slots: fewer classes can cost forms
		// anywhere, and the grammemes of the rest narrow the value again.
		if (!KeepForms(level, isComplete) || !restrictCategoryToActiveForms(*this, level))
			return false;
	}

	// Agreement comes after the value has been narrowed by the forms, and before MakeConsistent,
	// which has to see its effect. As with the earlier steps, a no leaves the model partly
	// narrowed.
	for (const int index : slots) {
		if (!agreeWithPossibleFillers(*this, GenericModel->ChildSlots[index]))
			return false;
	}
	return MakeConsistent();
}
