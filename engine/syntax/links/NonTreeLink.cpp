/*
 * Adjusts the quality of links, redirects their pointers to other links and constituents, and
 * answers questions that need their variants or base links. Redirecting has two separate steps,
 * RemapLinks and RemapConstituents; both replace whatever has an image, go on after a miss and
 * report it in the result. The versions for links inside a sentence add the controller and the
 * variants to what the base class does. AttachesSubstitutedAt and FindOriginalCommonChild follow
 * BaseLink from link to link.
 */
#include "syntax/links/NonTreeLink.h"

#include "semantics/structure/Constituent.h"

namespace {

// Without an image the reference stays as it is. One that is typed as a link inside the sentence
// must get an image of that kind.
template <class TLink>
bool remapLinkReference(TLink*& link, const CNonTreeLinkMap<CBaseNonTreeLink*>& images)
{
	CBaseNonTreeLink* const* const image = images.Find(link);
	if (image == nullptr)
		return false;
	if constexpr (std::is_same_v<TLink, CPreciseNonTreeLink>) {
		link = (*image)->AsPrecise();
		Verify(link != nullptr, "a variant of a link leads into another sentence");
	} else {
		link = *image;
	}
	return true;
}

template <class TLinks>
bool remapLinkReferences(TLinks& links, const CNonTreeLinkMap<CBaseNonTreeLink*>& images)
{
	bool areAllFound = true;
	// There is no early exit, so links after a miss are still replaced.
	for (auto*& link : links)
		areAllFound &= remapLinkReference(link, images);
	return areAllFound;
}

// An end that is missing needs no image.
bool remapLinkEnd(CPreciseConstituent*& end, const CIdentityMap<CPreciseConstituent*>& images)
{
	if (end == nullptr)
		return true;
	// The search goes by identity, not by address.
	CPreciseConstituent* const* const image = images.Find(end->OriginalConstituent);
	if (image != nullptr)
		end = *image;
	return image != nullptr;
}

} // namespace

CQuality CBaseNonTreeLink::GetFinalQuality() const
{
	using enum ENonTreeLinkQualityComponent;
	// With a total of -700, of which -200 is for the attachment and -100 for an ellipsis, -400 is
	// left.
	return Quality.Total() - Quality[ProformAttachment] - Quality[SubstitutedChild] - Quality[Ellipsis];
}

void CBaseNonTreeLink::ApplyAgreementPenalty(CQuality penalty)
{
	using enum ENonTreeLinkQualityComponent;
	// A component of zero means that nothing has been charged yet.
	if (Quality[Agreement] == CQuality() && Model != nullptr && Model->HasExtraCondition() &&
	    !Model->CheckExtraCondition(Proform->GrammarValue, GetControllerGrammarValue()))
		Quality.Set(Agreement, penalty);
}

bool CBaseNonTreeLink::RemapLinks(const CNonTreeLinkMap<CBaseNonTreeLink*>& images)
{
	if (BaseLink != nullptr)
		remapLinkReference(BaseLink, images);
	const bool arePassedFound = remapLinkReferences(GoesThrough, images);
	// The call stands to the left of && so that it runs even after a miss among the passed links.
	return remapLinkReferences(AdditionalDependencies, images) && arePassedFound;
}

bool CBaseNonTreeLink::RemapConstituents(const CIdentityMap<CPreciseConstituent*>& images)
{
	const bool isProformFound = remapLinkEnd(Proform, images);
	return remapLinkEnd(ProformParent, images) && isProformFound;
}

bool CBaseNonTreeLink::IsPlainLinkWithin(const CPreciseConstituentSet& constituents) const
{
	return constituents.Contains(*Proform) && ProformParent != nullptr && constituents.Contains(*ProformParent) &&
	       Model != nullptr && BaseLink == nullptr && GoesThrough.empty() && AdditionalDependencies.empty();
}

CUnicodeString CBaseNonTreeLink::GetDescription() const
{
	CUnicodeString text = GetControllerName() + u" (@> " + Proform->GetDebugName() + u")";
	if (Model != nullptr)
		text += u", " + Model->GetDisplayName();
	return text;
}

// --- Inside a sentence

void CPreciseNonTreeLink::AddQualityRecursively(ENonTreeLinkQualityComponent component, CQuality quality)
{
	Quality.Add(component, quality);
	for (CPreciseNonTreeLink* const variant : VariantList)
		variant->AddQualityRecursively(component, quality);
}

// Each slot starts from the full value and the results are united: if this link's slot leaves {a}
// of {a, b, c} and a variant's slot leaves {b}, the value becomes {a, b}. Variants in this link's
// own slot are skipped, and so are the rest once the union equals the value. When nothing fits,
// the value is unchanged.
bool CPreciseNonTreeLink::NarrowByProformSlots(CGrammarValueSet& value) const
{
	CGrammarValueSet united;
	const auto admit = [&](const CPreciseNonTreeLink* link) {
		CGrammarValueSet narrowed = value;
		if (link->ProformSlot->RestrictFillerGrammarValue(narrowed, ProformParent->GrammarValue))
			united.Unite(narrowed);
	};
	admit(this);
	for (const CPreciseNonTreeLink* const variant : VariantList) {
		if (variant->ProformSlot != ProformSlot && united != value)
			admit(variant);
	}
	if (united.IsNull())
		return false;
	value = std::move(united);
	return true;
}

bool CPreciseNonTreeLink::AttachesSubstitutedAt(const CPreciseConstituent& parent, std::uint16_t surfaceSlot) const
{
	const auto standsThere = [&](const CPreciseConstituent& end, const CPreciseConstituent* endParent,
	                             const CSurfaceSlotInstance* endSlot) {
		return !end.IsOvert() && endParent == &parent && endSlot->GetSlotNumber() == surfaceSlot;
	};
	for (const CPreciseNonTreeLink* link = this;;) {
		if (standsThere(*link->Proform, link->ProformParent, link->ProformSlot) ||
		    standsThere(*link->Controller, link->ControllerParent, link->ControllerSlot))
			return true;
		const CPreciseNonTreeLink* const base = link->BaseLink != nullptr ? link->BaseLink->AsPrecise() : nullptr;
		// The walk ends at a link into another sentence, or where the base link is about another
		// child of the same conjunct.
		if (base == nullptr ||
		    (link->SharesCommonChild() && base->SharesAnotherChildOf(link->ControllerParent, *link->Controller)))
			return false;
		link = base;
	}
}

// If x is handed on to p1 and p1 to p2, the link of p2 has p1 as its controller and its base link
// has p1 as its proform, so the walk steps back and answers x. A base link about another child
// fails that comparison and ends the walk.
const CPreciseConstituent& CPreciseNonTreeLink::FindOriginalCommonChild() const
{
	const CPreciseNonTreeLink* link = this;
	while (link->BaseLink != nullptr && link->BaseLink->SharesCommonChild() &&
	       link->BaseLink->Proform == link->Controller)
		link = link->BaseLink->AsPrecise();
	return *link->Controller;
}

bool CPreciseNonTreeLink::RemapLinks(const CNonTreeLinkMap<CBaseNonTreeLink*>& images)
{
	bool areAllFound = CBaseNonTreeLink::RemapLinks(images);
	// Unlike a base link, a group without an image makes the answer false.
	if (VariantGroup != nullptr)
		areAllFound &= remapLinkReference(VariantGroup, images);
	return remapLinkReferences(VariantList, images) && areAllFound;
}

bool CPreciseNonTreeLink::RemapConstituents(const CIdentityMap<CPreciseConstituent*>& images)
{
	bool areAllFound = remapLinkEnd(Controller, images);
	areAllFound &= remapLinkEnd(ControllerParent, images);
	return CBaseNonTreeLink::RemapConstituents(images) && areAllFound;
}

bool CPreciseNonTreeLink::IsPlainLinkWithin(const CPreciseConstituentSet& constituents) const
{
	// The controller's parent may be missing, but the base class demands one for the proform.
	// Belonging to a group or listing variants also counts as a tie to other links.
	return Controller != Proform && constituents.Contains(*Controller) &&
	       (ControllerParent == nullptr || constituents.Contains(*ControllerParent)) && VariantGroup == nullptr &&
	       VariantList.empty() && CBaseNonTreeLink::IsPlainLinkWithin(constituents);
}

// --- Into an earlier one

const CGrammarValueSet& CPreciseExternalNonTreeLink::GetControllerGrammarValue() const
{
	// The header only declares CConstituent, so its members can be used here but not there.
	return Controller->GrammarValue;
}

CUnicodeString CPreciseExternalNonTreeLink::GetControllerName() const { return Controller->GetDebugName(); }
