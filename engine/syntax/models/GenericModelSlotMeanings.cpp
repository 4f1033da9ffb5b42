// Which semantic slots the child slots of a generic model express, and which meanings may fill them.

#include "syntax/models/GenericModel.h"

#include "foundation/SortedNumbers.h"

namespace {

// Merges the classes of all fillings into a sorted list, which must be sorted on entry too. A
// filling without classes adds nothing.
void addClassesTakenBySlot(CArray<std::int32_t>& classes, const CSemanticSlot& slot)
{
	for (const CSemanticSlotFilling* filling : slot.GetFillings())
		MergeSorted(classes, filling->GetClasses());
}

// The semantic slots that a child slot can express in analysis, and the classes for which it expresses any.
struct CExpressedSemanticSlots {
	CShortArray<std::uint16_t, 16> Slots;
	CDynamicBitSet Classes;

	// Collects from two sources: the diatheses of the slot's forms, which hold for their own
	// classes, and the semantic slots of the surface slot itself, which hold for all active
	// classes.
	CExpressedSemanticSlots(const CGenericModel& model, const CGenericChildSlot& slot)
	{
		for (const int form : slot.Forms)
			addDiatheses(model.ParadigmLevels[slot.Level].Forms[form], *slot.SlotInstance);
		for (const std::uint16_t semanticSlot : slot.GetSlot().GetSemanticSlots())
			add(semanticSlot, model.ActiveClasses);
	}

private:
	void add(std::uint16_t semanticSlot, const CDynamicBitSet& classes)
	{
		// Several forms often express the same semantic slot. Adding it once keeps
		// CollectChildSlotSemanticEntries from listing the same entries twice.
		AddOnce(Slots, semanticSlot);
		Classes.Unite(classes);
	}
	void addDiatheses(const CGenericSyntFormVariant& form, const CSurfaceSlotInstance& instance)
	{
		for (const CGenericDiathesisVariant& diathesis : form.GetDiathesesOf(instance))
			add(diathesis.Relation->GetSemanticSlot(), diathesis.Classes);
	}
};

// Whether a pronoun or an unknown word may mean one of the wanted classes.
bool hasWantedClassInScope(const CSemanticClass& filler, std::span<const std::int32_t> wanted,
                           const CSemanticDictionary& dictionary)
{
	const std::int32_t scope = filler.GetHyperonymScope();
	// The scope must be an ancestor of a wanted class, not the reverse: a word that can mean
	// anything below the scope can then mean the wanted class as well.
	return scope != UndefinedClass && dictionary.GetClass(scope)->IsAncestorOfAnyListed(wanted);
}

// Needs SemanticClasses and HasFlaggedSemanticSlot of the slot, so both Collect methods for child
// slots must have run. Without wanted classes nothing is accepted.
bool lexicalSlotAcceptsClasses(const CGenericChildSlot& slot, const CGenericModel& filler,
                               const CDynamicBitSet& classes)
{
	const CGenericModelFamily& family = *filler.Family;
	const std::span<const std::int32_t> wanted = slot.SemanticClasses;
	if (wanted.empty())
		return false;
	if (classes.Intersects(family.PronounClasses) || HaveCommonNumber<std::int32_t>(wanted, family.ClassIds))
		return true;

	// "A cup of tea" is drunk: the filler may bring what is wanted along in a transit slot.
	const CSemanticDictionary& dictionary = filler.GetDictionary();
	const auto isBroughtAlong = [&](std::int32_t number) {
		return dictionary.GetClass(number)->IsInClassList(family.SlotEntryValues);
	};
	// The flag comes from an entry whose slot is restricted by the lexical core; other slots do
	// not look at what the filler brings along.
	if (slot.HasFlaggedSemanticSlot && !family.SlotEntryValues.empty() && std::ranges::any_of(wanted, isBroughtAlong))
		return true;

	// Last resort for words whose class is only an upper bound. Only classes in the given set
	// count, though the family may know more.
	return std::ranges::any_of(family.HyperonymClasses, [&](int index) {
		return classes.Contains(index) && hasWantedClassInScope(filler.GetClass(index), wanted, dictionary);
	});
}

} // namespace

// Fills the family's entries, the index by semantic slot number and the classes taken by transit
// slots. Classes with the same slots are merged together: if classes 0 and 2 share theirs and 1
// does not, the first round handles {0, 2} and the second {1}.
void CGenericModel::BuildClassSlotEntries()
{
	// Many meanings of a word have the same slots.
	for (CDynamicBitSet rest = ActiveClasses; !rest.IsEmpty();) {
		const CObjectList<CSemanticSlot>& slots = GetClass(*rest.begin()).GetSemanticSlots();
		CDynamicBitSet classes;
		// The class whose slots were taken is found again here, so each round removes at least one
		// class and the loop ends.
		for (const int index : rest) {
			if (GetClass(index).GetSemanticSlots().HasSameObjects(slots))
				classes.Add(index);
		}
		Family->MergeClassSlotEntries(slots, classes);
		rest.Subtract(classes);
	}

	// Entry indexes are stored as 16-bit signed numbers below, so the size must be checked before
	// the casts.
	Verify(Family->ClassSlotEntries.size() <= INT16_MAX, "too many semantic slots in one model");
	for (std::size_t i = 0; i < Family->ClassSlotEntries.size(); ++i) {
		const CSemanticSlot& slot = *Family->ClassSlotEntries[i].Slot;
		// Only the first entry of each semantic slot number is recorded; later ones with that
		// number leave the index alone.
		std::int16_t& first = Family->SemanticSlotIndex[slot.GetNumber()];
		if (first == CGenericModelFamily::NoEntry)
			first = static_cast<std::int16_t>(i);
		if (slot.IsTransit())
			addClassesTakenBySlot(Family->SlotEntryValues, slot);
	}
}

// Replaces the list built by BuildClassSlotEntries with a narrower one: only transit slots from
// the given set count, and only if a class that is still active has them.
void CGenericModel::CollectSlotEntryValues(const CDynamicBitSet& semanticSlots)
{
	Family->SlotEntryValues.clear();
	for (const auto& [slot, classes] : Family->ClassSlotEntries) {
		if (slot->IsTransit() && semanticSlots.Contains(slot->GetNumber()) && classes.Intersects(ActiveClasses))
			addClassesTakenBySlot(Family->SlotEntryValues, *slot);
	}
}

void CGenericModel::CollectChildSlotSemanticEntries(CChildSlot& slot) const
{
	// Cleared before the type test, so a slot that is not lexical ends up without entries.
	slot.SemanticEntries.clear();
	if (slot.GetSlot().GetType() != TSurfaceSlotType::Lexical)
		return;

	const CExpressedSemanticSlots expressed(*this, slot);
	slot.HasFlaggedSemanticSlot = false;
	CDynamicBitSet served;
	for (const std::uint16_t semanticSlot : expressed.Slots) {
		for (const CGenericModelFamily::CClassSlotEntry& entry : Family->GetClassSlotEntries(semanticSlot)) {
			// The three sets are tested one by one, so an entry may pass without a class common to
			// all. With entry classes {1, 2}, slot classes {1} and expressed classes {2} it
			// passes, but the intersections at the end leave the slot no class.
			if (!entry.Classes.Intersects(slot.Classes) || !entry.Classes.Intersects(expressed.Classes) ||
			    !entry.Classes.Intersects(ActiveClasses))
				continue;
			// Turns the reference back into its index, which requires GetClassSlotEntries to give
			// access to the elements of ClassSlotEntries themselves, not to copies.
			slot.SemanticEntries.push_back(static_cast<std::int32_t>(&entry - Family->ClassSlotEntries.data()));
			served.Unite(entry.Classes);
			slot.HasFlaggedSemanticSlot |= entry.Slot->GetInfo().IsRestrictedByLexicalCore();
		}
	}
	// An emergency slot needs no role; without classes it would lose its forms.
	if (slot.SemanticEntries.empty() && slot.SlotInstance->IsEmergencySlot())
		return;
	// Keeps only classes that have a served semantic slot and for which the slot can express one.
	slot.Classes.Intersect(served);
	slot.Classes.Intersect(expressed.Classes);
}

// Turns the slot's entries into the list of classes that lexicalSlotAcceptsClasses compares with a
// filler. It reads SemanticEntries, so CollectChildSlotSemanticEntries must run first.
void CGenericModel::CollectChildSlotSemanticClasses(CChildSlot& slot) const
{
	auto& classes = slot.SemanticClasses;
	classes.clear();
	if (slot.GetSlot().GetType() != TSurfaceSlotType::Lexical)
		return;

	const CSemanticDictionary& dictionary = GetDictionary();
	for (const std::int32_t entry : slot.SemanticEntries) {
		for (const CSemanticSlotFilling* filling : Family->ClassSlotEntries[entry].Slot->GetFillings()) {
			if (filling->GetClasses().empty()) { // any meaning will do
				// The root class replaces everything gathered so far. The break ends only this
				// entry's fillings; later entries may still add classes, and the loop below
				// removes those that descend from the root.
				classes.clear();
				classes.push_back(dictionary.Header().RootClass);
				break;
			}
			MergeSorted(classes, filling->GetClasses());
		}
	}

	// Parents have lower numbers than their children, so the first class is the likeliest to cover others.
	for (int i = classes.size() - 1; i > 0; --i) {
		// Going from the back keeps the indexes still to be visited valid after an erase. Only the
		// first class is tried as an ancestor: in {5, 9, 12}, 12 goes if it lies under 5, but
		// stays if it lies only under 9.
		if (dictionary.GetClass(classes[i])->HasAncestor(classes[0]))
			classes.erase(&classes[i]);
	}
	// A lexical slot that no class can fill is taken off its level, after which
	// visitFormsLeftByEmptySlot draws no conclusion from its being empty. Emergency slots keep
	// their level.
	if (classes.empty() && !slot.SlotInstance->IsEmergencySlot())
		slot.Level = CChildSlot::NoLevel;
}

bool CGenericChildSlot::AcceptsFillerClasses(const CGenericModel& filler, const CDynamicBitSet& fillerClasses) const
{
	switch (GetSlot().GetType()) {
	case TSurfaceSlotType::Lexical:
		return lexicalSlotAcceptsClasses(*this, filler, fillerClasses);
	case TSurfaceSlotType::MovementResult: {
		// The result of a movement is recognised by its class: the filler must have one of the two
		// root classes, and fillerClasses plays no part.
		const CMainHeader& header = filler.GetDictionary().Header();
		return filler.HasClassId(header.RootClass) || filler.HasClassId(header.TargetRootClass);
	}
	default:
		return true;
	}
}
