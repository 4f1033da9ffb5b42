// What a proform can be in its place: all that is around it narrows its model until nothing changes any more.

#include "dictionary/expressions/Collocation.h"
#include "dictionary/forms/SurfaceSlot.h"
#include "dictionary/rules/CommonChild.h"
#include "semantics/translations/Translation.h"
#include "syntax/coordination/ConjunctionPair.h"
#include "synthesis/Synthesizer.h"
#include "synthesis/control/ControlSynthesizer.h"
#include "synthesis/models/SynthesisModel.h"

using CLink = CSemanticStructureNonTreeLink;
using TProformKind = CNonTreeLinkModel::TControllerKind;

// Whether the proform is an empty word.
static bool leavesProformEmpty(const CNonTreeLinkModel* model)
{
	// Null gives false, so the link model can be passed straight from an item or a link that has
	// none.
	return model != nullptr && model->GetControllerKind() == TProformKind::Proform;
}

// ==== The candidates

bool CControlSynthesizer::ChooseProformModel(CControlSynthesisItem& item)
{
	// The link model must be set for this search, though the single agreement steps also work on
	// an item without one.
	const CNonTreeLinkModel& link = *item.LinkModel;
	const CSynthesisModel* const controller = item.ControllerModel;
	// With a controller model the candidates come from the controller's lexical class; without one
	// the proform keeps looking in its own.
	const CSemanticClass& lexicalClass = controller != nullptr ? *controller->LexicalClass : *item.Proform->Class;
	// An empty proform or a common child has to inflect like its controller, so candidates of
	// another paradigm are passed over below. Other proforms may differ in paradigm.
	const bool needsParadigmOfController =
		controller != nullptr && (leavesProformEmpty(&link) || link.GetModelType() == TNonTreeLinkType::CommonChild);

	// A rule that names no objects still gets one round of the loop, with a null pronoun class.
	// With an empty list nothing would be tried and the search would fail at once.
	CArray<const CSemanticClass*> pronounClasses;
	link.CollectRuleObjects(pronounClasses);
	if (pronounClasses.empty())
		pronounClasses.push_back(nullptr);

	// A trial that fails must not narrow what the next one starts with.
	const CSynthesisModel parentModel = *item.ParentModel;
	// This is saved beside the parent model because propagation narrows both of them, through the
	// slot and through the rule's value pair.
	const CGrammarValueSet controllerValue = item.ControllerGrammarValue;
	// The first candidate that survives wins, so the order of the pronoun classes, and of the
	// candidates within each, is an order of preference.
	for (const CSemanticClass* const pronounClass : pronounClasses) {
		CArray<CSynthesisModel*> candidates;
		synthesizer().GetModelsForClass(lexicalClass, pronounClass, candidates);
		for (const CSynthesisModel* const candidate : candidates) {
			if (needsParadigmOfController && candidate->SyntParadigm != controller->SyntParadigm)
				continue;
			// Propagation narrows the model in place, so it works on a copy. The item sees it
			// through a raw pointer, while the holder frees it on failure; on success release()
			// leaves it to the item.
			auto model = std::make_unique<CSynthesisModel>(*candidate);
			item.ProformModel = model.get();
			if (PropagateToFixedPoint(item)) {
				model.release();
				return true;
			}
			// A failed trial can leave a full or a partial list of children, and CollectChildItems
			// insists on starting from an empty one.
			item.DropChildren();
			item.ProformModel = nullptr;
			// The state goes back into the same object, since the caller also holds a pointer to
			// that model. A temporary copy is handed over, which keeps the saved one intact for
			// the next failure.
			item.ParentModel->TakeStateFrom(CSynthesisModel(parentModel));
			item.ControllerGrammarValue = controllerValue;
		}
	}
	return false;
}

// Passes only narrow the value, so this ends.
bool CControlSynthesizer::PropagateToFixedPoint(CControlSynthesisItem& item)
{
	// The proform's own value decides about another pass. If the first pass narrows it and the
	// second leaves it alone, the loop ends after two; a pass that narrows just the parent or the
	// controller value does not start another.
	CGrammarValueSet before;
	do {
		before = item.ProformModel->GrammarValue;
		if (!PropagateOnce(item))
			return false;
	} while (item.ProformModel->GrammarValue != before);
	return true;
}

// The child items come last because collecting them starts a nested search for each, which is
// spared when an earlier check fails. A false result may leave the parent and controller values
// partly narrowed; ChooseProformModel restores them.
bool CControlSynthesizer::PropagateOnce(CControlSynthesisItem& item)
{
	if (!agreeWithPlace(item) || !agreeWithChildren(item) || !agreeWithOtherLinks(item) || !agreeWithChildItems(item))
		return false;
	// This step has no say in the result: a proform that can't take over the controller's value
	// still passes.
	if (item.LinkModel != nullptr && item.LinkModel->ControllerAndProformHaveTheSameGrammarValue())
		item.ProformModel->RestrictGrammarValueSoftly(item.ControllerGrammarValue);
	return true;
}

// ==== What is around a proform

// With the forms of its words, the meaning that it had, the slot that it fills, and its controller.
bool CControlSynthesizer::agreeWithPlace(CControlSynthesisItem& item) const
{
	// The checks narrow a local value, and the model takes it over in the last step. The parent is
	// written before that, so it may already have changed when a later check fails.
	CSynthesisModel& model = *item.ProformModel;
	CGrammarValueSet value = model.GrammarValue;
	if (!synthesizer().CalculateModelGrammarValue(model, value, CSynthesizer::TRareForms::Usual,
	                                              CSynthesizer::TForms::All))
		return false;
	const CGrammarValueSet& initial = item.InitialInvariantGrammarValue;
	// The earlier value binds just the categories that the rule lists, and of those the ones that
	// both values have. A category missing on either side is skipped and is no conflict. The
	// initial value stays null when the proform had no model.
	if (item.LinkModel != nullptr && !initial.IsNull()) {
		for (const TGrammarCategory category : item.LinkModel->GetRuleCategoryList()) {
			if (initial.GetCategoryTable().HasCategory(category) && value.GetCategoryTable().HasCategory(category) &&
			    !value.IntersectCategory(category, initial))
				return false;
		}
	}
	if (item.ProformSurfaceSlot != nullptr) {
		CSynthesisModel& parent = *item.ParentModel;
		// The slot narrows a copy, so a refusal leaves the parent as it was.
		CGrammarValueSet parentValue = parent.GrammarValue;
		if (!item.ProformSurfaceSlot->RestrictFillerAndParentGrammarValues(value, parentValue))
			return false;
		// This has to precede the assignment below, since it compares with the old value. Once the
		// parent has been narrowed it no longer counts as applied, and a later pass can't turn
		// that back.
		parent.IsApplied = parent.IsApplied && parentValue == parent.GrammarValue;
		parent.GrammarValue = std::move(parentValue);
	}
	// The pair restriction also narrows the controller value kept in the item, so later steps and
	// passes start from the narrower one.
	return (item.LinkModel == nullptr ||
	        item.LinkModel->RestrictGrammarValuePair(value, item.ControllerGrammarValue)) &&
	       model.RestrictGrammarValue(value);
}

bool CControlSynthesizer::agreeWithChildren(CControlSynthesisItem& item) const
{
	const CConstituent& proform = *item.Proform;
	CSynthesisModel& model = *item.ProformModel;
	// Children that are part of the translation are left out here and below, because ApplyItem
	// deletes them and their slots must not bind the model.
	for (const CConstituentChild& entry : proform.Children) {
		CSlotVariant place;
		place.SemanticSlot = entry.SemanticSlot;
		place.Instance = entry.SurfaceSlotRef;
		if (!isPartOfTranslation(*entry.Child, proform, model) && !model.RestrictToSlotVariant(place))
			return false;
	}
	if (!RestrictBySlotKinds(item, nullptr))
		return false;
	// The copy is taken after the slot restrictions, so that it starts from what they have left of
	// the model.
	CGrammarValueSet value = model.GrammarValue;
	for (const CConstituentChild& entry : proform.Children) {
		// A child without a slot instance or without a model has nothing to demand of its parent
		// yet.
		if (entry.SurfaceSlotRef != nullptr && entry.Child->Model != nullptr &&
		    !isPartOfTranslation(*entry.Child, proform, model) &&
		    !entry.SurfaceSlotRef->FilterParentGrammarValueByFiller(entry.Child->Model->InvariantGrammarValue, value))
			return false;
	}
	return (item.LinkModel == nullptr ||
	        item.LinkModel->RestrictGrammarValuePair(value, item.ControllerGrammarValue)) &&
	       model.RestrictGrammarValue(value);
}

bool CControlSynthesizer::agreeWithOtherLinks(CControlSynthesisItem& item) const
{
	CArray<std::int32_t> itemLinks; // those that the item and its children see to
	ForEachLink(TLinkArray::NonTree, [&](const CLink& link) {
		if (link.Model != nullptr && link.IsActiveClassReplicating() && link.Controller == item.Proform)
			itemLinks.push_back(link.ID);
	});
	// The item's own link is left out as well, because agreeWithPlace and agreeWithChildren apply
	// its rule already.
	itemLinks.push_back(item.LinkID);
	return AgreeWithNodeLinks(*item.ProformModel, *item.Proform, itemLinks,
	                          leavesProformEmpty(item.LinkModel) ? TControlled::Yes : TControlled::Unknown);
}

// What the proform of an item leaves to its controller.
static bool agreeWithProform(const CControlSynthesisItem& item, CGrammarValueSet& controller)
{
	// The roles shift by one level here: the item is a child item, and the controller value is
	// that of the proform one level up. Its link model is set, since CollectChildItems makes no
	// items for links without one.
	const CGrammarValueSet& proform = item.ProformModel->GrammarValue;
	if (!item.LinkModel->RestrictControllerGrammarValue(proform, controller))
		return false;
	if (!item.LinkModel->ControllerAndProformHaveTheSameGrammarValue() || item.ProformSurfaceSlot == nullptr)
		return true;

	// It is one word in two places, so it must fit the slot of the proform too: "in which", never "in that".
	const CGrammarValueSet inOwnPlace = controller;
	// The controller's value borrows the categories of place from the proform for the slot test
	// and then gets its own back. What the slot has ruled out in the other categories stays ruled
	// out.
	CopyCategoriesOfPlace(controller, proform);
	if (!item.ProformSurfaceSlot->RestrictFillerGrammarValue(controller, item.ParentModel->GrammarValue))
		return false;
	CopyCategoriesOfPlace(controller, inOwnPlace);
	return true;
}

bool CControlSynthesizer::agreeWithChildItems(CControlSynthesisItem& item)
{
	// The first pass builds the children and later passes just compare values with them. If one
	// child can't be built, the whole candidate fails.
	if (!item.AreChildrenCollected && !CollectChildItems(item))
		return false;
	CGrammarValueSet value = item.ProformModel->GrammarValue;
	for (const CItemHolder& child : item.Children) {
		if (!agreeWithProform(*child, value))
			return false;
	}
	return item.ProformModel->RestrictGrammarValue(value);
}

// Serves the proform of an item as well as the model of the word above it, which CheckParentModel
// tests with no links excluded. The model is written once, after the other tests have passed.
bool CControlSynthesizer::AgreeWithNodeLinks(CSynthesisModel& model, const CConstituent& node,
                                             std::span<const std::int32_t> excludedLinks, TControlled controlled) const
{
	CGrammarValueSet value = model.GrammarValue;
	bool isControlled = controlled == TControlled::Yes || Hypothesis.Constituent->Parent != nullptr;
	bool hasCommonChild = false;
	// What hasn't been synthesised yet has no value, and will see to the link itself.
	const auto agree = [&](const CLink& link) {
		const CGrammarValueSet& proform = Hypothesis.GetPendingGrammarValue(*link.Proform);
		const CGrammarValueSet& controller = Hypothesis.GetPendingGrammarValue(*link.Controller);
		// A link that has the node at neither end passes both halves as true, so links needn't be
		// sorted out beforehand.
		return (link.Controller != &node || proform.IsNull() ||
		        link.Model->RestrictControllerGrammarValue(proform, value)) &&
		       (link.Proform != &node || controller.IsNull() ||
		        link.Model->RestrictProformGrammarValue(value, controller));
	};
	bool agrees = true;
	ForEachLink(TLinkArray::NonTree, [&](const CLink& link) {
		// This looks at excluded links too: a link that the item sees to itself still makes the
		// node a controlled one.
		if (link.Proform == &node && link.IsClassReplicating &&
		    (link.Model == nullptr || leavesProformEmpty(link.Model)))
			isControlled = true;
		const bool isExcluded =
			link.Model == nullptr || std::ranges::find(excludedLinks, link.ID) != excludedLinks.end();
		agrees = agrees && (isExcluded || agree(link));
	});
	// The excluded list has no effect on this array. Having a link at either end counts as a
	// common child, but just the proform end makes the node controlled.
	ForEachLink(TLinkArray::CommonChild, [&](const CLink& link) {
		isControlled = isControlled || link.Proform == &node;
		hasCommonChild = hasCommonChild || link.Proform == &node || link.Controller == &node;
		agrees = agrees && (link.Model == nullptr || agree(link));
	});
	const auto selectDefault = [&](TGrammarCategory CMainHeader::*category) {
		return value.SelectGrammeme(CGrammarCategory::GetDefaultGrammemeOf(&value.GetCategoryTable(), category));
	};
	// A node that nothing controls must be able to take the default presence, and one without
	// common-child links the default of that category. If the default has already been ruled out,
	// the model fails.
	return agrees && CheckConjunctionAgreement(value, node) &&
	       (isControlled || selectDefault(&CMainHeader::PresenceCategory)) &&
	       (hasCommonChild || selectDefault(&CMainHeader::CommonChildCategory)) && model.RestrictGrammarValue(value);
}

bool CControlSynthesizer::CheckConjunctionAgreement(CGrammarValueSet& value, const CConstituent& node) const
{
	bool isHead = false;
	bool isConjunct = false;
	const auto& links = Structure.ConjunctionLinks;
	for (int i = 0; i < std::ssize(links); ++i) {
		const CSemanticStructureConjunctionLink& link = links[i];
		if (Eraser.ConjunctionLinks.Contains(i) || (link.Head != &node && link.Conjunct != &node))
			continue;
		// The role is noted before the value of the other end is looked at, so a neighbour without
		// a value still counts as a neighbour.
		const bool isHeadOfLink = link.Head == &node;
		(isHeadOfLink ? isHead : isConjunct) = true;
		const CGrammarValueSet& other = (isHeadOfLink ? link.Conjunct : link.Head)->GrammarValue;
		if (link.Model == nullptr || other.IsNull())
			continue;
		// The filters take the head's value before the conjunct's, so the value being narrowed
		// changes its position with the role.
		if (!(isHeadOfLink ? FilterConjunctionPairHead(link.Model->Rule, value, other)
		                   : FilterConjunctionPairConjunct(link.Model->Rule, other, value)))
			return false;
	}
	const CCoordinationGrammemes grammemes(value);
	// Each missing neighbour selects its own grammemes. In a chain of links a-b and b-c, with the
	// left word as head, a must be unpreceded, c must be not followed and without a left bracket,
	// and b is left open. A word with no link must be uncoordinated besides.
	return (isHead || (value.SelectGrammeme(grammemes.NotFollowed) && value.SelectGrammeme(grammemes.NoLeftBracket))) &&
	       (isConjunct || value.SelectGrammeme(grammemes.NotPreceded)) &&
	       (isHead || isConjunct || value.SelectGrammeme(grammemes.Uncoordinated));
}

// A form needs its slots filled: by the proform's children or, with a controller, by those of both.
bool CControlSynthesizer::RestrictBySlotKinds(const CControlSynthesisItem& item, const CConstituent* controller) const
{
	// With a fixed slot or an empty proform the filled slots say nothing about the form, so
	// nothing is restricted.
	if (item.IsSlotFixed || leavesProformEmpty(item.LinkModel))
		return true;
	CArray<std::uint16_t> filled;
	if (controller != nullptr)
		controller->CollectChildSurfaceSlots(ContentSurfaceSlots, filled);
	for (const CConstituentChild& entry : item.Proform->Children) {
		if (entry.SurfaceSlotRef != nullptr &&
		    ContentSurfaceSlots.Contains(entry.SurfaceSlotRef->GetSlot().GetType()) &&
		    !isPartOfTranslation(*entry.Child, *item.Proform, *item.ProformModel))
			filled.push_back(entry.SurfaceSlot);
	}
	return item.ProformModel->RestrictByFilledSlots(ContentSurfaceSlots, filled);
}

bool CControlSynthesizer::isPartOfTranslation(const CConstituent& child, const CConstituent& parent,
                                              const CSynthesisModel& model) const
{
	// A child can be such a part only if it was substituted itself and the model is a proform or
	// has a pronoun class. With an ordinary model it stays a real dependent.
	if (!child.IsSubstitutedConstituent || !(model.IsProform() || model.PronounClass != nullptr))
		return false;
	// The parent needs a root translation whose target item is the direct parent of the child's
	// target item; a deeper descendant doesn't count.
	const auto isItemBelow = [&](const CTranslation* ofParent) {
		return ofParent->IsRoot() && ofParent->GetTargetItem() != nullptr &&
		       std::ranges::any_of(child.Translations, [&](const CTranslation* ofChild) {
				   return ofChild->GetTargetItem() != nullptr &&
			              ofChild->GetTargetItem()->GetParent() == ofParent->GetTargetItem();
			   });
	};
	// A child that is itself the proform of a non-tree link is kept out, even when its translation
	// lies below that of the parent.
	return std::ranges::any_of(parent.Translations, isItemBelow) &&
	       Structure.FindNonTreeLinkByProform(child) == CSemanticStructure::NoLink;
}
