// From a hypothesis to its link. Searches run several times over a tree, so most links are found and not made.

#include "syntax/control/ControlChecker.h"

namespace {

// Turns a hypothesis about control into a link between a controller and a proform, or finds the
// link that already stands for it. ObtainProformLink searches the links at a parent, has a link or
// a variant built where none fits, registers a new owner and queues the owner in linksToRecheck.
// RecheckLinks empties that queue, applies the slot rules to what it took and hands accepted
// proforms on to neighbouring conjuncts, which may queue more links. Links for one hypothesis that
// differ in slot instance or model form a group, of which the owner alone is registered.
bool isLinkOfHypothesis(const CPreciseNonTreeLink& link, const CControlHypothesis& hypothesis)
{
	const CNonTreeLinkModel& model = *hypothesis.Model;
	// A longer way to the same end makes no new link.
	const bool isOnItsWay =
		std::ranges::mismatch(link.GoesThrough, hypothesis.GoesThrough).in1 == link.GoesThrough.end();
	// The way of the link must be a prefix of the way of the hypothesis: a link through [a]
	// matches a hypothesis through [a, b], but a link through [a, b] doesn't match one through
	// [a].
	return link.Controller == hypothesis.Controller && link.BaseLink == hypothesis.BaseLink &&
	       link.IsRequired == hypothesis.IsRequired && isOnItsWay &&
	       link.Model->IsMovementLike() == model.IsMovementLike() &&
	       link.Model->GetControllerKind() == model.GetControllerKind() && link.Model->IsEqual(model);
}

// The slot is compared as an instance, not by its number, so two instances of one slot need two
// variants. The owner is tried first and its list runs from the best to the worst, so the best
// match is returned.
CPreciseNonTreeLink* FindCompatibleVariant(CPreciseNonTreeLink& owner, const CNonTreeLinkModel& model,
                                           const CSurfaceSlotInstance* slot)
{
	const auto isCompatible = [&](const CPreciseNonTreeLink* link) {
		return link->ProformSlot == slot &&
		       link->Model->IsCompatibleWith(model, CNonTreeLinkModel::TCompatibility::ByRule);
	};
	if (isCompatible(&owner))
		return &owner;
	const auto found = std::ranges::find_if(owner.VariantList, isCompatible);
	return found != owner.VariantList.end() ? *found : nullptr;
}

// Without a slot, each link is taken in its own.
CControlChecker::CEqualLink findEqualLinkAmong(std::span<CPreciseNonTreeLink* const> links,
                                               const CControlHypothesis& hypothesis, const CSurfaceSlotInstance* slot)
{
	CPreciseNonTreeLink* owner = nullptr;
	for (CPreciseNonTreeLink* const link : links) {
		// Slot numbers are compared here and instances later, so that a link in another instance
		// of the same slot can still become the owner of a new variant.
		if ((slot != nullptr && link->ProformSlot->GetSlotNumber() != slot->GetSlotNumber()) ||
		    !isLinkOfHypothesis(*link, hypothesis))
			continue;
		if (auto* const variant =
		        FindCompatibleVariant(*link, *hypothesis.Model, slot != nullptr ? slot : link->ProformSlot))
			return {variant, link};
		// After the prefix test, equal lengths mean the same way. A link with a shorter way may be
		// returned as found, but it takes no new variants.
		if (link->GoesThrough.size() == hypothesis.GoesThrough.size())
			owner = link;
	}
	// The first member is null when a variant has yet to be made. If the second is null too, the
	// new link will be an owner itself.
	return {nullptr, owner};
}

bool wouldPositionControlItself(const CControlHypothesis& hypothesis, const CPreciseConstituent* parent,
                                const CSurfaceSlotInstance* slot, const CPreciseConstituent& proform)
{
	// An empty controller at the same parent, in the same slot number, is the very place that the
	// new proform would fill. The parent is tested for null before the slot is read, so a proform
	// without a parent may come without a slot.
	return !hypothesis.Controller->IsOvert() && !proform.IsOvert() && parent != nullptr &&
	       hypothesis.ControllerParent == parent && hypothesis.ControllerSlot->GetSlotNumber() == slot->GetSlotNumber();
}

// By the best of the words that the controller may stand for.
CQuality rateControllersInSlot(const CPreciseNonTreeLink& link, const CControlHypothesis& hypothesis)
{
	// Without any classes the result stays at FailureQuality. The capitalization is read from the
	// link, so its Controller must be set before this call.
	CQuality best = FailureQuality;
	for (const auto& [model, classes] : hypothesis.ControllerClasses)
		best =
			std::max(best, link.CalculateSlotFillingQuality({*model, classes, link.Controller->CapitalizationClass}));
	return best;
}

// The rule is that of the very slot which the parent of the proform fills; it is applied to each conjunct anyway.
bool isControlOfRuleSlotFiller(const CPreciseNonTreeLink& link)
{
	const auto* const model = link.Model->As<CSlotControlModel>();
	return model != nullptr && !link.IsOfType(TNonTreeLinkType::Movement) &&
	       model->RuleSlotFillerIdentity == link.ProformParent->OriginalConstituent;
}

} // namespace

// --- Finding and making links

CControlChecker::CEqualLink CControlChecker::FindEqualLinkInSlot(const CControlHypothesis& hypothesis,
                                                                 const CPreciseConstituent& parent,
                                                                 const CSurfaceSlotInstance& slot) const
{
	return findEqualLinkAmong(linksOf(linksByProformParent, parent), hypothesis, &slot);
}

CControlChecker::CEqualLink CControlChecker::FindEqualLinkOfProform(const CControlHypothesis& hypothesis,
                                                                    const CPreciseConstituent& proform) const
{
	return findEqualLinkAmong(linksOf(linksByProform, proform), hypothesis, nullptr);
}

CPreciseNonTreeLink* CControlChecker::ObtainProformLink(const CControlHypothesis& hypothesis,
                                                        CPreciseConstituent& parent, const CSurfaceSlotInstance& slot)
{
	// Building a proform is refused for models whose controller kind isn't Proform; reaching this
	// with another kind is an error of the caller.
	Verify(hypothesis.Model->GetControllerKind() == CNonTreeLinkModel::TControllerKind::Proform,
	       "a proform is made for a rule that wants a word of the text");
	auto [link, owner] = FindEqualLinkInSlot(hypothesis, parent, slot);
	if (link == nullptr)
		link = BuildProformLink(hypothesis, parent, slot, owner);
	if (link == nullptr)
		return nullptr;
	// No owner means that the link was newly built as one. A variant is reached through its
	// owner's VariantList and isn't registered, so indexes and CreatedLinks hold no second entry
	// for it.
	if (owner == nullptr) {
		RegisterLink(hypothesis, *link);
		owner = link;
	}
	// The owner is queued even if the link was found and not made. The returned link may be one of
	// its variants.
	AddOnce(linksToRecheck, owner);
	return link;
}

std::unique_ptr<CPreciseNonTreeLink> CControlChecker::CreateLink(const CControlHypothesis& hypothesis,
                                                                 CPreciseConstituent* parent,
                                                                 const CSurfaceSlotInstance* slot,
                                                                 CPreciseConstituent& proform) const
{
	// Both refusals come before anything is allocated; the caller sees them as a null link, like a
	// failed quality.
	if (hasTooManyLinks() || wouldPositionControlItself(hypothesis, parent, slot, proform))
		return nullptr;

	auto link = std::make_unique<CPreciseNonTreeLink>();
	link->Model = hypothesis.Model;
	link->BaseLink = hypothesis.BaseLink;
	link->Controller = hypothesis.Controller;
	link->ControllerParent = hypothesis.ControllerParent;
	link->ControllerSlot = hypothesis.ControllerSlot;
	link->IsRequired = hypothesis.IsRequired;
	link->GoesThrough = hypothesis.GoesThrough;
	link->AdditionalDependencies = hypothesis.AdditionalDependencies;
	// The link doesn't own its proform. BuildProformLink may pass a temporary one and must then
	// redirect this pointer before the temporary dies.
	link->Proform = &proform;
	link->ProformParent = parent;
	link->ProformSlot = slot;

	// Both calls read the link, so its fields have to be filled by now. On failure the link is
	// destroyed here, while the proform stays with the caller.
	const CQuality filling = rateControllersInSlot(*link, hypothesis);
	if (filling.IsFailed() || !link->CalculateQuality(hypothesis.LinkStates, mode))
		return nullptr;
	link->Quality.Add(ENonTreeLinkQualityComponent::ProformAttachment, filling);
	return link;
}

CPreciseNonTreeLink& CControlChecker::AddVariant(CPreciseNonTreeLink& owner, CPreciseNonTreeLink& variant)
{
	// The better one moves into the owner by swapping contents, so pointers to the owner in
	// indexes and other links stay valid. With an owner of 5 and variants 4 and 2, a new 7 gives
	// an owner of 7 and the list 5, 4, 2. On a tie the owner keeps its contents.
	const bool isBetter = owner.Quality.Total() < variant.Quality.Total();
	if (isBetter) {
		std::swap(owner.Quality, variant.Quality);
		std::swap(owner.ProformSlot, variant.ProformSlot);
		std::swap(owner.Model, variant.Model);
	}
	variant.VariantGroup = &owner;
	// The search needs a list sorted from best to worst and keeps it so; PruneLinks relies on this
	// order when it cuts from the end.
	const auto place = std::ranges::partition_point(owner.VariantList, [&](const CPreciseNonTreeLink* other) {
		return other->Quality.Total() > variant.Quality.Total();
	});
	owner.VariantList.insert(place, &variant);
	// Returns the object that now holds the slot and model of the new variant, which after a swap
	// is the owner.
	return isBetter ? owner : variant;
}

void CControlChecker::RegisterLink(const CControlHypothesis& hypothesis, CPreciseNonTreeLink& link)
{
	const auto place = places.find(link.Proform);
	// The place of the proform must be entered before its link is registered, as BuildProformLink
	// does.
	Verify(place != places.end() && place->second.Parent == link.ProformParent,
	       "the proform of a link doesn't stand where the link says");
	CreatedLinks.push_back(&link);
	indexLink(link);
	// Links that compete for one controlled position are gathered here, and PruneLinks later drops
	// the far worse among them.
	if (hypothesis.ControlledPosition != nullptr)
		linksByControlledPosition[hypothesis.ControlledPosition].push_back(&link);
}

// --- What follows from a new proform

bool CControlChecker::RecheckLinks()
{
	// The flag is read and cleared at once, so an acceptance noted elsewhere is reported by one
	// call and not again by the next.
	bool isAnyAccepted = std::exchange(isLinkAccepted, false);
	// Checking a link may queue others.
	const CLinkList links = std::exchange(linksToRecheck, {});
	for (CPreciseNonTreeLink* const link : links) {
		if (!ApplySlotControlRules(*link->ProformParent, *link->ProformSlot, *link->Proform, link))
			continue;
		isAnyAccepted = true;
		// The proform isn't handed on when the controller is the parent of the proform or stands
		// above it.
		if (!IsSelfOrAncestor(*link->Controller, *link->ProformParent))
			ExtendToCoordinatedNeighbour(*link);
		// Confirmation happens in the final pass alone; PruneLinks removes created links that
		// didn't get it.
		if (isFinalPass)
			confirmedLinks.insert(link);
	}
	return isAnyAccepted;
}

// "The girl buys, opens and reads": what one conjunct has got, it may hand on to the next.
void CControlChecker::ExtendToCoordinatedNeighbour(CPreciseNonTreeLink& link)
{
	if (isControlOfRuleSlotFiller(link))
		return;
	Verify(link.AttachesProform() && !link.Proform->IsOvert(), "a word of the text is handed on as a proform");

	// A shared child travels on in the direction it came from. If the giver begins at 2 and the
	// receiver at 5, the next conjunct is sought to the right; with 5 and 2, to the left. Other
	// links go to the right.
	const bool comesFromLeft =
		!link.SharesCommonChild() || link.ControllerParent->CoreBegin < link.ProformParent->CoreBegin;
	const auto pair =
		FindCoordinationPosition(*link.ProformParent, comesFromLeft ? TSharing::Rightwards : TSharing::Leftwards);
	if (!pair)
		return;
	OfferProformToConjunct(*pair, link);
	// Works off what the offer has queued, so a proform passes along a row of conjuncts by
	// recursion. The result can be ignored, since RecheckLinks has already noted an acceptance
	// before it came here.
	RecheckLinks();
}

std::optional<CControlChecker::CConjunctPair>
CControlChecker::FindCoordinationPosition(const CPreciseConstituent& giver, TSharing direction) const
{
	if (!giver.IsOvert() || (direction == TSharing::Leftwards && !homogeneousRightConjuncts.contains(&giver)))
		return std::nullopt;
	const auto place = findAmongSiblings(giver);
	Verify(place.has_value(), "a conjunct is no child in the tree");
	// The pair is named by the index of its left member. For a giver at index 2 this is 2 when
	// going right and 1 when going left, so the conjunct tested below is child 3 or the giver
	// itself.
	const int left = direction == TSharing::Rightwards ? place->Index : place->Index - 1;
	if (!continuesConjunctRun(place->Parent, left + 1))
		return std::nullopt;
	return CConjunctPair{place->Parent, left, direction};
}
