/*
 * Decides whether the grammar values of a controller and a proform fit one variant of a control
 * rule, and narrows them until they do. The Test and Check methods leave the sets alone, while the
 * Restrict methods filter step by step and stop at the first step that fails. The two sets are
 * tied together either by an agreement rule or by applying the controller's expression to the
 * proform as well, never by both, because GetAgreementRule gives null when the grammar value is
 * the same.
 */
#include "dictionary/rules/SlotControlRule.h"

#include "dictionary/SemanticDictionary.h"

const CSemanticClass* CSlotControlRuleVariant::GetProformClass() const
{
	return CSemanticDictionary::Of(this).GetClass(proformClass);
}

// A proform is controlled by something outside: the grammeme of the control category may not be the only value that it
// has left. Constituents of the text are free of that.

bool CSlotControlRuleVariant::canStandInPosition(const CGrammarValueSet& proform) const
{
	// The type is asked first, so for a constituent the control category is never looked up.
	return GetProformType() == TProformType::Constituent ||
	       proform.HasOtherValuesInCategory(
			   CGrammarCategory::GetDefaultGrammemeOf(this, &CMainHeader::ControlCategory));
}

bool CSlotControlRuleVariant::excludeControlGrammeme(CGrammarValueSet& proform) const
{
	// The narrowing twin of canStandInPosition: it removes the grammeme instead of asking whether
	// others remain.
	return GetProformType() == TProformType::Constituent ||
	       proform.ExcludeGrammeme(CGrammarCategory::GetDefaultGrammemeOf(this, &CMainHeader::ControlCategory));
}

bool CSlotControlRuleVariant::takeControllerExpression(CGrammarValueSet& proform) const
{
	// True without touching the set when the two values needn't be the same, so callers can chain
	// it unconditionally.
	return !haveTheSameGrammarValue || CGrammarValueExpression::Filter(GetControllerExpression(), proform);
}

bool CSlotControlRuleVariant::TestControllerGrammarValue(const CGrammarValueSet& controller) const
{
	// With no proform at hand yet, just the head's side of the agreement can be tested;
	// CheckGrammarValues tests the pair.
	const CAgreementRule* const rule = GetAgreementRule();
	return CGrammarValueExpression::IsSatisfied(GetControllerExpression(), controller) &&
	       (rule == nullptr || rule->CheckHeadGrammarValue(controller));
}

bool CSlotControlRuleVariant::TestProformGrammarValue(const CGrammarValueSet& proform) const
{
	return CGrammarValueExpression::IsSatisfied(GetProformExpression(), proform) && canStandInPosition(proform) &&
	       (!haveTheSameGrammarValue || CGrammarValueExpression::IsSatisfied(GetControllerExpression(), proform));
}

bool CSlotControlRuleVariant::CheckGrammarValues(const CGrammarValueSet& proform,
                                                 const CGrammarValueSet& controller) const
{
	const CAgreementRule* const rule = GetAgreementRule();
	return CGrammarValueExpression::IsSatisfied(GetControllerExpression(), controller) &&
	       TestProformGrammarValue(proform) && (rule == nullptr || rule->IsSatisfied(controller, proform));
}

bool CSlotControlRuleVariant::RestrictProformGrammarValue(CGrammarValueSet& proform) const
{
	const CAgreementRule* const rule = GetAgreementRule();
	// No controller is known here, so the agreement rule filters by its own expressions for the
	// dependent. RestrictProformGrammarValueByController filters against the actual controller.
	return CGrammarValueExpression::Filter(GetProformExpression(), proform) && excludeControlGrammeme(proform) &&
	       (rule == nullptr || rule->FilterDependentByExpressions(proform)) && takeControllerExpression(proform);
}

bool CSlotControlRuleVariant::RestrictProformGrammarValueByController(CGrammarValueSet& proform,
                                                                      const CGrammarValueSet& controller) const
{
	const CAgreementRule* const rule = GetAgreementRule();
	// The controller is tested before the proform is touched, so an unfit controller leaves the
	// proform as it was.
	return CGrammarValueExpression::IsSatisfied(GetControllerExpression(), controller) &&
	       CGrammarValueExpression::Filter(GetProformExpression(), proform) && excludeControlGrammeme(proform) &&
	       (rule == nullptr || rule->FilterDependentGrammarValue(controller, proform)) &&
	       takeControllerExpression(proform);
}

bool CSlotControlRuleVariant::RestrictControllerGrammarValue(const CGrammarValueSet& proform,
                                                             CGrammarValueSet& controller) const
{
	const CAgreementRule* const rule = GetAgreementRule();
	// In agreement the controller is the head and the proform the dependent, hence the swapped
	// order of arguments. The control category plays no part here.
	return CGrammarValueExpression::IsSatisfied(GetProformExpression(), proform) &&
	       CGrammarValueExpression::Filter(GetControllerExpression(), controller) &&
	       (rule == nullptr || rule->FilterGrammarValue(controller, proform));
}

bool CSlotControlRuleVariant::RestrictGrammarValues(CGrammarValueSet& proform, CGrammarValueSet& controller) const
{
	const CAgreementRule* const rule = GetAgreementRule();
	// Both sets are filtered by their own expressions first, so that agreement is sought just
	// among values that are still possible.
	return CGrammarValueExpression::Filter(GetProformExpression(), proform) &&
	       CGrammarValueExpression::Filter(GetControllerExpression(), controller) &&
	       (rule == nullptr || rule->RestrictGrammarValuePair(controller, proform)) &&
	       takeControllerExpression(proform) && excludeControlGrammeme(proform);
}

bool CSlotControlRuleVariant::IsControlRequired(const CGrammarValueSet& owner, const CGrammarValueSet& filler) const
{
	const CGrammarValueExpression* const ownerCondition = GetOwnerExpressionForRequiredControl();
	const CGrammarValueExpression* const fillerCondition = GetFillerExpressionForRequiredControl();
	if (isRequired)
		return true;
	// Without this, two missing conditions would both count as met below, and control would be
	// required everywhere.
	if (ownerCondition == nullptr && fillerCondition == nullptr)
		return false;
	// A condition counts as met when its negated test does not hold, and a missing one doesn't
	// restrict. With a filler condition alone, the filler decides.
	return (ownerCondition == nullptr || !ownerCondition->EvaluateNegatedTest(owner)) &&
	       (fillerCondition == nullptr || !fillerCondition->EvaluateNegatedTest(filler));
}
