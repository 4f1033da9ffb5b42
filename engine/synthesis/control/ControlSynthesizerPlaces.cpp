// Where a proform can stand. Its link's rule wants certain slots, so that the word above it may need another model.

#include "dictionary/forms/SurfaceSlot.h"
#include "synthesis/Synthesizer.h"
#include "synthesis/control/ControlSynthesizer.h"
#include "synthesis/models/SynthesisModel.h"

using CLink = CSemanticStructureNonTreeLink;
using CModelHolder = std::unique_ptr<CSynthesisModel>;

// Items are built recursively along links. A link that is already being worked on further up would
// otherwise start the same search again without end.
static bool isLinkInChain(std::int32_t link, const CControlSynthesisItem* item)
{
	while (item != nullptr && item->LinkID != link)
		item = item->Parent;
	return item != nullptr;
}

// ==== The search

CControlSynthesizer::CItemHolder CControlSynthesizer::CreateItem(const CNonTreeLinkTemplate& link,
                                                                 const CControlSynthesisItem* parentItem,
                                                                 std::uint16_t wantedSlot)
{
	// Returns the first item that passes its tests, or null. The proform needs a parent with a
	// model, because the slots to choose from come from there.
	const CConstituent& proform = *link.Proform;
	if (isLinkInChain(link.LinkID, parentItem) || proform.Parent == nullptr || proform.Parent->Model == nullptr)
		return nullptr;
	const CConstituent& parent = *proform.Parent;
	const int index = proform.GetIndexInParent();
	if (wantedSlot == UndefinedSurfaceSlot)
		wantedSlot = findSharedSlot(proform);

	// The siblings keep their present slots. The proform's place is added last, and its instance
	// is set anew for each slot tried.
	CSlotVariantArray places;
	for (const CConstituentChild& entry : parent.Children) {
		if (entry.Child == &proform || isPartOfTranslation(*entry.Child, parent, *parent.Model))
			continue;
		CSlotVariant& place = places.emplace_back();
		place.SemanticSlot = entry.SemanticSlot;
		place.Instance = entry.SurfaceSlotRef;
	}
	CSlotVariant& place = places.emplace_back();
	place.SemanticSlot = parent.Children[index].SemanticSlot;
	CArray<const CSlotVariant*> children;
	// The pointers are taken once the array is complete, since growing it could move the elements
	// that they point to.
	for (const CSlotVariant& child : places)
		children.push_back(&child);

	CArray<const CSurfaceSlotInstance*> slots;
	// Parent models are the outer loop, so a less preferred slot under the first model is tried
	// before a better slot under the next.
	for (const CModelHolder& candidate : createParentModels(parent)) {
		CollectProformSlotCandidates(*candidate, parent.Children[index], *link.GetModel(), wantedSlot, slots);
		for (const CSurfaceSlotInstance* const slot : slots) {
			if (!canStandBesideSiblings(slot, parent, index))
				continue;
			place.Instance = slot;
			// Fitting and propagation narrow the parent model, so each slot starts from its own
			// copy. The item merely points to it; the holder frees it when the slot fails, and
			// gives it up on success.
			auto model = std::make_unique<CSynthesisModel>(*candidate);
			if (!Hypothesis.FitModel(*model, model->GrammarValue, children, parent, parent.GetSurfaceSlotRefInParent(),
			                         parent.Parent, CConstituentHypothesis::TFit::Again))
				continue;
			auto item = std::make_unique<CControlSynthesisItem>(link, parentItem, slot, model.get());
			// This is the meaning that agreeWithPlace holds the candidates to in the categories of
			// the rule.
			if (proform.Model != nullptr)
				item->InitialInvariantGrammarValue = proform.Model->InvariantGrammarValue;
			// A fixed slot spares the item both the path test in CheckItem and the restriction by
			// filled slots.
			item->IsSlotFixed = wantedSlot != UndefinedSurfaceSlot;
			if (CheckItem(*item, *link.Controller)) {
				model.release();
				return item;
			}
		}
	}
	return nullptr;
}

// A shared dependent stands where that of the first conjunct does.
std::uint16_t CControlSynthesizer::findSharedSlot(const CConstituent& proform) const
{
	const int link = Structure.FindCommonChildLinkByProform(proform);
	const CConstituent* const controller =
		link != CSemanticStructure::NoLink ? Structure.CommonChildLinks[link].Controller : nullptr;
	return controller != nullptr ? controller->GetSurfaceSlotInParent() : UndefinedSurfaceSlot;
}

bool CControlSynthesizer::CheckItem(CControlSynthesisItem& item, const CConstituent& controller)
{
	if (!ChooseProformModel(item))
		return false;
	// Models are chosen first because the path test reads the value of the chosen one.
	if (item.IsSlotFixed || CheckControlPath(item, controller))
		return true;
	// The search has left the model to the item as a raw pointer, so a refusal must free it here.
	// The exchange also clears the pointer, and the rejected item keeps no reference to freed
	// memory.
	delete std::exchange(item.ProformModel, nullptr);
	return false;
}

// ==== The word above

// The preferred ones first. One that is a proform itself may still change its paradigm.
CArray<CModelHolder> CControlSynthesizer::createParentModels(const CConstituent& parent) const
{
	CArray<CModelHolder> models;
	const auto add = [&](CModelHolder model) {
		if (model != nullptr && CheckParentModel(*model, parent))
			models.push_back(std::move(model));
	};
	// The present paradigm goes first and is therefore preferred to the others.
	add(parent.Model->CloneWithoutLexemes());
	// Other paradigms are tried just for a parent whose chain reaches a linked node. They run from
	// last to first: of three, with the second in use, the order is second, third, first.
	if (Hypothesis.ChainReachesLinkedNode(parent)) {
		const auto& paradigms = parent.GetDictionary().SyntParadigms();
		for (int i = paradigms.Count() - 1; i >= 0; --i) {
			if (paradigms[i] != parent.Model->SyntParadigm)
				add(parent.Model->CloneWithParadigm(*paradigms[i], CSynthesisModel::TProform::Possible));
		}
	}
	return models;
}

bool CControlSynthesizer::CheckParentModel(CSynthesisModel& model, const CConstituent& parent) const
{
	CGrammarValueSet value = model.GrammarValue;
	if (const CSurfaceSlotInstance* const slot = parent.GetSurfaceSlotRefInParent()) {
		// The value above is a throwaway copy. The slot has to fit, but nothing is narrowed beyond
		// the parent here.
		CGrammarValueSet valueAbove = parent.Parent->GrammarValue;
		if (!slot->RestrictFillerAndParentGrammarValues(value, valueAbove))
			return false;
	}
	// The links of the parent are tested with none excluded. The clone must also accept the
	// invariant value of the present model, or it is dropped.
	return model.RestrictGrammarValue(value) && AgreeWithNodeLinks(model, parent, {}, TControlled::Unknown) &&
	       model.SetInvariantGrammarValue(parent.Model->InvariantGrammarValue);
}

// ==== The slot

// The preferred ones first: the present one, then those that are the same in all languages.
void CControlSynthesizer::CollectProformSlotCandidates(const CSynthesisModel& parentModel,
                                                       const CConstituentChild& place,
                                                       const CNonTreeLinkModel& linkModel, std::uint16_t wantedSlot,
                                                       CArray<const CSurfaceSlotInstance*>& slots) const
{
	slots.clear();
	// Without a semantic slot there is no choice but the present instance, which may be null and
	// is then removed at the end.
	if (place.SemanticSlot == UndefinedSemanticSlot) {
		slots.push_back(place.SurfaceSlotRef);
	} else {
		parentModel.CollectInstancesForSemanticSlot(place.SemanticSlot, slots);
		// The sort is stable, so after the reversal the slots collected last lead within their
		// rank. If A, B and C were collected, B is present and the others share no invariant
		// number with the place, the order becomes B, C, A.
		std::ranges::reverse(slots);
		std::ranges::stable_sort(slots, {}, [&](const CSurfaceSlotInstance* slot) {
			return slot == place.SurfaceSlotRef                                         ? 0
			       : slot->GetSlot().GetInvariantNumber() == place.SurfaceSlotInvariant ? 1
			                                                                            : 2;
		});
	}
	const auto isWanted = [&](const CSurfaceSlotInstance* slot) {
		return slot != nullptr && slot->GetSlotNumber() == wantedSlot;
	};
	// The wanted slot pushes out the others where it is on offer. Where it isn't, the list stays
	// whole.
	if (wantedSlot != UndefinedSurfaceSlot && std::ranges::any_of(slots, isWanted))
		std::erase_if(slots, std::not_fn(isWanted));
	// Slots for which the link's rule has no entry are dropped, and the wanted slot is no
	// exception. An empty list makes the caller go on to the next parent model.
	std::erase_if(slots, [&](const CSurfaceSlotInstance* slot) {
		return slot == nullptr || !linkModel.HasRuleForKey(slot->GetSlotNumber());
	});
}

bool CControlSynthesizer::canStandBesideSiblings(const CSurfaceSlotInstance* slot, const CConstituent& parent,
                                                 int child) const
{
	for (int sibling = 0; sibling < parent.ChildCount(); ++sibling) {
		const CSurfaceSlotInstance* const other = parent.Children[sibling].SurfaceSlotRef;
		// Two conjoined children may take slots that otherwise exclude each other. The slot passed
		// in must not be null, which the candidate list ensures.
		if (sibling != child && other != nullptr && !slot->CanCoexistWith(*other) &&
		    !AreChildrenConjoined(parent, sibling, child))
			return false;
	}
	return true;
}

bool CControlSynthesizer::AreChildrenConjoined(const CConstituent& parent, int first, int second) const
{
	CArray<const CConstituent*> joined = {&parent.GetChild(first)};
	const auto isJoined = [&](const CConstituent* node) { return std::ranges::find(joined, node) != joined.end(); };
	// Passes repeat until one adds nothing, so the order of the links doesn't matter. Starting
	// from 1 with links 2-3 and 1-2, the first pass adds 2, the second adds 3 and the third ends
	// the loop.
	for (std::size_t before = 0; before != joined.size();) {
		before = joined.size();
		for (const CSemanticStructureConjunctionLink& link : Structure.ConjunctionLinks) {
			// Just a link with exactly one end in the group adds a node, so none is entered twice.
			// Links to conjuncts under another parent are ignored.
			if (link.Head->Parent == &parent && link.Conjunct->Parent == &parent &&
			    isJoined(link.Head) != isJoined(link.Conjunct))
				joined.push_back(isJoined(link.Head) ? link.Conjunct : link.Head);
		}
	}
	return isJoined(&parent.GetChild(second));
}

// ==== What the proform controls in turn

bool CControlSynthesizer::CollectChildItems(CControlSynthesisItem& item)
{
	Verify(!item.AreChildrenCollected && item.Children.empty(), "the children of a control item are collected twice");
	const CConstituent& proform = *item.Proform;
	// Proforms inside a part of the translation get no item, since ApplyItem deletes that whole
	// subtree.
	const auto isInPartOfTranslation = [&](const CConstituent& node) {
		return std::ranges::any_of(proform.Children, [&](const CConstituentChild& entry) {
			return isPartOfTranslation(*entry.Child, proform, *item.ProformModel) &&
			       entry.Child->IsAncestorOrSelfOf(node);
		});
	};
	bool isComplete = true;
	const auto add = [&](const CLink& link, std::uint16_t wantedSlot) {
		const CNonTreeLinkTemplate made(link);
		// A link without a model is passed over and is no failure. After a real failure the
		// remaining links are skipped.
		if (!isComplete || made.GetModel() == nullptr)
			return;
		// This closes the recursion: creating a child chooses its model, which collects children
		// of its own. The item is passed as parent so that circular links are noticed.
		CItemHolder child = CreateItem(made, &item, wantedSlot);
		isComplete = child != nullptr;
		if (isComplete)
			item.Children.push_back(std::move(child));
	};
	ForEachLink(TLinkArray::NonTree, [&](const CLink& link) {
		if (link.Controller == &proform && link.IsActiveClassReplicating() && !isInPartOfTranslation(*link.Proform))
			add(link, UndefinedSurfaceSlot);
	});
	// A shared dependent has to take the same slot as its controller, here the slot being tried
	// for the proform. Other controlled proforms are free to choose.
	const std::uint16_t slot =
		item.ProformSurfaceSlot != nullptr ? item.ProformSurfaceSlot->GetSlotNumber() : UndefinedSurfaceSlot;
	ForEachLink(TLinkArray::CommonChild, [&](const CLink& link) {
		if (link.Controller == &proform && !link.IsImproperLink)
			add(link, slot);
	});
	// An incomplete list is not marked as collected; the failed trial that it belongs to drops it.
	item.AreChildrenCollected = isComplete;
	return isComplete;
}
