#pragma once

#include "semantics/structure/SemanticStructure.h"

// A link of a semantic structure while synthesis rebuilds the tree: its ends are moved and it is rated, and when the
// new tree stands it becomes a link again.
struct CNonTreeLinkTemplate {
	CConstituent* Proform = nullptr;
	CConstituent* Controller = nullptr;
	bool IsClassReplicating = true;
	bool IsImproperLink = false;
	bool WasImproperLink = false;  // when the template was made; or improper links will do, too
	bool IsMarked = false;         // its controller is outside the tree, so it must not become a link there
	bool AreEndsExchanged = false; // the proform is to take the controller's place

	// That of the link, if it is of one of these kinds.
	const CSlotControlModel* SlotControlModel = nullptr;
	const CCommonChildModel* CommonChildModel = nullptr;
	const CAnaphoricModel* AnaphoricModel = nullptr;

	std::int32_t LinkID;
	CQuality Quality;

	// Where a walk along the path of its rule stands, and how often it has jumped along other links.
	CConstituent* OwnerNode = nullptr;
	CStateSet States = {};
	int Depth = 0;

	// For a new link.
	CNonTreeLinkTemplate() : LinkID(GetCurrentEngineContext().NextLinkNumber()) {}
	explicit CNonTreeLinkTemplate(const CSemanticStructureNonTreeLink& link);
	// It has no model yet, whatever the link has.
	explicit CNonTreeLinkTemplate(const CSemanticStructureExternalNonTreeLink& link);

	// May be missing.
	const CNonTreeLinkModel* GetModel() const;
	// A link with the number of the one that it was made from.
	CSemanticStructureNonTreeLink FillSemanticLink() const;
};
