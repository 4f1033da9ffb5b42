// Completing the candidate links of a tree: where their ends hang, and what they owe for required fillers.

#include "syntax/links/NonTreeLinksGenerator.h"

void CNonTreeLinksGenerator::CollectAllLinks()
{
	// The lists hold pointers, so a link changed through AllLinks is changed in Links or
	// ExternalLinks as well.
	AllLinks.assign(Links.begin(), Links.end());
	AllLinks.insert(AllLinks.end(), ExternalLinks.begin(), ExternalLinks.end());
	for (const CPreciseNonTreeLink* const link : Links) {
		if (link->SharesCommonChild()) {
			CommonChildConstituents.Add(*link->Controller);
			CommonChildConstituents.Add(*link->Proform);
		}
	}
	for (CBaseNonTreeLink* const link : AllLinks) {
		// The links of one parent keep the order of AllLinks, those inside the tree before the
		// external ones.
		if (link->AttachesProform())
			Attachments[link->ProformParent].push_back(link);
	}
}

void CNonTreeLinksGenerator::BuildParentAndSlotMaps()
{
	// Later entries replace earlier ones. A proform that several links attach ends up at the place
	// of the last of them, and a required filler's own place overrides both the tree and the
	// links.
	TreeIndex.Build(Root);
	for (const CBaseNonTreeLink* const link : AllLinks) {
		if (link->AttachesProform())
			TreeIndex.SetPlace(*link->Proform, {link->ProformParent, link->ProformSlot});
	}
	for (const auto& [parent, filler] : RequiredFillers)
		TreeIndex.SetPlace(*filler.Constituent, {filler.Parent, filler.ParentSlot});
}

void CNonTreeLinksGenerator::CompleteLinkParents()
{
	// Fills in only what is missing. The root has no parent in the index either, so for an end at
	// the root the parent stays null. An end that the index doesn't know fails the verification,
	// which is why the index has to be built before.
	const auto complete = [&](const CPreciseConstituent& end, CPreciseConstituent*& parent,
	                          const CSurfaceSlotInstance*& slot) {
		if (parent == nullptr) {
			const CNonTreeLinkTreeIndex::CPlace& place = TreeIndex.GetPlace(end);
			parent = place.Parent;
			slot = place.Slot;
		}
	};
	for (CBaseNonTreeLink* const link : AllLinks)
		complete(*link->Proform, link->ProformParent, link->ProformSlot);
	// Only these have their controller in this tree; that of an external link has no place to look
	// up.
	for (CPreciseNonTreeLink* const link : Links)
		complete(*link->Controller, link->ControllerParent, link->ControllerSlot);
}

// --- Slots that must be filled

bool IsSlotNeeded(const CPreciseConstituent& parent, const CSurfaceSlotInstance& slot)
{
	const CPreciseModel& model = *parent.PreciseModel;
	// A slot with a class is asked about as one of its class, one without a class by its own
	// number.
	const std::uint16_t slotClass = slot.GetSlot().GetClassIndex();
	return slotClass != CSurfaceSlot::NoClass
	           ? model.AcceptsFillerInSlotKind(parent.LexicalClasses, parent.GrammarValue, slotClass)
	           : model.AcceptsFillerInSlot(parent.LexicalClasses, parent.GrammarValue, slot.GetSlotNumber());
}

bool FillsSamePosition(const CSurfaceSlotInstance& wanted, const CSurfaceSlotInstance& filled)
{
	// The wanted slot alone decides how to compare. If it is of class 3, a filled slot of class 3
	// matches whatever its number; if it has no class and number 7, only a filled slot with number
	// 7 does.
	const std::uint16_t slotClass = wanted.GetSlot().GetClassIndex();
	return slotClass != CSurfaceSlot::NoClass ? filled.GetSlot().GetClassIndex() == slotClass
	                                          : filled.GetSlotNumber() == wanted.GetSlotNumber();
}

bool CNonTreeLinksGenerator::IsSlotActiveAndFree(const CPreciseConstituent& parent,
                                                 const CSurfaceSlotInstance& slot) const
{
	const auto isInPlace = [&](const CSurfaceSlotInstance* filled) { return FillsSamePosition(slot, *filled); };
	// Required fillers are filed under the original constituent, not under the precise one, so the
	// lookup has to go through it.
	return parent.IsOvert() && std::ranges::none_of(parent.Children, isInPlace, &CPreciseChildSlot::SurfaceSlot) &&
	       std::ranges::none_of(RequiredFillers.ValuesOf(parent.OriginalConstituent), isInPlace,
	                            &CRequiredFillingEntry::ParentSlot) &&
	       IsSlotNeeded(parent, slot);
}

namespace {

// Without a parent the one of the tree index counts.
const CRequiredFillingEntry* FindRequiredFillingEntry(const CNonTreeLinksGenerator& generator,
                                                      const CPreciseConstituent* parent,
                                                      const CPreciseConstituent& child)
{
	// Required fillers were entered in the index last, so for one of them this is the parent that
	// its rule gave it.
	if (parent == nullptr)
		parent = generator.TreeIndex.GetParent(child);
	// Entries are matched by the address of the filler, since a parent may have several of them.
	for (const CRequiredFillingEntry& entry : generator.RequiredFillers.ValuesOf(parent->OriginalConstituent)) {
		if (entry.Constituent == &child)
			return &entry;
	}
	return nullptr;
}

// Whether the tree has this filler in any case: the slot is needed, and no link offers something else for it.
bool IsRequiredFillingSatisfied(const CNonTreeLinksGenerator& generator, const CRequiredFillingEntry& entry)
{
	if (!IsSlotNeeded(*entry.Parent, *entry.ParentSlot))
		return false;
	const CBaseNonTreeLinks* const rivals = generator.Attachments.Find(entry.Parent);
	// The entry's slot is the wanted one here, so a link that fills another slot of the same class
	// is a rival too. A parent to which no link attaches anything has no rivals.
	return rivals == nullptr || std::ranges::none_of(*rivals, [&](const CBaseNonTreeLink* link) {
			   return FillsSamePosition(*entry.ParentSlot, *link->ProformSlot);
		   });
}

// What a link pays for relying on a constituent: nothing unless that is a required filler.
CQuality calculateRequiredFillerCharge(const CNonTreeLinksGenerator& generator, const CPreciseConstituent* parent,
                                       const CPreciseConstituent& child)
{
	// Overt words and constituents that no filling rule supplied cost a link nothing, and are
	// sorted out before any lookup.
	if (child.IsOvert() || child.RequiredFillingRuleVariants == nullptr)
		return {};
	const CRequiredFillingEntry* const entry = FindRequiredFillingEntry(generator, parent, child);
	if (entry == nullptr)
		return {};
	// Only a loss is handed on. With -5 for the child and 2 for its link the charge is -3; with -2
	// and 5 the sum is a gain, and the link gets nothing for it. A filler that the tree has anyway
	// isn't charged either.
	const CQuality charge = child.ProperQuality.Total() + entry->LinkQuality;
	return charge < CQuality() && !IsRequiredFillingSatisfied(generator, *entry) ? charge : CQuality();
}

// A proform that the link brings along needs only its parent to be there.
CQuality calculateProformSideCharge(const CNonTreeLinksGenerator& generator, const CBaseNonTreeLink& link)
{
	// When the link attaches the proform, the parent is the constituent in question, and no parent
	// of its own is given, so the index supplies that. Otherwise the proform itself may be the
	// filler.
	return link.AttachesProform() ? calculateRequiredFillerCharge(generator, nullptr, *link.ProformParent)
	                              : calculateRequiredFillerCharge(generator, link.ProformParent, *link.Proform);
}

} // namespace

void CNonTreeLinksGenerator::ChargeSubstitutedChildPenalties()
{
	using enum ENonTreeLinkQualityComponent;
	if (RequiredFillers.empty())
		return;
	for (CPreciseNonTreeLink* const link : Links) {
		const CQuality ofController = calculateRequiredFillerCharge(*this, link->ControllerParent, *link->Controller);
		// The two ends are charged separately, so a link between two required fillers can pay for
		// both.
		link->AddQualityRecursively(SubstitutedChild, calculateProformSideCharge(*this, *link) + ofController);
	}
	// The controller is outside the tree and can't be one of its fillers, so only the side of the
	// proform is charged.
	for (CPreciseExternalNonTreeLink* const link : ExternalLinks)
		link->Quality.Add(SubstitutedChild, calculateProformSideCharge(*this, *link));
}
