// Links that are realised together, and what becomes of the others.

#include "dictionary/forms/SurfaceSlot.h"
#include "semantics/structure/LinkEditing.h"
#include "synthesis/control/ControlSynthesizer.h"
#include "synthesis/models/SynthesisModel.h"

using CLink = CSemanticStructureNonTreeLink;
using TProformKind = CNonTreeLinkModel::TControllerKind;

// ==== Groups

bool CNonTreeLinkTemplateGroup::CanJoin(const CNonTreeLinkTemplate& link, const CSemanticStructure& structure) const
{
	// An empty group takes its first link unchecked. Later ones are compared with that first link
	// only: they need another ID, a model compatible with its model, and a proform whose chain of
	// common children has the same top.
	return empty() ||
	       (std::ranges::find(*this, link.LinkID, &CNonTreeLinkTemplate::LinkID) == end() &&
	        link.GetModel() != nullptr &&
	        link.GetModel()->IsCompatibleWith(*front().GetModel(),
	                                          CNonTreeLinkModel::TCompatibility::ByClassReplication) &&
	        &structure.GetCommonChildChainTop(*link.Proform) == &structure.GetCommonChildChainTop(*front().Proform));
}

// Nothing may get inside itself. The conjuncts of the controller go with it.
static bool canExchangeEnds(const CNonTreeLinkTemplate& link, const CSemanticStructure& structure)
{
	CArray<CConstituent*> conjuncts;
	structure.GetConjunctionChain(*link.Controller, conjuncts);
	return !link.Controller->IsAncestorOrSelfOf(*link.Proform) && !link.Proform->IsAncestorOrSelfOf(*link.Controller) &&
	       std::ranges::none_of(conjuncts, [&](const CConstituent* conjunct) {
			   // The proform may itself be a conjunct of the controller. It counts as its own
			   // ancestor-or-self, so without this exception such a pair could never be exchanged.
			   return conjunct != link.Proform && conjunct->IsAncestorOrSelfOf(*link.Proform);
		   });
}

// Works in two stages: items are made and checked for the whole group first, and only then is the
// tree changed. So a group that fails at its last link hasn't applied its first. The group must
// not be empty.
bool CControlSynthesizer::SynthesizeLinkGroup(const CNonTreeLinkTemplateGroup& group)
{
	const CNonTreeLinkTemplate& first = group.front();
	Verify(first.GetModel()->IsClassReplicating(), "a group of links whose proforms don't stand for their controllers");
	const bool exchangesEnds = std::ranges::any_of(group, &CNonTreeLinkTemplate::AreEndsExchanged);
	// An exchange moves both ends, so it is allowed only for a link that is alone in its group.
	if (exchangesEnds && (group.size() > 1 || !canExchangeEnds(first, Structure)))
		return false;

	CArray<CItemHolder> items;
	if (exchangesEnds) // a proform is tried where it is going to stand
		first.Controller->SwapPositions(*first.Proform);
	const bool arePlaced = createItems(group, items);
	// The trial swap is undone whether or not the items were made, so a failure leaves both nodes
	// where they were. The lasting exchange, which also takes care of other links, comes later.
	if (exchangesEnds)
		first.Controller->SwapPositions(*first.Proform);
	// Improper links get no items of their own and are checked against those of the others, so
	// this must wait until the list is complete.
	if (!arePlaced || !std::ranges::all_of(group, [&](const CNonTreeLinkTemplate& link) {
			return !link.IsImproperLink || checkImproperLink(link, group, items);
		}))
		return false;

	// The items were made for the places after the swap, so the exchange has to come before they
	// are applied.
	if (exchangesEnds)
		ExchangeProformAndController(first.FillSemanticLink());
	for (CItemHolder& item : items)
		ApplyOrPostponeItem(std::move(item));
	return true;
}

// All proforms stand in the slot of the first one if they can.
bool CControlSynthesizer::createItems(const CNonTreeLinkTemplateGroup& group, CArray<CItemHolder>& items)
{
	// If the first item gets slot 3, 3 is the wanted slot for all later links, even when the
	// second one ends up in slot 5. If the first has no slot, the value stays undefined and each
	// link finds its own place.
	std::uint16_t slot = UndefinedSurfaceSlot;
	for (const CNonTreeLinkTemplate& link : group) {
		if (link.IsImproperLink)
			continue;
		CItemHolder item = CreateItem(link, nullptr, slot);
		if (item == nullptr)
			return false;
		if (items.empty() && item->ProformSurfaceSlot != nullptr)
			slot = item->ProformSurfaceSlot->GetSlotNumber();
		items.push_back(std::move(item));
	}
	return true;
}

// Its proform must have its class through another link: one of the group, or one like these.
bool CControlSynthesizer::checkImproperLink(const CNonTreeLinkTemplate& link, const CNonTreeLinkTemplateGroup& group,
                                            std::span<const CItemHolder> items) const
{
	// Nothing has been applied yet, so the model to check is the one in the item, not the one on
	// the node.
	const auto item =
		std::ranges::find(items, link.Proform, [](const CItemHolder& candidate) { return candidate->Proform; });
	if (item != items.end())
		return CheckLinkGrammarValuePair(*link.GetModel(), *link.Controller, *(*item)->ProformModel,
		                                 (*item)->ProformModel->GrammarValue);
	// Without an item, the proform must already be the proform of an active class-replicating link
	// in the structure that could join this group. For a group whose controller is in an earlier
	// sentence this way is closed.
	return !group.front().IsMarked && std::ranges::any_of(Structure.NonTreeLinks, [&](const CLink& other) {
		return other.Proform == link.Proform && other.Model != nullptr && other.IsActiveClassReplicating() &&
		       group.CanJoin(CNonTreeLinkTemplate(other), Structure);
	}) && CheckLink(*link.GetModel(), *link.Controller, *link.Proform);
}

// The proform's value comes by copy and the controller's is copied below, so the narrowing is
// thrown away and only the answer counts.
bool CheckLinkGrammarValuePair(const CNonTreeLinkModel& model, const CConstituent& controller,
                               const CSynthesisModel& proformModel, CGrammarValueSet proformValue)
{
	const TProformKind kind = model.GetControllerKind();
	// One kind demands a proform model and the other forbids it; a rule of another kind passes on
	// to the comparison of values.
	if ((kind == TProformKind::Proform && !proformModel.IsProform()) ||
	    (kind == TProformKind::Pronoun && proformModel.IsProform()))
		return false;
	CGrammarValueSet controllerValue = controller.GrammarValue;
	return model.RestrictGrammarValuePair(proformValue, controllerValue);
}

bool CControlSynthesizer::CheckLink(const CNonTreeLinkModel& model, const CConstituent& controller,
                                    const CConstituent& proform) const
{
	// A waiting item goes before the node, whose model and value don't show yet what the item will
	// make of it.
	const CControlSynthesisItem* const item = Hypothesis.FindPendingControlItem(proform);
	if (item != nullptr)
		return CheckLinkGrammarValuePair(model, controller, *item->ProformModel, item->ProformModel->GrammarValue);
	// What hasn't been synthesised yet will see to the link itself.
	return proform.Model == nullptr ||
	       CheckLinkGrammarValuePair(model, controller, *proform.Model, proform.GrammarValue);
}

// ==== The structure's links

void CControlSynthesizer::StoreLinkTemplate(const CNonTreeLinkTemplate& link)
{
	// The link must have a model here, since narrowEnds uses it unchecked.
	narrowEnds(link);
	Hypothesis.AddQuality(&CHypothesisQuality::Link, link.Quality);
	if (link.IsMarked) {
		CSemanticStructureExternalNonTreeLink& stored = findExternalLink(link);
		stored.Type = TNonTreeLinkType::Anaphoric;
		stored.Controller = link.Controller;
		stored.Model = link.AnaphoricModel;
	} else {
		// The target may be an empty link just appended to NonTreeLinks, which this assignment
		// fills. References to other links of that array may no longer be valid afterwards.
		findLinkToStore(link) = link.FillSemanticLink();
	}
}

// What isn't in the tree yet only has its say. Where the two don't agree after all, they stay as they are.
void CControlSynthesizer::narrowEnds(const CNonTreeLinkTemplate& link)
{
	const CNonTreeLinkModel& model = *link.GetModel();
	const bool isControllerPlaced = !link.IsMarked && IsInTree(*link.Controller);
	const bool isProformPlaced = IsInTree(*link.Proform);
	// Both values are copies, written back only if the rule can be met, so a failed restriction
	// leaves no half-narrowed value on a node.
	CGrammarValueSet proform = Hypothesis.GetPendingGrammarValue(*link.Proform);
	CGrammarValueSet controller = Hypothesis.GetPendingGrammarValue(*link.Controller);
	if (proform.IsNull() || controller.IsNull())
		return;
	// Only an end that stands in the tree is narrowed. With the proform in place and the
	// controller in an earlier sentence, the controller's value restricts the proform's but is not
	// itself changed. With neither in place, nothing is written.
	const bool agree = isControllerPlaced && isProformPlaced ? model.RestrictGrammarValuePair(proform, controller)
	                   : isControllerPlaced                  ? model.RestrictControllerGrammarValue(proform, controller)
	                   : isProformPlaced                     ? model.RestrictProformGrammarValue(proform, controller)
	                                                         : false;
	if (agree && isProformPlaced)
		link.Proform->GrammarValue = std::move(proform);
	if (agree && isControllerPlaced)
		link.Controller->GrammarValue = std::move(controller);
}

CSemanticStructureExternalNonTreeLink& CControlSynthesizer::findExternalLink(const CNonTreeLinkTemplate& link)
{
	const auto found =
		std::ranges::find(Structure.ExternalNonTreeLinks, link.LinkID, &CSemanticStructureExternalNonTreeLink::ID);
	Verify(found != Structure.ExternalNonTreeLinks.end() && found->Proform == link.Proform,
	       "a link template of another structure");
	return *found;
}

// An external link whose controller turns out to be in the tree gives way to a new one.
CSemanticStructureNonTreeLink& CControlSynthesizer::findLinkToStore(const CNonTreeLinkTemplate& link)
{
	const auto found = std::ranges::find(Structure.NonTreeLinks, link.LinkID, &CLink::ID);
	if (found != Structure.NonTreeLinks.end()) {
		Verify(found->Proform == link.Proform, "a link template of another structure");
		return *found;
	}
	// The reference points into the array, so the difference from its start is the index that the
	// eraser wants. The link is only marked, which keeps the other indexes valid until the marked
	// ones are removed.
	const std::ptrdiff_t index = &findExternalLink(link) - Structure.ExternalNonTreeLinks.data();
	Eraser.ExternalNonTreeLinks.Add(static_cast<int>(index));
	return Structure.NonTreeLinks.emplace_back();
}

// An anaphoric link follows the word if the position has no slot or one that results from
// movement. Any other link follows only if it has a slot control model whose controller isn't the
// slot's owner; without a model it stays.
static bool goesWithMovedController(const CLink& link, const CConstituent& position)
{
	if (link.Type == TNonTreeLinkType::Anaphoric) {
		const CSurfaceSlotInstance* const slot = position.GetSurfaceSlotRefInParent();
		return slot == nullptr || slot->GetSlot().GetType() == TSurfaceSlotType::MovementResult;
	}
	const auto* const control = link.Model != nullptr ? link.Model->As<CSlotControlModel>() : nullptr;
	return control != nullptr && !control->RuleVariant.IsOwnerController();
}

bool CControlSynthesizer::MoveController(CConstituent& from, const CConstituent* position, CConstituent& to)
{
	CArray<CItemHolder> items;
	for (CLink& link : Structure.NonTreeLinks) {
		if (link.Controller != &from || (position != nullptr && !goesWithMovedController(link, *position)))
			continue;
		// The link is redirected before the template is made, so that the item is tried with the
		// new controller.
		link.Controller = &to;
		const CNonTreeLinkTemplate made(link);
		if (!link.IsActiveClassReplicating()) {
			// A link that doesn't replicate the class needs no new place or model for its proform,
			// only agreement with the new controller.
			if (link.Model != nullptr && !CheckLink(*link.Model, to, *link.Proform))
				return false;
		} else if (made.GetModel() != nullptr) {
			CItemHolder item = CreateItem(made);
			if (item == nullptr)
				return false;
			items.push_back(std::move(item));
		}
	}
	// Items are applied after the loop, so a later link that fails leaves no earlier item applied,
	// though links already redirected stay so.
	for (CItemHolder& item : items)
		ApplyOrPostponeItem(std::move(item));
	return true;
}

// ==== Nodes that belong together

// Adds what movement leads to from a node, one way.
static void followMovement(const CControlSynthesizer& control, CConstituent& node, CConstituent* CLink::*from,
                           CConstituent* CLink::*to, CArray<CConstituent*>& group)
{
	// The limit is tested before each step, so a group that starts below it ends with at most 101
	// nodes.
	constexpr std::size_t maxGroupSize = 100;
	CArray<CConstituent*> reached = {&node};
	// The list grows while it is walked, hence the index. AddOnce keeps out nodes already reached,
	// so a ring of movements comes to an end.
	for (std::size_t i = 0; i < reached.size() && group.size() <= maxGroupSize; ++i) {
		AddOnce(group, reached[i]);
		control.ForEachLink(CControlSynthesizer::TLinkArray::NonTree, [&](const CLink& link) {
			if (link.*from == reached[i] && !link.IsImproperLink && link.Model != nullptr &&
			    link.Model->GetModelType() == TNonTreeLinkType::Movement)
				AddOnce(reached, link.*to);
		});
	}
}

void CControlSynthesizer::CollectLinkedGroup(CConstituent& node, CArray<CConstituent*>& group) const
{
	group.clear();
	if (const CCommonChildLinkGroup* const shared = CommonChildChains.Find(node)) {
		// A chain is its first controller followed by the proform of each link. If the node turns
		// out not to be among them, the chain is dropped and only movement counts.
		group.push_back(shared->ChainLinks.front().Controller);
		for (const CLink& link : shared->ChainLinks)
			group.push_back(link.Proform);
		if (std::ranges::find(group, &node) == group.end())
			group.clear();
	}
	// Each walk starts at the node and keeps to one direction. If A has moved to both B and C, the
	// group of B gets A but not C, while the group of A gets both.
	followMovement(*this, node, &CLink::Proform, &CLink::Controller, group);
	followMovement(*this, node, &CLink::Controller, &CLink::Proform, group);
}
