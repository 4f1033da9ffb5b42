/*
 * Answers whether a value of a word can stand under its ancestors and above its children. Check
 * applies the first slot's own condition and agreement rule, then carries whatever the rule took
 * from the parent one link further up, until a parent stays unchanged or the chain is empty. The
 * other functions ask the same slots about regular variants, or narrow a value by neighbours given
 * directly. Parents are narrowed only in copies, so one chain can be asked many times.
 */
#include "syntax/collocations/GrammarValueConstraintChain.h"

#include "dictionary/forms/SurfaceSlot.h"
#include "dictionary/grammar_values/AgreementRule.h"

static const CAgreementRule* findAgreementWithRareVariants(const CSurfaceSlotInstance& slot)
{
	const CAgreementRule* rule = slot.GetSlot().GetAgreementRule();
	return rule != nullptr && rule->HasRareVariants() ? rule : nullptr;
}

bool CGrammarValueConstraintChain::IsSatisfiedBy(const CGrammarValueSet& filler) const
{
	// Check narrows its argument, so it gets a copy and the caller's value stays whole.
	CGrammarValueSet narrowed = filler;
	return Check(narrowed);
}

bool CGrammarValueConstraintChain::Check(CGrammarValueSet& filler) const
{
	if (IsEmpty())
		return true;
	if (!CGrammarValueExpression::Filter(slot->GetFillerExpression(), filler))
		return false;
	const CAgreementRule* rule = slot->GetSlot().GetAgreementRule();
	if (rule == nullptr)
		return true;

	// A parent that stays as it is has nothing to pass on.
	CGrammarValueSet parent = parentValue;
	// If the parent was singular or plural and the filler leaves only singular, the next link must
	// accept a singular parent; if the rule takes nothing away, the walk ends here.
	return rule->FilterGrammarValue(parent, filler) && (parent == parentValue || next->Check(parent));
}

bool CGrammarValueConstraintChain::CheckRegularAgreement(const CGrammarValueSet& filler) const
{
	const CAgreementRule* rule = IsEmpty() ? nullptr : findAgreementWithRareVariants(*slot);
	if (rule == nullptr)
		return true;
	// The parent is first cut down to what suits this filler, so the regular variants are asked
	// about that remainder alone.
	CGrammarValueSet parent = parentValue;
	return slot->FilterParentGrammarValueByFiller(filler, parent) && rule->IsSatisfiedByRegularVariants(parent, filler);
}

bool CAgreementPair::CheckRegularAgreement(const CGrammarValueSet& parent) const
{
	const CAgreementRule* rule = findAgreementWithRareVariants(*Slot);
	return rule == nullptr || rule->IsSatisfiedByRegularVariants(parent, ChildValue);
}

bool NarrowByRelatives(const CGrammarValueConstraintChain& parents, std::span<const CAgreementPair> children,
                       CGrammarValueSet& value)
{
	// The children see the value as the ancestors have left it, and each child sees what the
	// earlier ones have left.
	return parents.Check(value) && std::ranges::all_of(children, [&](const CAgreementPair& child) {
			   return child.Slot->FilterParentGrammarValueByFiller(child.ChildValue, value);
		   });
}

void NarrowAgreeingCategories(const CGrammarValueSet& other, CGrammarCategoryKinds untouched, CGrammarValueSet& value)
{
	const CGrammarCategoryTable& table = other.GetCategoryTable();
	for (const TGrammarCategory category : table.GetCategories()) {
		// Without the test for a common part, a category in which the two values differ would be
		// intersected down to nothing.
		if (!untouched.Contains(table.GetRun(category).GetKind()) && value.CategoriesIntersect(category, other))
			value.IntersectCategory(category, other);
	}
}
