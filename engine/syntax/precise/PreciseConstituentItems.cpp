// What a constituent may still stand for: items of ellipsis templates, variants of a rule of required filling, or
// bracketed constructions.

#include "syntax/precise/PreciseConstituent.h"

#include "dictionary/expressions/BracketedConstruction.h"
#include "dictionary/forms/RequiredFillingRule.h"
#include "dictionary/rules/EllipsisTemplate.h"

namespace {

// Drops the items that leave nothing of the value, and narrows it to the others. With none left it stays as it was.
template <class TNarrow>
bool narrowByPossibleItems(CDynamicBitSet& items, CGrammarValueSet& value, TNarrow narrow)
{
	// Each item narrows a copy of its own, so one item can't restrict another. With items 0, 2 and
	// 5, where 2 fails, the items become {0, 5} and the value the union of what 0 and 5 left.
	CGrammarValueSet united;
	for (const int item : items) {
		CGrammarValueSet narrowed = value;
		if (narrow(item, narrowed))
			united.Unite(narrowed);
		else
			items.Remove(item);
	}
	// An empty set of items ends here too. The value is untouched, but the failed items are
	// already gone from the set.
	if (united.IsNull())
		return false;
	value = std::move(united);
	return true;
}

// Takes the variants apart from the filler, so that the caller decides whether the filler's own
// PossibleItems shrink or a copy does.
bool narrowParentOfRequiredFiller(const CPreciseConstituent& filler, CDynamicBitSet& variants, CGrammarValueSet& parent)
{
	return narrowByPossibleItems(variants, parent, [&](int variant, CGrammarValueSet& value) {
		return CGrammarValueExpression::Filter(filler.GetRequiredFillingVariant(variant).GetParentExpression(), value);
	});
}

bool isSuppliedByRequiredFilling(const CPreciseConstituent* filler)
{
	return filler != nullptr && filler->RequiredFillingRuleVariants != nullptr;
}

// The indexes of the members that are chosen, of which there must be so many.
template <class TIsChosen>
CDynamicBitSet choosePossibleItems(const auto& members, std::size_t count, TIsChosen isChosen)
{
	CDynamicBitSet chosen;
	int index = 0;
	for (const auto* member : members) {
		if (isChosen(member))
			chosen.Add(index);
		++index;
	}
	// The count finds what the loop can't: for a request of {A, A} the loop sets one index against
	// a count of 2, and an item from elsewhere sets none.
	Verify(std::cmp_equal(chosen.Count(), count), "a constituent is given an item twice, or one that it doesn't have");
	return chosen;
}

template <class T>
CDynamicBitSet chooseListedItems(const auto& members, std::span<const T* const> listed)
{
	return choosePossibleItems(members, listed.size(),
	                           [&](const T* member) { return std::ranges::find(listed, member) != listed.end(); });
}

} // namespace

const CRequiredFillingRuleVariant& CPreciseConstituent::GetRequiredFillingVariant(int index) const
{
	const CRequiredFillingRule* const rule = RequiredFillingRuleVariants;
	Verify(rule != nullptr && index < rule->Count() && (*rule)[index] != nullptr,
	       "a rule of required filling lacks a variant");
	return *(*rule)[index];
}

// Only asks: neither the variants nor the parent's value change. A filler with a rule but no
// variant left matches nothing.
bool HasMatchingRequiredFillingRule(const CPreciseConstituent* filler, const CGrammarValueSet& parent)
{
	return !isSuppliedByRequiredFilling(filler) || std::ranges::any_of(filler->PossibleItems, [&](int variant) {
		return CGrammarValueExpression::IsSatisfied(filler->GetRequiredFillingVariant(variant).GetParentExpression(),
		                                            parent);
	});
}

bool UniteRequiredFillingGrammarValues(const CPreciseConstituent* filler, CGrammarValueSet& parent)
{
	if (!isSuppliedByRequiredFilling(filler))
		return true;
	// The copy keeps the filler's own variants as they are; only the parent's value narrows.
	CDynamicBitSet variants = filler->PossibleItems;
	return narrowParentOfRequiredFiller(*filler, variants, parent);
}

// Narrows one working value by the ellipsis items, by the own variants and then by each child, so
// every step sees what the earlier ones left. The first step that fails ends the chain, and the
// later children keep all their variants.
bool CPreciseConstituent::FilterGrammarValueByRequiredFillers()
{
	const auto byEllipsisItem = [&](int item, CGrammarValueSet& value) {
		return GetGenericModel().EllipsisItems[item]->FilterGrammarValue(value);
	};
	const auto byOwnVariant = [&](int variant, CGrammarValueSet& value) {
		return CGrammarValueExpression::Filter(GetRequiredFillingVariant(variant).GetFillerExpression(), value);
	};
	CGrammarValueSet value = GrammarValue;
	const auto narrowByChild = [&](const CPreciseChildSlot& slot) {
		CPreciseConstituent& child = slot.Child();
		return !isSuppliedByRequiredFilling(&child) || narrowParentOfRequiredFiller(child, child.PossibleItems, value);
	};

	const bool isPossible =
		(!HasEllipsisItems() || narrowByPossibleItems(PossibleItems, value, byEllipsisItem)) &&
		(!isSuppliedByRequiredFilling(this) || narrowByPossibleItems(PossibleItems, value, byOwnVariant)) &&
		std::ranges::all_of(Children, narrowByChild);
	// Done on failure as well, so the narrowing reached before the failing step is stored.
	if (value != GrammarValue)
		SetGrammarValue(value);
	return isPossible;
}

void CPreciseConstituent::SetPossibleEllipsisItems(std::span<const CEllipsisTemplateItem* const> items)
{
	Verify(HasEllipsisItems(), "a constituent that is not elliptic is given ellipsis items");
	PossibleItems = chooseListedItems(GetGenericModel().EllipsisItems, items);
}

void CPreciseConstituent::SetPossibleRequiredFillingRuleVariants(
	std::span<const CRequiredFillingRuleVariant* const> variants)
{
	Verify(RequiredFillingRuleVariants != nullptr, "a constituent that is no required filler is given rule variants");
	PossibleItems = chooseListedItems(*RequiredFillingRuleVariants, variants);
}

// PossibleItems holds positions in GetBracketedConstructions(), while the argument holds
// construction numbers. If the constructions are numbered 4, 7 and 9, a request for {7, 9} becomes
// {1, 2}.
void CPreciseConstituent::SetPossibleBracketedConstructions(const CStateSet& constructionNumbers)
{
	Verify(IsBracketed, "a constituent without brackets is given bracketed constructions");
	std::size_t count = 0;
	constructionNumbers.ForEach([&](int) { ++count; });
	PossibleItems = choosePossibleItems(GetBracketedConstructions(), count, [&](const CBracketedConstruction* member) {
		return constructionNumbers.Contains(member->GetNumber());
	});
}
