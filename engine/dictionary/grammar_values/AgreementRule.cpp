/*
 * Tests and narrows the grammar value sets of a head and its dependent by an agreement rule. A
 * rule is a conjunction of groups and a group a choice of variants, so a test needs one fitting
 * variant in each group, while narrowing unites what the variants of a group leave and passes the
 * result on to the next group. A variant looks at the conditions of both sides before it compares
 * or intersects their shared categories. The public methods differ in which side they change and
 * which variants they count, and share the loops in everyGroupHas and narrow.
 */
#include "dictionary/grammar_values/AgreementRule.h"

#include "dictionary/grammar_values/GrammarValueAlternatives.h"

// Variants.

bool CAgreementRuleVariant::expressionsHold(const CGrammarValueSet& head, const CGrammarValueSet& dependent) const
{
	return CGrammarValueExpression::IsSatisfied(GetHeadExpression(), head) &&
	       CGrammarValueExpression::IsSatisfied(GetDependentExpression(), dependent);
}

bool CAgreementRuleVariant::IsSatisfied(const CGrammarValueSet& head, const CGrammarValueSet& dependent) const
{
	return expressionsHold(head, dependent) && head.AgreesInCategories(GetCategories(), dependent);
}

bool CAgreementRuleVariant::RestrictBoth(CGrammarValueSet& head, CGrammarValueSet& dependent) const
{
	// Both conditions are tested before either set changes, so a variant whose conditions fail
	// leaves the sets alone. The order of the rest matters too: the head meets a dependent that is
	// already filtered, and the dependent then meets the narrowed head.
	return expressionsHold(head, dependent) && CGrammarValueExpression::Filter(GetHeadExpression(), head) &&
	       CGrammarValueExpression::Filter(GetDependentExpression(), dependent) &&
	       head.IntersectCategories(GetCategories(), dependent) && dependent.IntersectCategories(GetCategories(), head);
}

bool CAgreementRuleVariant::RestrictHead(CGrammarValueSet& head, const CGrammarValueSet& dependent) const
{
	// The dependent is constant here, so its condition is only tested: the head is intersected
	// with all its values, even those that the condition would filter out.
	return expressionsHold(head, dependent) && CGrammarValueExpression::Filter(GetHeadExpression(), head) &&
	       head.IntersectCategories(GetCategories(), dependent);
}

bool CAgreementRuleVariant::RestrictDependent(const CGrammarValueSet& head, CGrammarValueSet& dependent) const
{
	return expressionsHold(head, dependent) && CGrammarValueExpression::Filter(GetDependentExpression(), dependent) &&
	       dependent.IntersectCategories(GetCategories(), head);
}

// Tests.

static const CAgreementRuleVariant& existing(const CAgreementRuleVariant* variant)
{
	Verify(variant != nullptr, "an agreement rule lacks a variant");
	return *variant;
}

template <class TFits>
bool CAgreementRule::everyGroupHas(TFits fits) const
{
	// No groups give true, an empty group gives false. The search in a group stops at its first
	// fit, so a null variant after that one is not noticed.
	return std::ranges::all_of(GetGroups(), [&](const CAgreementRuleVariantGroup& group) {
		return std::ranges::any_of(group,
		                           [&](const CAgreementRuleVariant* variant) { return fits(existing(variant)); });
	});
}

bool CAgreementRule::HasRareVariants() const
{
	return std::ranges::any_of(GetGroups(), [](const CAgreementRuleVariantGroup& group) {
		return std::ranges::any_of(group, [](const CAgreementRuleVariant* v) { return existing(v).IsRare(); });
	});
}

bool CAgreementRule::IsSatisfied(const CGrammarValueSet& head, const CGrammarValueSet& dependent) const
{
	return everyGroupHas([&](const CAgreementRuleVariant& variant) { return variant.IsSatisfied(head, dependent); });
}

bool CAgreementRule::IsSatisfiedByRegularVariants(const CGrammarValueSet& head, const CGrammarValueSet& dependent) const
{
	// A group that fits by rare variants alone fails here.
	return everyGroupHas([&](const CAgreementRuleVariant& variant) {
		return !variant.IsRare() && variant.IsSatisfied(head, dependent);
	});
}

bool CAgreementRule::IsSatisfiedAllowingRare(const CGrammarValueSet& head, const CGrammarValueSet& dependent,
                                             bool& usesRare) const
{
	usesRare = false;
	return std::ranges::all_of(GetGroups(), [&](const CAgreementRuleVariantGroup& group) {
		const auto hasFitting = [&](bool isRare) {
			return std::ranges::any_of(group, [&](const CAgreementRuleVariant* variant) {
				return existing(variant).IsRare() == isRare && variant->IsSatisfied(head, dependent);
			});
		};
		// Rare variants are tried only after all the regular ones of the group, wherever they
		// stand in it.
		if (hasFitting(false))
			return true;
		if (!hasFitting(true))
			return false;
		// The flag stays set if a later group fails: when the first group fits by a rare variant
		// and the second by none, the answer is false and usesRare is true.
		usesRare = true;
		return true;
	});
}

bool CAgreementRule::CollectAgreeingVariants(CArray<const CAgreementRuleVariant*>& variants,
                                             const CGrammarValueSet& head, const CGrammarValueSet& dependent) const
{
	variants.clear();
	return std::ranges::all_of(GetGroups(), [&](const CAgreementRuleVariantGroup& group) {
		const std::size_t oldCount = variants.size();
		for (const CAgreementRuleVariant* const variant : group) {
			if (existing(variant).IsSatisfied(head, dependent))
				variants.push_back(variant);
		}
		// Compares counts because the list is shared by all groups; what earlier groups added
		// stays in it when this one adds nothing.
		return variants.size() > oldCount;
	});
}

bool CAgreementRule::CheckHeadGrammarValue(const CGrammarValueSet& head) const
{
	// Looks at the head's conditions alone, so true doesn't promise that the shared categories
	// will agree with a given dependent.
	return everyGroupHas([&](const CAgreementRuleVariant& variant) {
		return CGrammarValueExpression::IsSatisfied(variant.GetHeadExpression(), head);
	});
}

bool CAgreementRule::CheckDependentGrammarValue(const CGrammarValueSet& dependent) const
{
	return everyGroupHas([&](const CAgreementRuleVariant& variant) {
		return CGrammarValueExpression::IsSatisfied(variant.GetDependentExpression(), dependent);
	});
}

// Narrowing.

// Each group narrows what the one before it left. A single one works on the target itself.
template <class TTarget, class TNarrow>
bool CAgreementRule::narrow(TTarget& target, TNarrow narrowByVariant) const
{
	const auto narrowByGroup = [&](const CAgreementRuleVariantGroup& group, TTarget& groupTarget) {
		return NarrowByAlternatives(groupTarget, group, [&](const CAgreementRuleVariant* variant, TTarget& narrowed) {
			return narrowByVariant(existing(variant), narrowed);
		});
	};
	const auto groups = GetGroups();
	if (groups.empty())
		return true;
	if (groups.size() == 1)
		return narrowByGroup(groups.front(), target);

	// Works on a copy, so a later group that leaves nothing can't spoil the target. If the
	// variants of the first group leave {a} and {b} of {a, b, c}, the second group starts from {a,
	// b}; if it allows b and c, {b} is the result.
	TTarget narrowed = target;
	if (!std::ranges::all_of(groups, [&](const auto& group) { return narrowByGroup(group, narrowed); }))
		return false;
	target = std::move(narrowed);
	return true;
}

namespace {

struct CGrammarValuePair {
	CGrammarValueSet Head;
	CGrammarValueSet Dependent;

	bool operator==(const CGrammarValuePair&) const = default;
	// Both sets are united at the same time, so the head can answer for the pair.
	bool IsNull() const { return Head.IsNull(); }
	// Each side is united by itself, which loses the pairing: variants that leave (a; x) and (b;
	// y) give ({a, b}; {x, y}), though no variant may allow a with y.
	void Unite(const CGrammarValuePair& other)
	{
		Head.Unite(other.Head);
		Dependent.Unite(other.Dependent);
	}
};

} // namespace

bool CAgreementRule::RestrictGrammarValuePair(CGrammarValueSet& head, CGrammarValueSet& dependent) const
{
	CGrammarValuePair pair = {std::move(head), std::move(dependent)};
	const bool isNarrowed = narrow(pair, [](const CAgreementRuleVariant& variant, CGrammarValuePair& sets) {
		return variant.RestrictBoth(sets.Head, sets.Dependent);
	});
	// The sets were moved into the pair, so they must be moved back even when the answer is false,
	// or the caller would lose them.
	head = std::move(pair.Head);
	dependent = std::move(pair.Dependent);
	return isNarrowed;
}

bool CAgreementRule::FilterGrammarValue(CGrammarValueSet& head, const CGrammarValueSet& dependent) const
{
	return narrow(head, [&](const CAgreementRuleVariant& variant, CGrammarValueSet& set) {
		return variant.RestrictHead(set, dependent);
	});
}

bool CAgreementRule::FilterDependentGrammarValue(const CGrammarValueSet& head, CGrammarValueSet& dependent) const
{
	return narrow(dependent, [&](const CAgreementRuleVariant& variant, CGrammarValueSet& set) {
		return variant.RestrictDependent(head, set);
	});
}

bool CAgreementRule::FilterDependentByExpressions(CGrammarValueSet& dependent) const
{
	// Neither the head's conditions nor the shared categories have a say, so the values left may
	// still disagree with a particular head.
	return narrow(dependent, [](const CAgreementRuleVariant& variant, CGrammarValueSet& set) {
		return CGrammarValueExpression::Filter(variant.GetDependentExpression(), set);
	});
}
