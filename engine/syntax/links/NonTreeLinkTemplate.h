#pragma once

#include "semantics/structure/SemanticStructure.h"

// A link of a semantic structure while synthesis rebuilds the tree: its ends are moved and it is rated, and when the
// new tree stands it becomes a link again.
struct CNonTreeLinkTemplate {
	CConstituent* Proform;
	CConstituent* Controller;
	bool IsClassReplicating;
	bool IsImproperLink;
	bool WasImproperLink;  // when the template was made
	bool IsMarked = false; // it must not become a link
	bool AreEndsExchanged = false;

	// That of the link, if it is of one of these kinds.
	const CSlotControlModel* SlotControlModel = nullptr;
	const CCommonChildModel* CommonChildModel = nullptr;
	const CAnaphoricModel* AnaphoricModel = nullptr;

	std::int32_t LinkID;
	CQuality Quality;
	CConstituent* OwnerNode = nullptr; // set by whoever makes it

	explicit CNonTreeLinkTemplate(const CSemanticStructureNonTreeLink& link);

	// A link with the number of the one that it was made from.
	CSemanticStructureNonTreeLink FillSemanticLink() const;
};
