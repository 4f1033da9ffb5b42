// The links of a graph: how they are made, rated, listed and found again.

#include "syntax/control/GraphControlChecker.h"

namespace {

// A link that has no such ends gets none.
void UniteConstituentLists(CGraphNonTreeLink::CEnds& target, const CGraphNonTreeLink::CEnds& source)
{
	if (target.empty())
		return;
	for (CPreciseConstituent* const constituent : source)
		AddOnce(target, constituent);
}

// Folds a rediscovered link into the one already registered. The quality is replaced as a whole by
// the better total, not component by component. Controller, BaseLink, GoesThrough and
// AdditionalDependencies of the kept link stay as they were.
void mergeGraphLinkInto(CGraphNonTreeLink& kept, const CGraphNonTreeLink& other)
{
	if (kept.Quality.Total() < other.Quality.Total())
		kept.Quality = other.Quality;
	UniteConstituentLists(kept.Holders, other.Holders);
	UniteConstituentLists(kept.Controllers, other.Controllers);
	// One derivation that doesn't require the link is enough to make the merged link not required.
	kept.IsRequired &= other.IsRequired;
}

// Classes are united model by model. A model that the target lacks gets its entry here.
void uniteControllerVariants(CGraphControlChecker::CControllerVariants& target,
                             const CGraphControlChecker::CControllerVariants& source)
{
	for (const auto& [model, classes] : source)
		target[model].Unite(classes);
}

// The result is a list of its own, so a caller may register new links while walking it.
template <class TTest>
CGraphNonTreeLinks selectGraphLinks(std::span<CGraphNonTreeLink* const> links, TTest test)
{
	CGraphNonTreeLinks selected;
	std::ranges::copy_if(links, std::back_inserter(selected), test);
	return selected;
}

} // namespace

// Checks both kinds of children: those in the slots of the tree and the attachments found by the
// identity of the constituent. Only a failed rule on a slot of the tree kills the constituent. For
// an attachment the call matters for the links it makes, and its answer is ignored.
void CGraphControlChecker::CheckConstituentControl(CPreciseConstituent& constituent)
{
	for (int index = 0; index < constituent.ChildCount(); ++index) {
		const CSurfaceSlotInstance& slot = *constituent.Children[index].SurfaceSlot;
		if (HasControlRules(slot.GetSlot()) && !CheckSlotControlRules(constituent, slot, index, nullptr, nullptr))
			constituent.IsAlive = false;
	}
	for (const CRequiredFillingEntry& attachment : Attachments.ValuesOf(constituent.OriginalConstituent)) {
		CheckSlotControlRules(constituent, *attachment.ParentSlot, CPreciseConstituent::NoSlot, attachment.Constituent,
		                      nullptr);
	}
}

// --- Making and listing

CGraphNonTreeLink* CGraphControlChecker::CreateGraphLink(const CGraphControlHypothesis& hypothesis,
                                                         CPreciseConstituent* parent, const CSurfaceSlotInstance* slot,
                                                         CPreciseConstituent& proform, const CStateSet& states,
                                                         const CGraphNonTreeLink* equalLink)
{
	// createdLinks owns the link from here on, even when it is turned down below. A rejected link
	// is in no index and isn't counted, so the walks over the links don't meet it.
	CGraphNonTreeLink& link = *createdLinks.emplace_back(std::make_unique<CGraphNonTreeLink>());
	link.Model = hypothesis.Model;
	link.IsRequired = hypothesis.IsRequired;
	link.BaseLink = hypothesis.GoverningLink;
	link.GoesThrough = hypothesis.GoesThrough;
	link.AdditionalDependencies = hypothesis.AdditionalDependencies;
	link.Proform = &proform;
	link.ProformParent = parent;
	link.ProformSlot = slot;
	link.Controllers = hypothesis.Controllers;
	link.Holders = hypothesis.Holders;
	// The first controller stands for all its variants in later comparisons, so the hypothesis
	// must come with at least one.
	link.Controller = hypothesis.Controllers[0];
	link.ControllerSlot = hypothesis.Slot;
	// FindEqualLink compares this parent, so it must be set before the link is registered.
	if (link.SharesCommonChild())
		link.ControllerParent = hypothesis.GetFirstHolder();
	if (!link.CalculateQuality(states, TCheckMode::Strict))
		return nullptr;

	using enum ENonTreeLinkQualityComponent;
	// A link equal to this one has already been rated for the same proform, so its rating is taken
	// over. Otherwise the proform is rated by the model and classes of the controller.
	const CQuality own = equalLink != nullptr ? equalLink->Quality[ProformAttachment]
	                                          : link.CalculateOwnQuality(*hypothesis.GetControllerGenericModel(),
	                                                                     hypothesis.ControllerClasses);
	// The strict check above judges the path and this one the fit of the proform. Failing either
	// rejects the link.
	if (own.IsFailed())
		return nullptr;
	link.Quality.Set(ProformAttachment, own);
	return &link;
}

CGraphNonTreeLink* CGraphControlChecker::FindEqualLink(const CNonTreeLinkModel& model,
                                                       const CPreciseConstituent* holder,
                                                       const CPreciseConstituent& controller,
                                                       const CPreciseConstituent& proform) const
{
	// The rule objects themselves may differ: type, controller kind and movement are what must
	// agree. Controller and holder are compared by control identity and not by address, so
	// variants with the same identity meet in one link.
	for (CGraphNonTreeLink* const link : linksAt(LinksByProform, proform)) {
		const CNonTreeLinkModel& other = *link->Model;
		if (other.GetModelType() == model.GetModelType() && other.GetControllerKind() == model.GetControllerKind() &&
		    other.IsMovementLike() == model.IsMovementLike() &&
		    GetControlIdentity(*link->Controller) == GetControlIdentity(controller) &&
		    identityOrNone(link->ControllerParent) == identityOrNone(holder))
			return link;
	}
	return nullptr;
}

// Enters a link into the indexes, or merges it into an equal one. After a merge the passed link
// stays unlisted, so callers that need the live link must use the returned one.
CGraphNonTreeLink& CGraphControlChecker::RegisterLink(CGraphNonTreeLink& link,
                                                      const CGraphControlHypothesis& hypothesis)
{
	CGraphNonTreeLink* registered = FindEqualLink(*link.Model, link.ControllerParent, *link.Controller, *link.Proform);
	if (registered != nullptr) {
		mergeGraphLinkInto(*registered, link);
	} else {
		registered = &link;
		LinksByProform[link.Proform].push_back(&link);
		// A link without a parent for its proform can be found by the proform only.
		if (link.ProformParent != nullptr)
			LinksByParent[link.ProformParent].push_back(&link);
		// Merged links don't count, so the budget of the sweeps measures distinct links.
		++liveLinkCount;
	}

	// A merged link collects the controlled positions of all the hypotheses that led to it, each
	// position once. ApplyControlPenalties later charges the owners of these positions.
	if (hypothesis.SlotOwner != nullptr && !registered->PassesThrough(hypothesis.GetControlledPosition()))
		registered->ControlledPositions.push_back(hypothesis.GetControlledPosition());
	// In the strict sweeps, a link found before is confirmed by being found again.
	// keepConfirmedLinks drops those that were not.
	if (isStrict)
		confirmedLinks.insert(registered);
	return *registered;
}

// --- Finding

std::span<CGraphNonTreeLink* const> CGraphControlChecker::linksAt(const CLinkIndex& index,
                                                                  const CPreciseConstituent& constituent)
{
	// This is a view of the stored list, and registering a link for the same constituent may move
	// that list. Whoever adds links during the walk must take a copy.
	if (const CGraphNonTreeLinks* const links = index.Find(&constituent))
		return *links;
	return {};
}

CGraphNonTreeLinks CGraphControlChecker::GetKindOneLinksOfProform(const CPreciseConstituent& proform) const
{
	return selectGraphLinks(linksAt(LinksByProform, proform), &CGraphNonTreeLink::AttachesProform);
}

CGraphNonTreeLinks CGraphControlChecker::GetMovementLinksOfProform(const CPreciseConstituent& proform) const
{
	return selectGraphLinks(linksAt(LinksByProform, proform), [](const CGraphNonTreeLink* link) {
		return link->Model->IsMovementLike() && !link->AttachesProform();
	});
}

// Returns a copy, because the search that walks these links registers new ones.
CGraphNonTreeLinks CGraphControlChecker::GetLinksOfParent(const CPreciseConstituent& parent) const
{
	const std::span<CGraphNonTreeLink* const> links = linksAt(LinksByParent, parent);
	return {links.begin(), links.end()};
}

// --- Controllers that are controlled in turn

auto CGraphControlChecker::GetControllerVariants(const CPreciseConstituent& constituent) -> const CControllerVariants&
{
	// It is there before the links are followed, which may lead back to it.
	const auto [place, isNew] = controllerVariants.try_emplace(&constituent);
	CControllerVariants& variants = place->second;
	// On a cycle this answers with what has been gathered so far, which ends the recursion. The
	// reference is held while deeper calls add entries, so the map must not move its values when
	// it grows.
	if (!isNew)
		return variants;

	using enum CNonTreeLinkModel::TControllerKind;
	for (const CGraphNonTreeLink* const link : linksAt(LinksByProform, constituent)) {
		const auto kind = link->Model->GetControllerKind();
		// Only links that hand on the classes of the controller count, and a controller of the
		// Constituent kind ends the chain.
		if (link->IsImproperLink || !link->Model->IsClassReplicating() || kind == Constituent)
			continue;
		for (const CPreciseConstituent* const controller : link->Controllers) {
			// Variants are inherited along the whole chain. If a proform is controlled by a
			// pronoun, and that pronoun by a noun, the proform gets the variants of the pronoun,
			// and the model and classes of the pronoun itself where the link is of the Pronoun
			// kind.
			uniteControllerVariants(variants, GetControllerVariants(*controller));
			if (kind == Pronoun)
				variants[&controller->GetGenericModel()].Unite(controller->LexicalClasses);
		}
	}
	return variants;
}

void CGraphControlChecker::UpdateControllerVariantQualities()
{
	// The variants depend on the links, so what was remembered for an earlier set of links must go
	// first.
	controllerVariants.clear();
	for (const auto& [proform, links] : LinksByProform) {
		for (CGraphNonTreeLink* const link : links) {
			if (link->Model->IsClassReplicating() && link->AttachesProform())
				UpdateLinkByControllerVariants(*link);
		}
	}
}

// What a pronoun stands for may suit the slot better than the pronoun does.
void CGraphControlChecker::UpdateLinkByControllerVariants(CGraphNonTreeLink& link)
{
	CControllerVariants variants;
	for (const CPreciseConstituent* const controller : link.Controllers)
		uniteControllerVariants(variants, GetControllerVariants(*controller));

	using enum ENonTreeLinkQualityComponent;
	// The search starts from the present rating, so a link can gain by its variants but not lose.
	CQuality best = link.Quality[ProformAttachment];
	for (const auto& [model, classes] : variants)
		best = std::max(best, link.CalculateOwnQuality(*model, classes));
	link.Quality.Set(ProformAttachment, best);
}
