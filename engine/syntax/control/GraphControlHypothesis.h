#pragma once

#include "syntax/control/GraphNonTreeLink.h"

// What the searches on a precise graph have found for one link that is yet to be made. Its controllers are variants of
// one word.
class CGraphControlHypothesis {
public:
	using CPassedLinks = CShortArray<CBaseNonTreeLink*, 2>;

	const CNonTreeLinkModel* Model = nullptr;
	CGraphNonTreeLink* GoverningLink = nullptr; // by which the controlled position was reached
	// The owner of the slot that has the rule, or the conjuncts that have the common child; and that slot.
	CGraphNonTreeLink::CEnds Holders;
	const CSurfaceSlotInstance* Slot = nullptr;
	CPassedLinks GoesThrough;
	CPassedLinks AdditionalDependencies;
	CGraphNonTreeLink::CEnds Controllers;

	// ---- What CheckGrammarValues works out

	CDynamicBitSet ControllerClasses;
	CGrammarValueSet ControllerGrammarValue;
	CGrammarValueSet ProformGrammarValue; // only where the link is to supply its proform

	// ---- Only for slot control

	const CSlotControlRuleVariant* RuleVariant = nullptr;
	CPreciseConstituent* SlotOwner = nullptr;
	int ChildIndex = CPreciseConstituent::NoSlot;
	CPreciseConstituent* Filler = nullptr; // a supplied one
	CPreciseConstituent* SearchStart = nullptr;
	bool IsRequired = false;

	// Each of these may be missing.
	const CGenericModel* GetControllerGenericModel() const
	{
		return Controllers.empty() ? nullptr : &Controllers[0]->GetGenericModel();
	}
	CPreciseConstituent* GetFirstHolder() const { return Holders.empty() ? nullptr : Holders[0]; }
	const CGenericConstituent* GetHolderLexicalItem() const
	{
		return Holders.empty() ? nullptr : Holders[0]->GenericConstituent;
	}
	// Without a constituent unless it has a slot owner.
	CControlledPosition GetControlledPosition() const
	{
		return Filler != nullptr ? CControlledPosition{Filler, CPreciseConstituent::NoSlot}
		                         : CControlledPosition{SlotOwner, ChildIndex};
	}

	// Whether a search may pass one more link. That bounds every walk over links, which may form circles.
	bool CanPassLink(const CGraphNonTreeLink& link) const;
	// Once the controllers are collected: whether some proform could go with them.
	bool CheckGrammarValues();

private:
	void uniteControllers();
	bool restrictControllerByRule();
	bool ReconcileControllerClasses();
	bool prepareProformGrammarValue();
};
