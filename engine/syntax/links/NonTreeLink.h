#pragma once

#include "syntax/links/NonTreeLinkModel.h"

class CPreciseConstituent;

// A link outside a syntactic tree: it gives a proform its controller. So far only its ends are here; qualities, copying
// and descriptions come with the search for such links.
class CBaseNonTreeLink : public CManaged {
public:
	CPreciseConstituent* Proform = nullptr;
	CPreciseConstituent* ProformParent = nullptr;
	const CSurfaceSlotInstance* ProformSlot = nullptr;
	const CNonTreeLinkModel* Model = nullptr;
	const CBaseNonTreeLink* BaseLink = nullptr; // an earlier one that it builds on

	virtual ~CBaseNonTreeLink() = default;

	bool SharesCommonChild() const
	{
		return Model != nullptr && Model->GetModelType() == TNonTreeLinkType::CommonChild;
	}
};

// One whose controller is in the same tree, as that of a common child always is.
class CPreciseNonTreeLink : public CBaseNonTreeLink {
public:
	CPreciseConstituent* Controller = nullptr;
	CPreciseConstituent* ControllerParent = nullptr; // may be missing
	const CSurfaceSlotInstance* ControllerSlot = nullptr;

	// A child may be handed on from conjunct to conjunct: the controller at the start of that chain.
	const CPreciseConstituent& FindOriginalCommonChild() const
	{
		const CPreciseNonTreeLink* link = this;
		while (link->BaseLink != nullptr && link->BaseLink->SharesCommonChild() &&
		       link->BaseLink->Proform == link->Controller)
			link = static_cast<const CPreciseNonTreeLink*>(link->BaseLink);
		return *link->Controller;
	}
};
