/*
 * Carries a semantic link through a rebuild of the tree: a constructor spreads the link's model
 * over three typed pointers, GetModel gathers it again, and FillSemanticLink makes a new link from
 * the fields as they then stand.
 */
#include "syntax/links/NonTreeLinkTemplate.h"

CNonTreeLinkTemplate::CNonTreeLinkTemplate(const CSemanticStructureNonTreeLink& link)
	: Proform(link.Proform),
	  Controller(link.Controller),
	  IsClassReplicating(link.IsClassReplicating),
	  IsImproperLink(link.IsImproperLink),
	  WasImproperLink(link.IsImproperLink),
	  LinkID(link.ID)
{
	// A model of yet another kind leaves all three pointers null, and GetModel then finds none.
	if (link.Model != nullptr) {
		SlotControlModel = link.Model->As<CSlotControlModel>();
		CommonChildModel = link.Model->As<CCommonChildModel>();
		AnaphoricModel = link.Model->As<CAnaphoricModel>();
	}
}

// Nobody changes a controller outside the tree.
CNonTreeLinkTemplate::CNonTreeLinkTemplate(const CSemanticStructureExternalNonTreeLink& link)
	: Proform(link.Proform), Controller(const_cast<CConstituent*>(link.Controller)), IsMarked(true), LinkID(link.ID)
{
}

const CNonTreeLinkModel* CNonTreeLinkTemplate::GetModel() const
{
	if (SlotControlModel != nullptr)
		return SlotControlModel;
	if (CommonChildModel != nullptr)
		return CommonChildModel;
	return AnaphoricModel;
}

CSemanticStructureNonTreeLink CNonTreeLinkTemplate::FillSemanticLink() const
{
	Verify(!IsMarked, "a template that was given up becomes a link");
	CSemanticStructureNonTreeLink link;
	link.Proform = Proform;
	link.Controller = Controller;
	link.IsClassReplicating = IsClassReplicating;
	link.IsImproperLink = IsImproperLink;
	link.Model = GetModel();
	if (link.Model != nullptr) {
		// Only a link with a model is checked; without one the flag goes out as it stands and Type
		// keeps its default.
		Verify(link.Model->IsClassReplicating() == IsClassReplicating,
		       "a link and its model disagree on whether it hands on a class");
		link.Type = link.Model->GetModelType();
	}
	link.ID = LinkID;
	return link;
}
