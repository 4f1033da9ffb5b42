#pragma once

#include "dictionary/grammar_values/AgreementRule.h"

// What a pronoun and the constituent that it refers to, its controller, must have in common. The rules that find the
// controller begin with it.
class CAnaphoraRule : public CDictionaryRecord {
public:
	// Any of these may be missing.
	const CGrammarValueExpression* GetControllerExpression() const
	{
		return ResolveObjectId<CGrammarValueExpression>(this, controllerExpression);
	}
	const CGrammarValueExpression* GetProformExpression() const
	{
		return ResolveObjectId<CGrammarValueExpression>(this, proformExpression);
	}
	const CAgreementRule* GetAgreementRule() const { return ResolveObjectId<CAgreementRule>(this, agreementRule); }
	// Of the node where the paths from the two meet.
	const CGrammarValueExpression* GetMeetingNodeExpression() const
	{
		return ResolveObjectId<CGrammarValueExpression>(this, meetingNodeExpression);
	}

	// The numbers of the classes whose words the rule serves.
	std::span<const std::int32_t> GetProformClasses() const { return ResolveList<std::int32_t>(this, proformClasses); }
	// Those of the proform's categories that matter for the meaning.
	std::span<const TGrammarCategory> GetProformSemanticGrammarCategories() const
	{
		return ResolveList<TGrammarCategory>(this, proformSemanticCategories);
	}

	bool CheckControllerGrammarValue(const CGrammarValueSet& controller) const;
	bool CheckProformGrammarValue(const CGrammarValueSet& proform) const;
	bool CheckGrammarValuePair(const CGrammarValueSet& proform, const CGrammarValueSet& controller) const;
	// These narrow sets to the values that fit. Where the answer is false they may be narrowed in part.
	bool RestrictProformGrammarValue(CGrammarValueSet& proform, const CGrammarValueSet& controller) const;
	bool RestrictControllerGrammarValue(const CGrammarValueSet& proform, CGrammarValueSet& controller) const;
	bool RestrictGrammarValuePair(CGrammarValueSet& proform, CGrammarValueSet& controller) const;
	// Where the controller isn't known yet.
	bool RestrictProformForSynthesis(CGrammarValueSet& proform) const;

private:
	TObjectId controllerExpression;
	TObjectId proformExpression;
	TObjectId meetingNodeExpression;
	std::uint16_t proformSemanticCategories;
	std::uint16_t proformClasses;
	TObjectId agreementRule;

	TGrammeme getControlGrammeme() const
	{
		return CGrammarCategory::GetDefaultGrammemeOf(this, &CMainHeader::ControlCategory);
	}
	bool filterProform(CGrammarValueSet& proform) const;
};
static_assert(sizeof(CAnaphoraRule) == 20);
