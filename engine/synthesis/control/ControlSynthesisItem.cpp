/*
 * Builds an item from a link template, copies it with its tree of children, and points it at the
 * nodes of another tree. A copy still names the proforms of the original, so one that is to serve
 * another tree needs BindToNodes afterwards.
 */
#include "synthesis/control/ControlSynthesisItem.h"

#include "syntax/links/NonTreeLinkTemplate.h"
#include "synthesis/models/SynthesisModel.h"

// With a parent item, the controller is itself a proform under trial, so its model and value come
// from the parent's ProformModel and not from the node. That model must therefore be set before a
// child is made.
CControlSynthesisItem::CControlSynthesisItem(const CNonTreeLinkTemplate& link, const CControlSynthesisItem* parent,
                                             const CSurfaceSlotInstance* proformSurfaceSlot,
                                             CSynthesisModel* parentModel)
	: LinkID(link.LinkID),
	  LinkModel(link.GetModel()),
	  ControllerModel(parent != nullptr ? parent->ProformModel : link.Controller->Model),
	  ControllerGrammarValue(parent != nullptr ? parent->ProformModel->GrammarValue : link.Controller->GrammarValue),
	  Proform(link.Proform),
	  ProformSurfaceSlot(proformSurfaceSlot),
	  ParentModel(parentModel),
	  Parent(parent)
{
	Verify(link.IsClassReplicating, "a proform that doesn't stand for its controller");
	Verify(parent == nullptr || parent->Proform == link.Controller, "a chain of control is broken");
	if (link.IsMarked) // it belongs to an earlier sentence
		ControllerGrammarValue = CopyUnshared(ControllerGrammarValue);
}

CControlSynthesisItem::CControlSynthesisItem(const CControlSynthesisItem& other)
	: CManaged(other),
	  LinkID(other.LinkID),
	  LinkModel(other.LinkModel),
	  ControllerModel(other.ControllerModel),
	  ControllerGrammarValue(other.ControllerGrammarValue),
	  InitialInvariantGrammarValue(other.InitialInvariantGrammarValue),
	  Proform(other.Proform),
	  ProformModel(other.ProformModel),
	  ProformSurfaceSlot(other.ProformSurfaceSlot),
	  ParentModel(other.ParentModel),
	  IsSlotFixed(other.IsSlotFixed),
	  Parent(other.Parent),
	  AreChildrenCollected(other.AreChildrenCollected)
{
	// The copied child still has the Parent of its original, so each is pointed at this item;
	// otherwise it would refer into the tree of items it was copied from.
	Children.reserve(other.Children.size());
	for (const auto& child : other.Children)
		Children.emplace_back(std::make_unique<CControlSynthesisItem>(*child))->Parent = this;
}

void CControlSynthesisItem::BindToNodes(const CConstituentIdMap& nodes)
{
	// A proform whose ID isn't in the map keeps its node, and the children are looked up all the
	// same.
	if (const auto found = nodes.find(Proform->ID); found != nodes.end())
		Proform = found->second;
	for (const auto& child : Children)
		child->BindToNodes(nodes);
}
