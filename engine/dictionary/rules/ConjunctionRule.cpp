/*
 * Applies a conjunction rule to grammar values, punctuators and surface slots. A head and its
 * conjunct are matched through one agreement rule, two conjuncts through another, and in both
 * cases each side must also meet its own expression and a common one. Methods that check use test
 * and leave the sets alone; those that filter narrow their mutable arguments, and may have done so
 * in part when they answer false. The remaining methods look through the rule's lists.
 */
#include "dictionary/rules/ConjunctionRule.h"

#include "dictionary/forms/SurfaceSlot.h"

// Conjuncts of one head stand on the same side of it, and share its common children.

bool CConjunctionRule::CheckHeadConjunctAgreement(const CGrammarValueSet& head, const CGrammarValueSet& conjunct) const
{
	const CAgreementRule* const rule = agreementRule(headAgreementRule);
	return test(headExpression, head) && test(conjunctExpression, conjunct) && test(commonExpression, head) &&
	       test(commonExpression, conjunct) && (rule == nullptr || rule->IsSatisfied(head, conjunct)) &&
	       head.CategoriesIntersect(CMainHeader::Of(this).OrderPositionCategory, conjunct);
}

bool CConjunctionRule::CheckConjunctsAgreement(const CGrammarValueSet& first, const CGrammarValueSet& second) const
{
	// The first conjunct has an expression of its own, while the second is held to the one for
	// conjuncts in general, so the arguments can't be swapped.
	const CAgreementRule* const rule = agreementRule(conjunctAgreementRule);
	return test(firstConjunctExpression, first) && test(conjunctExpression, second) && test(commonExpression, first) &&
	       test(commonExpression, second) && (rule == nullptr || rule->IsSatisfied(first, second));
}

bool CConjunctionRule::FilterHeadAndConjunct(CGrammarValueSet& head, CGrammarValueSet& conjunct) const
{
	const CAgreementRule* const rule = agreementRule(headAgreementRule);
	// Cuts both ways, so that the two sets end up with the same values in the category. A head
	// with {a, b} and a conjunct with {b, c} are both left with {b}.
	const auto intersect = [&](TGrammarCategory category) {
		return head.IntersectCategory(category, conjunct) && conjunct.IntersectCategory(category, head);
	};
	const CMainHeader& header = CMainHeader::Of(this);
	// The expressions narrow each set alone before the agreement rule compares the two, and the
	// categories are intersected last, on what remains.
	return filter(headExpression, head) && filter(conjunctExpression, conjunct) && filter(commonExpression, head) &&
	       filter(commonExpression, conjunct) && (rule == nullptr || rule->RestrictGrammarValuePair(head, conjunct)) &&
	       intersect(header.OrderPositionCategory) && intersect(header.CommonChildCategory);
}

bool CConjunctionRule::FilterHeadByConjunct(CGrammarValueSet& head, const CGrammarValueSet& conjunct) const
{
	const CAgreementRule* const rule = agreementRule(headAgreementRule);
	// Only the head changes here. The conjunct is merely tested, and the agreement rule is asked
	// to filter its head side; FilterConjunctByHead is the mirror image.
	return filter(headExpression, head) && test(conjunctExpression, conjunct) && filter(commonExpression, head) &&
	       test(commonExpression, conjunct) && (rule == nullptr || rule->FilterGrammarValue(head, conjunct));
}

bool CConjunctionRule::FilterConjunctByHead(const CGrammarValueSet& head, CGrammarValueSet& conjunct) const
{
	const CAgreementRule* const rule = agreementRule(headAgreementRule);
	return test(headExpression, head) && filter(conjunctExpression, conjunct) && test(commonExpression, head) &&
	       filter(commonExpression, conjunct) && (rule == nullptr || rule->FilterDependentGrammarValue(head, conjunct));
}

bool CConjunctionRule::FilterHead(CGrammarValueSet& head) const
{
	return filter(headExpression, head) && filter(commonExpression, head);
}

bool CConjunctionRule::FilterConjunct(CGrammarValueSet& conjunct) const
{
	return filter(conjunctExpression, conjunct) && filter(commonExpression, conjunct);
}

bool CConjunctionRule::FilterConjuncts(CGrammarValueSet& first, CGrammarValueSet& second) const
{
	const CAgreementRule* const rule = agreementRule(conjunctAgreementRule);
	return filter(firstConjunctExpression, first) && filter(conjunctExpression, second) &&
	       filter(commonExpression, first) && filter(commonExpression, second) &&
	       (rule == nullptr || rule->RestrictGrammarValuePair(first, second));
}

bool CConjunctionRule::IsSatisfiedByAnyExpression(const CGrammarValueSet& set) const
{
	const CObjectList<CGrammarValueExpression>& expressions = getChainExpressions();
	// A rule with no expressions accepts any set; otherwise one satisfied expression is enough.
	return expressions.IsEmpty() || std::ranges::any_of(expressions, [&](const CGrammarValueExpression* expression) {
			   return CGrammarValueExpression::IsSatisfied(expression, set);
		   });
}

bool CConjunctionRule::SatisfiesEachExpressionByAnyGrammarValue(std::span<const CGrammarValueSet> sets) const
{
	// Here each expression needs some set, not each set some expression. If S1 satisfies only E1
	// and S2 only E2, both together pass but S1 alone fails on E2. One set may serve several
	// expressions, and a null expression asks for nothing. With no sets, any expression that isn't
	// null fails.
	return std::ranges::all_of(getChainExpressions(), [&](const CGrammarValueExpression* expression) {
		return expression == nullptr || std::ranges::any_of(sets, [&](const CGrammarValueSet& set) {
				   return CGrammarValueExpression::IsSatisfied(expression, set);
			   });
	});
}

bool CConjunctionRule::HasAnyListedBit(std::uint32_t punctuatorSet) const
{
	return std::ranges::any_of(GetPunctuators(), [punctuatorSet](const CConjunctionPunctuator& punctuator) {
		// A punctuator's number is its bit position, and the shift binds before the mask. With a
		// set of 10, binary 1010, punctuator 3 gives 10 >> 3 = 1 and is found, while 2 gives 10 >>
		// 2 = 2, whose lowest bit is 0. The number must stay below 32, the width of the set.
		return (punctuatorSet >> punctuator.GetPunctuator() & 1) != 0;
	});
}

bool CConjunctionRule::hasSurfaceSlot(std::uint16_t slot) const
{
	return std::ranges::find(GetSurfaceSlots(), slot) != GetSurfaceSlots().end();
}

bool CConjunctionRule::AllowsSlotPair(const CSurfaceSlotInstance* a, const CSurfaceSlotInstance* b) const
{
	// A homogeneous rule wants the very same slot instance and doesn't consult its slot list. Two
	// null pointers count as the same.
	if (isHomogeneous)
		return a == b;
	// Otherwise both instances must exist and have their slot numbers in the rule's list. The null
	// tests come first because the numbers are read through the pointers.
	if (a == nullptr || b == nullptr || !hasSurfaceSlot(a->GetSlotNumber()) || !hasSurfaceSlot(b->GetSlotNumber()))
		return false;
	const CSurfaceSlot& slot = a->GetSlot();
	// Two fillers of one instance are a matter for the slot itself, which says whether they may be
	// coordinated.
	if (a == b)
		return slot.CanCoordinateOwnFillers();
	const CSurfaceSlot& otherSlot = b->GetSlot();
	// Different instances go together only if their slots have the same type and are alike in
	// being of an internal class or not; an equal type alone isn't enough.
	return slot.IsOfInternalClass() == otherSlot.IsOfInternalClass() && slot.GetType() == otherSlot.GetType();
}
