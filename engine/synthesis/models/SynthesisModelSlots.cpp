// The surface slots of a model's forms. A slot belongs to the level of its category.

#include "dictionary/forms/RequiredFillingRule.h"
#include "syntax/models/SlotDemands.h"
#include "syntax/precise/FormSlots.h"
#include "synthesis/models/SlotExpression.h"
#include "synthesis/models/SynthesisModel.h"

namespace {

// Goes by position because CanExpress takes the form and the number of the instance in its list.
// What is found is added to whatever the caller's list holds already.
void appendExpressingInstances(const CSyntForm& form, std::uint16_t semanticSlot, const CGrammarValueSet& value,
                               CArray<const CSurfaceSlotInstance*>& instances)
{
	for (int i = 0; i < form.GetSurfaceSlots().Count(); ++i) {
		if (CanExpress(form, i, semanticSlot, value))
			AddOnce(instances, form.GetSurfaceSlots()[i]);
	}
}

// Whether the filler of a neighbour in the form's list does as well.
bool hasAlternative(const CSyntForm& form, int instance)
{
	const CObjectList<CSurfaceSlotInstance>& instances = form.GetSurfaceSlots();
	const std::uint16_t slotClass = instances[instance]->GetSlot().GetClassIndex();
	const auto isOfClass = [&](int neighbour) {
		return neighbour >= 0 && neighbour < instances.Count() &&
		       instances[neighbour]->GetSlot().GetClassIndex() == slotClass;
	};
	// Without the NoClass test two neighbours that have no class would pass for alternatives. The
	// look goes one step to either side, so alternatives count when they are listed side by side:
	// with classes 3, 3, 5 the first two entries stand in for each other and the third has none.
	return slotClass != CSurfaceSlot::NoClass && (isOfClass(instance - 1) || isOfClass(instance + 1));
}

} // namespace

// Answers the position of the first instance with this slot number, or -1. Test for that before
// indexing the list.
int FindListEntryByKey(const CObjectList<CSurfaceSlotInstance>& instances, std::uint16_t slot)
{
	for (int i = 0; i < instances.Count(); ++i) {
		if (instances[i]->GetSlotNumber() == slot)
			return i;
	}
	return -1;
}

void SortRequiredFillingVariantsByQuality(std::span<const CRequiredFillingRuleVariant*> variants)
{
	// The sort calls GetQuality through the pointers, so a null has to be caught before it.
	Verify(std::ranges::count(variants, nullptr) == 0, "a required filling rule variant is missing");
	// Best first. Variants of equal quality keep the order in which they came, so that order
	// decides between them.
	std::ranges::stable_sort(variants, std::greater(), &CRequiredFillingRuleVariant::GetQuality);
}

// Searches the open levels, so a slot whose level was closed by CloseDeterminedLevels gives
// NoLevel. Callers have to test for it before they use the number as an index.
int CSynthesisModel::findLevelOfSlot(std::uint16_t slot) const
{
	return FindLevel(CSurfaceSlot::Get(SyntParadigm, slot).GetCategory());
}

// --- Questions

bool CSynthesisModel::HasSurfaceSlot(std::uint16_t slot) const
{
	const int level = findLevelOfSlot(slot);
	return level != CSlotVariant::NoLevel && std::ranges::any_of(GetAllowedForms(level), [slot](const CSyntForm* form) {
			   return OpensSlot(*form, slot);
		   });
}

// Mandatory means that no allowed form of the level can do without the slot: each one lists it,
// and none has a neighbour of the same class to fill instead. The instances found are handed over
// even when the answer is false.
bool CSynthesisModel::IsSurfaceSlotMandatory(std::uint16_t slot, CArray<const CSurfaceSlotInstance*>& instances) const
{
	const int level = findLevelOfSlot(slot);
	if (level == CSlotVariant::NoLevel)
		return false;
	bool isMandatory = true;
	// There is no early exit at a form that lacks the slot, because the instances of the remaining
	// forms are still wanted.
	for (const CSyntForm* const form : GetAllowedForms(level)) {
		const int instance = FindListEntryByKey(form->GetSurfaceSlots(), slot);
		if (instance >= 0)
			AddOnce(instances, form->GetSurfaceSlots()[instance]);
		isMandatory = isMandatory && instance >= 0 && !hasAlternative(*form, instance);
	}
	return isMandatory;
}

void CSynthesisModel::CollectSlotInstances(CSurfaceSlotTypes types,
                                           CArray<const CSurfaceSlotInstance*>& instances) const
{
	for (std::size_t level = 0; level < OpenLevels->size(); ++level) {
		for (const CSyntForm* const form : GetAllowedForms(level)) {
			for (const CSurfaceSlotInstance* const instance : form->GetSurfaceSlots()) {
				if (types.Contains(instance->GetSlot().GetType()))
					AddOnce(instances, instance);
			}
		}
	}
}

void CSynthesisModel::CollectSlotNumbers(CSurfaceSlotTypes types, CArray<std::uint16_t>& slots) const
{
	CArray<const CSurfaceSlotInstance*> instances;
	CollectSlotInstances(types, instances);
	// Different instances can carry one slot number, so uniqueness has to be restored for the
	// numbers.
	for (const CSurfaceSlotInstance* const instance : instances)
		AddOnce(slots, instance->GetSlotNumber());
}

void CSynthesisModel::CollectInstancesForSemanticSlot(std::uint16_t semanticSlot,
                                                      CArray<const CSurfaceSlotInstance*>& instances) const
{
	for (std::size_t level = 0; level < OpenLevels->size(); ++level) {
		for (const CSyntForm* const form : GetAllowedForms(level))
			appendExpressingInstances(*form, semanticSlot, GrammarValue, instances);
	}
}

// Unlike CollectInstancesForSemanticSlot, this takes in closed levels and forms already ruled out,
// yet it still tests them against the present GrammarValue.
void CSynthesisModel::CollectAllInstancesForSemanticSlot(std::uint16_t semanticSlot,
                                                         CArray<const CSurfaceSlotInstance*>& instances) const
{
	for (const CSyntParadigmLevel* const level : *AllLevels) {
		for (const CSyntForm* const form : *level)
			appendExpressingInstances(*form, semanticSlot, GrammarValue, instances);
	}
}

void CSynthesisModel::CollectInstancesForSlotPair(std::uint16_t semanticSlot, std::uint16_t surfaceSlot,
                                                  CArray<const CSurfaceSlotInstance*>& instances) const
{
	const int level = findLevelOfSlot(surfaceSlot);
	if (level == CSlotVariant::NoLevel)
		return;
	for (const CSyntForm* const form : GetAllowedForms(level)) {
		const int instance = FindListEntryByKey(form->GetSurfaceSlots(), surfaceSlot);
		// An undefined semantic slot asks for the surface slot alone and skips the test of
		// expression.
		if (instance >= 0 &&
		    (semanticSlot == UndefinedSemanticSlot || CanExpress(*form, instance, semanticSlot, GrammarValue)))
			AddOnce(instances, form->GetSurfaceSlots()[instance]);
	}
}

// --- Restrictions

bool CSynthesisModel::RestrictToSlotInstance(const CSurfaceSlotInstance& instance)
{
	// The slot number merely finds the level; whether a form stays is decided by the instance
	// itself.
	const int level = findLevelOfSlot(instance.GetSlotNumber());
	return level != CSlotVariant::NoLevel &&
	       KeepForms(level, [&](const CSyntForm& form) { return OpensInstance(form, instance); });
}

bool CSynthesisModel::RestrictToFormsWithoutSlot(std::uint16_t slot)
{
	// Tested before the level is looked up, so a proform gives true even for a slot whose level is
	// not open.
	if (IsProform())
		return true;
	const int level = findLevelOfSlot(slot);
	const auto isOther = [slot](const CSurfaceSlotInstance& instance) { return instance.GetSlotNumber() != slot; };
	return level != CSlotVariant::NoLevel &&
	       KeepForms(level, [&](const CSyntForm& form) { return EverySlotGroupHas(form, isOther); });
}

bool CSynthesisModel::RestrictByFilledSlots(CSurfaceSlotTypes types, std::span<const std::uint16_t> filledSlots)
{
	if (IsProform())
		return true;
	// Slots of other types are none of the caller's business: one that shares a class with them may do without.
	const auto isFilled = [&](const CSurfaceSlotInstance& instance) {
		// With filled slots {7}, slot 7 passes, slot 9 fails if its type is among the types asked
		// about, and passes if it is not.
		return !types.Contains(instance.GetSlot().GetType()) ||
		       std::ranges::count(filledSlots, instance.GetSlotNumber()) > 0;
	};
	// When KeepForms fails for a level, the levels before it have been through it already, so
	// false does not mean an unchanged model.
	for (std::size_t level = 0; level < OpenLevels->size(); ++level) {
		if (!KeepForms(level, [&](const CSyntForm& form) { return EverySlotGroupHas(form, isFilled); }))
			return false;
	}
	// Closing renumbers levels and forms, so it has to wait until the loop over level numbers is
	// done.
	return CloseDeterminedLevels();
}
