#include "syntax/links/NonTreeLinkTemplate.h"

CNonTreeLinkTemplate::CNonTreeLinkTemplate(const CSemanticStructureNonTreeLink& link)
	: Proform(link.Proform),
	  Controller(link.Controller),
	  IsClassReplicating(link.IsClassReplicating),
	  IsImproperLink(link.IsImproperLink),
	  WasImproperLink(link.IsImproperLink),
	  LinkID(link.ID)
{
	if (link.Model != nullptr) {
		SlotControlModel = link.Model->As<CSlotControlModel>();
		CommonChildModel = link.Model->As<CCommonChildModel>();
		AnaphoricModel = link.Model->As<CAnaphoricModel>();
	}
}

static const CNonTreeLinkModel* findModelOfTemplate(const CNonTreeLinkTemplate& link)
{
	if (link.SlotControlModel != nullptr)
		return link.SlotControlModel;
	if (link.CommonChildModel != nullptr)
		return link.CommonChildModel;
	return link.AnaphoricModel;
}

CSemanticStructureNonTreeLink CNonTreeLinkTemplate::FillSemanticLink() const
{
	Verify(!IsMarked, "a template that was given up becomes a link");
	CSemanticStructureNonTreeLink link;
	link.Proform = Proform;
	link.Controller = Controller;
	link.IsClassReplicating = IsClassReplicating;
	link.IsImproperLink = IsImproperLink;
	link.Model = findModelOfTemplate(*this);
	if (link.Model != nullptr) {
		Verify(link.Model->IsClassReplicating() == IsClassReplicating,
		       "a link and its model disagree on whether it hands on a class");
		link.Type = link.Model->GetModelType();
	}
	link.ID = LinkID;
	return link;
}
