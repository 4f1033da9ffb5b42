// Which surface slots the active forms of a precise model open. A slot belongs to the level of its category.

#include "syntax/models/SlotDemands.h"
#include "syntax/precise/FormSlots.h"
#include "syntax/precise/PreciseModel.h"
#include "syntax/rough/GenericConstituentsGraph.h"

namespace {

// Appends those that pass a test, each once.
template <class TTest>
void appendInstancesOfLevel(const CPreciseModel& model, const CPreciseModel::CLevel& level,
                            CArray<const CSurfaceSlotInstance*>& instances, TTest test)
{
	// Duplicates are looked for from here on, among what this call adds, so entries left by
	// earlier calls for other levels are not compared.
	const std::ptrdiff_t first = std::ssize(instances);
	for (const CPreciseModel::CForm& form : model.ActiveForms(level)) {
		for (const CSurfaceSlotInstance* instance : form.Form->GetSurfaceSlots()) {
			// Forms may share an instance, and pointers are compared: if two active forms both
			// hold instance A, the second is skipped, while two different instances of one slot
			// are both kept.
			if (test(*instance) && std::find(instances.begin() + first, instances.end(), instance) == instances.end())
				instances.push_back(instance);
		}
	}
}

// A lazy view over the generic model's levels, which must outlive it. The mask spares a walk
// through the forms of levels without such slots. A level that passes may have other types too, so
// callers test the slots again.
auto levelsWithSlotTypes(const CPreciseModel& model, CSurfaceSlotTypes types)
{
	return std::views::filter(model.GenericModel->ParadigmLevels, [types](const CPreciseModel::CLevel& level) {
		return level.SlotTypeMask.ContainsAny(types);
	});
}

// Instances with the slot's own number are passed over, so a form that lists several variants of
// the slot is not refused on their account. One alternative under another number is enough to
// refuse it.
bool opensSlotWithoutAlternatives(const CSyntForm& form, const CSurfaceSlot& slot)
{
	const auto isAlternative = [&](const CSurfaceSlotInstance* other) {
		return other->GetSlotNumber() != slot.GetNumber() && AreAlternativeSlots(slot, other->GetSlot());
	};
	return OpensSlot(form, slot.GetNumber()) && std::ranges::none_of(form.GetSurfaceSlots(), isAlternative);
}

} // namespace

void CPreciseModel::GetSlotVariantsOf(std::uint16_t slot, CArray<const CSurfaceSlotInstance*>& instances) const
{
	instances.clear();
	if (const CLevel* const level = FindLevel(GetSurfaceSlot(slot).GetCategory()))
		appendInstancesOfLevel(*this, *level, instances,
		                       [slot](const CSurfaceSlotInstance& other) { return other.GetSlotNumber() == slot; });
}

void CPreciseModel::GetSlotInstancesOfKinds(CSurfaceSlotTypes types,
                                            CArray<const CSurfaceSlotInstance*>& instances) const
{
	instances.clear();
	for (const CLevel& level : levelsWithSlotTypes(*this, types))
		appendInstancesOfLevel(*this, level, instances, [types](const CSurfaceSlotInstance& instance) {
			return types.Contains(instance.GetSlot().GetType());
		});
}

// Numbers go into a set, so a slot that several forms open is merged without the search that the
// arrays need.
void CPreciseModel::GetSlotObjectsOfKinds(CSurfaceSlotTypes types, CDynamicBitSet& slots) const
{
	slots.Clear();
	for (const CLevel& level : levelsWithSlotTypes(*this, types)) {
		for (const CForm& form : ActiveForms(level)) {
			for (const CSurfaceSlotInstance* instance : form.Form->GetSurfaceSlots()) {
				if (types.Contains(instance->GetSlot().GetType()))
					slots.Add(instance->GetSlotNumber());
			}
		}
	}
}

void CPreciseModel::GetSlotsWithRequiredFilling(CArray<const CSurfaceSlotInstance*>& instances) const
{
	instances.clear();
	for (const CLevel& level : GenericModel->ParadigmLevels)
		appendInstancesOfLevel(*this, level, instances, [&](const CSurfaceSlotInstance& instance) {
			return HasRequiredFiller(instance.GetSlot(), GrammarValue);
		});
}

void CPreciseModel::GetFormsOfLevel(int levelIndex, CArray<const CForm*>& forms, const CDynamicBitSet& classes,
                                    const CGrammarValueSet& value) const
{
	forms.clear();
	for (const CForm& form : ActiveForms(GenericModel->ParadigmLevels[levelIndex], classes, value))
		forms.push_back(&form);
}

// The record names its forms by index within its level, hence the lookup in level.Forms. A record
// that isn't live is refused before its level and forms are read.
bool CPreciseModel::HasActiveFormOfSlotRecord(const CGenericChildSlot& slot) const
{
	if (!slot.IsLive())
		return false;
	const CLevel& level = GenericModel->ParadigmLevels[slot.Level];
	return std::ranges::any_of(slot.Forms, [&](int form) { return IsFormActive(level, level.Forms[form]); });
}

bool CPreciseModel::HasActiveFormWithSlot(const CDynamicBitSet& classes, const CGrammarValueSet& value,
                                          std::uint16_t slot) const
{
	const CLevel* const level = FindLevel(GetSurfaceSlot(slot).GetCategory());
	return level != nullptr && std::ranges::any_of(ActiveForms(*level, classes, value),
	                                               [slot](const CForm& form) { return OpensSlot(*form.Form, slot); });
}

// Finds both answers in one pass. With two active forms of which one opens the slot, it returns
// true and sets isInEveryForm to false. With a level but no active form it returns false and
// leaves isInEveryForm true, so read the flag together with the result.
bool CPreciseModel::GetSlotPresence(const CDynamicBitSet& classes, const CGrammarValueSet& value, std::uint16_t slot,
                                    bool& isInEveryForm) const
{
	const CLevel* const level = FindLevel(GetSurfaceSlot(slot).GetCategory());
	isInEveryForm = level != nullptr;
	if (level == nullptr)
		return false;

	bool isInSomeForm = false;
	for (const CForm& form : ActiveForms(*level, classes, value)) {
		if (OpensSlot(*form.Form, slot))
			isInSomeForm = true;
		else
			isInEveryForm = false;
		// Both answers are settled now: further forms can't make the first false or the second
		// true again.
		if (isInSomeForm && !isInEveryForm)
			break;
	}
	return isInSomeForm;
}

// For a slot with a class, an active form must also have exactly one slot of that class, so that
// the instance has no rival in it. A slot without a class needs just the instance itself.
bool CPreciseModel::HasActiveSlotFor(const CSurfaceSlotInstance& instance) const
{
	const CSurfaceSlot& slot = instance.GetSlot();
	return std::ranges::all_of(ActiveForms(GetLevel(slot.GetCategory())), [&](const CForm& form) {
		return OpensInstance(*form.Form, instance) && (slot.GetClassIndex() == CSurfaceSlot::NoClass ||
		                                               form.Form->CountSlotsOfClass(slot.GetClassIndex()) == 1);
	});
}

// A missing level means false, but a level without active forms means true, since no form objects.
bool CPreciseModel::AcceptsFillerInSlot(const CDynamicBitSet& classes, const CGrammarValueSet& value,
                                        std::uint16_t slotNumber) const
{
	const CSurfaceSlot& slot = GetSurfaceSlot(slotNumber);
	const CLevel* const level = FindLevel(slot.GetCategory());
	return level != nullptr && std::ranges::all_of(ActiveForms(*level, classes, value), [&](const CForm& form) {
			   return opensSlotWithoutAlternatives(*form.Form, slot);
		   });
}

bool CPreciseModel::AcceptsFillerInSlotKind(const CDynamicBitSet& classes, const CGrammarValueSet& value,
                                            std::uint16_t slotClass) const
{
	// The number serves as an index into the dictionary's slot classes below, so NoClass has to be
	// stopped first.
	Verify(slotClass != CSurfaceSlot::NoClass, "a question about the class of a slot that has none");
	const CLevel& level = GetLevel(GetDictionary().SurfaceSlotClasses()[slotClass]->GetCategory());
	return std::ranges::all_of(ActiveForms(level, classes, value),
	                           [slotClass](const CForm& form) { return form.Form->CountSlotsOfClass(slotClass) > 0; });
}

bool CPreciseModel::IsSlotSatisfiedWithoutFiller(const CSurfaceSlotInstance& instance) const
{
	return GenericModel->GetGraph().ControlRuleSlots.Contains(instance.GetSlotNumber()) ||
	       HasRequiredFiller(instance.GetSlot(), GrammarValue);
}
