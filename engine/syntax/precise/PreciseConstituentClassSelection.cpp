// A single tree takes the classes that have been chosen along its chains of control.

#include "syntax/precise/PreciseConstituent.h"

#include "dictionary/words/SemanticSlot.h"
#include "syntax/models/QualityCalculator.h"

namespace {

using CExpressibleSlots = CArray<const CSemanticSlot*>;

bool restrictToChosenClass(CPreciseConstituent& constituent, const CSemanticClass& chosen)
{
	// LexicalClasses holds positions in the model's list of classes, not class numbers, hence the
	// lookup. A class that the model lacks, or that has been ruled out already, gives false before
	// anything changes.
	const int index = constituent.PreciseModel->FindLexicalClassIndex(chosen.GetNumber());
	if (index < 0 || !constituent.LexicalClasses.Contains(index))
		return false;
	CDynamicBitSet single;
	single.Add(index);
	return constituent.RestrictLexicalClasses(single);
}

void collectExpressibleSlots(const CPreciseConstituent& parent, int slot, CExpressibleSlots& meanings)
{
	// The answer depends on the parent's present classes and grammar value, so a parent with a
	// chosen class must be restricted to it before this is called.
	parent.PreciseModel->GetFillerRestrictions(*parent.Children[slot].SurfaceSlot, parent.LexicalClasses,
	                                           parent.GrammarValue, meanings);
}

// The only filler gets a link for each.
void offerSemanticSlots(CPreciseConstituent& parent, int slot, const CExpressibleSlots& meanings)
{
	CPreciseChildSlot& filled = parent.Children[slot];
	// Only the head is copied and relabelled below, so other variants would be left without these
	// meanings and a semantic slot already set would be overwritten. This also means that a slot
	// can't be offered meanings twice.
	Verify(filled.Head().Next == nullptr && filled.Head().SemanticSlot == nullptr,
	       "classes are chosen in a tree that has alternatives or semantic slots");
	if (meanings.empty())
		return;
	parent.AreSlotVariantsPrepared = false;
	filled.Head().SemanticSlot = meanings.front();
	for (const CSemanticSlot* const meaning : meanings | std::views::drop(1)) {
		// Each round puts a copy of the head in front and relabels it: meanings a, b, c give the
		// chain c, b, a, with the same child in each link.
		filled.FillerVariants = filled.Head().Copy(filled.FillerVariants);
		filled.Head().SemanticSlot = meaning;
	}
}

void offerSemanticSlotsEverywhere(CPreciseConstituent& parent)
{
	CExpressibleSlots meanings;
	for (int slot = 0; slot < parent.ChildCount(); ++slot) {
		// Neighbours in the same surface slot share one list, which holds because the parent's
		// classes and grammar value don't change during this loop.
		if (slot == 0 || parent.Children[slot].SurfaceSlot != parent.Children[slot - 1].SurfaceSlot)
			collectExpressibleSlots(parent, slot, meanings);
		offerSemanticSlots(parent, slot, meanings);
	}
}

CQuality rateClassInBestSlot(const CQualityCalculator& calculator, const CSemanticClass& owner,
                             const CExpressibleSlots& meanings, const CSemanticClass& filler)
{
	// An empty list of meanings would give this value back, so the caller leaves early in that
	// case.
	CQuality best = ImpossibleQuality;
	for (const CSemanticSlot* const meaning : meanings) {
		best = std::max(
			best, calculator.CalculatePairFrequencyQuality(meaning->GetNumber(), owner, filler) +
					  calculator.CalculateSemanticSlotFillingQuality(owner, meaning, filler, TWeakFillers::Refused));
	}
	return best;
}

} // namespace

// Restricts this constituent first, then goes down into the children, and re-evaluates on the way
// back up, so that a parent is rated with children that are already settled. False from a
// descendant ends the walk at once and leaves restrictions made so far in place.
bool CPreciseConstituent::ApplyLexicalClassSelection(const CIdentityMap<const CSemanticClass*>& chosen,
                                                     const CIdentityMap<CArray<const CSemanticClass*>>& contexts,
                                                     TCheckMode mode)
{
	const CSemanticClass* const* const ownClass = chosen.Find(OriginalConstituent);
	if (ownClass != nullptr && !restrictToChosenClass(*this, **ownClass))
		return false;

	bool isChanged = ownClass != nullptr;
	CExpressibleSlots meanings;
	for (int slot = 0; slot < ChildCount(); ++slot) {
		CPreciseConstituent& child = GetChild(slot);
		if (!child.ApplyLexicalClassSelection(chosen, contexts, mode))
			return false;
		// A constituent with a chosen class of its own offers meanings in all its slots after the
		// loop. Doing it here as well would trip the check in offerSemanticSlots.
		if (ownClass == nullptr && chosen.contains(child.OriginalConstituent)) {
			collectExpressibleSlots(*this, slot, meanings);
			offerSemanticSlots(*this, slot, meanings);
			isChanged = true;
		}
		if (const auto* const context = contexts.Find(child.OriginalConstituent))
			UpdateNonTreeLinkQualities(slot, *context);
	}
	if (ownClass != nullptr)
		offerSemanticSlotsEverywhere(*this);

	if (isChanged)
		return Reevaluate(mode);
	// No class or semantic slot was changed at this level, but the children may have been
	// re-evaluated, so their state is still brought up to date.
	UpdateChildrenState();
	return true;
}

// A link moves halfway from its own quality to the mean of that and the qualities of the other classes.
void CPreciseConstituent::UpdateNonTreeLinkQualities(int slot, std::span<const CSemanticClass* const> context)
{
	if (context.empty() || Children[slot].IsEmergency())
		return;
	CExpressibleSlots meanings;
	collectExpressibleSlots(*this, slot, meanings);
	if (meanings.empty())
		return;

	const CSemanticClass& owner = GetFirstLexicalClass();
	const std::int64_t count = std::ssize(context);
	std::int64_t ofContext = 0;
	for (const CSemanticClass* const other : context)
		ofContext += rateClassInBestSlot(GetQualityCalculator(), owner, meanings, *other).Units();

	bool isChanged = false;
	for (CPreciseFillerLink& link : Children[slot].Fillers()) {
		if (link.SemanticSlot == nullptr)
			continue;
		const CQuality filling = link.Child->CalculateSemanticSlotQuality(owner, link.SemanticSlot);
		if (filling.IsFailed())
			continue;
		// Worked out afresh and not read from the link, so a shift set earlier doesn't feed into
		// the new one.
		const CQuality own = filling + link.Child->CalculateSemanticStatisticsQuality(owner, *link.SemanticSlot);
		// Half the distance from own to the mean, (own + ofContext) / (count + 1), brought to a
		// single division. With own 10 and two other classes at 40 and 70, the mean is 40 and the
		// shift (110 - 20) / 6 = 15.
		const CQuality shift = CQuality::FromUnits((ofContext - own.Units() * count) / (2 * (count + 1)));
		isChanged |= link.LinkQuality.Set(TLinkComponent::NonTree, shift);
	}
	// The order of the variants depends on their link qualities, so it is renewed only when one of
	// these has changed.
	if (isChanged)
		SortFillerVariants(slot);
}
