/*
 * Applies the conditions of surface slots in two areas. For punctuation it picks the descriptions
 * that fit a parent and a filler, tells whether a filler is joined to its parent in synthesis, and
 * adds variants for a sentence break that is left out. For instances it tells which slots can be
 * filled together and tests or narrows the grammar values of filler and parent, first by the
 * instance's expression and then by the slot's agreement rule.
 */
#include "dictionary/forms/SurfaceSlot.h"

#include "dictionary/grammar_values/AgreementRule.h"

bool CSlotPunctuators::IsSatisfied(const CGrammarValueSet* parent, const CGrammarValueSet* child) const
{
	return (parent == nullptr || CGrammarValueExpression::IsSatisfied(GetParentExpression(), *parent)) &&
	       (child == nullptr || CGrammarValueExpression::IsSatisfied(GetChildExpression(), *child));
}

// Punctuation.

int CSurfaceSlot::CollectPunctuatorDescriptions(TSide side, const CGrammarValueSet& parent,
                                                const CGrammarValueSet& child,
                                                CArray<CSlotPunctuationVariant>& variants) const
{
	variants.clear();
	const std::span<const CSlotPunctuators> descriptions = GetPunctuators(side);
	for (const CSlotPunctuators& description : descriptions) {
		if (description.IsSatisfied(&parent, &child))
			variants.emplace_back(description);
	}
	// The count includes descriptions that don't fit, so a positive answer with an empty list
	// means that the slot has descriptions but none holds here.
	return static_cast<int>(descriptions.size());
}

// Visits the descriptions that synthesis may use: whether each joins the filler with its parent. Ends with the first
// for which the visitor answers true, and answers whether it did.
template <class TVisit>
bool CSurfaceSlot::visitJoins(TSide side, const CGrammarValueSet* parent, const CGrammarValueSet* child,
                              TVisit visit) const
{
	const std::int32_t compositeJoin = CMainHeader::Of(this).CompositeJoinPunctuator;
	for (const CSlotPunctuators& description : GetPunctuators(side)) {
		if (!description.ShouldUseInSynthesis() || !description.IsSatisfied(parent, child))
			continue;
		// A filler on the left has its parent to the right, so its right punctuator is the one
		// between them; on the right side it is the left one.
		const std::int32_t towardsParent =
			side == TSide::Left ? description.GetRightPunctuator() : description.GetLeftPunctuator();
		if (visit(towardsParent == compositeJoin))
			return true;
	}
	return false;
}

static auto isJoin = [](bool joins) { return joins; };

bool CSurfaceSlot::AllowsLeftPunctuator(const CGrammarValueSet* parent, const CGrammarValueSet* child) const
{
	return visitJoins(TSide::Left, parent, child, isJoin);
}

bool CSurfaceSlot::AllowsRightPunctuator(const CGrammarValueSet* parent, const CGrammarValueSet* child) const
{
	return visitJoins(TSide::Right, parent, child, isJoin);
}

static auto isNoJoin = [](bool joins) { return !joins; };

bool CSurfaceSlot::MatchesLeftPunctuator(const CGrammarValueSet* parent, const CGrammarValueSet* child) const
{
	// The first test is needed because without a usable description there is also none that speaks
	// against joining. With one description that joins and one that doesn't, Allows is true and
	// Matches is false.
	return AllowsLeftPunctuator(parent, child) && !visitJoins(TSide::Left, parent, child, isNoJoin);
}

bool CSurfaceSlot::MatchesRightPunctuator(const CGrammarValueSet* parent, const CGrammarValueSet* child) const
{
	return AllowsRightPunctuator(parent, child) && !visitJoins(TSide::Right, parent, child, isNoJoin);
}

bool CSurfaceSlot::MatchesRequiredPunctuators(const CGrammarValueSet* parent, const CGrammarValueSet* child) const
{
	// A side on which the filler can't stand is not asked, so a slot with neither side passes
	// unless its class is internal.
	return !IsOfInternalClass() && (!CanBeLeft() || MatchesLeftPunctuator(parent, child)) &&
	       (!CanBeRight() || MatchesRightPunctuator(parent, child));
}

void AddReplacementVariants(const CSurfaceSlot& slot, CArray<CSlotPunctuationVariant>& variants,
                            std::uint32_t leftPunctuators, CQuality leftBonus, std::uint32_t rightPunctuators,
                            CQuality rightBonus)
{
	const CMainHeader& header = CMainHeader::Of(&slot);
	const std::int32_t replaced = header.SentenceBreakPunctuator;
	// The sign is tested first, since a shift by a negative number is undefined.
	const auto isIn = [&](std::uint32_t punctuators) { return replaced >= 0 && (punctuators >> replaced & 1) != 0; };
	const bool replacesLeft = isIn(leftPunctuators), replacesRight = isIn(rightPunctuators);
	if (!replacesLeft && !replacesRight)
		return;

	// Takes its variant by value, so the original stays in the list and the result can be passed
	// on to withoutRight.
	const auto withoutLeft = [&](CSlotPunctuationVariant variant) {
		variant.LeftPunctuator = header.EmptyPunctuator;
		variant.IsLeftReplacement = true;
		variant.Quality += leftBonus;
		return variant;
	};
	const auto withoutRight = [&](CSlotPunctuationVariant variant) {
		variant.RightPunctuator = header.EmptyPunctuator;
		variant.IsRightReplacement = true;
		variant.Quality += rightBonus;
		return variant;
	};
	using enum CSlotPunctuators::TStatus;
	// Goes backwards from the old end, so the variants appended meanwhile are not visited and no
	// replacement is replaced again.
	for (std::size_t i = variants.size(); i-- > 0;) {
		// A copy, because push_back may move the array's elements and would leave a reference
		// dangling.
		const CSlotPunctuationVariant variant = variants[i];
		const bool hasLeft =
			replacesLeft && variant.LeftPunctuator == replaced && variant.Description->GetLeftStatus() == Required;
		const bool hasRight =
			replacesRight && variant.RightPunctuator == replaced && variant.Description->GetRightStatus() == Required;
		if (hasLeft)
			variants.push_back(withoutLeft(variant));
		if (hasRight)
			variants.push_back(withoutRight(variant));
		// With the break required on both sides, one variant becomes four: itself, one without the
		// left, one without the right, and one without either, which gets both bonuses.
		if (hasLeft && hasRight)
			variants.push_back(withoutRight(withoutLeft(variant)));
	}
}

// Instances.

bool CSurfaceSlotInstance::IsEmergencySlot() const
{
	if (GetFillerExpression() != nullptr || requiredClass != UndefinedClass)
		return false;
	const CSurfaceSlot& info = GetSlot();
	const CAgreementRule* const rule = info.GetAgreementRule();
	// An agreement rule that is empty counts as none, while a control or descendant rule counts by
	// being there.
	return (rule == nullptr || rule->IsEmpty()) && info.GetControlRule() == nullptr &&
	       info.GetCheckDescendantRule() == nullptr;
}

bool CSurfaceSlotInstance::CanCoexistWith(const CSurfaceSlotInstance& other) const
{
	const CSurfaceSlot& info = GetSlot();
	// Two different instances of one slot never go together; an instance goes with itself if the
	// slot may be filled several times.
	if (slot == other.slot)
		return this == &other && info.AllowsMultipleFilling();
	// The test for NoClass comes first, so GetClass() is not null when it is asked. Slots of
	// different classes don't hinder each other.
	return info.GetClassIndex() == CSurfaceSlot::NoClass || info.GetClassIndex() != other.GetSlot().GetClassIndex() ||
	       info.GetClass()->AllowsSeveralSlots();
}

bool CSurfaceSlotInstance::CheckGrammarValueAndAgreementRule(const CGrammarValueSet& filler) const
{
	if (!CGrammarValueExpression::IsSatisfied(GetFillerExpression(), filler))
		return false;
	const CAgreementRule* const rule = GetSlot().GetAgreementRule();
	return rule == nullptr || rule->CheckDependentGrammarValue(filler);
}

bool CSurfaceSlotInstance::CheckFillerGrammarValue(const CGrammarValueSet& filler, const CGrammarValueSet& parent) const
{
	if (!CGrammarValueExpression::IsSatisfied(GetFillerExpression(), filler))
		return false;
	const CAgreementRule* const rule = GetSlot().GetAgreementRule();
	// The rule gets the filler's whole set here, not just the values that pass the expression.
	return rule == nullptr || rule->IsSatisfied(parent, filler);
}

bool CSurfaceSlotInstance::RestrictFillerAndParentGrammarValues(CGrammarValueSet& filler,
                                                                CGrammarValueSet& parent) const
{
	// The expression goes first, so the rule pairs the parent only with filler values that are
	// left. If the rule then fails, the filler has already been narrowed: a caller that needs the
	// old set must keep a copy.
	if (!CGrammarValueExpression::Filter(GetFillerExpression(), filler))
		return false;
	const CAgreementRule* const rule = GetSlot().GetAgreementRule();
	return rule == nullptr || rule->RestrictGrammarValuePair(parent, filler);
}

bool CSurfaceSlotInstance::RestrictFillerGrammarValue(CGrammarValueSet& filler, const CGrammarValueSet& parent) const
{
	if (!CGrammarValueExpression::Filter(GetFillerExpression(), filler))
		return false;
	const CAgreementRule* const rule = GetSlot().GetAgreementRule();
	// The parent only serves as a measure here and keeps its values.
	return rule == nullptr || rule->FilterDependentGrammarValue(parent, filler);
}

bool CSurfaceSlotInstance::FilterParentGrammarValueByFiller(const CGrammarValueSet& filler,
                                                            CGrammarValueSet& parent) const
{
	const CAgreementRule* const rule = GetSlot().GetAgreementRule();
	// Without a rule nothing ties the parent to the filler, so the parent stays as it is and only
	// the filler is tested.
	if (rule == nullptr)
		return CGrammarValueExpression::IsSatisfied(GetFillerExpression(), filler);
	// The filler belongs to the caller and must not change, so a copy is narrowed. The parent is
	// then filtered by those values alone that the expression admits.
	CGrammarValueSet narrowed = filler;
	return CGrammarValueExpression::Filter(GetFillerExpression(), narrowed) &&
	       rule->FilterGrammarValue(parent, narrowed);
}
