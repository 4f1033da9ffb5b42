/*
 * Tests and narrows the grammar values of a pronoun and its controller by one rule. Each side has
 * an expression of its own, and an optional agreement rule ties the two together, with the
 * controller as head and the proform as dependent. The Check methods leave the sets alone, while
 * the Restrict methods filter those passed as mutable. Conditions run from left to right and stop
 * at the first that fails.
 */
#include "dictionary/rules/AnaphoraRule.h"

bool CAnaphoraRule::CheckControllerGrammarValue(const CGrammarValueSet& controller) const
{
	// With no proform at hand, only the head's side of the agreement can be asked about. A missing
	// agreement rule demands nothing.
	const CAgreementRule* const rule = GetAgreementRule();
	return CGrammarValueExpression::IsSatisfied(GetControllerExpression(), controller) &&
	       (rule == nullptr || rule->CheckHeadGrammarValue(controller));
}

bool CAnaphoraRule::CheckProformGrammarValue(const CGrammarValueSet& proform) const
{
	// The default grammeme of the control category isn't enough for a proform: it needs some other
	// value there. This is the read-only counterpart of filterProform, which takes that grammeme
	// out.
	return CGrammarValueExpression::IsSatisfied(GetProformExpression(), proform) &&
	       proform.HasOtherValuesInCategory(getControlGrammeme());
}

bool CAnaphoraRule::CheckGrammarValuePair(const CGrammarValueSet& proform, const CGrammarValueSet& controller) const
{
	const CAgreementRule* const rule = GetAgreementRule();
	return CGrammarValueExpression::IsSatisfied(GetControllerExpression(), controller) &&
	       CheckProformGrammarValue(proform) && (rule == nullptr || rule->IsSatisfied(controller, proform));
}

bool CAnaphoraRule::filterProform(CGrammarValueSet& proform) const
{
	return CGrammarValueExpression::Filter(GetProformExpression(), proform) &&
	       proform.ExcludeGrammeme(getControlGrammeme());
}

bool CAnaphoraRule::RestrictProformGrammarValue(CGrammarValueSet& proform, const CGrammarValueSet& controller) const
{
	const CAgreementRule* const rule = GetAgreementRule();
	// The proform is filtered by its own conditions first, so the agreement rule sees only the
	// values that are left.
	return CGrammarValueExpression::IsSatisfied(GetControllerExpression(), controller) && filterProform(proform) &&
	       (rule == nullptr || rule->FilterDependentGrammarValue(controller, proform));
}

bool CAnaphoraRule::RestrictControllerGrammarValue(const CGrammarValueSet& proform, CGrammarValueSet& controller) const
{
	const CAgreementRule* const rule = GetAgreementRule();
	return CGrammarValueExpression::Filter(GetControllerExpression(), controller) &&
	       CGrammarValueExpression::IsSatisfied(GetProformExpression(), proform) &&
	       (rule == nullptr || rule->FilterGrammarValue(controller, proform));
}

bool CAnaphoraRule::RestrictGrammarValuePair(CGrammarValueSet& proform, CGrammarValueSet& controller) const
{
	const CAgreementRule* const rule = GetAgreementRule();
	return CGrammarValueExpression::Filter(GetControllerExpression(), controller) && filterProform(proform) &&
	       (rule == nullptr || rule->RestrictGrammarValuePair(controller, proform));
}

bool CAnaphoraRule::RestrictProformForSynthesis(CGrammarValueSet& proform) const
{
	const CAgreementRule* const rule = GetAgreementRule();
	// Without a controller there is nothing to agree with, so only the agreement rule's
	// expressions for the dependent are applied.
	return filterProform(proform) && (rule == nullptr || rule->FilterDependentByExpressions(proform));
}
