// What has been decided is written into the tree.

#include "dictionary/forms/SurfaceSlot.h"
#include "semantics/structure/LinkEditing.h"
#include "synthesis/control/ControlSynthesizer.h"
#include "synthesis/models/SynthesisModel.h"

using TFit = CConstituentHypothesis::TFit;

void CControlSynthesizer::ApplyItem(CControlSynthesisItem& item)
{
	CConstituent& proform = *item.Proform;
	CSynthesisModel& model = *item.ProformModel;
	// A node outside the tree has no place to write to; ApplyOrPostponeItem keeps such items back.
	Verify(IsInTree(proform), "a control item for a node that isn't there yet");
	if (model.LexicalClass != proform.Class) {
		proform.SetModel(nullptr);
		proform.ChangeClass(model.LexicalClass);
	}
	proform.SetModel(&model);
	// The children are fitted anew because their parent now has another model. The result is not
	// looked at, so a child for which no model fits doesn't stop the item.
	for (const CConstituentChild& entry : proform.Children)
		RefitSubtreeModels(*entry.Child, entry.SurfaceSlotRef, &proform);

	// The slot was chosen together with this parent model, so the two enter the tree together.
	proform.Parent->SetModel(item.ParentModel);
	CConstituentChild& place = proform.GetEntryInParent();
	place.SurfaceSlotRef = item.ProformSurfaceSlot;
	place.SurfaceSlot =
		item.ProformSurfaceSlot != nullptr ? item.ProformSurfaceSlot->GetSlotNumber() : UndefinedSurfaceSlot;
	// The children follow once the proform stands in its place with its new model.
	applyChildItems(item);

	CSemanticStructureTransformer transformer(Structure, &Eraser);
	// Running backwards keeps the indices still to be visited valid while children are deleted.
	for (int child = proform.ChildCount() - 1; child >= 0; --child) {
		if (isPartOfTranslation(proform.GetChild(child), proform, model))
			transformer.DeleteSubtree(proform.GetChild(child));
	}
}

void CControlSynthesizer::applyChildItems(CControlSynthesisItem& item)
{
	for (CItemHolder& child : item.Children) {
		// A postponed child can outlive its parent item, so the pointer up the chain is cut first.
		child->Parent = nullptr;
		ApplyOrPostponeItem(std::move(child));
	}
	// The holders were emptied by the moves, so the list must not be used again.
	item.DropChildren();
}

void CControlSynthesizer::ApplyOrPostponeItem(CItemHolder item)
{
	if (IsInTree(*item->Proform))
		ApplyItem(*item);
	else
		Hypothesis.AddPendingControlItem(std::move(item));
}

// Fits the node and then goes down just where agreement has changed a child's value. False means
// that some node found no model; what was set before that stays.
bool CControlSynthesizer::RefitSubtreeModels(CConstituent& node, const CSurfaceSlotInstance* slot,
                                             const CConstituent* parent)
{
	CSynthesisModel* const model = Hypothesis.CreateModelForSlot(node, slot, parent, TFit::Again);
	if (model == nullptr)
		return false;
	node.SetModel(model);
	for (const CConstituentChild& entry : node.Children) {
		const CSurfaceSlotInstance* const childSlot = entry.SurfaceSlotRef;
		const CAgreementRule* const agreement =
			childSlot != nullptr ? childSlot->GetSlot().GetAgreementRule() : nullptr;
		if (agreement == nullptr || agreement->IsEmpty())
			continue;
		CGrammarValueSet value = entry.Child->GrammarValue;
		CGrammarValueSet parentValue = node.GrammarValue;
		// Agreement works both ways. The node's value is updated before the child is refitted and
		// before the next child is compared, so later children meet the narrower value.
		if (childSlot->RestrictFillerAndParentGrammarValues(value, parentValue))
			node.GrammarValue = std::move(parentValue);
		// The narrowed copy merely shows that the child is affected. Its new value comes from the
		// model that is created for it.
		if (value != entry.Child->GrammarValue && !RefitSubtreeModels(*entry.Child, childSlot, &node))
			return false;
	}
	return true;
}

// ==== A proform and its controller change their places

// Where no model fits the node keeps its own.
void CControlSynthesizer::refitToPlace(CConstituent& node) const
{
	if (CSynthesisModel* const model = Hypothesis.CreateModelForSlot(node, TFit::Again))
		node.SetModel(model);
}

void CControlSynthesizer::ExchangeProformAndController(const CSemanticStructureNonTreeLink& exchanged)
{
	CConstituent& controller = *exchanged.Controller;
	CConstituent& proform = *exchanged.Proform;
	Verify(IsInTree(controller) && IsInTree(proform), "an exchange with a node outside the tree");
	// Swapping a node with one of its own descendants would hang it below itself.
	Verify(!controller.IsAncestorOrSelfOf(proform) && !proform.IsAncestorOrSelfOf(controller),
	       "a node changes places with one inside it");
	CArray<CConstituent*> conjuncts;
	// The chain is read before the swap, while the conjuncts still stand beside the controller.
	Structure.GetConjunctionChain(controller, conjuncts);

	for (CSemanticStructureNonTreeLink& link : Structure.NonTreeLinks) {
		if (link.ID == exchanged.ID)
			continue;
		// Links into the node's own subtree stay with it, because that subtree moves along. Links
		// that lead elsewhere belong to the place and pass to the node that takes it over.
		const auto leadsOutOf = [&](const CConstituent& node) {
			return link.Controller == &node && !node.IsAncestorOrSelfOf(*link.Proform);
		};
		// The two cases must exclude each other, or a link just given to the proform would be
		// handed straight back. Links between the two nodes themselves are left alone.
		if (leadsOutOf(controller) && link.Proform != &proform)
			link.Controller = &proform;
		else if (leadsOutOf(proform) && link.Proform != &controller)
			link.Controller = &controller;
	}

	controller.SwapPositions(proform);
	refitToPlace(controller);
	// The conjuncts follow the controller after the swap, since they are placed relative to its
	// new position, and each is refitted there.
	for (CConstituent* const conjunct : conjuncts) {
		if (conjunct == &controller)
			continue;
		LinkEditing::MoveBeforeSibling(*conjunct, controller);
		refitToPlace(*conjunct);
	}
}
