// Slots that count as filled although no constituent of the graph fills them.

#include "dictionary/rules/EllipsisTemplate.h"
#include "syntax/rough/GenericConstituentsGraph.h"

// --- By a word that is left out altogether

// The filler takes no room, so it counts from the core on.
static void widenByExternalFiller(CGenericConstituent& parent, const CGenericConstituent::CChildSlot& slot,
                                  const CEllipsisTemplateItem& item, const CGrammarValueSet& value)
{
	const auto widen = [&](CGrammarValueIntervals& values) {
		// The stamp moves only if the intervals really changed, so repeating the same filler does
		// not mark the parent as new.
		if (parent.UpdateGrammarValueSteps(values, 0, slot, value))
			parent.GrammarValueStamp = parent.Graph->PassNumber;
	};
	// Where the template needs the parent to be a conjunct, it has the filler only as one.
	const CEllipsisTemplateItem* const group = item.GetParentGroup();
	// The conjunct cases exclude the plain sides. A group that needs conjuncts on both sides is
	// entered under the previous one only.
	if (group != nullptr && group->NeedsPreviousConjunct()) {
		widen(parent.LeftConjunctGrammarValues);
	} else if (group != nullptr && group->NeedsNextConjunct()) {
		widen(parent.RightConjunctGrammarValues);
	} else {
		// Not exclusive: an item that can stand on either side widens both.
		if (item.CanBeLeft())
			widen(parent.LeftGrammarValues);
		if (item.CanBeRight())
			widen(parent.RightGrammarValues);
	}
}

bool CGenericConstituent::AddExternalFiller(const CEllipsisTemplateItem& item, const CGrammarValueSet& value)
{
	bool isAdded = false;
	for (const CChildSlot& slot : Model->ChildSlots) {
		// The slot must be live, the item must accept the value there, and the slot must accept it
		// beside the current value of the parent.
		if (!slot.IsLive() || !item.AcceptsGrammarValueInSlot(slot.GetSlotNumber(), value) ||
		    !slot.SlotInstance->CheckFillerGrammarValue(value, GrammarValue))
			continue;
		const CExternalFiller filler{slot.SlotInstance, &item};
		// Repeated calls leave a single entry, but the result is true again: it tells that the
		// item fits some slot, not that the entry is new.
		AddOnce(SlotMap, filler);
		FilledSlots.Add(slot.Index);
		widenByExternalFiller(*this, slot, item, value);
		isAdded = true;
	}
	return isAdded;
}

static bool canStandForEllipsisGroup(const CEllipsisTemplateItem& group, const CGrammarValueSet& value)
{
	// The value must suit the group as a whole and also at least one of its slots.
	return group.CheckGrammarValue(value) && group.AcceptsGrammarValueInSomeSlot(value);
}

// Whether the parent has a filled slot for each member that the group needs in the text.
static bool EllipsisItemSlotsAvailable(const CGenericConstituent& parent, const CEllipsisTemplateItem& group,
                                       const CGrammarValueSet& value)
{
	const CGenericModel& model = *parent.Model;
	const auto isFilled = [&](std::uint16_t surfaceSlot) {
		// One surface slot can have several child slots in the model; any that is filled will do,
		// provided that it has a form compatible with the value.
		return std::ranges::any_of(model.GetChildSlotsBySlot(surfaceSlot), [&](int index) {
			return parent.FilledSlots.Contains(index) &&
			       HasFormCompatibleWithGrammarValue(model, model.ChildSlots[index], value);
		});
	};
	// Members that may be absent or name no surface slot pass by themselves. A required member
	// with slots 3 and 5 passes as soon as either is filled, but each such member must pass.
	return std::ranges::all_of(group.GetMembers(), [&](const CEllipsisTemplateItem* member) {
		return !member->IsRequiredInText() || member->GetSurfaceSlots().empty() ||
		       std::ranges::any_of(member->GetSurfaceSlots(), isFilled);
	});
}

void CGenericConstituent::CollectExternallyFilledSlots(const CGrammarValueSet& value, CDynamicBitSet& slots) const
{
	// Compared by address: both values must share the very same category table, not merely an
	// equal one.
	Verify(&value.GetCategoryTable() == &GrammarValue.GetCategoryTable(), "a grammar value of another paradigm");
	if (SlotMap.empty())
		return;
	for (const CChildSlot& slot : Model->ChildSlots) {
		// The group is tested anew for the value passed in, so the same filler may fill a slot
		// under one grammar value and not under another. A filler whose item has no group counts
		// for any value.
		const auto fillsSlot = [&](const CExternalFiller& filler) {
			if (filler.Slot != slot.SlotInstance)
				return false;
			const CEllipsisTemplateItem* const group = filler.Item->GetParentGroup();
			return group == nullptr ||
			       (canStandForEllipsisGroup(*group, value) && EllipsisItemSlotsAvailable(*this, *group, value));
		};
		// Slots already in the set are passed over first, which spares the costlier group tests;
		// the method only adds, so callers can accumulate.
		if (!slots.Contains(slot.Index) && std::ranges::any_of(SlotMap, fillsSlot))
			slots.Add(slot.Index);
	}
}

// --- By the children of the word that a restored one repeats

static bool isMoreThanGrammatical(const CGenericConstituent::CChildSlot& slot)
{
	return slot.GetSlot().GetType() != TSurfaceSlotType::Grammar;
}

static void collectFilledSlotCategories(const CGenericConstituent& partner, CDynamicBitSet& categories)
{
	for (const CGenericConstituent::CChildSlot& slot : partner.Model->ChildSlots) {
		const bool isFilled =
			partner.FilledSlots.Contains(slot.Index) || partner.SecondFilledSlots.Contains(slot.Index);
		// Categories are collected instead of indices, because an index means something only
		// within the model of the partner.
		if (isFilled && isMoreThanGrammatical(slot))
			categories.Add(slot.GetSlot().GetCategory());
	}
}

void CGenericConstituent::CollectEllipsisSlots(const CGrammarValueSet& value, CDynamicBitSet& slots) const
{
	// Only a matched item that is not ellipted itself and ties the word to its partner, by class
	// or by lexeme, lets it inherit slots; without one the set stays as it is.
	const bool repeatsPartner = AnyEllipsisMatch([&](const CEllipsisTemplateItem& item) {
		return !item.IsEllipted() && (item.IsClassReplicating() || item.NeedsSameLexeme()) &&
		       canStandForEllipsisGroup(item, value);
	});
	if (!repeatsPartner)
		return;
	CDynamicBitSet categories;
	// United over all candidates: if one has category A filled and another B, the slots of both
	// count as filled here.
	for (const int id : ConjunctionCandidates)
		collectFilledSlotCategories(Graph->GetConstituent(id), categories);
	for (const CChildSlot& slot : Model->ChildSlots) {
		// One category can mark several slots, as every live slot that carries it is added.
		if (slot.IsLive() && isMoreThanGrammatical(slot) && categories.Contains(slot.GetSlot().GetCategory()))
			slots.Add(slot.Index);
	}
}

void CGenericConstituent::FilterGrammarValueByEllipsisTemplates(const CDynamicBitSet& usedTemplates,
                                                                CGrammarValueSet& value) const
{
	if (usedTemplates.Count() == std::ssize(EllipsisTemplates))
		return;
	CGrammarValueSet allowed;
	for (const CEllipsisMatch& match : EllipsisTemplates) {
		// Each template filters its own copy, so the results are alternatives to be united, not
		// successive restrictions.
		CGrammarValueSet filtered = value;
		if (match.Item->FilterGrammarValue(filtered))
			allowed.Unite(filtered);
	}
	// Still null only if no template let anything through; then nothing of the value may remain,
	// so it is cleared rather than intersected.
	if (allowed.IsNull())
		value.Clear();
	else
		value.Intersect(allowed);
}
