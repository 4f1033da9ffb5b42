// Trees are drawn before their links are made. So each constituent is charged the least that links will cost it.

#include "syntax/control/GraphControlChecker.h"

namespace {

// One slot of a class does for all of them.
bool areSlotsChargedAsOne(const CSurfaceSlot& a, const CSurfaceSlot& b)
{
	// A slot without a class is charged together with itself only; two different classless slots
	// stay apart.
	return &a == &b || (a.GetClassIndex() != CSurfaceSlot::NoClass && a.GetClassIndex() == b.GetClassIndex());
}

// Tests each meaning on its own, with the grammar values that it shares with the owner, and
// selects those that take no filler in any slot of the class.
CDynamicBitSet selectMeaningsWithoutSlotClass(const CPreciseConstituent& owner, std::uint16_t slotClass)
{
	CDynamicBitSet selected;
	for (const int index : owner.LexicalClasses) {
		CDynamicBitSet single;
		single.Add(index);
		CGrammarValueSet value = owner.GetGenericModel().GetGrammarValueForClasses(single);
		value.Intersect(owner.GrammarValue);
		if (!owner.PreciseModel->AcceptsFillerInSlotKind(single, value, slotClass))
			selected.Add(index);
	}
	return selected;
}

// It may take a worse form, or a rarer meaning, to leave a slot, or all those of its class, empty.
CQuality rateDoingWithoutSlot(const CPreciseConstituent& owner, const CSurfaceSlot& slot)
{
	const CPreciseModel& model = *owner.PreciseModel;
	const std::uint16_t slotClass = slot.GetClassIndex();
	// Outside a class there is nothing in between: leaving the slot empty is free, or impossible
	// where the model takes a filler there.
	if (slotClass == CSurfaceSlot::NoClass) {
		const bool isNeeded = model.AcceptsFillerInSlot(model.LexicalClasses, model.GrammarValue, slot.GetNumber());
		return isNeeded ? ImpossibleQuality : CQuality();
	}
	const CQuality ofForms = model.CalculateSlotClassAbsenceLoss(owner.LexicalClasses, owner.GrammarValue, slotClass);
	// With a single meaning there is none to switch to, and if the forms already rule out an empty
	// slot, meanings can't help.
	if (!ofForms.IsPossible() || owner.LexicalClasses.Count() < 2)
		return ofForms;
	// The loss is turned into a negative quality, and the worse of the two counts: -2 for the
	// forms and -3 for the meanings give -3.
	return std::min(ofForms, -CalculateFilteringQualityLoss(owner.GetGenericModel(), owner.LexicalClasses,
	                                                        selectMeaningsWithoutSlotClass(owner, slotClass),
	                                                        owner.CapitalizationClass));
}

// Given the best that can fill it.
CQuality calculateLeastCostOfSlot(const CPreciseConstituent& owner, const CSurfaceSlot& slot, CQuality ofFiller)
{
	// A filler that costs nothing leaves nothing to charge. In a slot with a class its quality is
	// passed on, so a bonus survives.
	if (ofFiller >= CQuality())
		return slot.GetClassIndex() != CSurfaceSlot::NoClass ? ofFiller : CQuality();
	// The owner takes the cheaper way out, filling the slot or leaving it empty, and never gains
	// by it. A filler at -5 against an empty slot at -3 costs -3; if the slot can't stay empty, it
	// costs -5.
	return std::min(std::max(ofFiller, rateDoingWithoutSlot(owner, slot)), CQuality());
}

} // namespace

void CGraphControlChecker::RecordFilledSlotQualities(CPreciseConstituent& constituent, const CFilledSlots& filled)
{
	CShortArray<CSlotCost, 8> fillings;
	// Slots of one class are folded into one entry with the best filling: -4 and -1 in the same
	// class are rated as a single -1.
	for (int index = 0; index < filled.Count(); ++index) {
		const CSurfaceSlot& slot = constituent.PreciseModel->GetSurfaceSlot(filled.Numbers[index]);
		const auto same =
			std::ranges::find_if(fillings, [&](const CSlotCost& one) { return areSlotsChargedAsOne(*one.Slot, slot); });
		if (same == fillings.end())
			fillings.push_back({&constituent, &slot, filled.Qualities[index]});
		else
			same->Quality = std::max(same->Quality, filled.Qualities[index]);
	}
	for (const CSlotCost& filling : fillings) {
		const CQuality cost = calculateLeastCostOfSlot(constituent, *filling.Slot, filling.Quality);
		if (cost != CQuality())
			slotCosts.Add(&constituent, {&constituent, filling.Slot, cost});
	}
}

void CGraphControlChecker::ApplyControlPenalties()
{
	// Goes first, for it reads slotCosts and takes a minimum with the present estimate. The slot
	// costs are then added on top: positions at -3 and a slot at -2 make -5. Clearing the list
	// keeps a later call from charging them twice.
	chargeControlledPositions();
	for (const auto& [owner, cost] : slotCosts)
		cost.Owner->ProperQuality.Add(TProperComponent::NonTreeEstimate, cost.Quality);
	slotCosts.clear();
}

// Answers zero where the link attaches no proform or its parent has no cost recorded for that slot
// or its class.
CQuality CGraphControlChecker::getCostPaidByProformParent(const CGraphNonTreeLink& link) const
{
	if (link.AttachesProform()) {
		for (const CSlotCost& cost : slotCosts.ValuesOf(link.ProformParent)) {
			if (areSlotsChargedAsOne(*cost.Slot, link.ProformSlot->GetSlot()))
				return cost.Quality;
		}
	}
	return {};
}

// Each pays for the best of its links.
void CGraphControlChecker::chargeControlledPositions()
{
	COrderedMap<CControlledPosition, CQuality, CControlledPositionHash> byPosition;
	for (const auto& [proform, links] : LinksByProform) {
		for (const CGraphNonTreeLink* const link : links) {
			if (!link->IsRequiredSlotControl())
				continue;
			// What the parent of the proform already pays isn't charged again. A link at -7 with
			// -2 paid there leaves -5; a link at -1 with -2 paid leaves zero and not a gain.
			const CQuality rest = std::min(link->Quality.Total() - getCostPaidByProformParent(*link), CQuality());
			for (const CControlledPosition& position : link->ControlledPositions) {
				// Among links that pass through the same position the best one counts, since a
				// tree needs only one of them.
				if (CQuality* const best = byPosition.Find(position))
					*best = std::max(*best, rest);
				else if (position.IsChildSlotInText())
					byPosition.Add(position, rest);
			}
		}
	}

	COrderedMap<CPreciseConstituent*, CQuality> byOwner;
	// Different positions of one owner add up, for each needs its own link: -3 and -2 make -5.
	for (const auto& [position, quality] : byPosition) {
		if (quality < CQuality())
			byOwner[position.Constituent] += quality;
	}
	using enum TProperComponent;
	// An estimate that is already lower stays, so this step can only lower the quality.
	for (const auto& [owner, sum] : byOwner)
		owner->ProperQuality.Set(NonTreeEstimate, std::min(owner->ProperQuality[NonTreeEstimate], sum));
}
