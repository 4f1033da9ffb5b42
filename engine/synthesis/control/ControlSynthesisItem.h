#pragma once

#include "semantics/structure/Constituent.h"

class CNonTreeLinkModel;
class CSurfaceSlotInstance;
class CSynthesisModel;
struct CNonTreeLinkTemplate;

// A link that is being realised: what its proform becomes, and where it stands. The models that it names live as long
// as the sentence.
class CControlSynthesisItem : public CManaged {
public:
	const std::int32_t LinkID;
	const CNonTreeLinkModel* const LinkModel; // missing for a link without a rule
	const CSynthesisModel* ControllerModel;   // missing for a controller outside the sentence
	CGrammarValueSet ControllerGrammarValue;
	CGrammarValueSet InitialInvariantGrammarValue; // of the proform's model; null for a link without a rule
	CConstituent* Proform;
	CSynthesisModel* ProformModel = nullptr;        // the one that was chosen, or is being tried
	const CSurfaceSlotInstance* ProformSurfaceSlot; // may be missing
	CSynthesisModel* ParentModel;
	bool IsSlotFixed = false; // a common child link of the proform has said where it stands

	// A link whose controller is the proform of another one.
	const CControlSynthesisItem* Parent;
	CArray<std::unique_ptr<CControlSynthesisItem>> Children;
	bool AreChildrenCollected = false;

	CControlSynthesisItem(const CNonTreeLinkTemplate& link, const CControlSynthesisItem* parent,
	                      const CSurfaceSlotInstance* proformSurfaceSlot, CSynthesisModel* parentModel);
	// Its children are copied too.
	CControlSynthesisItem(const CControlSynthesisItem& other);
	CControlSynthesisItem& operator=(const CControlSynthesisItem&) = delete;

	void DropChildren()
	{
		Children.clear();
		AreChildrenCollected = false;
	}
	// Its proform, and those of its children, are replaced by the nodes with the same IDs, if there are any.
	void BindToNodes(const CConstituentIdMap& nodes);
};
