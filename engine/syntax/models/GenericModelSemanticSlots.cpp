// What rough and precise analysis ask a generic model about one semantic slot.

#include "syntax/models/GenericModel.h"

// True if one of the child slot's SemanticEntries leads to this semantic slot. The entries are
// indexes into Family->ClassSlotEntries, as CollectChildSlotSemanticEntries stores them, so they
// hold only for the list they were collected from.
bool CGenericModel::ChildSlotServesSemanticSlot(const CChildSlot& slot, std::uint16_t semanticSlot) const
{
	return std::ranges::any_of(slot.SemanticEntries, [&](std::int32_t entry) {
		return Family->ClassSlotEntries[entry].Slot->GetNumber() == semanticSlot;
	});
}

static void addRestrictionsOfRealizations(const CSurfaceSlot& slot, std::uint16_t semanticSlot,
                                          CArray<CRestrictionPair>& restrictions)
{
	// This test comes before the lookup of the slot's semantic information, so that lookup is made
	// only for semantic slots that the surface slot names directly.
	if (!slot.GetDirectSemanticSlots().Contains(semanticSlot))
		return;
	for (const CDefaultRealization& realization :
	     CSemanticSlotInfo::Get(&slot, semanticSlot).GetDefaultRealizations()) {
		if (realization.GetSurfaceSlot() != slot.GetNumber())
			continue;
		for (const CRealizationRestriction& restriction : realization.GetRestrictions()) {
			const CRestrictionPair pair = {restriction.GetSemanticRestriction(),
			                               restriction.GetRestrictingExpression()};
			AddOnce(restrictions, pair);
		}
	}
}

void CGenericModel::CollectSemanticSlotRestrictions(const CChildSlot& slot, std::uint16_t semanticSlot,
                                                    CArray<CRestrictionPair>& restrictions) const
{
	// An empty result has several meanings: the slot is not live, one way of filling it is open to
	// any filler, or nothing was found. A caller that must tell a dead slot apart has to ask
	// IsLive itself.
	restrictions.clear();
	if (!slot.IsLive())
		return;
	for (const int index : slot.Forms) {
		const CSyntFormVariant& form = ParadigmLevels[slot.Level].Forms[index];
		for (const CDiathesisVariant& diathesis : form.GetDiathesesOf(*slot.SlotInstance)) {
			const CDiathesisRelation& relation = *diathesis.Relation;
			if (relation.GetSemanticSlot() != semanticSlot)
				continue;
			const CRestrictionPair pair = {relation.GetSemanticRestriction(), relation.GetRestrictingExpression()};
			// One unrestricted diathesis outweighs all restricted ones, so what was gathered is
			// dropped and the default realizations are not consulted either.
			if (pair == CRestrictionPair()) // this way is open to any filler
				return restrictions.clear();
			restrictions.push_back(pair);
		}
	}
	addRestrictionsOfRealizations(slot.GetSlot(), semanticSlot, restrictions);
}

bool CGenericModel::SemanticSlotAcceptsClasses(const CDynamicBitSet& classes, std::uint16_t semanticSlot,
                                               std::span<const CSemanticClass* const> fillers) const
{
	for (const auto& [slot, owners] : Family->GetClassSlotEntries(semanticSlot)) {
		// A filler that is not accepted itself may still pass as the core of a phrase, which is
		// put to CheckRestriction.
		const auto bringsFillerAlong = [slot = slot](const CSemanticClass* core) {
			return slot->CheckRestriction(*core);
		};
		// The owners are tested first, so fillers are compared only for entries that belong to one
		// of the given classes. With no fillers, the second alternative fails.
		if (owners.Intersects(classes) &&
		    (slot->AcceptsAnyFiller(fillers) || std::ranges::any_of(fillers, bringsFillerAlong)))
			return true;
	}
	return false;
}
