// Which semantic slots the surface slots of a precise model express. Only lexical slots express any: some directly,
// whatever the form, and others by a diathesis of the form.

#include "syntax/precise/FormSlots.h"
#include "syntax/precise/PreciseModel.h"

namespace {

bool isLexicalSlot(const CSurfaceSlot& slot) { return slot.GetType() == TSurfaceSlotType::Lexical; }

bool diathesisAdmits(const CGenericDiathesisVariant& diathesis, const CGrammarValueSet& value)
{
	return CGrammarValueExpression::IsSatisfied(diathesis.Relation->GetParentExpression(), value);
}

// Those by which an instance expresses one semantic slot: for any word, …
auto diathesesFor(const CPreciseModel::CForm& form, const CSurfaceSlotInstance& instance, std::uint16_t semanticSlot)
{
	// The number is captured by value because the view outlives this call.
	return std::views::filter(form.GetDiathesesOf(instance), [semanticSlot](const CGenericDiathesisVariant& diathesis) {
		return diathesis.Relation->GetSemanticSlot() == semanticSlot;
	});
}

// … and for one with some classes and a value.
auto diathesesFor(const CPreciseModel::CForm& form, const CSurfaceSlotInstance& instance, std::uint16_t semanticSlot,
                  const CDynamicBitSet& classes, const CGrammarValueSet& value)
{
	// Classes and value are captured by reference and read only when the view is walked, so both
	// must outlive it.
	return std::views::filter(diathesesFor(form, instance, semanticSlot),
	                          [&classes, &value](const CGenericDiathesisVariant& diathesis) {
								  return diathesis.Classes.Intersects(classes) && diathesisAdmits(diathesis, value);
							  });
}

// The first of these for a surface slot; may be missing.
const CGenericDiathesisVariant* findDiathesisOfSlot(const CPreciseModel::CForm& form, std::uint16_t slot,
                                                    std::uint16_t semanticSlot, const CDynamicBitSet& classes,
                                                    const CGrammarValueSet& value)
{
	const CSurfaceSlotInstance* const instance = FindInstanceOfSlot(*form.Form, slot);
	if (instance == nullptr)
		return nullptr;
	// Not const, because a filter view can only be walked, or asked whether it is empty, as a
	// mutable object.
	auto diatheses = diathesesFor(form, *instance, semanticSlot, classes, value);
	return diatheses.empty() ? nullptr : &diatheses.front();
}

// In a slot that is not lexical a filler has the undefined semantic slot.
bool isExpressedInEveryForm(const CSurfaceSlot& slot, std::uint16_t semanticSlot)
{
	// The answer depends on the slot alone, so callers ask this first and spare themselves the
	// walk over the forms.
	return isLexicalSlot(slot) ? slot.GetDirectSemanticSlots().Contains(semanticSlot)
	                           : semanticSlot == UndefinedSemanticSlot;
}

// The level whose forms may have a diathesis for the pair; may be missing.
const CPreciseModel::CLevel* findLevelOfDiatheses(const CPreciseModel& model, const CSurfaceSlot& slot,
                                                  std::uint16_t semanticSlot)
{
	// The slot's own list is consulted before any form is. A null result may mean that the list
	// lacks the semantic slot or that the model has no such level; callers take both as a plain
	// no.
	const bool hasDiathesis = isLexicalSlot(slot) && slot.GetDiathesisSemanticSlots().Contains(semanticSlot);
	return hasDiathesis ? model.FindLevel(slot.GetCategory()) : nullptr;
}

// Answers whether there are any diatheses.
template <class TDiatheses>
bool addConditionsOfDiatheses(TDiatheses diatheses, CArray<CFillerCondition>& conditions)
{
	// Diatheses that differ only in other respects give the same condition, which is listed once.
	for (const CGenericDiathesisVariant& diathesis : diatheses)
		AddOnce(conditions, CFillerCondition{diathesis.Relation->GetSemanticRestriction(),
		                                     diathesis.Relation->GetRestrictingExpression()});
	// Tells of the diatheses, not of the list: a form whose conditions were all there already
	// still has diatheses of its own, and must not be taken for one that falls back on the default
	// realisations.
	return !diatheses.empty();
}

void addConditionsOfRealizations(const CSurfaceSlot& slot, std::uint16_t semanticSlot,
                                 CArray<CFillerCondition>& conditions)
{
	for (const CDefaultRealization& realization :
	     CSemanticSlotInfo::Get(&slot, semanticSlot).GetDefaultRealizations()) {
		// The realisations belong to the semantic slot and may name other surface slots, which say
		// nothing about this one.
		if (realization.GetSurfaceSlot() != slot.GetNumber())
			continue;
		// No restrictions means that any filler will do, and the default condition stands for
		// that.
		if (realization.GetRestrictions().empty())
			AddOnce(conditions, CFillerCondition());
		for (const CRealizationRestriction& restriction : realization.GetRestrictions())
			AddOnce(conditions,
			        CFillerCondition{restriction.GetSemanticRestriction(), restriction.GetRestrictingExpression()});
	}
}

bool expressesDirectly(const CSurfaceSlotInstance& instance, const CSemanticSlot& semanticSlot)
{
	return semanticSlot.GetInfo().GetSurfaceSlots().Contains(instance.GetSlotNumber());
}

// Most slots have few.
using CSemanticSlotsOfFiller = CShortArray<const CSemanticSlot*, 16>;

// Collects the semantic slots that a filler of the instance may have, in two steps: first the
// numbers, and the classes that can supply them, from the active forms; then the semantic slots
// which those classes have under those numbers. It only appends, so the caller clears the list if
// need be. It is a template because callers pass lists of different types.
template <class TSemanticSlots>
void appendSemanticSlotsOfFiller(const CPreciseModel& model, const CSurfaceSlotInstance& instance,
                                 const CDynamicBitSet& classes, const CGrammarValueSet& value,
                                 TSemanticSlots& semanticSlots)
{
	const CSurfaceSlot& slot = instance.GetSlot();
	const CPreciseModel::CLevel* const level = model.FindLevel(slot.GetCategory());
	// Nothing is added for such a slot, and AreSemanticSlotListsCompatible takes an empty list to
	// go with anything.
	if (!isLexicalSlot(slot) || level == nullptr)
		return;

	// The slot's own semantic slots come first and need no diathesis; the loop over the forms adds
	// those that do.
	CShortArray<std::uint16_t, 16> numbers;
	for (const std::uint16_t number : slot.GetSemanticSlots())
		numbers.push_back(number);
	CDynamicBitSet owners;
	for (const CPreciseModel::CForm& form : model.ActiveForms(*level, classes, value)) {
		if (!OpensInstance(*form.Form, instance))
			continue;
		for (const CGenericDiathesisVariant& diathesis : form.GetDiathesesOf(instance)) {
			if (!diathesis.Classes.Intersects(classes) || !diathesisAdmits(diathesis, value))
				continue;
			// Pooled over all forms and diatheses, so the final list may be wider than what any
			// single form expresses.
			owners.Unite(diathesis.Classes);
			AddOnce(numbers, diathesis.Relation->GetSemanticSlot());
		}
		// If the slot has semantic slots of its own, opening it is enough, and all classes of the
		// form count as owners. Otherwise only the classes of a fitting diathesis do.
		if (!slot.GetSemanticSlots().empty())
			owners.Unite(form.Classes);
	}
	// Forms and diatheses may also belong to classes that were not asked about. With classes {1,
	// 2} and a diathesis for {2, 5}, the owners are {2}, and an entry for class 1 alone is then
	// left out.
	owners.Intersect(classes);

	for (const std::uint16_t number : numbers) {
		// One number may stand for different semantic slots in different classes, so each entry is
		// checked against the owners.
		for (const CGenericModelFamily::CClassSlotEntry& entry :
		     model.GenericModel->Family->GetClassSlotEntries(number)) {
			if (entry.Classes.Intersects(owners))
				semanticSlots.push_back(entry.Slot);
		}
	}
}

} // namespace

// --- What a slot may express

void CPreciseModel::GetFillerRestrictions(const CSurfaceSlotInstance& instance, const CDynamicBitSet& classes,
                                          const CGrammarValueSet& value,
                                          CArray<const CSemanticSlot*>& semanticSlots) const
{
	// Needed because the helper only appends. For a slot that is not lexical the list stays empty.
	semanticSlots.clear();
	appendSemanticSlotsOfFiller(*this, instance, classes, value, semanticSlots);
}

bool CPreciseModel::CanInstanceExpress(const CSurfaceSlotInstance& instance, const CDynamicBitSet& classes,
                                       std::uint16_t semanticSlot) const
{
	if (isExpressedInEveryForm(instance.GetSlot(), semanticSlot))
		return true;
	const CLevel* const level = findLevelOfDiatheses(*this, instance.GetSlot(), semanticSlot);
	if (level == nullptr)
		return false;
	const auto isOfClasses = [&](const CGenericDiathesisVariant& diathesis) {
		return diathesis.Classes.Intersects(classes);
	};
	// The value of the model selects the forms, but the parent expressions of the diatheses are
	// not tested against it. CanSlotExpress does test them, against the value it is given, and can
	// therefore say no where this says yes.
	return std::ranges::any_of(ActiveForms(*level, classes, GrammarValue), [&](const CForm& form) {
		return std::ranges::any_of(diathesesFor(form, instance, semanticSlot), isOfClasses);
	});
}

bool CPreciseModel::CanSlotExpress(std::uint16_t slot, const CDynamicBitSet& classes, const CGrammarValueSet& value,
                                   std::uint16_t semanticSlot) const
{
	if (isExpressedInEveryForm(GetSurfaceSlot(slot), semanticSlot))
		return true;
	const CLevel* const level = findLevelOfDiatheses(*this, GetSurfaceSlot(slot), semanticSlot);
	// Only the number of the slot is known here, so the instance is looked up anew in each form.
	return level != nullptr && std::ranges::any_of(ActiveForms(*level, classes, value), [&](const CForm& form) {
			   return findDiathesisOfSlot(form, slot, semanticSlot, classes, value) != nullptr;
		   });
}

bool CPreciseModel::GetClassesForSemanticSlot(std::uint16_t slot, const CDynamicBitSet& classes,
                                              const CGrammarValueSet& value, std::uint16_t semanticSlot,
                                              CDynamicBitSet& found) const
{
	// Cleared before the classes are read, so the caller must not pass one object as both.
	found.Clear();
	if (isExpressedInEveryForm(GetSurfaceSlot(slot), semanticSlot)) {
		found = classes;
	} else if (const CLevel* const level = findLevelOfDiatheses(*this, GetSurfaceSlot(slot), semanticSlot)) {
		for (const CForm& form : ActiveForms(*level, classes, value)) {
			if (const auto* const diathesis = findDiathesisOfSlot(form, slot, semanticSlot, classes, value))
				found.Unite(diathesis->Classes);
			// Later forms could only add classes that the intersection below takes away again.
			if (classes.IsSubsetOf(found))
				break;
		}
		// A diathesis may hold for classes beyond those asked about.
		found.Intersect(classes);
	}
	return !found.IsEmpty();
}

// --- What that asks of the filler. Default realisations hold in the forms that have no diathesis of their own.

void CPreciseModel::GetFillerConditions(const CSurfaceSlotInstance& instance, const CSemanticSlot* semanticSlot,
                                        const CDynamicBitSet& classes, const CGrammarValueSet& value,
                                        CArray<CFillerCondition>& conditions) const
{
	// The list is rebuilt from nothing and never left empty: each form that opens the instance
	// gives the conditions of its diatheses, and if some form has none, those of the default
	// realisations join them. A null semantic slot skips all this and leads to the one default
	// condition at the end.
	conditions.clear();
	if (semanticSlot != nullptr) {
		const std::uint16_t number = semanticSlot->GetNumber();
		bool hasFormWithoutDiathesis = false;
		for (const CForm& form : ActiveForms(GetLevel(instance.GetSlot().GetCategory()), classes, value)) {
			// The order of the two tests matters, since the second also fills the list. A form
			// that does not open the instance must neither add conditions nor call for the default
			// realisations.
			if (OpensInstance(*form.Form, instance) &&
			    !addConditionsOfDiatheses(diathesesFor(form, instance, number, classes, value), conditions))
				hasFormWithoutDiathesis = true;
		}
		if (hasFormWithoutDiathesis)
			addConditionsOfRealizations(instance.GetSlot(), number, conditions);
	}
	// A single default condition stands for any filler, so callers need no separate case for an
	// empty list.
	if (conditions.empty())
		conditions.emplace_back();
}

void CPreciseModel::GetSlotFillerConditions(const CSurfaceSlotInstance& instance, std::uint16_t semanticSlot,
                                            CArray<CFillerCondition>& conditions) const
{
	conditions.clear();
	const CSurfaceSlot& slot = instance.GetSlot();
	if (!isLexicalSlot(slot))
		return conditions.push_back({});

	bool hasFormWithoutDiathesis = false;
	// Takes the active forms and their diatheses for any word, without narrowing by classes or
	// value.
	for (const CForm& form : ActiveForms(GetLevel(slot.GetCategory()))) {
		if (OpensInstance(*form.Form, instance) &&
		    !addConditionsOfDiatheses(diathesesFor(form, instance, semanticSlot), conditions))
			hasFormWithoutDiathesis = true;
	}
	// Default realisations count only if the slot expresses the semantic slot directly. Unlike in
	// GetFillerConditions, the list may stay empty here, for instance when no active form opens
	// the instance.
	if (hasFormWithoutDiathesis && slot.GetDirectSemanticSlots().Contains(semanticSlot))
		addConditionsOfRealizations(slot, semanticSlot, conditions);
}

// --- Several slots at once

bool CPreciseModel::CanExpressTogether(const CDynamicBitSet& classes, const CGrammarValueSet& value,
                                       const CSurfaceSlotInstance& first, const CSurfaceSlotInstance& second,
                                       const CSemanticSlot& firstMeaning, const CSemanticSlot& secondMeaning) const
{
	// Only two diatheses of one level can get in each other's way.
	const TGrammarCategory category = first.GetSlot().GetCategory();
	// Slots of different categories belong to different levels, whose forms are chosen
	// independently, and a direct semantic slot needs no diathesis. Only the remaining pairs have
	// to look for a common form.
	if ((&first == &second && &firstMeaning == &secondMeaning) || category != second.GetSlot().GetCategory() ||
	    expressesDirectly(first, firstMeaning) || expressesDirectly(second, secondMeaning))
		return true;
	// One form must have both diatheses. If form A has only the first and form B only the second,
	// each slot can be filled alone, but the word takes one form of the level, so the answer is
	// no.
	return std::ranges::any_of(ActiveForms(GetLevel(category), classes, value), [&](const CForm& form) {
		return !diathesesFor(form, first, firstMeaning.GetNumber(), classes, value).empty() &&
		       !diathesesFor(form, second, secondMeaning.GetNumber(), classes, value).empty();
	});
}

bool AreSemanticSlotListsCompatible(std::span<const CSemanticSlot* const> first,
                                    std::span<const CSemanticSlot* const> second)
{
	// One pair that can coexist is enough, because each list holds alternatives. An empty list
	// sets no demand.
	return first.empty() || second.empty() || std::ranges::any_of(first, [second](const CSemanticSlot* one) {
			   return std::ranges::any_of(second,
		                                  [one](const CSemanticSlot* other) { return one->CanCoexistWith(*other); });
		   });
}

bool CPreciseModel::CanFillSlotsTogether(const CDynamicBitSet& classes, CInstances instances) const
{
	const auto isLexical = [](const CSurfaceSlotInstance* instance) { return isLexicalSlot(instance->GetSlot()); };
	// Slots that are not lexical give empty lists, which clash with nothing, so it takes two
	// lexical ones for a conflict.
	if (std::ranges::count_if(instances, isLexical) <= 1)
		return true;

	CArray<CSemanticSlotsOfFiller> lists(instances.size());
	for (std::size_t i = 0; i < instances.size(); ++i) {
		appendSemanticSlotsOfFiller(*this, *instances[i], classes, GrammarValue, lists[i]);
		// Each list is compared with the earlier ones as soon as it is ready, so three instances
		// give the pairs 1-0, 2-0 and 2-1, and a conflict spares the lists that follow. Only pairs
		// are compared; yes does not promise one choice that suits all slots at once.
		for (std::size_t earlier = 0; earlier < i; ++earlier) {
			if (!AreSemanticSlotListsCompatible(lists[i], lists[earlier]))
				return false;
		}
	}
	return true;
}

// --- Narrowing to the forms that have the diatheses

bool CPreciseModel::FilterFormsBySemanticSlots(CInstances instances,
                                               std::span<const CSemanticSlot* const> semanticSlots)
{
	Verify(instances.size() == semanticSlots.size(), "not as many semantic slots as surface slots");
	for (std::size_t i = 0; i < instances.size(); ++i) {
		const CSurfaceSlotInstance& instance = *instances[i];
		// Without a known semantic slot, or with a direct one, the form is free, and no forms are
		// dropped.
		if (semanticSlots[i] == nullptr || expressesDirectly(instance, *semanticSlots[i]))
			continue;
		const auto hasDiathesis = [&](const CForm& form) {
			return !diathesesFor(form, instance, semanticSlots[i]->GetNumber()).empty();
		};
		// Each round narrows what the one before has left. After a no the model stays as narrowed
		// so far, so the caller should not go on with it as if it were unchanged.
		if (!KeepForms(GetLevel(instance.GetSlot().GetCategory()), hasDiathesis))
			return false;
	}
	return true;
}

bool CPreciseModel::FilterFormsByFiller(const CSurfaceSlotInstance& instance,
                                        std::span<const CSemanticClass* const> fillers)
{
	const CSurfaceSlot& slot = instance.GetSlot();
	const auto takesFiller = [&](std::uint16_t semanticSlot) {
		// Asks about all the lexical classes the model still has.
		return GenericModel->SemanticSlotAcceptsClasses(LexicalClasses, semanticSlot, fillers);
	};
	// If the slot itself offers a semantic slot that takes the filler, each form that opens it
	// will do, and there is nothing to narrow.
	if (!isLexicalSlot(slot) || std::ranges::any_of(slot.GetSemanticSlots(), takesFiller))
		return true;

	// Here the diatheses of synthesis count too.
	return KeepForms(GetLevel(slot.GetCategory()), [&](const CForm& form) {
		// A relation names its surface slots by their position in the form, so the position is
		// found once for the form before its diatheses are tried.
		const int position = FindSlotPosition(*form.Form, instance);
		return std::ranges::any_of(form.Diatheses, [&](const CGenericDiathesisVariant& diathesis) {
			// The positions fit into one 32-bit word. It is copied to a local variable because the
			// span passed to HasNumber needs an address.
			const std::uint32_t positions = diathesis.Relation->GetSurfaceSlots();
			return HasNumber({&positions, 1}, position) && takesFiller(diathesis.Relation->GetSemanticSlot());
		});
	});
}
