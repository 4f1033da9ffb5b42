#pragma once

#include "dictionary/forms/SurfaceSlot.h"
#include "dictionary/rules/CommonChild.h"
#include "dictionary/rules/ConjunctionRule.h"
#include "semantics/analysis/ValueFilterTraits.h"
#include "syntax/coordination/ConjunctionLinkModel.h"
#include "syntax/coordination/ConjunctionPair.h"
#include "syntax/links/NonTreeLinkModel.h"

// Two nodes of a tree whose grammar values must go together, and the rule that says how.
template <class TNode>
class CAgreementLink : public CManaged {
public:
	struct CChanges {
		bool First = false;
		bool Second = false;
	};

	TNode* const FirstEnd;
	TNode* const SecondEnd; // missing where it stands in another sentence
	// A word may have several places in a tree, and what is asked of one holds for all. Then an end is another place
	// than the one that the rule speaks of, which is named here.
	TNode* ViaFirst = nullptr;
	TNode* ViaSecond = nullptr;
	bool IsApplied = false; // to the values that the ends have now
	bool IsFailed = false;

	virtual ~CAgreementLink() = default;

	// Narrows the ends. False, and nothing changes, when they can't agree.
	bool Apply(CChanges& changes)
	{
		Verify(FirstEnd != SecondEnd, "a node is to agree with itself");
		CGrammarValueSet first = getValueInPlaceOf(*FirstEnd, ViaFirst);
		CGrammarValueSet second = SecondEnd != nullptr ? getValueInPlaceOf(*SecondEnd, ViaSecond) : CGrammarValueSet();
		if (!RestrictGrammarValues(first, second))
			return false;
		changes.First = writeBack(*FirstEnd, ViaFirst, first);
		changes.Second = SecondEnd != nullptr && writeBack(*SecondEnd, ViaSecond, second);
		IsApplied = true;
		return true;
	}
	// Its failure is tolerated.
	virtual void OnFailure() {}

protected:
	CAgreementLink(TNode& first, TNode* second) : FirstEnd(&first), SecondEnd(second) {}

	virtual bool RestrictGrammarValues(CGrammarValueSet& first, CGrammarValueSet& second) const = 0;

private:
	static CGrammarValueSet getValueInPlaceOf(const TNode& end, const TNode* via)
	{
		CGrammarValueSet value = end.GrammarValue;
		if (via != nullptr)
			CopyCategoriesOfPlace(value, via->GrammarValue);
		return value;
	}
	static bool writeBack(TNode& end, const TNode* via, CGrammarValueSet& value)
	{
		if (via != nullptr)
			CopyCategoriesOfPlace(value, end.GrammarValue);
		if (value == end.GrammarValue)
			return false;
		CValueFilterTraits<TNode>::SetGrammarValue(end, value);
		return true;
	}
};

template <class TNode>
class CTreeAgreementLink final : public CAgreementLink<TNode> {
public:
	const CSurfaceSlotInstance& Rule;

	CTreeAgreementLink(TNode& child, TNode& parent, const CSurfaceSlotInstance& slot)
		: CAgreementLink<TNode>(child, &parent), Rule(slot)
	{
	}

	void OnFailure() override
	{
		if (this->ViaFirst == nullptr && this->ViaSecond == nullptr)
			CValueFilterTraits<TNode>::MarkAgreementFailure(*this->SecondEnd);
	}

private:
	bool RestrictGrammarValues(CGrammarValueSet& child, CGrammarValueSet& parent) const override
	{
		return Rule.RestrictFillerAndParentGrammarValues(child, parent);
	}
};

template <class TNode>
class CNonTreeAgreementLink final : public CAgreementLink<TNode> {
public:
	const CNonTreeLinkModel& Rule;

	CNonTreeAgreementLink(TNode& proform, TNode& controller, const CNonTreeLinkModel& model)
		: CAgreementLink<TNode>(proform, &controller), Rule(model)
	{
	}

private:
	bool RestrictGrammarValues(CGrammarValueSet& proform, CGrammarValueSet& controller) const override
	{
		return Rule.RestrictGrammarValuePair(proform, controller);
	}
};

// The controller stands in an earlier sentence, and stays as it is.
template <class TNode>
class CExternalNonTreeAgreementLink final : public CAgreementLink<TNode> {
public:
	const CNonTreeLinkModel& Rule;
	const CGrammarValueSet& ExternalController;

	CExternalNonTreeAgreementLink(TNode& proform, const CGrammarValueSet& controller, const CNonTreeLinkModel& model)
		: CAgreementLink<TNode>(proform, nullptr), Rule(model), ExternalController(controller)
	{
	}

private:
	bool RestrictGrammarValues(CGrammarValueSet& proform, CGrammarValueSet&) const override
	{
		return Rule.RestrictProformGrammarValue(proform, ExternalController);
	}
};

template <class TNode>
class CConjunctionAgreementLink final : public CAgreementLink<TNode> {
public:
	const CConjunctionLinkModel& Rule;

	CConjunctionAgreementLink(TNode& head, TNode& conjunct, const CConjunctionLinkModel& model)
		: CAgreementLink<TNode>(head, &conjunct), Rule(model)
	{
	}

private:
	bool RestrictGrammarValues(CGrammarValueSet& head, CGrammarValueSet& conjunct) const override
	{
		return FilterConjunctionPair(Rule.Rule, head, conjunct);
	}
};

// Between the conjuncts behind "either" and behind "or".
template <class TNode>
class CDoubleConjunctionAgreementLink final : public CAgreementLink<TNode> {
public:
	const CConjunctionRule& Rule;

	CDoubleConjunctionAgreementLink(TNode& first, TNode& second, const CConjunctionRule& rule)
		: CAgreementLink<TNode>(first, &second), Rule(rule)
	{
	}

private:
	bool RestrictGrammarValues(CGrammarValueSet& first, CGrammarValueSet& second) const override
	{
		return Rule.FilterConjuncts(first, second);
	}
};
